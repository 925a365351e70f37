// A benchmark that has found something wrong still tells its figures, under this label; ./bench then ends with 1.
#pragma once

#include <benchmark/benchmark.h>

#include <string>

void Fail(benchmark::State& state, const std::string& why);
