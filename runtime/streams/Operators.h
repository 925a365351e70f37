// The bodies of Observable's operators. Sources own what observes them: an operator's state lives in the observers that
// it hands to its sources and is gone when these are done with it, so nothing here keeps itself alive.
#pragma once

#include "runtime/streams/Observable.h"

namespace Runtime {

// Equality as streams mean it: by value, shared objects by identity. What cannot be compared always counts as changed.
template <class T>
    struct IsComparable : std::bool_constant < requires(const T& a, const T& b) {
    bool(a == b);
} > {};
// A container can offer an == that only fails to compile once it is used, when its elements have
// none. So the element type decides, recursively: a vector of vectors of X is comparable when X
// is.
template <class T>
    requires requires { typename T::value_type; }
struct IsComparable<T> : IsComparable<std::remove_cv_t<typename T::value_type>> {};
// For the same reason a pair is comparable only when both of its halves are.
template <class A, class B>
struct IsComparable<std::pair<A, B>> : std::conjunction<IsComparable<A>, IsComparable<B>> {};
template <class T>
bool SameValue(const T& a, const T& b) {
    if constexpr (IsComparable<T>::value)
        return bool(a == b);
    else
        return false;
}

namespace Streams {

// The subscriber may be null, as it is when a publisher logs what an observer let through.
void LogError(const Tracked* subscriber, const std::exception_ptr& error) noexcept;
// Bridges to timers, so that this header stays light.
void RunAfter(Owner& owner, double seconds, std::function<void()> action);
void RunAfterFrames(Owner& owner, int frames, std::function<void()> action);
double GameTime();

// What an operator keeps for one subscriber.
struct StageBase {
    Subscription source;
    // Set once and not reset; values that still arrive after that are dropped.
    bool ended = false;

    // Returns the source's own subscription, so disposing of the result ends the source directly,
    // without a connection in between.
    Subscription Join(Subscription connection); // the source may have delivered, and ended this, before
    void End();
};
template <class U>
struct Stage : StageBase {
    explicit Stage(Observer<U> out) : next(std::move(out)) {}
    Observer<U> next;
};

// The same with two sources or with timers; ending the subscription ends them all.
struct WideStageBase : Owner, Connection {
    // Operators with one source use index 0 only; the other stays empty, and disposing of that
    // does nothing.
    Subscription sources[2];
    bool ended = false;

    void Join(int index, Subscription connection);
    void End() noexcept override;
    bool IsActive() const override { return !ended; }
};
template <class U>
struct WideStage final : WideStageBase {
    explicit WideStage(Observer<U> out) : next(std::move(out)) {}
    Observer<U> next;
    // For values from either source or from a timer, which may still come after the stage has
    // ended. The caller must hold the stage, since `next` may end it.
    void Next(const U& value) {
        if (!ended) next(value);
    }
};
template <class U>
std::shared_ptr<WideStage<U>> MakeWideStage(Observer<U> out) {
    return MakeOwner<WideStage<U>>(std::move(out));
}

template <class T>
class FunctionSource final : public StreamSource<T> {
public:
    explicit FunctionSource(std::function<Subscription(Observer<T>)> connect) : _connect(std::move(connect)) {}
    Subscription Connect(Observer<T> observer) override { return _connect(std::move(observer)); }

private:
    std::function<Subscription(Observer<T>)> _connect;
};

// The end of a stream: what an owner subscribed.
class Subscriber final : public Connection, private OwnedLink {
public:
    // Attached to the owner, so that the owner's end reaches OnOwnerEnded and disposes of the
    // source.
    explicit Subscriber(Owner& owner) { AttachTo(owner); }
    void Join(Subscription source);
    void End() noexcept override;
    bool IsActive() const override { return _active; }

    // Its exception is logged with the owner.
    template <class F>
    void Run(F&& call) noexcept {
        // A value may still be on its way when the subscription ends, and must not reach an owner
        // that is gone.
        if (!_active) return;
        try {
            call();
        } catch (...) {
            LogError(GetOwner(), std::current_exception());
        }
    }

private:
    void OnOwnerEnded() noexcept override { End(); }

