/*
 * Counts the allocations of the whole benchmark program and runs the benchmarks. The replaced
 * operator new raises a counter picked for the calling thread, and AllocationCount adds the
 * counters up, so the difference between two readings tells what was allocated in between. Fail
 * only marks the run as failed; the other benchmarks go on, and main turns the mark into its exit
 * code.
 */
#include "benchmarks/Allocations.h"
#include "benchmarks/Failures.h"
#include "tests/OwnFolder.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <new>

// Threads count for themselves: one counter for all would cost them more than the allocations.
struct alignas(64) Counter {
    std::atomic<int64_t> count = 0;
};
static Counter counters[64];
static std::atomic<unsigned> threads = 0;
static thread_local Counter* counter = nullptr;

int64_t AllocationCount() {
    int64_t sum = 0;
    for (auto& one : counters)
        sum += one.count;
    return sum;
}

void* operator new(std::size_t size) {
    // The 65th thread gets index 64 % 64 = 0 and shares the first one's counter, hence the atomic.
    if (!counter) counter = &counters[threads++ % std::size(counters)];
    ++counter->count;
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}

static bool hasFailed = false;

void Fail(benchmark::State& state, const std::string& why) {
    hasFailed = true;
    state.SetLabel(why);
    std::fprintf(stderr, "A benchmark has failed: %s\n", why.c_str());
}

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv) || !Tests::UseOwnFolder()) return 1;
    const bool isAnyFound = benchmark::RunSpecifiedBenchmarks() > 0;
    benchmark::Shutdown();
    return hasFailed || !isAnyFound;
}
