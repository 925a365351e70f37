// A benchmark that has found something wrong says so after its loop. It still tells its figures, under this label, and
// ./bench ends with 1.
#pragma once

#include <benchmark/benchmark.h>

#include <string>

void Fail(benchmark::State& state, const std::string& why);
