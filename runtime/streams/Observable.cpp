/*
 * Implements the parts of streams that do not depend on the type of value: ending subscriptions,
 * the stages that operators keep for a subscriber, and the sources driven by time and frames. A
 * source may deliver while it is still being connected, and so end a stage or subscriber before
 * Join hands over its subscription; Join then disposes of it at once. The stages and the
 * subscriber mark themselves ended and empty their fields before they dispose, because that can
 * release the last reference to them.
 */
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
        // Emptied before the call, so that ending it again from inside does nothing.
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
    // No source owns this connection, so the copies of the subscription do, through _kept; Dispose
    // and IsActive go through the weak pointer in both cases.
    _connection = _kept;
}

void Subscription::Dispose() noexcept {
    // Locked before _kept lets go, which may be its last owner, so the connection lives until End
    // returns.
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
    // With 3 frames, two ticks are skipped and the third runs the action; 0 or less counts as 1,
    // the next tick.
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

Observable<Unit> Timer(double seconds) {
    return Observable<Unit>([seconds](Observer<Unit> out) {
        auto stage = MakeWideStage(std::move(out));
        // The action holds the stage, since the returned subscription refers to it only weakly.
        After(*stage, seconds, [stage] { stage->Next({}); });
        return Subscription(stage);
    });
}

Observable<int64_t> EveryFrame() {
    return Observable<int64_t>([](Observer<int64_t> out) {
        // Subscribed before this frame's tick, it would otherwise tick in the frame that subscribed.
        int64_t first = World::Get().IsInFrame() ? Time::FrameCount() + 1 : 0;
        // Subscribed in frame 10, `first` is 11 and a tick of frame 10 is dropped; outside a frame
        // it is 0, so the next tick counts.
        return World::Get().System<FrameTicker>().frames.Connect([first, out = std::move(out)](int64_t frame) {
            if (frame >= first) out(frame);
        });
    });
}

}
}