    Subscription _source;
    bool _active = true;
};

}

template <class T>
Observable<T>::Observable(std::function<Subscription(Observer<T>)> connect)
    : _source(std::make_shared<Streams::FunctionSource<T>>(std::move(connect))) {}

template <class T>
template <class O, class F>
Subscription Observable<T>::Subscribe(O& owner, F next) const {
    // The observer given to the source holds the subscriber, and the returned subscription only
    // refers to it. It therefore lives as long as the source keeps the observer, even when the
    // caller drops the result.
    auto subscriber = std::make_shared<Streams::Subscriber>(owner);
    // The owner can be held by reference because the subscriber is inactive once the owner has
    // ended, and Run then skips the call.
    auto call = [subscriber, &owner, next = std::move(next)](const T& value) mutable {
        [[maybe_unused]] O& object = owner;
        subscriber->Run([&] {
            // The order matters: a callable that accepts both a value and nothing gets the value.
            // What cannot be called by itself is taken as a method of the owner, again with the
            // value first.
            if constexpr (std::is_invocable_v<F&, const T&>)
                next(value);
            else if constexpr (std::is_invocable_v<F&>)
                next();
            else if constexpr (std::is_invocable_v<F&, O&, const T&>)
                (object.*next)(value);
            else
                (object.*next)();
        });
    };
    // A Property delivers its current value inside Connect, so `next` may have run, and even ended
    // the subscriber, before Join.
    subscriber->Join(Connect(std::move(call)));
    return Subscription(subscriber);
}

// `makeHandler` is called for each subscriber and gives what handles one value: (Stage<U>&, const T&).
template <class T>
template <class U, class Make>
Observable<U> Observable<T>::Lift(Make makeHandler) const {
    // Holds the source, not the Observable, so a chain of temporaries stays valid after the
    // statement that built it.
    return Observable<U>([from = _source, makeHandler = std::move(makeHandler)](Observer<U> out) {
        auto stage = std::make_shared<Streams::Stage<U>>(std::move(out));
        // Calling makeHandler here, once for each subscriber, gives each its own counters and
        // times. The observer owns the stage, and the stage refers back to the source's
        // connection.
        return stage->Join(from->Connect([stage, handle = makeHandler()](const T& value) mutable {
            if (!stage->ended) handle(*stage, value);
        }));
    });
}

template <class T>
Observable<T> Observable<T>::Where(std::function<bool(const T&)> condition) const {
    // Shared, so all subscribers run the same function object, including any state it carries, and
    // no copy is made for each.
    return Lift<T>([condition = std::make_shared<std::function<bool(const T&)>>(std::move(condition))] {
        return [condition](auto& stage, const T& value) {
            if ((*condition)(value)) stage.next(value);
        };
    });
}

template <class T>
template <class F>
auto Observable<T>::Select(F convert) const -> Observable<std::decay_t<std::invoke_result_t<F, const T&>>> {
    return Lift<std::decay_t<std::invoke_result_t<F, const T&>>>([convert = std::move(convert)] {
        // Unlike the condition of Where, `convert` is copied for each subscriber, so state inside
        // it is not shared.
        return [convert](auto& stage, const T& value) { stage.next(std::invoke(convert, value)); };
    });
}

template <class T>
Observable<T> Observable<T>::WhereNotNull() const {
    return Where([](const T& value) { return bool(value); });
}

template <class T>
Observable<T> Observable<T>::WhereEquals(T wanted) const {
    // A type without a usable == never equals the wanted value, so nothing passes here, while
    // WhereNotEquals lets everything through.
    return Where([wanted = std::move(wanted)](const T& value) { return SameValue(value, wanted); });
}

template <class T>
Observable<T> Observable<T>::WhereNotEquals(T unwanted) const {
    return Where([unwanted = std::move(unwanted)](const T& value) { return !SameValue(value, unwanted); });
}

// At the last one the source is let go before the value arrives, so that nothing can follow it.
template <class T>
Observable<T> Observable<T>::Take(int count) const {
    return Lift<T>([count] {
        return [left = count](Streams::Stage<T>& stage, const T& value) mutable {
            // Take(2): the first value leaves 1 and passes here; the second leaves 0 and goes on
            // below as the last.
            if (--left > 0) return stage.next(value);
            // End may destroy the observer, and with it the stage and this handler. So `next` is
            // moved to the stack first, and neither `left` nor `stage` may be touched afterwards.
            const auto next = std::move(stage.next);
            stage.End();
            next(value);
        };
    });
}

template <class T>
Observable<T> Observable<T>::Skip(int count) const {
    return Lift<T>([count] {
        // Skip(2) drops two values and passes the third and all later ones; with 0 or less the
        // first one passes already.
        return [left = count](auto& stage, const T& value) mutable {
            if (left > 0)
                --left;
            else
                stage.next(value);
        };
    });
}

template <class T>
Observable<T> Observable<T>::ThrottleFirst(double seconds) const {
    return Lift<T>([seconds] {
        return [seconds, open = std::optional<double>()](auto& stage, const T& value) mutable {
            double now = Streams::GameTime();
            // With 0.5 seconds, a value at 10.0 passes and sets `open` to 10.5; one at 10.3 is
            // dropped without prolonging the wait, and one at 10.5 passes.
            if (open && now < *open) return;
            // Set before delivering, so that a value published from inside the notification is
            // throttled too.
            open = now + seconds;
            stage.next(value);
        };
    });
}

template <class T>
Observable<T> Observable<T>::Merge(Observable other) const {
    return Observable([one = _source, two = other._source](Observer<T> out) {
        auto stage = Streams::MakeWideStage(std::move(out));
        // Both sources get a copy of this observer, and each copy keeps the stage alive, so it
        // lasts until both have let go.
        const Observer<T> in = [stage](const T& value) { stage->Next(value); };
        stage->Join(0, one->Connect(in));
        // The first source may deliver at once and end the subscription, as a Property followed by
        // First does; the second is then not connected at all.
        if (!stage->ended) stage->Join(1, two->Connect(in));
        return Subscription(stage);
    });
}

template <class T>
template <class U>
Observable<std::pair<T, U>> Observable<T>::CombineLatest(Observable<U> other) const {
    return Observable<std::pair<T, U>>([one = _source, other](Observer<std::pair<T, U>> out) {
        auto stage = Streams::MakeWideStage(std::move(out));
        // Shared by both observers, each of which writes its own half and reads the other's.
        auto latest = std::make_shared<std::pair<std::optional<T>, std::optional<U>>>();
        auto deliver = [stage, latest] {
            // If one source gives 1, nothing goes out; when the other gives 5, (1, 5) does, and a
            // later 2 from the first makes (2, 5). Two Properties thus give a single pair on
            // subscribing, not two.
            if (latest->first && latest->second) stage->Next({*latest->first, *latest->second});
        };
        stage->Join(0, one->Connect([latest, deliver](const T& value) {
            latest->first = value;
            deliver();
        }));
        if (!stage->ended)
            stage->Join(1, other.Connect([latest, deliver](const U& value) {
                latest->second = value;
                deliver();
            }));
        return Subscription(stage);
    });
}

template <class T>
Observable<std::vector<T>> Observable<T>::GroupUntilSilence(double seconds) const {
    return Observable<std::vector<T>>([from = _source, seconds](Observer<std::vector<T>> out) {
        auto stage = Streams::MakeWideStage(std::move(out));
        auto group = std::make_shared<std::vector<T>>();
        stage->Join(0, from->Connect([stage, group, seconds](const T& value) {
            // Without this, a value arriving after the end would start a new timer on an ended
            // stage.
            if (stage->ended) return;
            group->push_back(value);
            stage->EndOwned(); // the wait starts anew
            // With 1 second, values at 0, 0.6 and 1.2 arrive as one group of three at about 2.2.
            // The group is emptied before it is delivered, so a value that arrives during delivery
            // begins the next one.
            Streams::RunAfter(*stage, seconds, [stage, group] { stage->Next(std::exchange(*group, {})); });
        }));
        return Subscription(stage);
    });
}

namespace Streams {

// Each value waits by itself: with a delay of 0.5, values at 0 and 0.1 arrive at about 0.5 and
// 0.6. The stage owns the waits, so ending the subscription also drops the values still waiting.
template <class T>
Observable<T> Delayed(Observable<T> source, std::function<void(Owner&, std::function<void()>)> wait) {
    return Observable<T>([source, wait = std::move(wait)](Observer<T> out) {
        auto stage = MakeWideStage(std::move(out));
        // The value is copied into the action, since the reference is good only during this call.
        stage->Join(
            0, source.Connect([stage, wait](const T& value) { wait(*stage, [stage, value] { stage->Next(value); }); }));
        return Subscription(stage);
    });
}

}

template <class T>
Observable<T> Observable<T>::Delay(double seconds) const {
    return Streams::Delayed<T>(
        *this, [seconds](Owner& owner, auto action) { Streams::RunAfter(owner, seconds, std::move(action)); });
}

template <class T>
Observable<T> Observable<T>::DelayFrames(int frames) const {
    // A count below 1 is treated as 1, so a value is not passed on inside the call that brought
    // it.
    return Streams::Delayed<T>(
        *this, [frames](Owner& owner, auto action) { Streams::RunAfterFrames(owner, frames, std::move(action)); });
}

}

#include "runtime/streams/Publisher.h"
