#include "app/core/start/Bindings.h"

#include "app/lobby/providers/IProvidersManager.h"

namespace App {

namespace {

struct IdleProvidersManager final : IProvidersManager {
    void OpenLiveDealer() override {}
    void OpenLiveDealerGame(MachinePtr) override {}
    void Close() override {}
};

}

void BindProvidersManager(Container& services) {
    services.Bind<IdleProvidersManager>().As<IProvidersManager>();
}

}
