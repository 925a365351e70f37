// Products of the device's store, also those that the server did not name at the start.
#pragma once

#include "app/features/purchases/PurchaseEvents.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

class PurchaseProductFetcher : public IInitializable, public Owner {
public:
    using Products = std::vector<const StoreProduct*>;

    void Initialize() override;

    // Fetches what the catalogue lacks first. The callback gets no products when that fails.
    void FetchProductsData(std::vector<std::string> productIds, std::function<void(Products)> callback);
    Products GetProducts(const std::vector<std::string>& productIds) const; // in their order; none for an unknown one

private:
    Routine Fetch(std::vector<std::string> missing, std::function<void(bool)> done);

    Injected<PurchaseEvents> _events;
    Store* _storeController = nullptr;
    bool _isFetchPending = false;
};

}
