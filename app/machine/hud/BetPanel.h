// The bet's part of a machine's controls: it answers a change, greys the button that has no further step, and gives way
// to the counter of free spins.
#pragma once

#include "app/machine/session/SlotEngineController.h"
#include "engine/hud/HudButtons.h"
#include "runtime/animation/Animator.h"

namespace App {

class Covers;
class IBetService;

class BetPanel : public Component {
protected:
    void Start() override;
    void LateUpdate() override { UpdateButtons(); } // a further step comes with another bet, or with a level

private:
    void OnBetChanged(double bet);
    void OnNewMaxBet();
    void UpdateButtons();
    void ShowFreeSpins(bool isInFreeSpins);

    Ref<Animator> _animator, _maxBetAnimator;
    Ref<SlotEngine::BetButton> _betIncreaseButton, _betDecreaseButton;
    std::vector<Ref<SceneObject>> _hideInFreeSpins, _showInFreeSpins;

    Injected<Covers> _covers;
    Injected<SlotEngineController> _slotEngineController;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IBetService> _betService;
    double _lastBet = 0;
};

// Answers a win.
class WinPanel : public Component {
protected:
    void Awake() override;

private:
    Ref<Animator> _animator;
    Injected<SlotEngineController> _slotEngineController;
};

}
