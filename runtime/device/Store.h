// What players buy with real money, in the store of the device's maker.
#pragma once

#include "runtime/core/Async.h"
#include "runtime/data/NamedEnum.h"

#include <map>

namespace Runtime {

struct StoreProduct {
    std::string id;
    std::string price;    // as the store writes it: "$4.99"
    double amount = 0;    // 4.99
    std::string currency; // "USD"
    std::string receipt;  // of a purchase that waits for Confirm: for protected settings, never for a log
};

NAMED_ENUM(PurchaseFault, Unavailable, UnknownProduct, Cancelled, Declined, AlreadyPending, Other, NoAccount)

struct PurchaseFailure {
    std::string productId;
    PurchaseFault reason = PurchaseFault::Other;
    std::string message;
};

// Of a class that derives from Owner. Nothing is called inside a call to the store.
class StoreListener {
public:
    enum class Answer {
        Complete, // the store ends the purchase
        Pending,  // Confirm will, once the receipt was checked
    };

    virtual ~StoreListener() = default;
    virtual void OnInitialized() = 0;
    virtual void OnInitializeFailed(PurchaseFault reason, const std::string& message) = 0;
    // Paid for: a moment ago, or in an earlier run that never confirmed it.
    virtual Answer ProcessPurchase(const StoreProduct& product) = 0;
    virtual void OnPurchaseFailed(const PurchaseFailure& failure) = 0;
};

class Store : public FrameSystem {
public:
    static Store& Get() { return World::Get().System<Store>(); }
    static constexpr bool TakesMoney = false; // PlatformScript answers in its place

    // The online services that it is a part of.
    Async<bool> Connect();
    bool IsConnected() const { return _isConnected; }

    void Initialize(std::vector<std::string> productIds, StoreListener& listener);
    const StoreProduct* Find(std::string_view productId) const; // none before Initialize has succeeded
    Async<bool> Fetch(std::vector<std::string> productIds);     // more products

    void Buy(std::string productId); // they can be bought again and again
    void Confirm(std::string_view productId);
    Async<bool> Restore(); // asks for what was bought on other devices; the listener gets it

    void OnStep(FrameStep) override {}
    void OnWorldEnd() override { _work.EndOwned(); }

private:
    void Add(const std::vector<std::string>& productIds);
    void Deliver(const std::string& productId);
    void Fail(PurchaseFailure failure);
    void SavePending() const;

    std::map<std::string, StoreProduct, std::less<>> _products;
    Ref<StoreListener> _listener;
    bool _isConnected = false;
    Owner _work;
};

}
