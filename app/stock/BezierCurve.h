// A cubic curve for things that fly.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Motion.h"

namespace App {

struct BezierCurve {
    BezierCurve(Vec3 start, Vec3 end, Vec3 startTangent, Vec3 endTangent)
        : Start(start), End(end), StartTangent(startTangent), EndTangent(endTangent) {}
    // A straight line that leaves and arrives slowly.
    BezierCurve(Vec3 start, Vec3 end) : BezierCurve(start, end, Lerp(start, end, 0.1f), Lerp(start, end, 0.9f)) {}

    Vec3 GetPoint(float t) const { return Bezier(Start, StartTangent, EndTangent, End, t); }

    Vec3 Start, End, StartTangent, EndTangent;
};

}
