// Arithmetic for numbers that the server has said, which can be any: it stops at the end of the range.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/World.h"

#include <limits>

namespace App::Saturating {

// Without its decimals; 0 for what is no number.
template <class T = int64_t>
T Whole(double number) {
    using Limits = std::numeric_limits<T>;
    if (std::isnan(number)) return 0;
    return number >= double(Limits::max()) ? Limits::max() : T(std::max(number, double(Limits::min())));
}

inline int64_t Sum(int64_t a, int64_t b) {
    int64_t sum;
    return !__builtin_add_overflow(a, b, &sum) ? sum : b < 0 ? INT64_MIN : INT64_MAX;
}

inline int64_t Difference(int64_t a, int64_t b) {
    int64_t difference;
    return !__builtin_sub_overflow(a, b, &difference) ? difference : b > 0 ? INT64_MIN : INT64_MAX;
}

// A century either way at most, so that the calendar can go on reckoning with it.
template <class Unit>
Utc FromNow(int64_t count) {
    constexpr int64_t longest = std::chrono::duration_cast<Unit>(std::chrono::years(100)).count();
    return Time::UtcNow() + Unit(std::clamp(count, -longest, longest));
}

}
