// What sways, turns or twinkles on and on moves in every frame with a graphics card. Where the processor draws, it does
// so in steps, all of it in the same frame: there is little to fill in those between.
#pragma once

#include "runtime/core/Clock.h"
#include "runtime/draw/Gpu.h"

#include <cmath>

namespace Runtime {

// Seconds. In front of a dimmer there is time for twice as many: what lies behind it is hardly drawn again.
inline constexpr double SwayPauseInFront = 0.05, SwayPauseElsewhere = 0.1;
inline double SwayPause = SwayPauseElsewhere; // as the last frame has shown

inline bool SwaysInSteps() {
    return Gpu::Current() && Gpu::DrawsBest().byRows;
}

inline bool SwaysNow() {
    auto steps = [](double time) { return std::floor((time + Time::Rounding) / SwayPause); };
    return !SwaysInSteps() || steps(Time::RealNow()) != steps(Time::RealNow() - Time::RealDelta());
}

}
