/*
 * Maps the data of a wheel with daily rewards, a jackpot and a purchase offer for missed days.
 * Small records come first, and the whole answer at the end brings them together with the day
 * counters and flags. Of all the keys here, "jackpot" in that answer is the one declared Required.
 * Rewards come in two shapes, one for days and one for wedges of the wheel.
 */
#include "app/net/models/WOTDataResponse.h"

#include "runtime/data/JsonFields.h"

namespace App {

using Jackpot = WheelOfTavrensDataResponse_Jackpot;
// SpinSessionResponse.cpp gives the alias Jackpot to another type in the same namespace. That
// works as long as the two files are compiled as separate units.
JSON_FIELDS(Jackpot, Optional("reward", &Jackpot::Reward), Optional("iconURL", &Jackpot::IconURL))

using OfferDetails = WheelOfTavrensDataResponse_OfferDetails;
// The key and the product id sit in an object of their own, while the price and the missed days
// stay one level above, in the purchase offer.
JSON_FIELDS(OfferDetails, Optional("generatedKey", &OfferDetails::GeneratedKey),
            Optional("productId", &OfferDetails::ProductId))

using PurchaseOffer = WheelOfTavrensDataResponse_PurchaseOffer;
JSON_FIELDS(PurchaseOffer, Optional("missedDays", &PurchaseOffer::MissedDays), Optional("price", &PurchaseOffer::Price),
            Optional("offer", &PurchaseOffer::Offer))

using MinigameData = WheelOfTavrensDataResponse_MinigameData;
JSON_FIELDS(MinigameData, Optional("iconURL", &MinigameData::MinigameIconURL))

using Reward = WheelOfTavrensDataResponse_Reward;
// The key "minigame" is singular although the member is Minigames.
JSON_FIELDS(Reward, Optional("cashAmount", &Reward::CashAmount), Optional("vipPoints", &Reward::VipPoints),
            Optional("blastPicks", &Reward::BlastPicks), Optional("lotteryTickets", &Reward::LotteryTickets),
            Optional("minigame", &Reward::Minigames))

using DailyReward = WheelOfTavrensDataResponse_DailyReward;
// "dayNumber" goes to DayOfWeek, as it does for a wedge; the day of the month has its own key in
// the whole answer.
JSON_FIELDS(DailyReward, Optional("dayNumber", &DailyReward::DayOfWeek), Optional("rewards", &DailyReward::Reward))

using GiftIcons = WheelOfTavrensDataResponse_GiftIcons;
// One icon for each of five states of a gift. "Collected" and "received" are separate states with
// separate pictures, so they must not be merged.
JSON_FIELDS(GiftIcons, Optional("rewardDay", &GiftIcons::RewardDay),
            Optional("giftIconDefault", &GiftIcons::GiftIconURLDefault),
            Optional("giftIconActive", &GiftIcons::GiftIconURLActive),
            Optional("giftIconCollected", &GiftIcons::GiftIconURLCollected),
            Optional("giftIconReceived", &GiftIcons::GiftIconURLReceived),
            Optional("giftIconOpened", &GiftIcons::GiftIconURLOpened))

using WedgeReward = WheelOfTavrensDataResponse_WedgeReward;
// Unlike a day's reward, this one has a jackpot and a multiplier beside the cash, and no points,
// picks or tickets.
JSON_FIELDS(WedgeReward, Optional("cashAmount", &WedgeReward::CashAmount), Optional("jackpot", &WedgeReward::Jackpot),
            Optional("multiplier", &WedgeReward::Multiplier))

using Wedge = WheelOfTavrensDataResponse_Wedge;
JSON_FIELDS(Wedge, Optional("dayNumber", &Wedge::DayOfWeek), Optional("reward", &Wedge::Reward))

JSON_FIELDS_DERIVED(WOTDataResponse, BaseResponse, Optional("consecutiveDayOfMonth", &WOTDataResponse::DayOfMonth),
                    Optional("currentDayOfTheWeek", &WOTDataResponse::DayOfWeek),
                    Required("jackpot", &WOTDataResponse::Jackpot),
                    Optional("purchaseOffer", &WOTDataResponse::PurchaseOffer),
                    Optional("dailyRewards", &WOTDataResponse::DailyRewards),
                    Optional("giftIcons", &WOTDataResponse::GiftIcons),
                    Optional("monthlyRewardReached", &WOTDataResponse::MonthlyRewardReach),
                    Optional("collectedWheelWedges", &WOTDataResponse::Wedges),
                    Optional("dailyWedgeDummyOptions", &WOTDataResponse::WedgeDummyRewards),
                    Optional("expectedWheelWin", &WOTDataResponse::ExpectedWheelWin),
                    Optional("skipToSpin", &WOTDataResponse::SkipToSpin),
                    Optional("forceInfoPanel", &WOTDataResponse::ForceInfoPanel))

}
