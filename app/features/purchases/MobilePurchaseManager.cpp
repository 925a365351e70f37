#include "app/features/purchases/MobilePurchaseManager.h"

#include "app/net/requests/ServerCommands.h"
#include "runtime/core/Log.h"

namespace App {

namespace {

constexpr double VerdictTimeout = 25; // seconds

}

void MobilePurchaseManager::Initialize() {
    PurchaseManager::Initialize();
    _events->OnInitializationSuccess.Subscribe(
        *this, [this](const PurchaseInitializationSuccessEventArgs& ready) { _storeController = ready.Controller; });
    _events->OnPurchaseProcessing.Subscribe(*this, &MobilePurchaseManager::Verify);
    _events->OnPurchaseVerificationCompleted.Subscribe(*this, &MobilePurchaseManager::Confirm);
    When(
        *this, [this] { return !_availableProductIds.empty() && Store::Get().IsConnected(); },
        [this] { InitializePurchases(); });
}

void MobilePurchaseManager::InitializePurchases() {
    Log::Info("Purchasing: starting initialization");
    Store::Get().Initialize(_availableProductIds, *_events);
}

std::string MobilePurchaseManager::GetPrice(std::string_view productId) const {
    const StoreProduct* product = _storeController ? _storeController->Find(productId) : nullptr;
    return product ? product->price : "";
}

void MobilePurchaseManager::Buy(PurchaseParams purchase) {
    AwaitResult(purchase);
    if (!_storeController)
        return _events->OnPurchaseFailed({purchase.ProductId, PurchaseFault::Unavailable, "the store is not ready"});
    _events->PurchaseStarted(purchase.ProductId, purchase.GeneratedKey);
    // An offer that is paid for and still lacks its verdict is not paid for again.
    if (const auto open = _verifications.find(purchase.GeneratedKey); open != _verifications.end()) {
        const auto [productId, receipt, key] = open->second.purchase;
        return _events->RestorePurchase(productId, receipt, key);
    }
    _storeController->Buy(purchase.ProductId);
}

void MobilePurchaseManager::AwaitResult(const PurchaseParams& purchase) {
    const auto verdict = _events->OnPurchaseVerificationCompleted
                             .Where([key = purchase.GeneratedKey](auto& verdict) { return verdict.Signature == key; })
                             .Select([](auto& verdict) { return verdict.Success; });
    const auto failure =
        _events->OnPurchaseFail.Where([id = purchase.ProductId](auto& failure) { return failure.ProductId == id; })
            .Select([](auto&) { return false; });
    const auto silence =
        _events->OnVerificationOverdue.WhereEquals(purchase.GeneratedKey).Select([](auto&) { return false; });
    verdict.Merge(failure).Merge(silence).Take(1).Subscribe(*this, [onResult = purchase.OnResult](bool success) {
        if (onResult) onResult(success);
    });
}

void MobilePurchaseManager::Verify(const PurchaseProcessingEventArgs& purchase) {
    Verification& verification = _verifications[purchase.Signature];
    verification.purchase = purchase;
    verification.timeout.Stop();
    verification.timeout = After(
        *this, VerdictTimeout, [this, key = purchase.Signature] { _events->OnVerificationOverdue.Execute(key); },
        TimeKind::Real);

    const StoreProduct* product = Store::Get().Find(purchase.ProductId); // it may have left the catalogue since
    _requestService->SendExtensionRequest(ServerCommands::VerifyPurchasing,
                                          KeyValueObject()
                                              .Put("receipt", purchase.StoreReceipt)
                                              .Put("generatedKey", purchase.Signature)
                                              .Put("currencyCode", product ? product->currency : "")
                                              .Put("client_price", product ? fmt::format("{}", product->amount) : ""));
}

// Whatever the verdict: the store would deliver it for ever.
void MobilePurchaseManager::Confirm(const PurchaseVerificationCompletedEventArgs& verdict) {
    auto verified = _verifications.extract(verdict.Signature);
    if (!verified) return;
    auto& [purchase, timeout] = verified.mapped();
    timeout.Stop();
    const StoreProduct* product = Store::Get().Find(purchase.ProductId);
    if (product && product->receipt == purchase.StoreReceipt) Store::Get().Confirm(purchase.ProductId);
}

}
