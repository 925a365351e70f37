/*
 * Draws random values from a range, measures how far a value lies within it, and rounds floats to
 * a number of decimals.
 */
#include "app/core/shortcuts/Numbers.h"

#include "runtime/core/Random.h"

namespace App {

JSON_FIELDS(ClampedFloat, JSON_KEYS(ClampedFloat, Min, Max))

float ClampedFloat::RandomValue() const {
    return Random::Shared().Between(Min, Max);
}

float ClampedFloat::RandomEndValue() const {
    return Random::Shared().Chance(0.5) ? Min : Max;
}

float ClampedFloat::GetClampedPercentOfValue(float value) const {
    if (value < Min) return 0;
    // The upper test comes before the division, so a range whose Min equals its Max gives 1 here
    // instead of dividing by zero.
    return value >= Max ? 1 : (value - Min) / (Max - Min);
}

float Utils_SimpleMathShortcuts::LimitToDigitsNumber(float value, int numberOfDigits) {
    const float scale = std::pow(10.0f, float(numberOfDigits));
    return std::nearbyint(value * scale) / scale;
}

}
