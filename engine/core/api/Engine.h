// The context of the loaded machine, for all of the engine.
#pragma once

#include "engine/hud/IPopupManager.h"
#include "engine/wins/IWinAnimationsController.h"
#include "runtime/core/Routine.h"
#include "runtime/core/World.h"

#include <string>

namespace KVR::SlotEngine::Client {

class Engine : public FrameSystem {
public:
    static Engine& Get() { return World::Get().System<Engine>(); }

    Engine();
    void Initialize(int gameId, const std::string& gameName); // for each machine that is loaded
    void Dispose();                                           // when all are unloaded

    // Routines and subscriptions of those who have no component. They end when the machines are unloaded.
    Owner& Machine() { return _machine; }

    // The spin is held while the machine's popups or the app want it; neither lets go for the other.
    void PauseSlot(bool pause);
    void PauseSlotForApp(bool pause);
    bool IsPaused() const { return _isPausedByPopup || _isPausedByApp; }
    bool CanAutoSpin() const { return !IsPaused() && !HoldsAutoSpins; } // no bet is placed unseen
    void StopPressed();                                                 // while the reels spin

    int GameId = 0;
    std::string GameName;
    std::string SpinMode = "main"; // see ShownMode
    // None as long as nobody has made one.
    std::unique_ptr<Popups::IPopupManager> PopupManager;
    std::unique_ptr<IWinAnimationsController> WinAnimationsController;

    bool IsAutoSpin = false;              // spins are left
    bool HoldsAutoSpins = false;          // the app lets none of them begin
    bool IsStopPressedForTheTurn = false; // since the reels last started or stopped
    Subject<> OnCollectBonus;             // a bonus's summary asks the app to collect
    Subject<int> OnChoicesSelectedIndex;
    Subject<> OnStopPressed;

private:
    void ListenToSpins();
    void OnStep(FrameStep) override {}
    void OnWorldEnd() override { _machine.EndOwned(); }

    Owner _machine, _listeners;
    bool _isPausedByPopup = false, _isPausedByApp = false;
};

// Which of its modes the machine shows now: "main", free spins, a wheel... SpinModeManager changes it. Nobody keeps it:
// who is made or woken later would have missed the change.
inline const std::string& ShownMode() {
    return Engine::Get().SpinMode;
}

}
