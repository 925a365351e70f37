// What sways, turns or twinkles on and on moves in every frame with a graphics card. Where the processor draws, it does
// so ten times a second, all of it in the same frame: there is little to fill in those between.
#pragma once

#include "runtime/core/Clock.h"
#include "runtime/draw/Gpu.h"

#include <cmath>

namespace Runtime {

inline constexpr double SwayPause = 0.1; // seconds

inline bool SwaysNow() {
    const bool savesFrames = Gpu::Current() && Gpu::DrawsBest().byRows;
    auto steps = [](double time) { return std::floor((time + Time::Rounding) / SwayPause); };
    return !savesFrames || steps(Time::RealNow()) != steps(Time::RealNow() - Time::RealDelta());
}

}
