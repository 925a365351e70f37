// A world for each test, with a clock that only the test moves.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/core/Log.h"
#include "runtime/core/World.h"

#include <gtest/gtest.h>

namespace Tests {

using namespace Runtime;

class WorldTest : public testing::Test {
public:
    static constexpr double FrameTime = 1.0 / 60;
    static constexpr std::chrono::minutes TimeOfDay{15 * 60 + 25}; // at the start: midnight would hide faults

    WorldTest() { world.waitsForPending = true; }

    // Runs n frames, each after `seconds` of game time.
    void Frames(int count = 1, double seconds = FrameTime) {
        for (int i = 0; i < count; ++i) {
            time->Advance(seconds);
            BeforeFrame();
            world.RunFrame();
        }
    }
    // Runs as many frames as fit into that time, the last one right at its end.
    void Advance(double seconds, double frameTime = FrameTime) {
        int frames = int(std::ceil(seconds / frameTime - 1e-6));
        Frames(frames, seconds / std::max(frames, 1));
    }

    std::shared_ptr<TestTime> time = std::make_shared<TestTime>(Utc(std::chrono::days(20'000) + TimeOfDay));
    World world{time};

protected:
    virtual void BeforeFrame() {}
};

}
