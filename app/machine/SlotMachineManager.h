// Opens machines behind the loading view, whose bar follows the session's steps. It talks to neither server nor engine.
#pragma once

#include "app/machine/ISlotMachineManager.h"
#include "app/net/models/LobbyData.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace KVR::SlotEngine::Client::SDF {
struct SpinResult;
}

namespace App {

class IBIManager;
class ILoadingManager;
class IMachineDataManager;
class IStateManager;
struct SlotMachineModel;
struct SmartfoxConnectionState;
struct ZoneLoginResponse;

class SlotMachineManager : public ISlotMachineManager, public IInitializable, public Owner {
public:
    SlotMachineManager();
    ~SlotMachineManager() override;
    void Initialize() override;

    void LoadMachine(MachinePtr machine, bool showLoader) override;
    void EnterIntoFirstMachine() override;
    void MachineScreenLoaded() override;
    void SeatTaken() override;
    void MachineReady() override;
    std::shared_ptr<void> HoldSilence() override;
    bool IsSilenceHeld() const override { return !_silence.expired(); }

    void SetForceMuteAudio(bool mute) { ForceMuteAudio().Execute(mute); }
    std::string GetGameType() const; // of the bonus that LastSpinResult begins with; "" without one
    std::shared_ptr<const KVR::SlotEngine::Client::SDF::SpinResult> LastSpinResult;

private:
    void Open(MachinePtr machine, bool showLoader);
    Routine SwitchTo(MachinePtr machine, bool showLoader);
    void SetProgressCompleted(float progress, float duration);
    void OnOpened();
    void AbortOpening();
    void OnLeft();

    Injected<SlotMachineModel> _slotMachineModel;
    Injected<ILoadingManager> _loadingManager;
    Injected<IBIManager> _biManager;
    Injected<IMachineDataManager> _machineDataManager;
    Injected<IStateManager> _stateManager;
    Injected<IResponseService<ZoneLoginResponse>> _zoneLoginResponseService;
    Injected<SmartfoxConnectionState> _smartfoxConnectionState;

    int _minLoadTime = 0;            // seconds that the loading view stays at least
    std::shared_ptr<Owner> _opening; // what a load waits for; none once it is over
    RoutineHandle _switching;
    std::weak_ptr<void> _silence;
};

}
