// A number that designers can make random or let change over time: rates, speeds, sizes.
#pragma once

#include "runtime/core/Ease.h"
#include "runtime/core/Math.h"

#include <memory>
#include <vector>

namespace Runtime {

struct ValueOrCurve {
    float low = 0, high = 0;            // equal for a constant
    std::shared_ptr<const Curve> curve; // over the time from 0 to 1, times `high`

    ValueOrCurve(float constant = 0) : low(constant), high(constant) {}
    ValueOrCurve(float low, float high) : low(low), high(high) {}
    ValueOrCurve(Curve curve, float times = 1)
        : low(times), high(times), curve(std::make_shared<const Curve>(std::move(curve))) {}

    // `random` from 0 to 1 chooses between the two.
    float At(float time, float random = 0) const {
        return curve ? curve->Evaluate(time) * high : Lerp(low, high, random);
    }
};

// Colours over the time from 0 to 1.
struct Gradient {
    struct Stop {
        float time = 0;
        Color color;
    };
    std::vector<Stop> stops; // in order of time

    Color At(float time) const {
        if (stops.empty()) return Color::White();
        std::size_t next = 0;
        while (next < stops.size() && stops[next].time <= time)
            ++next;
        if (next == 0) return stops.front().color;
        if (next == stops.size()) return stops.back().color;
        const Stop &from = stops[next - 1], &to = stops[next];
        return Lerp(from.color, to.color, (time - from.time) / (to.time - from.time));
    }
};

}
