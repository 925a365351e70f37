/*
 * Turns a long press on the spin button into a run of automatic spins and leaves short presses to
 * the engine's button. A press starts two timers, one for the hold animation and one for the run,
 * and FinishPress stops both, whichever way the press ends. _blockButtonUp marks a press that has
 * been dealt with, so that the finger's later release is swallowed. Apart from that, a countdown
 * invites the player when the button has been idle, and LateUpdate picks the picture.
 */
#include "app/machine/hud/SlotSpinButton.h"

#include "app/features/ftue/IFtueManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "engine/core/signals/AutoSpin.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/draw/Layers.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(SlotSpinButton, SlotEngine::SpinButton, _autoButtonSprite, _autoButtonDownSprite, _ftueButtonUpSprite,
       _ftueButtonDownSprite)

namespace {

// Seconds.
constexpr double HoldAnimationAfter = 0.3, AutoSpinAfter = 1.25, LongestHold = 2;
constexpr double FirstCheckAfter = 0.5, CallToActionAfter = 3;

constexpr int EndlessSpins = 10000;
constexpr int OverCelebrations = 460; // see content/kit/layers.json

}

void SlotSpinButton::Awake() {
    SpinButton::Awake();
    _renderer = Get<SpriteRenderer>();
    // Kept so that Lift can put the button back where the template had it once a run is over.
    _order = _renderer->Order();
    for (auto* state : {&_slotEngineController->IsAutoSpin, &_slotMachineManager->HideUI()})
        state->Subscribe(*this, [this] { Lift(); });
    When(
        *this, [this] { return _slotEngineController->UIVisible(); },
        [this] { After(*this, FirstCheckAfter, [this] { CheckCallToAction(); }); });
    _slotEngineController->IsGamePlaying.Subscribe(*this, [this](bool isPlaying) {
        if (!isPlaying) return CheckCallToAction();
        Fire("idle");
        _callToAction.Stop();
    });
}

// A run of spins can be ended while its wins are celebrated.
void SlotSpinButton::Lift() {
    if (!_slotEngineController) return; // the app ends
    const bool isRun = _slotEngineController->IsAutoSpin.Value() && !_slotMachineManager->HideUI().Value();
    Object().SetLayer(isRun ? LayerNamed("UI") : 0);
    _renderer->SetOrder(isRun ? OverCelebrations : _order);
}

// Another mode has taken the button from under the finger.
void SlotSpinButton::OnDisable() {
    _isDown = _blockButtonUp = false;
    // Without this the timer of a hold could still start a run from a button that is no longer
    // there.
    FinishPress();
}

void SlotSpinButton::OnMouseDown() {
    if (Block) return;
    _isDown = true;
    _blockButtonUp = false;
    _callToAction.Stop();
    SpinButton::OnMouseDown();
    // The engine has had its press by now; what follows concerns only the hold, which has no
    // meaning during a round or the first-time experience.
    if (IsBusy() || _ftueManager->IsActive()) return;
    _pressTime = Time::Now();
    _holdAnimation.Stop();
    _holdAnimation = After(*this, HoldAnimationAfter, [this] {
        Fire("Start_hold");
        _isAnimating = true;
    });
    _autoSpinStart.Stop();
    // Let go after 0.2 seconds, a press shows no hold animation; after 0.8 it has shown one but is
    // still an ordinary release; at 1.25 the run starts and the release is swallowed.
    _autoSpinStart = After(*this, AutoSpinAfter, [this] {
        StartEndlessAutoSpin();
        FinishPress();
    });
}

void SlotSpinButton::OnMouseUpAsButton() {
    // Reads the mark without clearing it, since OnMouseUp is the one that uses it up.
    if (!_blockButtonUp && !Block) SpinButton::OnMouseUpAsButton();
}

void SlotSpinButton::OnMouseUp() {
    // Cleared even while blocked, or the button would keep its pressed picture.
    _isDown = false;
    if (Block) return;
    CheckCallToAction();
    if (std::exchange(_blockButtonUp, false)) return;
    Log::Info("SpinButton --- OnUP");
    FinishPress();
    SpinButton::OnMouseUp();
}

// Who slides off it wants neither a spin nor a run of them, however long the finger stays.
void SlotSpinButton::OnDrag(const PointerEvent& event) {
    if (_isDown && !HearsEveryTap() && !Get<Collider>()->Contains(event.world)) LetGo();
}

// Nothing more may start, though the finger's own release is still to come: something has covered the machine, for one.
void SlotSpinButton::LetGo() {
    // The release is played at once, and the mark is set after it because OnMouseUp clears it. If
    // a hold has already started a run, OnMouseUp returns early at the old mark and the run goes
    // on.
    OnMouseUp();
    _blockButtonUp = true;
}

bool SlotSpinButton::IsBusy() const {
    auto& session = *_slotEngineController;
    return session.IsGamePlaying.Value() || session.FreeSpinsHandler.IsInFreeSpins.Value() ||
           session.IsAutoSpin.Value();
}

void SlotSpinButton::StartEndlessAutoSpin() {
    SignalHub::Global().Dispatch<SlotEngine::Project::AutoSpin::AutoSpinButtonPressedSignal>(EndlessSpins);
    _blockButtonUp = true;
}

void SlotSpinButton::FinishPress() {
    // "Stop_hold" is fired only if the hold animation had begun and the press is younger than two
    // seconds; otherwise the button goes straight to "idle".
    Fire(std::exchange(_isAnimating, false) && Time::Now() - _pressTime < LongestHold ? "Stop_hold" : "idle");
    _autoSpinStart.Stop();
    _holdAnimation.Stop();
}

void SlotSpinButton::CheckCallToAction() {
    _callToAction.Stop();
    // Each call starts the three seconds anew, and the conditions are asked when they are over,
    // since a press or a round may have begun meanwhile.
    _callToAction = After(*this, CallToActionAfter, [this] {
        if (!_isDown && !IsBusy() && !Block) Fire("CTA");
    });
}

void SlotSpinButton::Fire(std::string_view trigger) {
    if (auto* animator = Get<Animator>(); animator && IsActiveAndEnabled()) animator->SetTrigger(trigger);
}

void SlotSpinButton::LateUpdate() {
    SpinButton::LateUpdate();
    if (Block) return;
    if (!IsOn()) {
        // LetGo clears _isDown, so this happens once for a press and not in every frame the button
        // is off.
        if (_isDown) LetGo();
        return;
    }
    // Comes after the engine's own LateUpdate so that these pictures win. The first-time
    // experience goes before automatic spins; in other cases the engine's picture stays.
    auto& session = *_slotEngineController;
    if (_ftueManager->IsActive() && !session.IsGamePlaying.Value())
        _renderer->SetSprite(_isDown ? _ftueButtonDownSprite : _ftueButtonUpSprite);
    else if (session.IsAutoSpin.Value() && !session.FreeSpinsHandler.IsInFreeSpins.Value())
        _renderer->SetSprite(_isDown ? _autoButtonDownSprite : _autoButtonSprite);
}

}
