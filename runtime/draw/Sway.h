// What sways, turns or twinkles on and on moves in every frame with a graphics card. Where the processor draws, it does
// so in steps, all of it in the same frame: there is little to fill in those between.
#pragma once

#include "runtime/core/Clock.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/Renderer.h"

#include <cmath>

namespace Runtime {

// Seconds. In front of a dimmer there is time for twice as many: what lies behind it is hardly drawn again.
inline double SwayPause() {
    return Renderer::Get().IsDimmed() ? 0.05 : 0.1;
}

inline bool SwaysInSteps() {
    return Gpu::Current() && Gpu::DrawsBest().byRows;
}

inline bool SwaysNow() {
    auto steps = [pause = SwayPause()](double time) { return std::floor((time + Time::Rounding) / pause); };
    return !SwaysInSteps() || steps(Time::RealNow()) != steps(Time::RealNow() - Time::RealDelta());
}

}
