// The floor of a frame: a plain loop that writes as many vertices.
#pragma once

#include "runtime/draw/DrawList.h"

#include <benchmark/benchmark.h>

#include <vector>

inline void WriteVertices(benchmark::State& state, int count) {
    using namespace Runtime;
    std::vector<Vertex> vertices(std::size_t(count), Vertex{});
    float place = 0;
    for (auto _ : state) {
        place += 0.01f;
        for (std::size_t i = 0; i < vertices.size(); ++i) {
            const float x = place + float(i);
            vertices[i] = {x * 0.5f + 1, x * 0.25f - 1, float(i & 1), float(i >> 1 & 1), PackColor(Color::White()), 0};
        }
        benchmark::DoNotOptimize(vertices.data());
        benchmark::ClobberMemory();
    }
}
