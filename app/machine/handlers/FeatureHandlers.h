// Which feature the engine plays. It does so by itself, with its own popups; the app only has to know.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Assets.h"
#include "runtime/core/Routine.h"
#include "runtime/core/SceneObject.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

#include <optional>

namespace KVR::SlotEngine::Client {
class SlotEngineAPI;
}

namespace App {

namespace SlotEngine = KVR::SlotEngine::Client;

class ISlotMachineManager;
class SlotEngineController;

class BaseSlotHandler : public Owner {
public:
    virtual void Listen(SlotEngineController& session) = 0; // once
    virtual void CleanUp() = 0;                             // the machine is left
};

// From the end of their first popup to the end of their last.
class FreeSpinsHandler : public BaseSlotHandler {
public:
    void Listen(SlotEngineController& session) override;
    void CleanUp() override;
    bool IsNested() const { return _open > 1; }

    Property<bool> IsInFreeSpins;

private:
    int _open = 0; // free spins may win others, which have popups of their own
};

class JackpotsHandler : public BaseSlotHandler {
public:
    void Listen(SlotEngineController& session) override;
    void CleanUp() override { IsWaitingForJackpotPopup.Set(false); }

    Property<bool> IsWaitingForJackpotPopup;
};

class ChoicesHandler : public BaseSlotHandler {
public:
    void Listen(SlotEngineController& session) override;
    void CleanUp() override;

    Property<bool> IsInChoices;
    std::optional<int> SelectedIndex; // from 0; until the next request has taken it along
};

// Picks that win further picks count as one game.
class PickemHandler : public BaseSlotHandler {
public:
    void Listen(SlotEngineController& session) override;
    void CleanUp() override;

    Property<bool> IsInPickem;

private:
    Injected<ISlotMachineManager> _slotMachineManager;
    bool _waitForExitPopup = false;
};

class WheelHandler : public BaseSlotHandler {
public:
    void Listen(SlotEngineController& session) override;
    void CleanUp() override { IsInWheel.Set(false); }

    Property<bool> IsInWheel;

private:
    void SetInWheel(bool isInWheel);

    Injected<ISlotMachineManager> _slotMachineManager;
};

// Respins run without the player. At their end the machine's own animation plays, if it has one; then their summary.
class RespinHandler : public BaseSlotHandler {
public:
    void Listen(SlotEngineController& session) override;
    void CleanUp() override;

    Property<bool> IsInRespins;
    bool AreDue = false; // the round's answer has brought some; they begin when its reels have landed

private:
    void OnAwarded(int respins);
    Routine LoadWinAnimation();
    Routine Celebrate();
    void End();

    Ref<SlotEngineController> _session;
    int64_t _amount = 0; // of respins, as awarded last
    Ref<SceneObject> _winAnimation;
    bool _isWinAnimationAskedFor = false;
    bool _holdsSpin = false;
    Owner _visit;
};

}
