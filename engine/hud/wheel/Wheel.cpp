/*
 * Turns the disc through a chain of states: Spin winds it back and speeds it up, Update keeps it
 * turning, CalculatePrizeAngle fixes how far it still has to go, and DecelerateWheel eases it out
 * over what is left. Update only announces DECELERATING; the caller has to poll GetState and then
 * call DecelerateWheel, or the disc stands still in that state. degreesToPrize carries the
 * remaining way from one stage to the next.
 */
#include "engine/hud/wheel/Wheel.h"

#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/UI.h"
#include "engine/core/signals/Wheel.h"
#include "engine/reels/Reel.h"
#include "runtime/core/Log.h"
#include "runtime/core/Motion.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(Wheel, Component, spinSpeed, spin_clockwise, windbackDegrees, windbackDuration, accelerationDegrees,
       accelerationDuration, decelerationDegrees, easeStyleWindback, easeStyleAcceleration, easeStyleDeceleration,
       _bonusAnimation, _spinAnimation, _bonusAnimationName, _spinAnimationNames)
OPTIONAL_REFERENCES(Wheel, _bonusAnimation, _spinAnimation)

namespace {

constexpr float FullTurn = 360;
constexpr float RestingShare = 1 / 2.4f; // of a wedge, around its middle: the pointer never rests on an edge
constexpr float TimesSignShare = 0.8f;   // of the label's size

template <class T>
void TakeScaled(float& value, const std::optional<T>& given, float unit = 1) {
    // A value that the definition leaves out stays as it was. A unit of 0.001 turns milliseconds
    // into seconds, so 500 becomes 0.5.
    if (given) value = float(*given) * unit;
}

}

void Wheel::Awake() {
    for (auto* label : Object().GetAllInChildren<Text>())
        wheelTextValues.push_back(label);
    auto& hub = SignalHub::Global();
    auto halt = [this] {
        StopRoutines();
        // Disabling also ends the turning in Update. OnEnable later starts again from IDLE.
        SetEnabled(false);
    };
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, halt);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, halt);
    hub.AddListener<Project::UI::SetTurboSpeedSignal>(*this, [this](float speed) { turboSpeed.Set(speed); });
}

void Wheel::OnEnable() {
    // A routine left from before would go on turning the disc and changing its state after the
    // reset.
    StopRoutines();
    wheelState = WheelState::IDLE;
    GameHubOf(*this).Dispatch<Project::Wheel::SetWheelSignal>(*this);
    Object().SetLocalRotation(0);
}

void Wheel::Initialize(const SDF::WheelGameDefinition& definition) {
    // Each label needs a prize, as the loop below indexes the pool by label. Surplus prizes are
    // accepted and not shown.
    if (definition.prize_pool.empty() || definition.prize_pool.size() < wheelTextValues.size())
        return Log::Warning("Missing prize_pool values, failed to initialize Wheel");
    TakeScaled(spinSpeed, definition.spin_speed);
    TakeScaled(windbackDegrees, definition.windback_degrees);
    TakeScaled(windbackDuration, definition.windback_duration, 0.001f);
    TakeScaled(accelerationDegrees, definition.acceleration_degrees);
    TakeScaled(accelerationDuration, definition.acceleration_duration, 0.001f);
    TakeScaled(decelerationDegrees, definition.deceleration_degrees);
    spin_clockwise = definition.spin_clockwise.value_or(spin_clockwise);
    for (std::size_t i = 0; i < wheelTextValues.size(); ++i) {
        auto& label = *wheelTextValues[i];
        label.SetText(
            fmt::format("<size={:g}>x</size>{}", TimesSignShare * label.FontSize(), definition.prize_pool[i].coin_pay));
    }
}

// --- motion

void Wheel::Spin() {
    // A second call during a spin does nothing, so two SpeedUp routines can't turn the disc at
    // once.
    if (wheelState != WheelState::IDLE) return;
    wheelState = WheelState::STARTING;
    StartRoutine(SpeedUp());
}

Routine Wheel::SpeedUp() {
    if (windbackDegrees > 0) co_await Turn(-windbackDegrees, windbackDuration, easeStyleWindback);
    co_await Turn(accelerationDegrees, accelerationDuration, easeStyleAcceleration);
    wheelState = WheelState::SPINNING;
}

