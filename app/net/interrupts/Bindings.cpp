#include "app/core/start/Bindings.h"

#include "app/net/interrupts/ISlotMachineInterruptService.h"

namespace App {

namespace {

struct AtOnce final : ISlotMachineInterruptService {
    void RunEventWhenSlotEngineIdle(std::function<void()> action, std::function<bool()>, bool) override { action(); }
    void ShowMiniGamesWhenSlotEngineIdle(const std::vector<std::string>&) override {}
    void ShowDiroWhenSlotEngineIdle(const std::string&) override {}
};

}

void BindSlotMachineInterruptServices(Container& services) {
    services.Bind<AtOnce>().As<ISlotMachineInterruptService>();
}

}
