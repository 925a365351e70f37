// Random draws. The same seed gives the same draws on every machine.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>

namespace Runtime {

class Random {
public:
    Random(); // seeded by the machine
    explicit Random(uint64_t seed) : _state(seed) {}
    // The one for looks and sounds, where nobody minds the seed. Main thread only.
    static Random& Shared();

    uint64_t Next();
    double Unit(); // from 0 up to, not including, 1
    float Between(float from, float to);
    int64_t Whole(int64_t from, int64_t to); // both included
    bool Chance(double probability) { return Unit() < probability; }
    // An index, each as often as its weight says; negative weights count as 0. -1 when no weight is above 0.
    int Weighted(std::span<const double> weights);

    template <class T>
    void Shuffle(T& items) {
        for (std::size_t i = items.size(); i > 1; --i)
            std::swap(items[i - 1], items[std::size_t(Whole(0, int64_t(i) - 1))]);
    }

private:
    uint64_t _state;
};

}