void Wheel::Update() {
    float step = turboSpeed.Of(spinSpeed) * Time::Delta();
    if (wheelState == WheelState::SPINNING) TurnBy(step);
    if (wheelState != WheelState::PREP_DECELERATION) return;
    if (spinSpeed > 0) {
        // MoveTowards stops at 0, so the last step is cut to fit: with 0.4 degrees left and a step
        // of 1, the disc turns by 0.4.
        const float left = MoveTowards(degreesToPrize, 0, step);
        TurnBy(degreesToPrize - left);
        degreesToPrize = left;
    }
    // What is left here is for SlowDown to turn. Without a positive speed the way would never get
    // shorter, so the state moves on at once.
    if (degreesToPrize <= decelerationDegrees || spinSpeed <= 0) wheelState = WheelState::DECELERATING;
}

void Wheel::CalculatePrizeAngle(int prizeIndex) {
    if (wheelState != WheelState::SPINNING) return;
    // At least one wedge, so that the clamp has a valid range and the division below isn't by
    // zero.
    int wedges = std::max(1, int(wheelTextValues.size()));
    int target = std::clamp(prizeIndex, 1, wedges) - 1;
    if (!wheelTextValues.empty())
        Log::Info("prizeIndex is {} value {}", target, wheelTextValues[std::size_t(target)]->GetText());

    // It rests as far from the middle of the prize's wedge as it now is from that of the wedge under the pointer.
    float wedge = FullTurn / float(wedges), now = Object().LocalRotation().z;
    // The offset from the nearest middle lies within half a wedge. With 12 wedges of 30 degrees
    // the limit is 12.5, so an offset of 14 becomes 12.5.
    float offCentre = std::clamp(std::remainder(now, wedge), -wedge * RestingShare, wedge * RestingShare);
    float ahead = Direction() * (float(target) * wedge + offCentre - now);
    // Adds the whole turns that bring the way to at least decelerationDegrees, and to less than
    // one turn more. Clockwise with 12 wedges, at 100 degrees and for prize 3, the target is 2 *
    // 30 + 10 = 70, so ahead is 30. With 500 to slow down in, two turns are added, which gives
    // 750, and 100 - 750 = -650 is the same angle as 70.
    degreesToPrize = ahead + FullTurn * std::ceil((std::max(decelerationDegrees, 1.0f) - ahead) / FullTurn);
    wheelState = WheelState::PREP_DECELERATION;
}

void Wheel::DecelerateWheel(float seconds) {
    wheelState = WheelState::DECELERATING;
    StartRoutine(SlowDown(seconds));
}

Routine Wheel::SlowDown(float seconds) {
    // Covers exactly the rest of the way, however long it takes, so the prize is met for any
    // duration. IDLE comes only afterwards, as it ends the wait in WheelManager.
    co_await Turn(degreesToPrize, seconds, easeStyleDeceleration);
    degreesToPrize = 0;
    wheelState = WheelState::IDLE;
    SignalHub::Global().Dispatch<Project::Audio::ReelEndSoundSignal>();
}

Routine Wheel::Turn(float degrees, float seconds, Easing easing) {
    float turned = 0;
    for (float passed = 0; passed < seconds;) {
        float due = degrees * easing(passed / seconds);
        // The easing gives the total that is due by now, and only the difference from what has
        // been turned is applied. Other changes to the rotation are thus kept.
        TurnBy(due - std::exchange(turned, due));
        co_await NextFrame();
        passed += turboSpeed.Of(Time::Delta());
    }
    // The last frame seldom falls on the exact end, so the remainder is added here. With zero
    // seconds the loop is skipped and the whole turn happens at once.
    TurnBy(degrees - turned);
}

void Wheel::TurnBy(float degrees) {
    Object().SetLocalRotation(Object().LocalRotation().z + Direction() * degrees);
}

// --- lights

void Wheel::AnimateSpin(int spinNumber) {
    if (!_spinAnimation || _spinAnimationNames.empty()) return Log::Info("Animation for wheel spin not found");
    Log::Info("Triggered wheel animation: spin {}", spinNumber);
    // Counts from 0. Spins beyond the list use the first name again: with three names, spin 3
    // plays name 0.
    auto index = std::size_t(spinNumber) < _spinAnimationNames.size() ? std::size_t(spinNumber) : 0;
    _spinAnimation->Play(0, _spinAnimationNames[index], false);
}

float Wheel::AnimateBonus() {
    if (!_bonusAnimation || _bonusAnimationName.empty()) {
        Log::Info("Animation for wheel bonus not found");
        return 0;
    }
    Log::Info("Triggered wheel animation: bonus");
    // WheelManager uses this length to hold back the next round until the animation is over.
    float seconds = _bonusAnimation->Play(0, _bonusAnimationName, false).Duration();
    SignalHub::Global().Dispatch<Project::Audio::WheelWinAnimationSoundSignal>();
    return seconds;
}

}
