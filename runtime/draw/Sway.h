// What sways, turns or twinkles on and on moves in every frame with a graphics card. Where the processor draws, and
// frames are short, it does so in every second one, all of it in the same: there is little to fill in those between.
#pragma once

#include "runtime/core/Clock.h"
#include "runtime/draw/Gpu.h"

namespace Runtime {

inline bool SwaysNow() {
    constexpr float Short = 0.02f; // seconds
    const bool savesFrames = Gpu::Current() && Gpu::DrawsBest().byRows;
    return !savesFrames || Time::FrameCount() % 2 == 0 || Time::RealDelta() > Short;
}

}
