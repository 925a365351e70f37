#include "app/core/start/Bindings.h"

#include "app/ui/loading/ILoadingManager.h"

namespace App {

namespace {

struct IdleLoadingManager final : ILoadingManager {
    void DisplayCrownLoading(std::string_view) override {}
    void RemoveCrownLoading(std::string_view) override {}
};

}

void BindLoadingManager(Container& services) {
    services.Bind<IdleLoadingManager>().As<ILoadingManager>();
}

}
