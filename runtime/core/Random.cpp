/*
 * Derives its draws from one 64-bit state that Next advances, so results depend on the seed and
 * the order of calls.
 */
#include "runtime/core/Random.h"

#include <algorithm>
#include <random>
#include <stdexcept>

namespace Runtime {

Random::Random() {
    std::random_device device;
    _state = uint64_t(device()) << 32 | device();
}

Random& Random::Shared() {
    static Random shared;
    return shared;
}

uint64_t Random::Next() { // SplitMix64
    uint64_t mixed = _state += 0x9E3779B97F4A7C15u;
    mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9u;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBu;
    return mixed ^ (mixed >> 31);
}

double Random::Unit() {
    return double(Next() >> 11) * 0x1p-53;
}

float Random::Between(float from, float to) {
    return from + (to - from) * float(Unit());
}

int64_t Random::Whole(int64_t from, int64_t to) {
    if (to < from) throw std::invalid_argument("there is no number in an empty range");
    uint64_t count = uint64_t(to) - uint64_t(from) + 1;
    // The full 64-bit range wraps the count to 0, which % can't divide by.
    if (count == 0) return int64_t(Next());
    // The last, incomplete run of the range would favour its first numbers.
    uint64_t unfair = (0 - count) % count, draw;
    // For ten numbers `unfair` is 6: draws 0 to 5 are thrown away, and the number of those left is
    // a multiple of ten.
    do
        draw = Next();
    while (draw < unfair);
    return int64_t(uint64_t(from) + draw % count);
}

int Random::Weighted(std::span<const double> weights) {
    double sum = 0;
    for (double weight : weights)
        sum += std::max(weight, 0.0);
    // Weights {1, 0, 3} with a draw of 2.5: the first leaves 1.5, the second is skipped, and 1.5 <
    // 3 gives index 2.
    double draw = Unit() * sum;
    int last = -1;
    for (std::size_t i = 0; i < weights.size(); ++i) {
        if (!(weights[i] > 0)) continue;
        last = int(i);
        if (draw < weights[i]) return last;
        draw -= weights[i];
    }
    // With a positive weight, reached only when rounding leaves the draw too high.
    return last;
}

}
