// The server's answers to a claim and to a spin. The views fly the amounts that they showed, not these.
#pragma once

#include "app/net/models/BaseResponse.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

struct WOTCollectResponse : BaseResponse {
    int64_t TotalCoins = 0;
    std::vector<std::string> MinigameIds; // won today
};

struct WOTCollectSpinResponse : BaseResponse {
    int64_t TotalCoins = 0;
};

struct WOTCollectResponseService final : BaseResponseService<WOTCollectResponse> {
    WOTCollectResponseService();
};

}
