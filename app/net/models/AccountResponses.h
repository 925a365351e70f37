// Linking accounts, and what concerns the session as a whole.
#pragma once

#include "app/net/models/BaseResponse.h"
#include "runtime/data/NamedEnum.h"

#include <cstdint>

namespace App {

struct ProviderCheckResponse : BaseResponse {
    bool IsSuccess = false;       // the check ran
    bool IsProviderExist = false; // the provider's account belongs to a player already
    int64_t CoinsKept = 0;        // after a merge
    int64_t CoinsLost = 0;        // of both games'
    int64_t CoinBonus = 0;        // that connecting it brings
};

NAMED_ENUM(ProviderSignupActionType, FacebookFreshAccount, FacebookConnectWithoutMerge, FacebookConnectWithMerge,
           FacebookError, AppleFreshAccount, AppleConnectWithoutMerge, AppleConnectWithMerge, AppleError,
           AlreadyAssigned)

struct ProviderSignUpResponse : BaseResponse {
    ProviderSignupActionType ActionType = ProviderSignupActionType::FacebookFreshAccount;
    int64_t CoinBonus = 0;
    std::string AuthToken; // of the session that the link produced; empty when there is none
};

struct LocalizationDataResponse : BaseResponse {
    std::optional<std::string> LocalizationJson; // the slot engine's texts by their ids
};

struct RateUsBonusResponse : BaseResponse {
    int64_t RateUsBonus = 0;
};

struct UnderMaintananceResponse : BaseResponse {
    std::string Message;
};

struct RegionalBanDataResponse : BaseResponse {};

}
