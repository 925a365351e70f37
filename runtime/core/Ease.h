// The shapes in which values move.
#pragma once

#include "runtime/data/NamedEnum.h"

#include <memory>
#include <vector>

namespace Runtime {

// clang-format off
NAMED_ENUM(Ease, Default, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic,
           InQuart, OutQuart, InOutQuart, InExpo, OutExpo, InOutExpo, InBack, OutBack, InOutBack, InBounce, OutBounce,
           InOutBounce)
// clang-format on
inline constexpr Ease DefaultEase = Ease::OutQuad;

float Evaluate(Ease ease, float t); // t from 0 to 1

// Keyframes with tangents (cubic Hermite), held before the first and after the last key.
struct Curve {
    struct Key {
        float time = 0, value = 0, inTangent = 0, outTangent = 0;
        friend bool operator==(const Key&, const Key&) = default;
    };
    std::vector<Key> keys;

    float Evaluate(float time) const; // 0 without keys
    float Length() const { return keys.empty() ? 0 : keys.back().time; }
    static Curve Line(float from = 0, float to = 1, float seconds = 1);
    friend bool operator==(const Curve&, const Curve&) = default;
};

// A named easing or an authored curve.
struct Easing {
    Ease ease = Ease::Default;
    std::shared_ptr<const Curve> curve;

    Easing(Ease ease = Ease::Default) : ease(ease) {}
    Easing(Curve curve) : curve(std::make_shared<const Curve>(std::move(curve))) {}
    float operator()(float t) const { return curve ? curve->Evaluate(t) : Runtime::Evaluate(ease, t); }
};

}
