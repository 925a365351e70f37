/*
 * Computes eased progress from a named shape or from keyframes. Evaluate for an Ease splits the
 * name's position into a family and a direction, and derives all three directions from In, which
 * has one formula per family. Curve blends the two keys around a time.
 */
#include "runtime/core/Ease.h"

#include "runtime/core/Math.h"

#include <algorithm>

namespace Runtime {

namespace {

// Parabolas that meet at 1: 7.5625 is 2.75 squared, so the first reaches 1 at t = 1 / 2.75, and
// the second dips to 0.75 at t = 1.5 / 2.75.
float Bounce(float t) { // falls and comes to rest at 1
    constexpr float Strength = 7.5625f, Length = 2.75f;
    if (t < 1 / Length) return Strength * t * t;
    if (t < 2 / Length) return t -= 1.5f / Length, Strength * t * t + 0.75f;
    if (t < 2.5f / Length) return t -= 2.25f / Length, Strength * t * t + 0.9375f;
    return t -= 2.625f / Length, Strength * t * t + 0.984375f;
}

// Must keep the order of the names in Ease.
enum Family { Sine, Quad, Cubic, Quart, Expo, Back, BounceFamily };

float In(int family, float t, bool half) {
    switch (family) {
    case Sine:
        return 1 - std::cos(t * Pi / 2);
    case Quad:
        return t * t;
    case Cubic:
        return t * t * t;
    case Quart:
        return t * t * t * t;
    case Expo:
        // The ends are set by hand, since the formula gives about 0.001 at t = 0.
        return t <= 0 ? 0 : t >= 1 ? 1 : std::exp2(10 * (t - 1));
    case Back: {
        const float overshoot = half ? 1.70158f * 1.525f : 1.70158f;
        return t * t * ((overshoot + 1) * t - overshoot);
    }
    default:
        return 1 - Bounce(1 - t);
    }
}

}

float Evaluate(Ease ease, float t) {
    if (ease == Ease::Default) ease = DefaultEase;
    if (ease == Ease::Linear) return t;
    // The names come in threes: in, out, in and out.
    int index = int(ease) - int(Ease::InSine);
    // OutCubic is 7 places after InSine: 7 / 3 = 2 is Cubic, 7 % 3 = 1 is out.
    int family = index / 3;
    switch (index % 3) {
    case 0:
        return In(family, t, false);
    case 1:
        return 1 - In(family, 1 - t, false);
    default:
        return t < 0.5f ? In(family, 2 * t, true) / 2 : 1 - In(family, 2 - 2 * t, true) / 2;
    }
}

float Curve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    // Needs keys sorted by time. The key found is later than `time` and the one before it is not,
    // so the length below is above 0.
    auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const Key &from = next[-1], &to = *next;
    float length = to.time - from.time, t = (time - from.time) / length;
    float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.value + (t3 - 2 * t2 + t) * length * from.outTangent +
           (3 * t2 - 2 * t3) * to.value + (t3 - t2) * length * to.inTangent;
}

Curve Curve::Line(float from, float to, float seconds) {
    if (seconds <= 0) return {{{0, to, 0, 0}}};
    float slope = (to - from) / seconds;
    return {{{0, from, slope, slope}, {seconds, to, slope, slope}}};
}

}
