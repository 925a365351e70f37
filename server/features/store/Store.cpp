// The store: its offers, and the free coins that wait there.
#include "server/features/profile/Profile.h"

namespace Server {

struct StoreRecord {
    int64_t BonusAt = 0;
};
JSON_FIELDS(StoreRecord, JSON_KEYS(StoreRecord, BonusAt))

namespace {

constexpr std::string_view Feature = "store";

int64_t SecondsToBonus(Game& game, const Player& player) {
    return game.SecondsUntil(player.Recall<StoreRecord>(Feature).BonusAt);
}

void PayBonus(Request& request) {
    auto [game, player] = std::tie(request.game, request.player);
    JsonView bonus = game.Facts("store")["bonus"];
    int64_t coins = 0;
    if (SecondsToBonus(game, player) == 0) {
        coins = bonus["coins"].Integer();
        player.Coins += coins;
        player.Remember(Feature, StoreRecord{game.Now() + bonus["seconds"].Integer()});
    }
    request.Answer(KeyValueObject()
                       .Put("coinBonus", double(coins))
                       .Put("totalCoins", double(player.Coins))
                       .Put("bonusTimeLeft", SecondsToBonus(game, player)));
}

void TellItems(Request& request) {
    JsonView store = request.game.Facts("store");
    KeyValueObject items = KeyValueObject::FromJson(store);
    items.Remove("bonus");
    request.Answer(items.Put("storeBonus", store["bonus"]["coins"].Number())
                       .Put("bonusTimeLeft", SecondsToBonus(request.game, request.player)));
}

void AddToProfile(Game& game, const Player& player, KeyValueObject& profile) {
    profile.Put("sb", SecondsToBonus(game, player));
}

const Commands commands{{"COLLECT_STORE_BONUS", PayBonus}, {"GET_STORE_ITEMS", TellItems}};
const ProfilePart profile{AddToProfile};

}

}
