// Collected symbols fly to their counters, which move when the last has landed, unless they show another bet's by then.
// Their look is the machine's template "Collections/<machine>/<counter>_CollectionObject".
#pragma once

#include "app/Runtime.h"
#include "engine/core/signals/Types.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

class SlotEngineController;

class CollectionFlights {
public:
    using Collections = OrderedMap<KVR::SlotEngine::Client::TextLocationId, KVR::SlotEngine::Client::CollectionData>;

    explicit CollectionFlights(SlotEngineController& session) : _session(session) {}
    void Listen();
    void CleanUp() { _visit.EndOwned(); } // the machine is left

private:
    Routine FlyCollections(Collections collections, std::function<void()> whenShown);

    SlotEngineController& _session; // whose part it is, and with which it ends
    Injected<Container> _diContainer;
    Owner _visit;
    int _collectionChanges = 0;
};

}
