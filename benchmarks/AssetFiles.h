// The floor of loading: the same pictures and sounds, decoded by the libraries alone.
#pragma once

#include <benchmark/benchmark.h>

#include <string>
#include <vector>

struct AssetFiles {
    static AssetFiles AskedSoFar(); // in this world
    AssetFiles Without(const AssetFiles& others) const;
    void Decode() const;
    void Tell(benchmark::State& state) const;

    std::vector<std::string> pictures, sounds;
};
