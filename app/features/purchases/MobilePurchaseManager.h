// Sells through the device's store: it pays there, has the server verify the receipt, and only then confirms.
#pragma once

#include "app/features/purchases/PurchaseEnding.h"
#include "app/features/purchases/PurchaseManager.h"
#include "app/net/requests/AnswerWait.h"

#include <map>

namespace App {

class MobilePurchaseManager : public PurchaseManager {
public:
    void Initialize() override;
    void Buy(PurchaseParams purchase) override;
    std::string GetPrice(std::string_view productId) const override;

private:
    struct Verification {
        PurchaseProcessingEventArgs purchase;
        AnswerWait verdict;
    };

    void InitializePurchases();
    std::optional<PurchaseProcessingEventArgs>
    OpenPurchase(std::string_view productId) const; // paid, without a verdict
    void AwaitResult(const PurchaseParams& purchase, const std::string& key);
    void Verify(const PurchaseProcessingEventArgs& purchase);
    void Confirm(const PurchaseVerificationCompletedEventArgs& verdict);

    Injected<PurchaseEnding> _ending;
    Store* _storeController = nullptr;                  // none until it is ready
    std::map<std::string, Verification> _verifications; // by key
    std::set<std::string> _soldKeys;
};

}
