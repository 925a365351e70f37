/*
 * Turns a wheel to a given slice in one routine. StartSpin fixes the angle to end on, and Spin
 * speeds up, runs on to that angle, slows down over about one more turn and then creeps to rest.
 * Turn and WayToResult both take flip into account, so Spin counts its way as positive in either
 * direction.
 */
#include "app/features/dailywheel/NewWheelManager.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/ui/widgets/WheelPointer.h"
#include "runtime/core/Random.h"

namespace App {

EXPOSE(NewWheelManager, Component, accelerationCurve, decelerationCurve, flip, AmountOfSections, wedge, tickSound,
       AcclerationTime, SpinTime, Speed)

namespace {

constexpr float SlowingWay = 350, RestsWithin = 1; // degrees
constexpr float RestTime = 1;                      // as slowly as it crept up to there

}

// SliceAngle divides by this number, so a wheel without sections is refused before it can turn.
void NewWheelManager::Awake() {
    if (AmountOfSections <= 0) throw std::invalid_argument(Object().Name() + " Undefined amount of sections");
}

// Labels are found by name and counted from 1, so the first prize goes to slice_text_1. A prize
// without such an object or text is passed over.
void NewWheelManager::PopulateData(const std::vector<double>& prizes) {
    for (int number = 1; double prize : prizes)
        if (SceneObject* slice = Object().FindByName(fmt::format("slice_text_{}", number++), true))
            if (Text* text = slice->Get<Text>()) text->SetText(NumberExtensions::FormatWithCommas(prize));
}

void NewWheelManager::StartSpin(int64_t winningSlice, bool randomEnding) {
    // Slice 3 of 12 gives 90 degrees. Set before the routine starts, because EmergancyStop jumps
    // to it too.
    resultAngle = SliceAngle() * float(winningSlice);
    pullBackEnding = randomEnding && Random::Shared().Chance(0.5);
    _spin.Stop();
    _spin = StartRoutine(Spin());
}

void NewWheelManager::EmergancyStop() {
    _spin.Stop();
    Object().SetLocalRotation(resultAngle);
}

// A step a frame: steps of a fixed length do not divide a frame, and would make it judder.
Routine NewWheelManager::Spin() {
    Object().SetLocalRotation(0.0f);
    // The curve is followed during AcclerationTime and its end value held for SpinTime: with 2 and
    // 3 seconds, second 1 reads it at 0.5 and seconds 2 to 5 at 1.
    for (float time = 0; time < AcclerationTime + SpinTime; time += Time::Delta()) {
        Turn(Time::Delta() * Speed * accelerationCurve.Evaluate(std::min(time / AcclerationTime, 1.0f)));
        co_await NextFrame();
    }
    // Makes the way a forward one: 30 degrees past the result becomes 330 still to go.
    const float toResult = std::fmod(WayToResult() + 360, 360.0f);
    // Slowing starts at the result's angle. 350 degrees end 10 short of it; with slices of 30 a
    // pulled-back ending covers 380 and ends 20 beyond.
    const float slowing = SlowingWay + (pullBackEnding ? SliceAngle() : 0);
    // A little longer than the way itself, so the curve is not read at its very end, where a pace
    // of 0 would keep the loop from finishing.
    const float span = pullBackEnding ? slowing + 1 : 360;
    for (float turned = -toResult; turned < slowing;) {
        const float pace = turned < 0 ? 1 : decelerationCurve.Evaluate(turned / span);
        // Cut to what is left, so a long frame cannot overshoot.
        const float step = std::min(Time::Delta() * Speed * pace, slowing - turned);
        turned += step;
        Turn(step);
        co_await NextFrame();
    }
    while (std::abs(WayToResult()) > RestsWithin) {
        // A share of the rest per frame, so it gets ever slower; after a pulled-back ending the
        // way is negative and the wheel turns back.
        Turn(WayToResult() * Clamp01(Time::Delta()));
        co_await NextFrame();
    }
    Tween::RotateShort(Object(), resultAngle, RestTime);
    // Sent as the last short turn begins, and by the unflipped wheel alone, so a pair reports
    // once.
    if (!flip) EventsManager::Instance().Publish(NotificationNames::WheelSpinFinised, std::string());
}

// The short one; below 0 when it has gone past.
float NewWheelManager::WayToResult() const {
    // With the result at 10 and the wheel at 350, the remainder is 20 and not -340.
    return std::remainder(resultAngle - Object().LocalRotation().z, 360.0f) * (flip ? -1 : 1);
}

void NewWheelManager::Turn(float degrees) {
    const float angle = Object().LocalRotation().z + (flip ? -degrees : degrees);
    WheelPointer::TurnWheel(Object(), angle, SliceAngle(), *wedge, tickSound);
}

}
