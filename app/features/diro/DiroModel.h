// A game of Diro's pots as its views read it, and what the server says of it.
#pragma once

#include "app/net/models/BaseResponse.h"
#include "runtime/data/NamedEnum.h"

#include <vector>

namespace App {

NAMED_ENUM(DiroItemType, strike, multiplier, coins)
NAMED_ENUM(DiroTheme, Vases40, Vases30)
NAMED_ENUM(DiroPotDesignType, brown, green, purple)

struct DiroPotModel {
    int64_t Step = 0, Pos = 0;
    DiroItemType Type = DiroItemType::strike;
    int64_t Multiplier = 0; // that it holds, or that applied to its coins
    double Coins = 0, CoinsMultiplied = 0;
};

struct DiroOffer {
    float Price = 0; // dollars
    std::string GeneratedKey, ProductId;
};

struct DiroModel {
    std::optional<std::string> DiroId; // none: no game is open
    std::optional<DiroPotModel> CollectedItem;
    int64_t CurrentStrikes = 0, MaxStrikes = 0;
    DiroTheme Theme = DiroTheme::Vases40;
    std::vector<float> StrikesPenalties; // percent
    int64_t CurrentStep = 0;
    double SumCollected = 0;
    int64_t CurrentMultiplier = 0;
    std::vector<DiroPotModel> CollectedList, UncollectedList;
    std::vector<int64_t> MultiplierList;
    bool JustPurchased = false; // until the next pot
    std::optional<DiroOffer> Offer;
    bool WasTooltipShown = false;
};

using DiroGetResponse_Item = DiroPotModel;
using DiroCollectResponse_Item = DiroPotModel;

struct DiroGetResponse_OfferDetails {
    std::string GeneratedKey, ProductId;
};
struct DiroGetResponse_PurchaseOffer {
    float Price = 0;
    DiroGetResponse_OfferDetails Offer;
};

// What the whole game and each broken pot tell alike.
struct DiroScoreResponse : BaseResponse {
    double SumCollected = 0;
    int64_t CurrentStrikes = 0, CurrentMultiplier = 0, CurrentStep = 0;
    std::vector<DiroPotModel> Collected;
    std::optional<DiroGetResponse_PurchaseOffer> PurchaseOffer;
};

struct DiroGetResponse : DiroScoreResponse {
    std::string DiroId;
    int64_t MaxStrikes = 0;
    DiroTheme Theme = DiroTheme::Vases40;
    std::vector<float> StrikesPenalty;
    std::vector<int64_t> MultiplierList;
    std::vector<DiroGetResponse_Item> Uncollected;
};

struct DiroCollectResponse : DiroScoreResponse {
    std::optional<DiroCollectResponse_Item> Item;
};

struct DiroCashOutResponse : BaseResponse {
    double SumCollected = 0;
};

}
