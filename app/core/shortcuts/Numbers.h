// Ranges and small arithmetic. Plain clamps are std::clamp, std::min, std::max and Clamp01.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Math.h"

#include <cstdint>

namespace App {

// In templates: { "Min": 0, "Max": 1 }.
struct ClampedFloat {
    float Min = 0, Max = 0;

    bool ContainsValue(float value) const { return Min <= value && value <= Max; }
    ClampedFloat SwitchedValues() const { return {Max, Min}; }
    ClampedFloat Verified() const { return Min > Max ? SwitchedValues() : *this; }
    float Average() const { return (Max + Min) / 2; }
    float Range() const { return std::abs(Max - Min); }
    float RandomValue() const;
    float RandomEndValue() const;
    float Clamped(float value) const { return value < Min ? Min : value > Max ? Max : value; }
    float GetClampedPercentOfValue(float value) const; // from 0 to 1
    float GetClampedValueByPercent(float part) const { return part >= 1 ? Max : Lerp(Min, Max, Clamp01(part)); }
};

namespace Utils_SimpleMathShortcuts {
float LimitToDigitsNumber(float value, int numberOfDigits); // decimals; halves go to the even neighbour
inline bool IsDivisibleBy(int64_t value, int64_t divider) {
    return divider == 0 ? value == 0 : divider == -1 || value % divider == 0;
}
inline bool IsEven(int64_t value) {
    return value % 2 == 0;
}
inline bool IsOdd(int64_t value) {
    return !IsEven(value);
}
}

}
