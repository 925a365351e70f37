/*
 * Acts out a store whose products, prices and faults come from PlatformScript. Add fills the
 * product table for Initialize and Fetch; Buy gives a product a receipt, saves it and lets Deliver
 * hand it to the listener. The receipt marks the purchase as pending until Confirm clears it,
 * either at once, if the listener answers Complete, or when the game calls it later. Initialize
 * also delivers saved receipts, so a listener may meet a purchase from an earlier run.
 */
#include "runtime/device/Store.h"

#include "runtime/core/Random.h"
#include "runtime/data/Json.h"
#include "runtime/data/Settings.h"
#include "runtime/device/PlatformScript.h"

#include <fmt/format.h>

namespace Runtime {

namespace {

constexpr std::string_view PendingSetting = "Store.Pending"; // receipts by product

Json PendingReceipts() {
    std::string saved = Settings::Protected().Text(PendingSetting);
    return saved.empty() ? Json::Object() : Json::Parse(saved);
}

}

Async<bool> Store::Connect() {
    return PlatformScript::Get().Answer(PlatformCall::ConnectStore, [this] { return _isConnected = true; });
}

void Store::Initialize(std::vector<std::string> productIds, StoreListener& listener) {
    // Kept as a plain pointer, so the listener has to live for as long as answers can reach it.
    _listener = &listener;
    auto done = PlatformScript::Get().Answer(PlatformCall::InitializeStore, [this, productIds = std::move(productIds)] {
        const bool hasAccount = PlatformScript::Get().hasStoreAccount;
        // Products are added before OnInitialized is called, so the listener can already find them
        // there.
        if (hasAccount) Add(productIds);
        return hasAccount;
    });
    done.Then(
        _work,
        [this](bool hasAccount) {
            if (!hasAccount) {
                if (_listener) _listener->OnInitializeFailed(PurchaseFault::NoAccount, "nobody is signed in to it");
                return;
            }
            if (_listener) _listener->OnInitialized();
            const Json pending = PendingReceipts();
            for (std::size_t i = 0; i < pending.View().Count(); ++i) {
                std::string id(pending.View().KeyAt(i));
                auto product = _products.find(id);
                // A receipt for a product that was not asked for is passed over, since there is
                // nothing to deliver it with.
                if (product == _products.end()) continue;
                product->second.receipt = pending[id].Text();
                Deliver(id);
            }
        },
        [this](const AsyncError& error) {
            if (_listener) _listener->OnInitializeFailed(PurchaseFault::Unavailable, error.what());
        });
}

void Store::Add(const std::vector<std::string>& productIds) {
    auto& prices = PlatformScript::Get().prices;
    for (const std::string& id : productIds) {
        // A product that is known already is updated in place and keeps its receipt, so fetching
        // it again does not lose a pending purchase.
        StoreProduct& product = _products[id];
        product.id = id;
        product.currency = "USD";
        if (auto price = prices.find(id); price != prices.end()) {
            product.amount = price->second;
            // Two decimals: 4.99 becomes "$4.99", and 5 becomes "$5.00".
            product.price = fmt::format("${:.2f}", product.amount);
        }
    }
}

const StoreProduct* Store::Find(std::string_view productId) const {
    auto found = _products.find(productId);
    return found == _products.end() ? nullptr : &found->second;
}

Async<bool> Store::Fetch(std::vector<std::string> productIds) {
    return PlatformScript::Get().Answer(PlatformCall::FetchProducts, [this, productIds = std::move(productIds)] {
        Add(productIds);
        return true;
    });
}

void Store::Buy(std::string productId) {
    PlatformScript& script = PlatformScript::Get();
    After(
        _work, script.delay,
        [this, &script, id = std::move(productId)] {
            // All checks run when the delay is over, not at the call. Of two quick purchases of
            // one product, the second fails with AlreadyPending unless the first is confirmed by
            // then.
            auto found = _products.find(id);
            if (found == _products.end())
                return Fail({id, PurchaseFault::UnknownProduct, "the store does not sell it"});
            if (!found->second.receipt.empty())
                return Fail({id, PurchaseFault::AlreadyPending, "an earlier purchase is not confirmed yet"});
            if (script.purchaseFault) return Fail({id, *script.purchaseFault, "as the script says"});
            // The random number is written as 16 hexadecimal digits, filled up with zeros: 255 for
            // "coins" gives "coins-00000000000000ff".
            found->second.receipt = fmt::format("{}-{:016x}", id, Random().Next());
            // Comes before Deliver, so the receipt is on record before the listener acts on it.
            SavePending();
            Deliver(id);
        },
        TimeKind::Real);
}

void Store::Deliver(const std::string& productId) {
    // The product must be in the table, or at() throws; both callers have looked it up before.
    if (_listener && _listener->ProcessPurchase(_products.at(productId)) == StoreListener::Answer::Complete)
        Confirm(productId);
}

void Store::Fail(PurchaseFailure failure) {
    if (_listener) _listener->OnPurchaseFailed(failure);
}

void Store::Confirm(std::string_view productId) {
    auto found = _products.find(productId);
    // Confirming twice, or a product that has nothing pending, changes nothing and saves nothing.
    if (found == _products.end() || found->second.receipt.empty()) return;
    found->second.receipt.clear();
    SavePending();
}

void Store::SavePending() const {
    // Starts from what is saved, so receipts of products that this run has not added are kept.
    Json pending = PendingReceipts();
    for (auto& [id, product] : _products) {
        if (product.receipt.empty())
            pending.Remove(id);
        else
            pending.Set(id, Json::Of(product.receipt));
    }
    Settings::Protected().SetText(PendingSetting, pending.View().Write());
}

Async<bool> Store::Restore() {
    return PlatformScript::Get().Answer(PlatformCall::RestorePurchases, [] { return true; }); // there are none
}

}
