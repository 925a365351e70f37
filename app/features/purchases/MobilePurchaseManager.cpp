/*
 * Takes a purchase from the player's tap to the store's confirmation. Buy has the store take the
 * payment, or sends a paid purchase to the server again; PurchaseEvents then announces it, Verify
 * sends the receipt, and the verdict returns through the same events to Confirm. _verifications
 * holds what was sent and has no verdict yet, _soldKeys the keys that were verified in this run.
 * Until the store is ready, Buy refuses and GetPrice is empty.
 */
#include "app/features/purchases/MobilePurchaseManager.h"

#include "app/core/start/Services.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, MobilePurchaseManager, MobilePurchaseManager, IPurchaseManager)

namespace {

constexpr double VerdictTimeout = 25; // seconds

// PurchaseLogger already logs each failed start; this adds the likely cause when the store reports
// a missing account.
void HandleNoAccount(const PurchaseInitializationFailEventArgs& failure) {
    if (failure.Error != PurchaseFault::NoAccount) return;
    Log::Error(
        "Unable to connect to the Google Play Billing service. User may not have a Google account on their device.");
}

}

void MobilePurchaseManager::Initialize() {
    PurchaseManager::Initialize();
    _events->OnInitializationSuccess.Subscribe(
        *this, [this](const PurchaseInitializationSuccessEventArgs& ready) { _storeController = ready.Controller; });
    _events->OnInitializationFail.Subscribe(*this, HandleNoAccount);
    _events->OnPurchaseProcessing.Subscribe(*this, &MobilePurchaseManager::Verify);
    _events->OnPurchaseVerificationCompleted.Subscribe(*this, &MobilePurchaseManager::Confirm);
    // The store is started with the list of products, so both the server's answer and the store's
    // connection must be there first.
    When(
        *this, [this] { return !_availableProductIds.empty() && Store::Get().IsConnected(); },
        [this] { InitializePurchases(); });
}

void MobilePurchaseManager::InitializePurchases() {
    Log::Info("Purchasing: starting initialization");
    // PurchaseEvents goes along as the listener: the store answers there, and this class hears of
    // it through the events.
    Store::Get().Initialize(_availableProductIds, *_events);
}

std::string MobilePurchaseManager::GetPrice(std::string_view productId) const {
    const StoreProduct* product = _storeController ? _storeController->Find(productId) : nullptr;
    return product ? product->price : "";
}

void MobilePurchaseManager::Buy(PurchaseParams purchase) {
    const auto open = OpenPurchase(purchase.ProductId);
    // Must come before the refusals below. They are sent as events, and a caller who is not yet
    // subscribed would never get its OnResult. A purchase still open is awaited by its own key,
    // which may differ from the new offer's.
    AwaitResult(purchase, open ? open->Signature : purchase.GeneratedKey);
    auto refuse = [&](std::string why) {
        // A refusal takes the same way as a failure in the store, so the waiting caller, the log
        // and the popups all learn of it.
        _events->OnPurchaseFailed({purchase.ProductId, PurchaseFault::Unavailable, std::move(why)});
    };
    if (!_storeController) return refuse("the store is not ready");
    if (_soldKeys.contains(purchase.GeneratedKey)) return refuse("the offer is sold"); // it would bring nothing
    // No verdict would ever come on these, and the player would wait for it.
    if (!open && purchase.GeneratedKey.empty()) return refuse("the offer has no key");
    // Verifications are stored by key, so a second product under the same key would overwrite the
    // first one's receipt.
    if (!open && _verifications.contains(purchase.GeneratedKey)) return refuse("the key is another product's");
    // Saves the key before the store is asked to sell: ProcessPurchase looks it up when the paid
    // product is delivered.
    _events->PurchaseStarted(purchase.ProductId, purchase.GeneratedKey);
    // The store does not sell a product again before the last purchase of it has its verdict.
    if (open) return _events->RestorePurchase(open->ProductId, open->StoreReceipt, open->Signature);
    _storeController->Buy(purchase.ProductId);
}

// The map is ordered by key, so the product has to be searched for. The result is a copy and stays
// valid when a verdict removes the entry.
std::optional<PurchaseProcessingEventArgs> MobilePurchaseManager::OpenPurchase(std::string_view productId) const {
    for (const auto& [key, verification] : _verifications)
        if (verification.purchase.ProductId == productId) return verification.purchase;
    return {};
}

// The verdict on an earlier offer's key ends the wait too, but has not bought this one.
void MobilePurchaseManager::AwaitResult(const PurchaseParams& purchase, const std::string& key) {
    // If the product is still open under key A and the player now buys an offer with key B, the
    // wait is for A. Its success then gives OnResult(false), since B has not been bought.
    const auto verdict =
        _events->OnPurchaseVerificationCompleted.Where([key](auto& verdict) { return verdict.Signature == key; })
            .Select([isOwn = key == purchase.GeneratedKey](auto& verdict) { return verdict.Success && isOwn; });
    // A failure carries no key, so it is matched by product.
    const auto failure =
        _events->OnPurchaseFail.Where([id = purchase.ProductId](auto& failure) { return failure.ProductId == id; })
            .Select([](auto&) { return false; });
    const auto silence = _events->OnVerificationOverdue.WhereEquals(key).Select([](auto&) { return false; });
    // The first of the three ends the wait, so OnResult runs once. A verdict that follows the
    // timeout no longer reaches this caller, though Confirm still handles it.
    verdict.Merge(failure).Merge(silence).Take(1).Subscribe(*this, [this, purchase](bool success) {
        if (success && purchase.Goods) _ending->Celebrate(purchase.Goods);
        if (purchase.OnResult) purchase.OnResult(success);
    });
}

void MobilePurchaseManager::Verify(const PurchaseProcessingEventArgs& purchase) {
    // A purchase that is sent again finds its old entry here and reuses it.
    Verification& verification = _verifications[purchase.Signature];
    verification.purchase = purchase;
    // Running out of time only announces the delay. The entry stays, so a late verdict can still
    // be confirmed, and another Buy of the product sends the same receipt again.
    verification.verdict.Begin([this, key = purchase.Signature] { _events->OnVerificationOverdue.Execute(key); },
                               VerdictTimeout, TimeKind::Real);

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
    // Noted before the entry is looked up, so that a sold key is refused later even if this run
    // has no entry for it.
    if (verdict.Success) _soldKeys.insert(verdict.Signature);
    // Extracting frees the product for a new purchase, while the node keeps the purchase alive for
    // the lines below.
    auto verified = _verifications.extract(verdict.Signature);
    if (!verified) return;
    const PurchaseProcessingEventArgs& purchase = verified.mapped().purchase;
    const StoreProduct* product = Store::Get().Find(purchase.ProductId);
    // Another receipt means that the store now holds a different purchase of this product, which
    // has to wait for its own verdict.
    if (product && product->receipt == purchase.StoreReceipt) Store::Get().Confirm(purchase.ProductId);
}

}
