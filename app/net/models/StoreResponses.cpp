/*
 * Maps the answers about the coin store and about bonus coins to their C++ records. The store's
 * answer holds a list of offers and the reward for an ad; the other answers report what was
 * collected, whether an email request succeeded, or the player's economy figures. Most keys are
 * Optional; the hourly bonus alone has Required ones.
 */
#include "app/net/models/StoreResponses.h"

#include "runtime/data/JsonFields.h"

namespace App {

using Offer = StoreDataResponse_Offer;
// "generatedKey" lands in Signature, which has to survive until the purchase, since it goes back
// to the server with it.
JSON_FIELDS(Offer, Optional("badgeIndex", &Offer::BadgeIndex), Optional("coins", &Offer::CoinsValue),
            Optional("price", &Offer::Price), Optional("generatedKey", &Offer::Signature),
            Optional("vip", &Offer::VipPoints), Optional("productId", &Offer::ProductID))

JSON_FIELDS(Rewards, Optional("coins", &Rewards::Coins), Optional("vip_points", &Rewards::VipPoints),
            Optional("blast_picks", &Rewards::BlastPicks), Optional("lottery_tickets", &Rewards::LotteryTickets),
            Optional("mini_game_config_id", &Rewards::MiniGameConfigId))

using Store = StoreDataResponse;
// "isAdsAvailable" and "adsRewards" are separate keys, and nothing here ties one to the other.
JSON_FIELDS_DERIVED(Store, BaseResponse, Optional("store_bg", &Store::CustomBackgroundUrl),
                    Optional("bonusTimeLeft", &Store::BonusTimeLeft), Optional("storeBonus", &Store::CoinBonus),
                    Optional("offers", &Store::StoreItems), Optional("isAdsAvailable", &Store::IsAdsAvailable),
                    Optional("adsRewards", &Store::AdsReward))

using StoreBonus = StoreBonusCollectResponse;
JSON_FIELDS_DERIVED(StoreBonus, BaseResponse, Optional("bonusTimeLeft", &StoreBonus::TimeLeft),
                    Optional("totalCoins", &StoreBonus::TotalCoins), Optional("coinBonus", &StoreBonus::CoinBonus))

JSON_FIELDS_DERIVED(SendEmailResponse, BaseResponse, Optional("success", &SendEmailResponse::Success))

using Buckets = EconomyDataResponse_Buckets;
// The same three keys as in the economy stats below, but whole numbers here and doubles there,
// hence two records.
JSON_FIELDS(Buckets, Optional("wab", &Buckets::Wab), Optional("wtb", &Buckets::Wtb), Optional("dh", &Buckets::Dh))

using Stats = EconomyDataResponse_EconomyStats;
JSON_FIELDS(Stats, Optional("wab", &Stats::Wab), Optional("wtb", &Stats::Wtb), Optional("dh", &Stats::Dh))

JSON_FIELDS_DERIVED(EconomyDataResponse, BaseResponse, Optional("buckets", &EconomyDataResponse::Buckets),
                    Optional("economy_stats", &EconomyDataResponse::EconomyStats))

JSON_FIELDS_DERIVED(CollectBonusResponse, BaseResponse, Optional("success", &CollectBonusResponse::Success),
                    Optional("balance", &CollectBonusResponse::Balance),
                    Optional("bonus_coins", &CollectBonusResponse::BonusCoins))

using HourlyBonus = CollectHourlyBonusResponse;
// The countdown and the index are Required, the amount is not.
JSON_FIELDS_DERIVED(HourlyBonus, BaseResponse, Optional("coinBonus", &HourlyBonus::HourlyBonusCollectedAmount),
                    Required("timeToNextBonus", &HourlyBonus::HourlyBonusCountdown),
                    Required("hb_count", &HourlyBonus::HourlyBonusIndex))

}
