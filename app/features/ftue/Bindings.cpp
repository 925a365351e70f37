#include "app/core/start/Bindings.h"

#include "app/features/ftue/IFtueManager.h"

namespace App {

namespace {

struct IdleFtueManager final : IFtueManager {
    bool IsActive() const override { return false; }
};

}

void BindFtueManager(Container& services) {
    services.Bind<IdleFtueManager>().As<IFtueManager>();
}

}
