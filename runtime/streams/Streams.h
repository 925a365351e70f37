// Where streams of time and of observed values start. Nothing runs before somebody subscribes, and nothing arrives in
// the call that subscribes, except the first value of Watch.
#pragma once

#include "runtime/core/Routine.h"
#include "runtime/streams/Observable.h"

namespace Runtime::Streams {

Observable<Unit> Timer(double seconds); // once, also for 0 or less
// The frame's number, after every component's Update.
Observable<int64_t> EveryFrame();
inline Observable<int64_t> NextFrame() {
    return EveryFrame().First();
}

// What `read` gives now, then each change of it, looked at once a frame.
template <class F>
auto Watch(F read) -> Observable<std::decay_t<std::invoke_result_t<F&>>> {
    using T = std::decay_t<std::invoke_result_t<F&>>;
    return Observable<T>([read = std::move(read)](Observer<T> out) {
        auto stage = MakeWideStage(std::move(out));
        auto last = std::make_shared<T>(read());
        stage->Next(T(*last));
        if (!stage->ended)
            stage->Join(0, EveryFrame().Connect([stage, last, read](int64_t) mutable {
                T now = read();
                if (SameValue(*last, now)) return;
                *last = now;
                stage->Next(now);
            }));
        return Subscription(stage);
    });
}

}
