// The one road to a purchase.
#pragma once

#include "app/Runtime.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace App {

struct PurchaseSuccessSettings;

struct PurchaseParams {
    std::string ProductId;
    std::string GeneratedKey;                       // the server's, from its offer
    std::string Price, CoinsAmount;                 // for the caller's own use
    std::function<void(bool)> OnResult;             // once: whether the server has verified it in time
    std::shared_ptr<PurchaseSuccessSettings> Goods; // to thank for; none: what it brings is seen at the seller's
};

class IPurchaseManager {
public:
    virtual ~IPurchaseManager() = default;

    virtual void Buy(PurchaseParams purchase) = 0;
    virtual std::string GetPrice(std::string_view productId) const = 0; // as the store writes it; empty when unknown
};

}
