#include "app/core/start/Bindings.h"

#include "app/machine/ISlotMachineManager.h"
#include "app/machine/access/IMachineDownloadManager.h"
#include "app/machine/access/IMachineLockManager.h"
#include "app/machine/overlay/IMachineUIController.h"
#include "app/machine/session/IBetService.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/machine/state/StateManager.h"

namespace App {

namespace {

struct IdleSlotMachineManager final : ISlotMachineManager {
    void LoadMachine(std::shared_ptr<const MachineData>, bool) override {}
    void EnterIntoFirstMachine() override {}
    void MachineScreenLoaded() override {}
    void SeatTaken() override {}
    void MachineReady() override {}
};

struct IdleMachineDownloadManager final : IMachineDownloadManager {
    float DownloadProgress(const std::string&) const override { return 100; }
    bool IsDownloading(const std::string&) const override { return false; }
    void MarkAsDownloaded(const std::string&) override {}
    bool IsMachineCached(const std::string&) override { return true; }
    void StartDownloading(const std::string&, OnProgress, std::function<void()>) override {}
    void AbortSingleRequestLaunch() override {}
    void SetPendingDownload(const std::string&, OnProgress) override {}
};

struct IdleMachineLockManager final : IMachineLockManager {
    bool IsLocked(int64_t) const override { return false; }
    void UnlockMachine(int64_t) override {}
};

}

void BindPreventMachineExitService(Container& services) {
    services.Bind<PreventMachineExitService>().As<PreventMachineExitService, IInitializable>();
}

void BindSlotMachineManager(Container& services) {
    services.Bind<IdleSlotMachineManager>().As<ISlotMachineManager>();
}

void BindMachineDownloadManager(Container& services) {
    services.Bind<IdleMachineDownloadManager>().As<IMachineDownloadManager>();
}

void BindMachineLockManager(Container& services) {
    services.Bind<IdleMachineLockManager>().As<IMachineLockManager>();
}

void BindStateManager(Container& services) {
    services.Bind<StateManager>().As<IStateManager, IInitializable>();
}

void BindBetService(Container& services) {
    services.BindNone<IBetService>();
}

void BindMachineUIController(Container& services) {
    services.BindNone<IMachineUIController>();
}

}
