#include "app/core/start/Bindings.h"

#include "app/machine/ISlotMachineManager.h"

namespace App {

namespace {

struct IdleSlotMachineManager final : ISlotMachineManager {
    const Property<bool>& IsInMachine() const override { return isInMachine; }
    Command<>& CloseMachine() override { return closeMachine; }

    Property<bool> isInMachine;
    Command<> closeMachine;
};

}

void BindPreventMachineExitService(Container&) {}

void BindSlotMachineManager(Container& services) {
    services.Bind<IdleSlotMachineManager>().As<ISlotMachineManager>();
}

void BindMachineDownloadManager(Container&) {}

void BindMachineLockManager(Container&) {}

void BindStateManager(Container&) {}

}
