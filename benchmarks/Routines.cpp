/*
 * Measures what coroutines and tweens cost in a frame of the world, and sets beside it a floor
 * that makes the same changes through plain function calls. Both use the same number of objects,
 * so their times can be compared directly. The first benchmark also reports the allocations in a
 * frame.
 */
#include "benchmarks/Allocations.h"
#include "runtime/core/Component.h"
#include "runtime/core/Tween.h"
#include "runtime/core/World.h"

#include <benchmark/benchmark.h>

namespace Runtime {
namespace {

constexpr int Count = 300;
constexpr double FrameTime = 1.0 / 60;
constexpr float TweenLength = 1e6f; // longer than any run

// Has no end of its own: it turns the object by one more degree, then sleeps until the next frame.
Routine Turn(SceneObject* object) {
    for (float angle = 0;; angle += 1) {
        object->SetLocalRotation(angle);
        co_await NextFrame();
    }
}

// A frame in which 300 routines turn objects and 300 tweens move others.
void Routines(benchmark::State& state) {
    auto time = std::make_shared<TestTime>();
    World world(time);
    for (int i = 0; i < Count; ++i) {
        SceneObject& turning = SceneObject::Create("turning");
        StartRoutine(turning, Turn(&turning));
        Tween::MoveLocal(SceneObject::Create("moving"), {100, 50}, TweenLength);
    }
    auto frame = [&] {
        time->Advance(FrameTime);
        world.RunFrame();
    };
    // One frame goes ahead of the first reading, so that what is allocated only at the start is
    // not counted.
    frame();
    int64_t before = AllocationCount();
    for (auto _ : state)
        frame();
    state.counters["allocations"] = double(AllocationCount() - before) / double(state.iterations());
}

// The same arithmetic and writes in 600 calls through a vector of functions.
void RoutinesFloor(benchmark::State& state) {
    // This world only holds the objects; no frame of it is run.
    World world;
    float seconds = 0;
    std::vector<std::function<void()>> calls;
    for (int i = 0; i < Count; ++i) {
        // mutable lets the closure keep its own angle from call to call, as the routine does in
        // its local variable.
        calls.emplace_back([object = &SceneObject::Create("turning"), angle = 0.0f]() mutable {
            object->SetLocalRotation(angle);
            angle += 1;
        });
        calls.emplace_back([object = &SceneObject::Create("moving"), &seconds] {
            object->SetLocalPosition(Lerp(Vec3(), Vec3(100, 50), Evaluate(Ease::Default, seconds / TweenLength)));
        });
    }
    for (auto _ : state) {
        // Advanced once a frame and read by all the moving calls through the reference.
        seconds += float(FrameTime);
        for (auto& call : calls)
            call();
    }
}

BENCHMARK(Routines);
BENCHMARK(RoutinesFloor);

}
}
