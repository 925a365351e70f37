/*
 * Binds the blast interface in a container to an idle manager, whose Play, Buy and LogPlayButtonBi
 * have empty bodies.
 */
#include "app/core/start/Bindings.h"

#include "app/features/blast/IBlastManager.h"

namespace App {

namespace {

struct IdleBlastManager final : IBlastManager {
    void Play() override {}
    void Buy() override {}
    void LogPlayButtonBi(std::string_view, IBIManager::TriggerType) override {}
};

}

void BindBlastManager(Container& services) {
    services.Bind<IdleBlastManager>().As<IBlastManager>();
}

}
