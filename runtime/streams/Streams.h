// Where streams of time and of observed values start. Nothing runs before somebody subscribes, and nothing arrives in
// the call that subscribes, except the first value of Watch and an interval that starts at once.
#pragma once

#include "runtime/core/Routine.h"
#include "runtime/streams/Observable.h"

namespace Runtime::Streams {

Observable<Unit> Timer(double seconds, TimeKind time = TimeKind::Game); // once, also for 0 or less
// Counts from 0. Catches up: 0.01 s ticks several times a frame.
Observable<int64_t> Interval(double seconds, TimeKind time = TimeKind::Game, bool atOnce = false);
// The frame's number, after every component's Update.
Observable<int64_t> EveryFrame();
Observable<int64_t> EveryFrames(int count);
inline Observable<int64_t> NextFrame() {
    return EveryFrame().First();
}
// Starts a routine for each subscriber and says when it has ended.
Observable<Unit> FromRoutine(std::function<Routine()> make);

// What `read` gives now, then each change of it, looked at once a frame.
template <class F>
auto Watch(F read) -> Observable<std::decay_t<std::invoke_result_t<F&>>> {
    using T = std::decay_t<std::invoke_result_t<F&>>;
    return Observable<T>([read = std::move(read)](Observer<T> out) {
        auto stage = MakeWideStage(std::move(out));
        auto last = std::make_shared<T>(read());
        stage->Next(T(*last));
        if (!stage->ended)
            stage->Join(0, EveryFrame().Connect({[stage, last, read](int64_t) mutable {
                                                     T now = read();
                                                     if (SameValue(*last, now)) return;
                                                     *last = now;
                                                     stage->Next(now);
                                                 },
                                                 nullptr, nullptr}));
        return Subscription(stage);
    });
}
// The same for something in the object tree; it ends with its target.
template <class T, class F>
auto Watch(T& target, F read) -> Observable<std::decay_t<std::invoke_result_t<F&, T&>>> {
    using V = std::decay_t<std::invoke_result_t<F&, T&>>;
    return Observable<V>([target = Ref<T>(&target), read = std::move(read)](Observer<V> out) {
        if (!target) {
            out.Complete();
            return Subscription();
        }
        auto stage = MakeWideStage(std::move(out));
        auto last = std::make_shared<V>(std::invoke(read, *target));
        stage->Next(V(*last));
        if (!stage->ended)
            stage->Join(0, EveryFrame().Connect({[stage, last, read, target](int64_t) mutable {
                                                     if (stage->ended) return;
                                                     if (!target) {
                                                         stage->Close();
                                                         return stage->End();
                                                     }
                                                     V now = std::invoke(read, *target);
                                                     if (SameValue(*last, now)) return;
                                                     *last = now;
                                                     stage->Next(now);
                                                 },
                                                 nullptr, nullptr}));
        return Subscription(stage);
    });
}

}
