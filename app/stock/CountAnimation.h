// Numbers that roll up, a step a frame.
//
//     _count.Stop();
//     _count = Helpers::CountAnimation(*this, _shown, balance, [this](double coins) { Show(coins); });
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Routine.h"

#include <type_traits>

namespace App::Helpers {

inline constexpr float CountDuration = 0.5f;

// t is held between 0 and 1.
int64_t Lerp(int64_t a, int64_t b, float t);
double LerpDouble(double a, double b, float t);

// For float, double and int64_t. The first step comes in the next frame, the last one is exactly `endValue`. Stopped,
// it calls nothing more. Doubles that are all but equal get that last step inside the call, and no `onComplete`.
template <class T>
RoutineHandle CountAnimation(Owner& owner, T startValue, std::type_identity_t<T> endValue,
                             std::function<void(std::type_identity_t<T>)> onStepComplete,
                             float duration = CountDuration, std::function<void()> onComplete = nullptr);

}
