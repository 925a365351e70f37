// Which slot machine is open, how far it has loaded, and whether it plays.
//
//     _slotMachineManager->StartMachine(machine);
//     _slotMachineManager->CloseMachine().Execute();
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

namespace App {

struct MachineData;

enum class MachineLoadingState { None, Started, ObjectsLoaded, SeatTaken, Ready };

class ISlotMachineManager {
public:
    virtual ~ISlotMachineManager() = default;

    // Another machine is closed first. For the one that is open, nothing happens.
    virtual void LoadMachine(std::shared_ptr<const MachineData> machine, bool showLoader) = 0;
    void StartMachine(std::shared_ptr<const MachineData> machine) { LoadMachine(std::move(machine), true); }
    virtual void EnterIntoFirstMachine() = 0;

    Command<>& CloseMachine() { return _closeMachine; }   // and back to the lobby; also while it loads
    Command<>& MachineOpened() { return _machineOpened; } // the loading view has gone
    // For features with music of their own: as long as somebody keeps one, the machine makes no sound. The command
    // tells of it, and can silence the machine too.
    [[nodiscard]] virtual std::shared_ptr<void> HoldSilence() = 0;
    virtual bool IsSilenceHeld() const = 0;
    Command<bool>& ForceMuteAudio() { return _forceMuteAudio; }

    Property<bool>& IsInMachine() { return _isInMachine; } // or loading one, or leaving it
    Property<std::optional<int64_t>>& ActiveMachineId() { return _activeMachineId; }
    Property<App::MachineLoadingState>& MachineLoadingState() { return _machineLoadingState; }
    Property<bool>& IsSeatTaken() { return _isSeatTaken; }
    Property<bool>& HasMachineFullyFinishedLoading() { return _hasMachineFullyFinishedLoading; }
    Property<bool>& IsGamePlaying() { return _isGamePlaying; } // from the bet until the last game of its round
    // The reels stand, the round is paid, no celebration plays or is due. Also without a machine.
    const Property<bool>& IsAtRest() const { return _isAtRest; }
    std::string_view WhatRuns() const { // for those who wait for its rest; "" at rest
        if (_isAtRest.Value()) return {};
        return _isGamePlaying.Value() ? "the round to end" : "the win to be celebrated";
    }
    Property<bool>& IsReelSpinning() { return _isReelSpinning; }
    Property<bool>& IsInFreeSpins() { return _isInFreeSpins; }
    Property<bool>& PauseSpinning() { return _pauseSpinning; } // the connection is lost
    Property<bool>& HideUI() { return _hideUI; }               // a bonus game takes the whole screen
    Property<bool>& IsUILoaded() { return _isUILoaded; }       // no machine opens before its overlay is there
    // Ids for the lobby to act on; 0 is none.
    Property<int64_t>& MachineWaitingToOpen() { return _machineWaitingToOpen; }
    Property<int64_t>& MachineWaitingToScrollToIt() { return _machineWaitingToScrollToIt; }

    bool IsMachineLoading = false; // the seat is asked for, and not yet taken
    int AutoPlayDelay = 0;

    // --- for the session: the steps of the loading bar, and the moment shortly before each one's end
    virtual void MachineScreenLoaded() = 0;
    virtual void SeatTaken() = 0;
    virtual void MachineReady() = 0;
    void SetAtRest(bool isAtRest) { _isAtRest.Set(isAtRest); }
    Command<>& ConfigureMachine() { return _configureMachine; }

private:
    Command<> _closeMachine, _machineOpened, _configureMachine;
    Command<bool> _forceMuteAudio;
    Property<bool> _isInMachine, _isSeatTaken, _hasMachineFullyFinishedLoading, _isGamePlaying, _isReelSpinning,
        _isInFreeSpins, _pauseSpinning, _hideUI, _isUILoaded;
    Property<bool> _isAtRest{true};
    Property<std::optional<int64_t>> _activeMachineId;
    Property<App::MachineLoadingState> _machineLoadingState;
    Property<int64_t> _machineWaitingToOpen, _machineWaitingToScrollToIt;
};

}
