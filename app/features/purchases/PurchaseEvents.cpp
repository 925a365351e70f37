/*
 * Turns the store's callbacks and the server's verdicts into events, and keeps track of which key
 * belongs to which purchase. PurchaseStarted saves the key, ProcessPurchase finds it when the
 * store delivers, Process announces the purchase for verification, and the verdict deletes it. The
 * saved keys outlive the run; _underVerification and _decided do not, so a purchase delivered
 * after a restart is verified again.
 */
#include "app/features/purchases/PurchaseEvents.h"

#include "app/core/start/Services.h"
#include "runtime/data/Settings.h"

namespace App {

REGISTER_SERVICE(App, PurchaseEvents)

namespace {

// One setting for each product, so a product has at most one pending key.
std::string KeySetting(std::string_view productId) {
    return "PendingProductKey." + std::string(productId);
}

}

std::string PurchaseEvents::PendingKey(std::string_view productId) {
    return Settings::Protected().Text(KeySetting(productId));
}

void PurchaseEvents::PurchaseStarted(const std::string& productId, const std::string& key) {
    // What is paid for already keeps its key.
    if (!IsUnderVerification(productId)) {
        Settings::Protected().SetText(KeySetting(productId), key);
        Settings::Protected().Save(); // the store's own dialog may be the end of this run
    }
    OnPurchaseStarted.Execute({productId, key});
}

// The product is compared as well, since another one may be under verification with the same key.
bool PurchaseEvents::IsUnderVerification(std::string_view productId) const {
    const auto purchase = _underVerification.find(PendingKey(productId));
    return purchase != _underVerification.end() && purchase->second == productId;
}

void PurchaseEvents::RestorePurchase(const std::string& productId, const std::string& receipt, const std::string& key) {
    OnPurchaseRecoveryStarted.Execute();
    Process({productId, receipt, key});
}

void PurchaseEvents::PurchaseVerificationCompleted(bool success, const std::string& productId, const std::string& key,
                                                   const std::string& seller) {
    if (!_decided.insert(key).second) return; // the same answer again
    _underVerification.erase(key);
    // A newer offer may have saved its own key meanwhile: a late verdict on A must not delete B.
    if (PendingKey(productId) == key) Settings::Protected().Delete(KeySetting(productId));
    // Comes last, so that a listener who buys again at once finds the old key already cleared.
    OnPurchaseVerificationCompleted.Execute({success, productId, key, seller});
}

Observable<PurchaseVerificationCompletedEventArgs> PurchaseEvents::OnSold(std::string seller) const {
    return OnPurchaseVerificationCompleted.Where(
        [seller](auto& verdict) { return verdict.Success && verdict.Seller == seller; });
}

void PurchaseEvents::Process(const PurchaseProcessingEventArgs& purchase) {
    // A purchase sent again gets a new verdict on the same key, which would otherwise be dropped
    // as a repetition.
    _decided.erase(purchase.Signature);
    _underVerification[purchase.Signature] = purchase.ProductId;
    OnPurchaseProcessing.Execute(purchase);
}

void PurchaseEvents::OnInitialized() {
    OnInitializationSuccess.Execute({&Store::Get()});
}

void PurchaseEvents::OnInitializeFailed(PurchaseFault reason, const std::string& message) {
    OnInitializationFail.Execute({reason, message});
}

StoreListener::Answer PurchaseEvents::ProcessPurchase(const StoreProduct& product) {
    const std::string key = PendingKey(product.id);
    // Without a key there is nothing to ask the server, for instance when a verdict has already
    // deleted it, so the store may close the purchase.
    if (key.empty()) return Answer::Complete;
    if (!IsUnderVerification(product.id)) Process({product.id, product.receipt, key}); // unless recovery was first
    // Keeps the purchase open in the store until MobilePurchaseManager::Confirm closes it after
    // the verdict.
    return Answer::Pending;
}

void PurchaseEvents::OnPurchaseFailed(const PurchaseFailure& failure) {
    OnPurchaseFail.Execute({failure.productId, failure});
}

}
