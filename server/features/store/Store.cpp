// The store: its offers, and the free coins that wait there.
#include "server/features/profile/Profile.h"
#include "server/features/profile/Progress.h"
#include "server/features/purchases/Purchases.h"

namespace Server {

struct StoreRecord {
    // The time from which the bonus can be collected again, 0 until the first collection.
    int64_t BonusAt = 0;
};
JSON_FIELDS(StoreRecord, JSON_KEYS(StoreRecord, BonusAt))

namespace {

constexpr std::string_view Feature = "store";
const PlayerRecord<StoreRecord> Kept{Feature, TakeLarger};

int64_t SecondsToBonus(Game& game, const Player& player) {
    return game.SecondsUntil(player.Recall(Kept).BonusAt);
}

void PayBonus(Request& request) {
    // The names are bound to references, so coins added to player reach the request's own player.
    auto [game, player] = std::tie(request.game, request.player);
    JsonView bonus = game.Facts("store")["bonus"];
    int64_t coins = 0;
    // A request that comes too early is no error: it is answered with 0 coins and the time that is
    // left.
    if (SecondsToBonus(game, player) == 0) {
        coins = Improved(game, player, "storeBonus", bonus["coins"]);
        player.Coins += coins;
        // The wait runs from the collection, not from when the bonus fell due, so coming late does
        // not save up a second one.
        player.Remember(Kept, StoreRecord{game.Now() + bonus["seconds"].Integer()});
    }
    // The time left is read after the record was written, so after a payment it is already the new
    // wait.
    request.Answer(KeyValueObject()
                       .Put("coinBonus", double(coins))
                       .Put("totalCoins", double(player.Coins))
                       .Put("bonusTimeLeft", SecondsToBonus(game, player)));
}

KeyValueObject OfferLine(Request& request, std::size_t place, JsonView line) {
    const int64_t coins = Improved(request.game, request.player, "coinPackages", line["coins"]);
    const int64_t vip = Improved(request.game, request.player, "vipPoints", line["vip"]);
    // The improved amounts go into the offer and into the answer alike, so the client shows what
    // the offer holds. A line is named by its place in the list, "0" for the first.
    const auto [product, key] = IssueOffer(request, {.Feature = std::string(Feature),
                                                     .Name = std::to_string(place),
                                                     .Price = line["price"].Number(),
                                                     .Coins = coins,
                                                     .VipPoints = vip});
    // Starts from the line as the facts have it, so fields that are not named here reach the
    // client too.
    return KeyValueObject::FromJson(line)
        .Put("coins", coins)
        .Put("vip", vip)
        .Put("productId", product)
        .Put("generatedKey", key);
}

void TellItems(Request& request) {
    JsonView store = request.game.Facts("store");
    KeyValueArray offers;
    // Each telling issues an offer for each line anew, and the client gets the product and key of
    // that one.
    for (std::size_t i = 0; i < store["offers"].Count(); ++i)
        offers.push_back(OfferLine(request, i, store["offers"][i]));
    request.Answer(
        KeyValueObject()
            .Put("store_bg", store["store_bg"].Text())
            .Put("isAdsAvailable", false)
            .Put("offers", std::move(offers))
            .Put("storeBonus", double(Improved(request.game, request.player, "storeBonus", store["bonus"]["coins"])))
            .Put("bonusTimeLeft", SecondsToBonus(request.game, request.player)));
}

void AddToProfile(Game& game, const Player& player, KeyValueObject& profile) {
    // The same count of seconds that the store's own answers give as "bonusTimeLeft".
    profile.Put("sb", SecondsToBonus(game, player));
}

const Commands commands{{"COLLECT_STORE_BONUS", PayBonus}, {"GET_STORE_ITEMS", TellItems}};
const ProfilePart profile{AddToProfile};

}

}
