/*
 * Ties the JSON keys of the account and session answers to the members of their records, which all
 * build on BaseResponse. Only action_type is Required: without it a sign-up would pass for its
 * default, FacebookFreshAccount.
 */
#include "app/net/models/AccountResponses.h"

#include "runtime/data/JsonFields.h"

namespace App {

// success and is_exist are separate answers: a check can run and find that the account belongs to
// nobody yet, which gives true and false.
JSON_FIELDS_DERIVED(ProviderCheckResponse, BaseResponse, Optional("success", &ProviderCheckResponse::IsSuccess),
                    Optional("is_exist", &ProviderCheckResponse::IsProviderExist),
                    Optional("coins_kept", &ProviderCheckResponse::CoinsKept),
                    Optional("coins_lost", &ProviderCheckResponse::CoinsLost),
                    Optional("coin_bonus", &ProviderCheckResponse::CoinBonus))

JSON_FIELDS_DERIVED(ProviderSignUpResponse, BaseResponse, Required("action_type", &ProviderSignUpResponse::ActionType),
                    Optional("coin_bonus", &ProviderSignUpResponse::CoinBonus),
                    Optional("auth_token", &ProviderSignUpResponse::AuthToken))

JSON_FIELDS_DERIVED(LocalizationDataResponse, BaseResponse,
                    Optional("localization_data", &LocalizationDataResponse::LocalizationJson))

JSON_FIELDS_DERIVED(RateUsBonusResponse, BaseResponse, Optional("rate_us_bonus", &RateUsBonusResponse::RateUsBonus))

JSON_FIELDS_DERIVED(UnderMaintananceResponse, BaseResponse, Optional("message", &UnderMaintananceResponse::Message))

JSON_FIELDS_DERIVED(RegionalBanDataResponse, BaseResponse)

}
