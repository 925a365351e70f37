#include "server/features/purchases/Purchases.h"

#include "server/core/Orders.h"
#include "server/features/accounts/Accounts.h"
#include "server/features/profile/Profile.h"

#include <cmath>

namespace Server {

JSON_FIELDS(Offer, JSON_KEYS(Offer, Feature, Name, Price, Coins, VipPoints, Extras))
JSON_FIELDS(Purchase, JSON_KEYS(Purchase, At, Feature, Name, Price, Coins, VipPoints))

// What a key stands for. It is kept apart from the player, so that it holds through a merge of accounts.
struct KeyedOffer {
    std::string ProductId; // empty: the key was never issued
    Offer Terms;
    int64_t Buyer = 0; // whoever brings the receipt
    bool IsSold = false;
    int64_t ToldOn = 0; // the last day, since 1970
};
JSON_FIELDS(KeyedOffer, JSON_KEYS(KeyedOffer, ProductId, Terms, Buyer, IsSold, ToldOn))

struct BuyerRecord {
    OrderedMap<std::string, std::string> Keys; // the newest of each offer
    std::vector<Purchase> Ledger;
};
JSON_FIELDS(BuyerRecord, JSON_KEYS(BuyerRecord, Keys, Ledger))

namespace {

const PlayerRecord<BuyerRecord> Kept{"purchases", AddUp};
// Kinds of proofs, of which the database keeps fingerprints: every receipt seen, and those that paid for a key.
constexpr std::string_view SeenReceipt = "receipt", Payment = "payment";

struct ForcedRefusals {
    int left = 0;
};

constexpr std::string_view Places = "offer.";
constexpr int64_t LatestReceipt = 180; // days after its offer was last told

std::string PlaceOf(std::string_view key) {
    return fmt::format("{}{}", Places, key);
}

void ForgetOldOffers(Game& game) {
    const int64_t today = game.Now() / Day;
    game.Review<KeyedOffer>(Places, [today](KeyedOffer& offer) {
        if (offer.ToldOn == 0) offer.ToldOn = today; // from before this was noted
        return today - offer.ToldOn <= LatestReceipt;
    });
}

std::string ProductOf(double price) {
    return fmt::format("pack.{}", std::lround(price * 100));
}

std::vector<std::string> Products(Game& game) {
    JsonView prices = game.Facts("purchases")["prices"];
    std::vector<std::string> products;
    for (std::size_t i = 0; i < prices.Count(); ++i)
        products.push_back(ProductOf(prices[i].Number()));
    return products;
}

void TellProducts(Request& request) {
    request.Answer(KeyValueObject().Put("products", Products(request.game)));
}

// Stands in for asking the maker of the phone: the desktop's store begins its receipts with their product.
bool IsGenuine(Game& game, const std::string& receipt, const std::string& product) {
    if (int& refusals = game.Shared<ForcedRefusals>().left; refusals > 0) {
        --refusals;
        return false;
    }
    return receipt.starts_with(product + "-");
}

void Grant(Request& request, const Offer& offer) {
    Player& player = request.player;
    player.Coins += offer.Coins;
    player.VipPoints += offer.VipPoints;
    auto record = player.Recall(Kept);
    record.Ledger.push_back({request.game.Now(), offer.Feature, offer.Name, offer.Price, offer.Coins, offer.VipPoints});
    player.Remember(Kept, record);
    PurchasePart::RunAll(request, offer);
}

// A device may bring the receipt only after somebody else has signed in there.
int64_t BuyerOf(Request& request, const KeyedOffer& offer) {
    return PlayerNow(request.game, offer.Buyer).value_or(request.player.Id);
}
bool IsForPlayer(Request& request, const KeyedOffer& offer) {
    return BuyerOf(request, offer) == request.player.Id;
}

void GrantToBuyer(Request& request, const KeyedOffer& offer) {
    if (IsForPlayer(request, offer)) return Grant(request, offer.Terms);
    Game& game = request.game;
    game.ActFor(BuyerOf(request, offer), [&](Request& buyer) {
        Grant(buyer, offer.Terms);
        buyer.Push("GET_USER_PROFILE", FullProfile(game, buyer.player));
    });
}

// A receipt gets one verdict, however often it comes.
bool Settle(Request& request, const std::string& key, KeyedOffer offer, const std::string& receipt) {
    Game& game = request.game;
    const std::string payment = key + "\n" + receipt;
    if (game.players.IsUsed(Payment, payment)) return true;
    if (offer.ProductId.empty() || offer.IsSold || game.players.IsUsed(SeenReceipt, receipt)) return false;
    game.players.Use(SeenReceipt, receipt);
    if (!IsGenuine(game, receipt, offer.ProductId)) return false;

    game.players.Use(Payment, payment);
    offer.IsSold = true;
    game.Remember(PlaceOf(key), offer);
    GrantToBuyer(request, offer);
    return true;
}

void Verify(Request& request) {
    const std::string key = request.Text("generatedKey");
    const auto offer = request.game.Recall<KeyedOffer>(PlaceOf(key));
    const bool success = Settle(request, key, offer, request.Text("receipt"));
    request.Answer(KeyValueObject()
                       .Put("success", success)
                       .Put("productId", offer.ProductId)
                       .Put("generatedKey", key)
                       .Put("feature", IsForPlayer(request, offer) ? offer.Terms.Feature : ""));
}

// Receipts go to the player's own address.
void NoteAddress(Request& request) {
    request.Answer(KeyValueObject().Put("success", TakeEmail(request.player, request.Text("email_address"))));
}

void RefusePurchase(OrderCall& call) { // the next "count" receipts
    call.game.Shared<ForcedRefusals>().left += call.Count();
}

const Commands commands{
    {"GET_IN_APP_PRODUCTS", TellProducts}, {"VERIFY_PURCHASING", Verify}, {"SEND_PURCHASE_EMAIL", NoteAddress}};
const Jobs jobs{{"old_offers", Every<Week>, ForgetOldOffers}};
const Orders orders{{"refusePurchase", RefusePurchase}};

}

IssuedOffer IssueOffer(Request& request, const Offer& offer) {
    Game& game = request.game;
    KeyedOffer wanted{ProductOf(offer.Price), offer, request.player.Id};
    const auto products = Products(game);
    if (std::find(products.begin(), products.end(), wanted.ProductId) == products.end())
        throw std::invalid_argument(fmt::format("no product costs {}", offer.Price));

    auto record = request.player.Recall(Kept);
    std::string& key = record.Keys[offer.Feature + "." + offer.Name];
    const auto known = game.Recall<KeyedOffer>(PlaceOf(key));
    wanted.ToldOn = known.ToldOn;
    if (ToJson(known).View().Write() != ToJson(wanted).View().Write()) {
        key = game.RandomText();
        request.player.Remember(Kept, record);
        wanted.ToldOn = 0;
    }
    if (const int64_t today = game.Now() / Day; std::exchange(wanted.ToldOn, today) != today)
        game.Remember(PlaceOf(key), wanted);
    return {wanted.ProductId, key};
}

std::vector<Purchase> LedgerOf(const Player& player) {
    return player.Recall(Kept).Ledger;
}

}
