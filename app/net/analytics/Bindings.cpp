#include "app/core/start/Bindings.h"

#include "app/net/analytics/IBIManager.h"

namespace App {

namespace {

struct IdleBIManager final : IBIManager {
    void SendBIEvent(std::string_view, std::string_view, std::string_view, TriggerType, bool) override {}
};

}

void BindBIManager(Container& services) {
    services.Bind<IdleBIManager>().As<IBIManager>();
}

void BindSmartfoxBI(Container&) {}

}
