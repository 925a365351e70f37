/*
 * Dresses the button of a wheel game and starts the wheel, either when the button is released or
 * when a delay runs out. A button handed over by signal wears the last sprite that was found, and
 * in a mode defined as a wheel game it stays disabled until the delay is over. Both ways to start
 * go through one handler, where the spin state lets just the first one through. Leaving the level
 * or completing the wins resets all this for the next wheel.
 */
#include "engine/hud/wheel/WheelSpinButtonManager.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Localization.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

using enum SpriteName;

EXPOSE(WheelSpinButtonManager, Component, spinStartDelay)

void WheelSpinButtonManager::Awake() {
    namespace Events = Project::WheelSpinButtonManager;
    auto& hub = SignalHub::Global();
    hub.AddListener<Events::SetSpinButtonEvent>(*this, &WheelSpinButtonManager::SetSpinButton);
    hub.AddListener<Events::SpinButtonDownEvent>(*this, &WheelSpinButtonManager::OnSpinButtonDown);
    hub.AddListener<Events::SpinButtonUpEvent>(*this, &WheelSpinButtonManager::OnSpinButtonUp);
    hub.AddListener<Events::SpinButtonUpAsButtonEvent>(*this, &WheelSpinButtonManager::OnSpinButtonUpAsButton);
    hub.AddListener<Project::Localization::SpritesChangedSignal>(*this, [this](const SpriteTable& sprites) {
        buttonSprites = sprites;
        Wear(lastSpriteName);
    });
    hub.AddListener<Project::UI::WinsCompletedSignal>(*this, &WheelSpinButtonManager::Reset);
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, &WheelSpinButtonManager::Reset);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, &WheelSpinButtonManager::Reset);
    hub.AddListener<Project::UI::SetTurboSpeedSignal>(*this, [this](float speed) { turboSpeed.Set(speed); });
}

Routine WheelSpinButtonManager::Initialize(Machine machine) {
    _definition = machine.sdf->root;
    co_return;
}

void WheelSpinButtonManager::SetSpinButton(WheelSpinButton& button) {
    spinButton = &button;
    Wear(lastSpriteName);
    auto wheel = _definition ? _definition->Definition<SDF::WheelGameDefinition>(ShownMode()) : nullptr;
    if (!wheel) return;
    button.DisableButton();
    // The definition counts in milliseconds: 1500 gives 1.5 seconds before turbo speed is applied,
    // and without a value spinStartDelay is used.
    StartRoutine(DelaySpin(turboSpeed.Seconds(float(wheel->spin_start_delay.value_or(spinStartDelay)) / 1000)));
}

Routine WheelSpinButtonManager::DelaySpin(float seconds) {
    co_await turboSpeed.Wait(seconds);
    while (Engine::Get().IsPaused())
        co_await NextFrame();
    // Tested again, since the button may have gone during the wait.
    if (!spinButton) co_return;
    spinButton->EnableButton();
    OnSpinButtonUpAsButton();
}

void WheelSpinButtonManager::OnSpinButtonDown() {
    auto sprite = TakeSprite(wheelSpinState == WheelSpinState::IDLE ? SpinSpriteDown : StopSpinningSpriteDown);
    if (spinButton) spinButton->SetMouseDown(sprite);
}

void WheelSpinButtonManager::OnSpinButtonUp() {
    auto sprite = TakeSprite(wheelSpinState == WheelSpinState::IDLE ? SpinSpriteUp : StopSpinningSpriteUp);
    if (spinButton) spinButton->SetMouseUp(sprite);
}

void WheelSpinButtonManager::OnSpinButtonUpAsButton() {
    // The state changes before the sprite is chosen, so the first release already shows the stop
    // sprite. A second one finds SPINNING and starts nothing.
    bool starts = std::exchange(wheelSpinState, WheelSpinState::SPINNING) == WheelSpinState::IDLE;
    OnSpinButtonUp();
    if (starts) SignalManager::Get().OnSpinWheel();
}

void WheelSpinButtonManager::Reset() {
    // A delay that is still running would otherwise start the wheel after the reset.
    StopRoutines();
    Wear(SpinSpriteUp);
    wheelSpinState = WheelSpinState::IDLE;
}

void WheelSpinButtonManager::Wear(SpriteName name) {
    auto sprite = TakeSprite(name);
    if (spinButton) spinButton->SetMouseUpSprite(sprite);
}

Asset<Sprite> WheelSpinButtonManager::TakeSprite(SpriteName name) {
    auto sprite = FindSprite(buttonSprites, name);
    // A name without a sprite is not remembered, so a later sprite table is asked for one that was
    // found before.
    if (sprite) lastSpriteName = name;
    return sprite;
}

}
