/*
 * Feeds made-up frame times to a Resolution and checks which scales it goes through. Play stands
 * in for a machine: the scale sets how long a frame takes, and that time goes back into Add, so
 * the two act on each other as in a running program.
 */
#include "runtime/draw/Resolution.h"

#include <gtest/gtest.h>

namespace {

using namespace Runtime;

// A machine that fills a window in so many seconds, and the scales that it goes through.
std::vector<float> Play(Resolution& resolution, double wholeWindow, double seconds) {
    std::vector<float> scales{resolution.Scale()};
    for (double played = 0; played < seconds;) {
        // Work grows with the pixels, so with the square of the scale: 0.05 seconds become 0.032
        // at 0.8 and 0.021 at 0.65.
        const double frame = wholeWindow * double(resolution.Scale() * resolution.Scale());
        resolution.Add(frame);
        played += std::max(frame, 1.0 / 60);
        if (resolution.Scale() != scales.back()) scales.push_back(resolution.Scale());
    }
    return scales;
}

TEST(ResolutionTest, FollowsTheMachineWithoutFlickering) {
    struct Case {
        std::string_view what;
        double wholeWindow;
        std::vector<float> scales;
    };
    for (const auto& [what, wholeWindow, scales] : {
             Case{"fast enough", 0.02, {1}},
             Case{"a little slow", 0.03, {1, 0.8f}},
             Case{"at the edge of two steps", 0.0255, {1, 0.8f}},
             Case{"slow", 0.05, {1, 0.65f}},
             Case{"as slow as can be", 1, {1, 0.5f}},
         }) {
        Resolution resolution;
        EXPECT_EQ(Play(resolution, wholeWindow, 60), scales) << what;
    }
}

TEST(ResolutionTest, ComesBackOnceTheMachineIsFree) {
    Resolution resolution;
    Play(resolution, 0.2, 5);
    EXPECT_EQ(Play(resolution, 0.01, 60), (std::vector<float>{0.5f, 0.65f, 0.8f, 1}));
}

TEST(ResolutionTest, ALongFrameNowAndThenChangesNothing) {
    Resolution resolution;
    for (int i = 0; i < 1000; ++i) {
        // One in ten is long enough to bring the average to 0.049, close to the slow machine's
        // 0.05 above, which ends at 0.65.
        resolution.Add(i % 10 == 0 ? 0.4 : 0.01);
        ASSERT_EQ(resolution.Scale(), 1) << i;
    }
}

TEST(ResolutionTest, AMachineAtRestDoesNotMakeTheNextSpinStutter) {
    Resolution resolution;
    Play(resolution, 0.05, 5);
    for (int i = 0; i < 10000; ++i)
        resolution.Add(0.004, 0.1f);
    EXPECT_EQ(Play(resolution, 0.05, 60), std::vector<float>{0.65f});
}

}
