/*
 * Samples a clip's tracks at a time and again one SwayPause() later, to see how far they carry
 * things in one step. Leaps reports whether a position, rotation or scale track goes beyond its
 * limit in that step. TurningPace takes the same step for clips that do nothing but turn in full
 * circles, and gives the factor that slows them enough.
 */
#include "runtime/animation/Leaps.h"

#include "runtime/animation/AnimationClip.h"
#include "runtime/core/SceneObject.h"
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
        // An infinite limit excludes the property: Leaps skips its tracks before it samples them.
        return std::numeric_limits<float>::infinity();
    }
}

}

bool Leaps(const AnimationClip& clip, float time) {
    const float later = time + float(SwayPause());
    return std::ranges::any_of(clip.tracks, [time, later](const AnimationTrack& track) {
        const float farthest = FarthestOf(track.property);
        if (track.keys.size() < 2 || std::isinf(farthest)) return false;
        const AnimatedValue now = track.At(time), next = track.At(later);
        return std::abs(next[0] - now[0]) > farthest || std::abs(next[1] - now[1]) > farthest;
    });
}

float TurningPace(const AnimationClip& clip, float time, const SceneObject& root) {
    constexpr float Farthest = 4;
    if (!SwaysInSteps() || !clip.Sways() || !clip.calls.empty()) return 1;
    const float later = time + float(SwayPause());
    float pace = 1;
    for (const AnimationTrack& track : clip.tracks) {
        if (track.keys.size() < 2) continue;
        const float turn = track.keys.back().value[0] - track.keys[0].value[0];
        // Two keys that differ by a multiple of 360, such as 0 and -720, end where they began.
        const bool goesRound =
            track.property == AnimatedProperty::Rotation && track.keys.size() == 2 && std::remainder(turn, 360.0f) == 0;
        const float step = std::abs(track.At(later)[0] - track.At(time)[0]);
        if (!goesRound || step > FarthestOf(track.property)) return 1;
        const SceneObject* object = root.Find(track.target);
        const float leap = object ? Radians(step) * object->Size().x / 2 : 0;
        // The rim travels the angle in radians times half the width: 4 degrees at a width of 400
        // make about 14, so the pace becomes 4 / 14, some 0.29. The slowest track decides for the
        // whole clip.
        if (leap > Farthest) pace = std::min(pace, Farthest / leap);
    }
    return pace;
}

}
