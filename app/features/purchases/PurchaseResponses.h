// What the server says about purchases.
#pragma once

#include "app/net/models/BaseResponse.h"

#include <vector>

namespace App {

struct GetInAppProductsResponse : BaseResponse {
    std::vector<std::string> Products;
};

struct VerifyPurchasingResponse : BaseResponse {
    bool IsSuccess = false;
    std::string ProductId, Signature;
    std::string Seller; // the feature whose offer it was
};

}
