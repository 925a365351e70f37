// Movement that code works out from frame to frame.
#pragma once

#include "runtime/core/Math.h"

namespace Runtime {

// By `step` at most, and never past the target, however long the frame is.
inline float MoveTowards(float value, float target, float step) {
    return std::clamp(target, value - std::abs(step), value + std::abs(step));
}

// One step towards a target that is reached after about twice `smoothTime`, without overshooting. Keep the velocity
// from frame to frame. For float, Vec2 and Vec3.
template <class T>
T Approach(T current, T target, T& velocity, float smoothTime, float deltaTime) {
    if (smoothTime <= 0) return velocity = T{}, target;
    float pull = 2 / smoothTime, left = std::exp(-pull * deltaTime);
    T distance = current - target;
    T push = velocity + distance * pull;
    velocity = (velocity - push * (pull * deltaTime)) * left;
    return target + (distance + push * deltaTime) * left;
}

// A cubic Bezier curve's point; t from 0 to 1.
template <class T>
T Bezier(T start, T startTangent, T endTangent, T end, float t) {
    float u = 1 - t;
    return start * (u * u * u) + startTangent * (3 * u * u * t) + endTangent * (3 * u * t * t) + end * (t * t * t);
}

// From 0 to 1, always the same at the same place.
float PerlinNoise(float x, float y);

}
