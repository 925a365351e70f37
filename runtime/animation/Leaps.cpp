#include "runtime/animation/Leaps.h"

#include "runtime/animation/AnimationClip.h"
#include "runtime/draw/Sway.h"

namespace Runtime {

namespace {

// In a step; beyond some four pixels at the rim of what usually sways.
float FarthestOf(AnimatedProperty property) {
    switch (property) {
    case AnimatedProperty::Position:
        return 6;
    case AnimatedProperty::Rotation:
        return 4;
    case AnimatedProperty::Scale:
        return 0.07f;
    default:
        return std::numeric_limits<float>::infinity();
    }
}

}

bool Leaps(const AnimationClip& clip, float time) {
    return std::ranges::any_of(clip.tracks, [time](const AnimationTrack& track) {
        const float farthest = FarthestOf(track.property);
        if (track.keys.size() < 2 || std::isinf(farthest)) return false;
        const AnimatedValue now = track.At(time), next = track.At(time + float(SwayPause));
        return std::abs(next[0] - now[0]) > farthest || std::abs(next[1] - now[1]) > farthest;
    });
}

}
