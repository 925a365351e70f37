// What happens in the life of a purchase. It is also what the device's store talks to.
#pragma once

#include "app/Runtime.h"
#include "runtime/device/Store.h"
#include "runtime/streams/Command.h"

#include <map>
#include <set>
#include <string>

namespace App {

// A Signature is the key that the server issued with the offer. Neither it nor a receipt is ever logged.
struct PurchaseStartedEventArgs {
    std::string ProductId, Signature;
    bool operator==(const PurchaseStartedEventArgs&) const = default;
};
struct PurchaseProcessingEventArgs {
    std::string ProductId, StoreReceipt, Signature;
    bool operator==(const PurchaseProcessingEventArgs&) const = default;
};
struct PurchaseVerificationCompletedEventArgs {
    bool Success = false;
    std::string ProductId, Signature, Seller; // "wot" sells what the server's feature of that name offers
    bool operator==(const PurchaseVerificationCompletedEventArgs&) const = default;
};
struct PurchaseFailEventArgs {
    std::string ProductId;
    PurchaseFailure Description;
};
struct PurchaseInitializationSuccessEventArgs {
    Store* Controller = nullptr;
};
struct PurchaseInitializationFailEventArgs {
    PurchaseFault Error = PurchaseFault::Other;
    std::string Message;
};

class PurchaseEvents : public StoreListener, public Owner {
public:
    // The key is kept until the verdict, also beyond this run: the store may deliver the purchase in the next one.
    void PurchaseStarted(const std::string& productId, const std::string& key);
    void RestorePurchase(const std::string& productId, const std::string& receipt, const std::string& key);
    void PurchaseVerificationCompleted(bool success, const std::string& productId, const std::string& key,
                                       const std::string& seller = {});
    // Something of that seller's has been bought, also when its verdict comes late or after a restart, and when the
    // seller has another offer by then.
    Observable<PurchaseVerificationCompletedEventArgs> OnSold(std::string seller) const;
    static std::string PendingKey(std::string_view productId); // empty: none

    void OnInitialized() override;
    void OnInitializeFailed(PurchaseFault reason, const std::string& message) override;
    Answer ProcessPurchase(const StoreProduct& product) override;
    void OnPurchaseFailed(const PurchaseFailure& failure) override;

    Command<PurchaseProcessingEventArgs> OnPurchaseProcessing; // paid for, and to be verified
    Command<PurchaseStartedEventArgs> OnPurchaseStarted;
    Command<PurchaseInitializationSuccessEventArgs> OnInitializationSuccess;
    Command<PurchaseInitializationFailEventArgs> OnInitializationFail;
    Command<PurchaseFailEventArgs> OnPurchaseFail;
    Command<PurchaseVerificationCompletedEventArgs> OnPurchaseVerificationCompleted;
    Command<> OnPurchaseRecoveryStarted;
    // With its key: no verdict has come in time. The purchase stays open, and is sent again after the next login.
    Command<std::string> OnVerificationOverdue;

private:
    void Process(const PurchaseProcessingEventArgs& purchase);
    bool IsUnderVerification(std::string_view productId) const;

    std::map<std::string, std::string> _underVerification; // products, by key
    std::set<std::string> _decided;                        // keys
};

}
