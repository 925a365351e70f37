#include "runtime/streams/Observable.h"

#include "runtime/core/Clock.h"
#include "runtime/core/World.h"
#include "runtime/streams/Streams.h"
#include "runtime/streams/Subject.h"

namespace Runtime {

namespace {

class FunctionConnection final : public Connection {
public:
    explicit FunctionConnection(std::function<void()> end) : _end(std::move(end)) {}
    void End() noexcept override {
        if (auto end = std::exchange(_end, nullptr)) Guarded(nullptr, "the end of a subscription", end);
    }
    bool IsActive() const override { return bool(_end); }

private:
    std::function<void()> _end;
};

// Tells the streams that count frames when one is there.
class FrameTicker final : public FrameSystem {
public:
    FrameTicker() { World::Get().Join(FrameStep::Update, *this); }
    void OnStep(FrameStep) override { frames.OnNext(Time::FrameCount()); }
    Subject<int64_t> frames;
};

}

Subscription::Subscription(std::function<void()> end) : _kept(std::make_shared<FunctionConnection>(std::move(end))) {
    _connection = _kept;
}

void Subscription::Dispose() noexcept {
    auto connection = std::exchange(_connection, {}).lock();
    _kept.reset();
    if (connection) connection->End();
}

bool Subscription::IsActive() const {
    auto connection = _connection.lock();
    return connection && connection->IsActive();
}

namespace Streams {

void LogError(const Tracked* subscriber, const std::exception_ptr& error) noexcept {
    try {
        std::rethrow_exception(error);
    } catch (...) {
        LogException(subscriber, "a stream's subscriber");
    }
}

void RunAfter(Owner& owner, double seconds, std::function<void()> action) {
    After(owner, seconds, std::move(action));
}

void RunAfterFrames(Owner& owner, int frames, std::function<void()> action) {
    EveryFrame().Skip(std::max(frames, 1) - 1).First().Subscribe(owner, std::move(action));
}

double GameTime() {
    return Time::Now();
}

Subscription StageBase::Join(Subscription connection) {
    if (ended)
        connection.Dispose();
    else
        source = connection;
    return connection;
}

void StageBase::End() {
    ended = true;
    std::exchange(source, {}).Dispose();
}

void StageBase::Finish() {
    if (!std::exchange(ended, true) && completed) completed();
}

void StageBase::Fail(std::exception_ptr reason) {
    if (std::exchange(ended, true)) return;
    if (error)
        error(std::move(reason));
    else
        LogError(nullptr, reason);
}

void WideStageBase::Join(int index, Subscription connection) {
    if (ended)
        connection.Dispose();
    else
        sources[index] = std::move(connection);
}

void WideStageBase::End() noexcept {
    ended = true;
    auto one = std::exchange(sources[0], {}), two = std::exchange(sources[1], {});
    EndOwned();
    one.Dispose();
    two.Dispose(); // this may be gone now
}

void WideStageBase::Close() {
    if (--open > 0 || std::exchange(ended, true)) return;
    if (completed) completed();
}

void WideStageBase::Fail(std::exception_ptr reason) {
    if (ended) return;
    auto tell = std::move(error);
    End();
    if (tell)
        tell(std::move(reason));
    else
        LogError(nullptr, reason);
}

Subscriber::Subscriber(Owner& owner, OnError error, OnCompleted completed)
    : _error(std::move(error)), _completed(std::move(completed)) {
    AttachTo(owner);
}

void Subscriber::Join(Subscription source) {
    if (_active)
        _source = std::move(source);
    else
        source.Dispose();
}

void Subscriber::End() noexcept {
    _active = false;
    Detach();
    auto source = std::exchange(_source, {});
    source.Dispose(); // this may be gone now
}

void Subscriber::Finish() noexcept {
    _active = false;
    Detach();
    _source = {};
}

void Subscriber::Fail(const std::exception_ptr& reason) {
    if (_error)
        Run([&] { _error(reason); });
    else if (_active)
        LogError(GetOwner(), reason);
    Finish();
}

void Subscriber::Complete() {
    if (_completed) Run(_completed);
    Finish();
}

namespace {

template <class S>
OnError FailureOfAny(std::shared_ptr<S> stage) {
    return [stage = std::move(stage)](std::exception_ptr reason) { stage->Fail(std::move(reason)); };
}

}

OnError FailureOf(std::shared_ptr<StageBase> stage) {
    return FailureOfAny(std::move(stage));
}
OnError FailureOf(std::shared_ptr<WideStageBase> stage) {
    return FailureOfAny(std::move(stage));
}
OnError FailureOf(std::shared_ptr<Subscriber> subscriber) {
    return FailureOfAny(std::move(subscriber));
}

OnCompleted EndOf(std::shared_ptr<StageBase> stage) {
    return [stage = std::move(stage)] { stage->Finish(); };
}
OnCompleted EndOf(std::shared_ptr<WideStageBase> stage) {
    return [stage = std::move(stage)] { stage->Close(); };
}
OnCompleted EndOf(std::shared_ptr<Subscriber> subscriber) {
    return [subscriber = std::move(subscriber)] { subscriber->Complete(); };
}

Observable<Unit> Timer(double seconds, TimeKind time) {
    return Observable<Unit>([seconds, time](Observer<Unit> out) {
        auto stage = MakeWideStage(std::move(out));
        After(
            *stage, seconds,
            [stage] {
                stage->Next({});
                stage->Close();
            },
            time);
        return Subscription(stage);
    });
}

Observable<int64_t> Interval(double seconds, TimeKind time, bool atOnce) {
    return Observable<int64_t>([=](Observer<int64_t> out) {
        auto stage = MakeWideStage(std::move(out));
        Every(
            *stage, seconds, [stage, count = int64_t(0)]() mutable { stage->Next(count++); }, time, atOnce);
        return Subscription(stage);
    });
}

Observable<int64_t> EveryFrame() {
    return Observable<int64_t>([](Observer<int64_t> out) {
        // Subscribed before this frame's tick, it would otherwise tick in the frame that subscribed.
        int64_t first = World::Get().IsInFrame() ? Time::FrameCount() + 1 : 0;
        return World::Get().System<FrameTicker>().frames.Connect({[first, out = std::move(out)](int64_t frame) {
                                                                      if (frame >= first) out.next(frame);
                                                                  },
                                                                  nullptr, nullptr});
    });
}

Observable<int64_t> EveryFrames(int count) {
    return Observable<int64_t>([count](Observer<int64_t> out) {
        return EveryFrame().Connect({[count, passed = 0, out = std::move(out)](int64_t frame) mutable {
                                         if (++passed < count) return;
                                         passed = 0;
                                         out.next(frame);
                                     },
                                     nullptr, nullptr});
    });
}

namespace {

Routine RunAndTell(std::function<Routine()> make, std::shared_ptr<WideStage<Unit>> stage) {
    std::exception_ptr error;
    try {
        co_await make();
    } catch (...) {
        error = std::current_exception();
    }
    if (error) {
        stage->Fail(error);
        co_return;
    }
    stage->Next({});
    stage->Close();
}

}

Observable<Unit> FromRoutine(std::function<Routine()> make) {
    return Observable<Unit>([make = std::move(make)](Observer<Unit> out) {
        auto stage = MakeWideStage(std::move(out));
        StartRoutine(*stage, RunAndTell(make, stage));
        return Subscription(stage);
    });
}

}
}
