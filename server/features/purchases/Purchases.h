// What players buy with money. A feature issues an offer and tells the client its product and key; the client pays and
// has the receipt verified, and then the offer is granted, once:
//
//     auto [product, key] = IssueOffer(request, {.Feature = "wot", .Price = 1.99, .Extras = ToJson(missedDays)});
//     const PurchasePart sold{KeepProgress}; // void KeepProgress(Request&, const Offer&)
//
//     curl localhost:PORT/control/refusePurchase -d '{}'
#pragma once

#include "server/core/Game.h"

namespace Server {

struct Offer {
    std::string Feature;
    std::string Name; // where the feature has several
    double Price = 0; // dollars: one of the prices in purchases.json
    int64_t Coins = 0, VipPoints = 0;
    Json Extras = Json::Object(); // whatever else it brings, for the feature's PurchasePart
};

struct IssuedOffer {
    std::string ProductId, Key; // "productId" and "generatedKey"
};

// The same offer has the same key until it is bought. Its key is good for half a year after the offer was last told,
// since it may have been paid for.
IssuedOffer IssueOffer(Request& request, const Offer& offer);

// Once for each purchase, of whichever feature, when its coins and VIP points are booked. It may push.
using PurchasePart = Part<struct AtPurchase, Request&, const Offer&>;

struct Purchase {
    int64_t At = 0;
    std::string Feature, Name;
    double Price = 0;
    int64_t Coins = 0, VipPoints = 0;
};
std::vector<Purchase> LedgerOf(const Player& player);

}
