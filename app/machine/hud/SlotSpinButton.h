// The spin button of every machine. The engine decides what a press means; this one adds endless automatic spins after
// a long hold, an invitation when nothing happens, and pictures for automatic spins and for the first-time experience.
#pragma once

#include "app/machine/session/SlotEngineController.h"
#include "engine/hud/SpinButton.h"
#include "runtime/animation/Animator.h"

namespace App {

class IFtueManager;
class ISlotMachineManager;

class SlotSpinButton : public SlotEngine::SpinButton, public DragHandler {
public:
    void OnDrag(const PointerEvent& event) override;

protected:
    void Awake() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnMouseDown() override;
    void OnMouseUpAsButton() override;
    void OnMouseUp() override;

private:
    bool IsBusy() const; // with a round, or with a run of them
    void Lift();
    void LetGo();
    void StartEndlessAutoSpin();
    void FinishPress();
    void CheckCallToAction();
    void Fire(std::string_view trigger);

    Asset<Sprite> _autoButtonSprite, _autoButtonDownSprite, _ftueButtonUpSprite, _ftueButtonDownSprite;
    Injected<SlotEngineController> _slotEngineController;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IFtueManager> _ftueManager;

    Ref<SpriteRenderer> _renderer;
    TimerHandle _holdAnimation, _autoSpinStart, _callToAction;
    bool _isDown = false, _isAnimating = false;
    bool _blockButtonUp = false; // the hold has ended already, and its release must not stop what it has started
    double _pressTime = 0;
    int _order = 0;
};

}
