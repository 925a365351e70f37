/*
 * Sends a flying object from each collected symbol to its counter, waits until all have landed,
 * then publishes the new collections and calls the engine back. The work is a routine owned by
 * _visit, so CleanUp can end it at any wait. Collections without a place, symbols or a usable
 * template get no flight, but are still part of what is published.
 */
#include "app/machine/handlers/CollectionFlights.h"

#include "app/machine/session/SlotEngineController.h"
#include "app/ui/flights/FlyingObject.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/hud/popups/SlotUtils.h"
#include "runtime/templates/Template.h"

#include <set>

namespace App {

namespace {

constexpr double FlightInterval = 0.07; // seconds; all at once their sounds would add up

// Compares the squared length, which spares the root: anything within 0.00001 of the origin counts
// as no place.
bool IsNowhere(Vec3 place) {
    return place.x * place.x + place.y * place.y + place.z * place.z < 1e-10f;
}

}

void CollectionFlights::Listen() {
    _session.SlotEngineAPI().collectionWonDataCallback =
        Bound(_session, [this](int, const Collections& collections, const std::function<void()>& whenShown) {
            Runtime::StartRoutine(_visit, FlyCollections(collections, whenShown));
        });
}

// Both parameters are taken by value because the routine runs on over many frames after the
// engine's call has returned.
Routine CollectionFlights::FlyCollections(Collections collections, std::function<void()> whenShown) {
    // Run 1 may still be waiting when run 2 raises the counter to 2. Run 1 then finds that 1 is
    // not 2 and leaves the dictionary alone, but still calls whenShown.
    const int change = ++_collectionChanges;
    // Shared with the landing callbacks, which may come after this routine has been ended.
    auto inFlight = std::make_shared<std::set<int>>();
    for (auto& [counter, collection] : collections) {
        if (IsNowhere(collection.textLocation) || collection.symbolLocations.empty()) continue;
        auto flyer = co_await SlotEngine::AddressablesManager::Instance().FindAddressable<Template>(
            fmt::format("Collections/{}/{}_CollectionObject", _session.MachineToLoad(),
                        SlotEngine::SlotUtils::GetCollectionFlyingObjectName(counter)));
        if (!flyer || !flyer->Root().Get<FlyingObject>()) continue;
        for (Vec3 symbol : collection.symbolLocations) {
            // One above the highest number still in flight: with 0 and 2 on their way the next is
            // 3, so no two flights share an entry.
            const int flight = inFlight->empty() ? 0 : *inFlight->rbegin() + 1;
            inFlight->insert(flight);
            FlyingObjectManager::StartFlyingObjectSequence(
                flyer->Root(), symbol, collection.textLocation, &_session.Object(), _diContainer.Get(),
                [inFlight, flight](SceneObject&) { inFlight->erase(flight); });
            co_await Seconds(FlightInterval);
        }
    }
    while (!inFlight->empty())
        co_await NextFrame();
    if (change == _collectionChanges)
        _session.CollectionDictionary.Set(std::make_shared<const Collections>(std::move(collections)));
    whenShown();
}

}
