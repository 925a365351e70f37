/*
 * Runs a number from a start to an end value in a routine, one callback a frame, and holds the
 * interpolation it uses. CountAnimation either settles at once or starts Count, which asks Between
 * for each value; whole numbers go through the saturating Lerp.
 */
#include "app/stock/CountAnimation.h"

#include "app/core/shortcuts/Saturating.h"

namespace App::Helpers {

namespace {

constexpr double LeastCount = 0.009;

template <class T>
T Between(T a, T b, float t) {
    // Whole numbers need their own way, as (b - a) could overflow int64_t.
    if constexpr (std::is_same_v<T, int64_t>)
        return Lerp(a, b, t);
    else
        return (b - a) * Clamp01(t) + a;
}

template <class T>
Routine Count(T start, T end, std::function<void(T)> onStep, float duration, std::function<void()> onComplete) {
    // Waiting first lets the caller store the handle before any callback runs.
    co_await NextFrame();
    for (float timer = 0; timer < duration; timer += Time::Delta()) {
        // The timer starts at 0, so the first step shows the start value. With a duration of 0 the
        // loop is skipped and only the end is shown.
        if (onStep) onStep(Between(start, end, timer / duration));
        co_await NextFrame();
    }
    // The loop ends before t reaches 1, so the end value needs a step of its own.
    if (onStep) onStep(end);
    if (onComplete) onComplete();
}

}

int64_t Lerp(int64_t a, int64_t b, float t) {
    return Saturating::Sum(a, Saturating::Whole(Clamp01(t) * float(Saturating::Difference(b, a))));
}

double LerpDouble(double a, double b, float t) {
    return Between(a, b, t);
}

template <class T>
RoutineHandle CountAnimation(Owner& owner, T startValue, std::type_identity_t<T> endValue,
                             std::function<void(std::type_identity_t<T>)> onStepComplete, float duration,
                             std::function<void()> onComplete) {
    if (std::is_same_v<T, double> && std::abs(double(startValue - endValue)) < LeastCount) {
        if (onStepComplete) onStepComplete(endValue);
        return {};
    }
    return StartRoutine(owner, Count(startValue, endValue, std::move(onStepComplete), duration, std::move(onComplete)));
}

// The template's body is in this file, so each type that callers use must be instantiated here.
template RoutineHandle CountAnimation(Owner&, float, float, std::function<void(float)>, float, std::function<void()>);
template RoutineHandle CountAnimation(Owner&, double, double, std::function<void(double)>, float,
                                      std::function<void()>);
template RoutineHandle CountAnimation(Owner&, int64_t, int64_t, std::function<void(int64_t)>, float,
                                      std::function<void()>);

}
