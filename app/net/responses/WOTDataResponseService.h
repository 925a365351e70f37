// The daily wheel's data. It comes with the login, and after the player gave up the progress.
#pragma once

#include "app/net/models/WOTDataResponse.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

class WOTDataResponseService final : public BaseResponseService<WOTDataResponse> {
public:
    WOTDataResponseService() : BaseResponseService("WOT_RESET") {}
};

}
