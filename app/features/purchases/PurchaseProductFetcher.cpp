/*
 * Looks up store products by id and asks the store for those it lacks. The controller arrives with
 * the purchase initialization event; until then GetProducts gives only nulls and FetchProductsData
 * answers with an empty list. A request with gaps starts the Fetch routine, and when that succeeds
 * the ids are looked up again for the callback.
 */
#include "app/features/purchases/PurchaseProductFetcher.h"

#include "app/core/start/Services.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, PurchaseProductFetcher)

void PurchaseProductFetcher::Initialize() {
    _events->OnInitializationSuccess.Subscribe(
        *this, [this](const PurchaseInitializationSuccessEventArgs& ready) { _storeController = ready.Controller; });
}

PurchaseProductFetcher::Products PurchaseProductFetcher::GetProducts(const std::vector<std::string>& productIds) const {
    Products products;
    for (const std::string& id : productIds)
        products.push_back(_storeController ? _storeController->Find(id) : nullptr);
    return products;
}

void PurchaseProductFetcher::FetchProductsData(std::vector<std::string> productIds,
                                               std::function<void(Products)> callback) {
    if (!_storeController) return callback({});
    // A set, so an id asked for twice goes to the store once.
    std::set<std::string> missing;
    for (const std::string& id : productIds)
        if (!_storeController->Find(id)) missing.insert(id);
    if (missing.empty()) return callback(GetProducts(productIds));
    StartRoutine(*this, Fetch({missing.begin(), missing.end()}, [this, productIds, callback](bool success) {
        callback(success ? GetProducts(productIds) : Products());
    }));
}

Routine PurchaseProductFetcher::Fetch(std::vector<std::string> missing, std::function<void(bool)> done) {
    // One store fetch at a time: nothing suspends between the end of this wait and setting the
    // flag.
    while (_isFetchPending)
        co_await NextFrame();
    _isFetchPending = true;
    Log::Info("Purchasing: Fetching additional products from store");
    bool success = false;
    try {
        success = co_await _storeController->Fetch(std::move(missing));
    } catch (const AsyncError& error) {
        Log::Error("Purchasing: Could not fetch items from store: {}, {}", EnumName(PurchaseFault::Unavailable),
                   error.what());
    }
    // Cleared after a caught error too, and before done, whose callback may start the next fetch.
    _isFetchPending = false;
    done(success);
}

}
