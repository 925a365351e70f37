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
template <class T>
    requires requires { typename T::value_type; }
struct IsComparable<T> : IsComparable<std::remove_cv_t<typename T::value_type>> {};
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

void LogError(const Tracked* subscriber, const std::exception_ptr& error) noexcept;
// Bridges to timers, so that this header stays light.
void RunAfter(Owner& owner, double seconds, std::function<void()> action);
void RunAfterFrames(Owner& owner, int frames, std::function<void()> action);
double GameTime();

// What an operator keeps for one subscriber.
template <class U>
struct Stage {
    explicit Stage(Observer<U> out) : out(std::move(out)) {}

    Observer<U> out;
    Subscription source;
    bool ended = false;

    // The source may have delivered, and this may have ended, before the connection was there.
    Subscription Join(Subscription connection) {
        if (ended)
            connection.Dispose();
        else
            source = connection;
        return connection;
    }
    void End() {
        ended = true;
        std::exchange(source, {}).Dispose();
    }
    void Finish() {
        if (std::exchange(ended, true)) return;
        out.Complete();
    }
    void Fail(std::exception_ptr reason) {
        if (std::exchange(ended, true)) return;
        out.Fail(std::move(reason));
    }
};

// The same with two sources or with timers; ending the subscription ends them all.
template <class U>
struct WideStage final : Owner, Connection {
    explicit WideStage(Observer<U> out) : out(std::move(out)) {}

    Observer<U> out;
    Subscription sources[2];
    int open = 1; // sources and waits that may still deliver
    bool ended = false;

    void Join(int index, Subscription connection) {
        if (ended)
            connection.Dispose();
        else
            sources[index] = std::move(connection);
    }
    void End() noexcept override {
        ended = true;
        auto both = std::exchange(sources[0], {});
        auto other = std::exchange(sources[1], {});
        EndOwned();
        both.Dispose();
        other.Dispose(); // this may be gone now
    }
    bool IsActive() const override { return !ended; }
    void Next(const U& value) {
        if (!ended) out.next(value);
    }
    void Close() { // one of the open ones is done
        if (--open > 0 || ended) return;
        ended = true;
        out.Complete();
    }
    void Fail(std::exception_ptr reason) {
        if (ended) return;
        auto to = std::move(out);
        End();
        to.Fail(std::move(reason));
    }
};

template <class U>
auto MakeWideStage(Observer<U> out) {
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
class SubscriberBase : public Connection, private OwnedLink {
public:
    explicit SubscriberBase(Owner& owner) { AttachTo(owner); }
    void Join(Subscription source);
    void End() noexcept override;
    bool IsActive() const override { return _active; }

protected:
    // Runs a subscriber's function; its exception is logged with the owner.
    template <class F>
    void Run(F&& call) noexcept {
        try {
            call();
        } catch (...) {
            LogError(GetOwner(), std::current_exception());
        }
    }
    void Finish() noexcept; // the source has ended
    const Tracked* GetSubscriber() const { return GetOwner(); }

private:
    void OnOwnerEnded() noexcept override { End(); }
    Subscription _source;
    bool _active = true;
};

template <class T>
class Subscriber final : public SubscriberBase {
public:
    Subscriber(Owner& owner, Observer<T> out) : SubscriberBase(owner), _out(std::move(out)) {}

    void Next(const T& value) {
        if (IsActive()) Run([&] { _out.next(value); });
    }
    void Fail(const std::exception_ptr& reason) {
        if (!IsActive()) return;
        if (_out.error)
            Run([&] { _out.error(reason); });
        else
            LogError(GetSubscriber(), reason);
        Finish();
    }
    void Complete() {
        if (!IsActive()) return;
        Run([&] { _out.Complete(); });
        Finish();
    }

private:
    Observer<T> _out;
};

}

template <class T>
void Observer<T>::Fail(std::exception_ptr reason) const {
    if (error)
        error(std::move(reason));
    else
        Streams::LogError(nullptr, reason);
}

template <class T>
Observable<T>::Observable(std::function<Subscription(Observer<T>)> connect)
    : _source(std::make_shared<Streams::FunctionSource<T>>(std::move(connect))) {}

template <class T>
template <class O, class F>
Subscription Observable<T>::Subscribe(O& owner, F next, std::function<void(std::exception_ptr)> error,
                                      std::function<void()> completed) const {
    std::function<void(const T&)> call;
    if constexpr (std::is_invocable_v<F&, const T&>)
        call = std::move(next);
    else if constexpr (std::is_invocable_v<F&>)
        call = [next = std::move(next)](const T&) mutable { next(); };
    else if constexpr (std::is_invocable_v<F&, O&, const T&>)
        call = [&owner, next](const T& value) { (owner.*next)(value); };
    else
        call = [&owner, next](const T&) { (owner.*next)(); };

    auto subscriber = std::make_shared<Streams::Subscriber<T>>(
        owner, Observer<T>{std::move(call), std::move(error), std::move(completed)});
    subscriber->Join(Connect({[subscriber](const T& value) { subscriber->Next(value); },
                              [subscriber](const std::exception_ptr& reason) { subscriber->Fail(reason); },
                              [subscriber] { subscriber->Complete(); }}));
    return Subscription(subscriber);
}

// `makeHandler` is called for each subscriber and gives what handles one value: (Stage<U>&, const T&).
template <class T>
template <class U, class Make>
Observable<U> Observable<T>::Lift(Make makeHandler) const {
    return Observable<U>([from = _source, makeHandler = std::move(makeHandler)](Observer<U> out) {
        auto stage = std::make_shared<Streams::Stage<U>>(std::move(out));
        return stage->Join(from->Connect({[stage, handle = makeHandler()](const T& value) mutable {
                                              if (!stage->ended) handle(*stage, value);
                                          },
                                          [stage](std::exception_ptr reason) { stage->Fail(std::move(reason)); },
                                          [stage] { stage->Finish(); }}));
    });
}

template <class T>
Observable<T> Observable<T>::Where(std::function<bool(const T&)> condition) const {
    return Lift<T>([condition = std::make_shared<std::function<bool(const T&)>>(std::move(condition))] {
        return [condition](auto& stage, const T& value) {
            if ((*condition)(value)) stage.out.next(value);
        };
    });
}

template <class T>
template <class F>
auto Observable<T>::Select(F convert) const -> Observable<std::decay_t<std::invoke_result_t<F, const T&>>> {
    return Lift<std::decay_t<std::invoke_result_t<F, const T&>>>([convert = std::move(convert)] {
        return [convert](auto& stage, const T& value) { stage.out.next(std::invoke(convert, value)); };
    });
}

template <class T>
Observable<T> Observable<T>::WhereNotNull() const {
    return Where([](const T& value) { return bool(value); });
}

template <class T>
Observable<T> Observable<T>::WhereEquals(T wanted) const {
    return Where([wanted = std::move(wanted)](const T& value) { return SameValue(value, wanted); });
}

template <class T>
Observable<T> Observable<T>::WhereNotEquals(T unwanted) const {
    return Where([unwanted = std::move(unwanted)](const T& value) { return !SameValue(value, unwanted); });
}

template <class T>
Observable<T> Observable<T>::First() const {
    return Observable([from = _source](Observer<T> out) {
        auto stage = std::make_shared<Streams::Stage<T>>(std::move(out));
        return stage->Join(from->Connect(
            {[stage](const T& value) {
                 if (stage->ended) return;
                 auto keep = stage;
                 keep->End();
                 keep->out.next(value);
                 keep->out.Complete();
             },
             [stage](std::exception_ptr reason) { stage->Fail(std::move(reason)); },
             [stage] { stage->Fail(std::make_exception_ptr(StreamError("the stream ended without a value"))); }}));
    });
}

template <class T>
Observable<T> Observable<T>::Take(int count) const {
    if (count <= 0)
        return Observable([](Observer<T> out) {
            out.Complete();
            return Subscription();
        });
    return Lift<T>([count] {
        return [left = count](Streams::Stage<T>& stage, const T& value) mutable {
            if (--left > 0) return stage.out.next(value);
            auto out = std::move(stage.out);
            stage.End();
            out.next(value);
            out.Complete();
        };
    });
}

template <class T>
Observable<T> Observable<T>::Skip(int count) const {
    return Lift<T>([count] {
        return [left = count](auto& stage, const T& value) mutable {
            if (left > 0)
                --left;
            else
                stage.out.next(value);
        };
    });
}

template <class T>
Observable<T> Observable<T>::DistinctUntilChanged() const {
    return Lift<T>([] {
        return [last = std::optional<T>()](auto& stage, const T& value) mutable {
            if (last && SameValue(*last, value)) return;
            last = value;
            stage.out.next(value);
        };
    });
}

template <class T>
Observable<std::pair<T, T>> Observable<T>::Pairs() const {
    return Lift<std::pair<T, T>>([] {
        return [first = std::optional<T>()](auto& stage, const T& value) mutable {
            if (!first) {
                first = value;
                return;
            }
            std::pair<T, T> pair(std::move(*first), value);
            first.reset();
            stage.out.next(pair);
        };
    });
}

template <class T>
Observable<T> Observable<T>::ThrottleFirst(double seconds) const {
    return Lift<T>([seconds] {
        return [seconds, open = std::optional<double>()](auto& stage, const T& value) mutable {
            double now = Streams::GameTime();
            if (open && now < *open) return;
            open = now + seconds;
            stage.out.next(value);
        };
    });
}

template <class T>
Observable<T> Observable<T>::Merge(Observable other) const {
    return Observable([one = _source, two = other._source](Observer<T> out) {
        auto stage = Streams::MakeWideStage(std::move(out));
        stage->open = 2;
        Observer<T> in{[stage](const T& value) { stage->Next(value); },
                       [stage](std::exception_ptr reason) { stage->Fail(std::move(reason)); },
                       [stage] { stage->Close(); }};
        stage->Join(0, one->Connect(in));
        if (!stage->ended) stage->Join(1, two->Connect(std::move(in)));
        return Subscription(stage);
    });
}

template <class T>
template <class U>
Observable<std::pair<T, U>> Observable<T>::CombineLatest(Observable<U> other) const {
    return Observable<std::pair<T, U>>([one = _source, other](Observer<std::pair<T, U>> out) {
        auto stage = Streams::MakeWideStage(std::move(out));
        stage->open = 2;
        auto latest = std::make_shared<std::pair<std::optional<T>, std::optional<U>>>();
        auto deliver = [stage, latest] {
            if (latest->first && latest->second) stage->Next({*latest->first, *latest->second});
        };
        auto fail = [stage](std::exception_ptr reason) { stage->Fail(std::move(reason)); };
        auto close = [stage] { stage->Close(); };
        stage->Join(0, one->Connect({[latest, deliver](const T& value) {
                                         latest->first = value;
                                         deliver();
                                     },
                                     fail, close}));
        if (!stage->ended)
            stage->Join(1, other.Connect({[latest, deliver](const U& value) {
                                              latest->second = value;
                                              deliver();
                                          },
                                          fail, close}));
        return Subscription(stage);
    });
}

template <class T>
Observable<std::vector<T>> Observable<T>::GroupUntilSilence(double seconds) const {
    return Observable<std::vector<T>>([from = _source, seconds](Observer<std::vector<T>> out) {
        auto stage = Streams::MakeWideStage(std::move(out));
        auto group = std::make_shared<std::vector<T>>();
        auto deliver = [stage, group] {
            if (auto values = std::exchange(*group, {}); !values.empty()) stage->Next(values);
        };
        stage->Join(0, from->Connect({[stage, group, deliver, seconds](const T& value) {
                                          if (stage->ended) return;
                                          group->push_back(value);
                                          stage->EndOwned(); // the wait starts anew
                                          Streams::RunAfter(*stage, seconds, deliver);
                                      },
                                      [stage](std::exception_ptr reason) { stage->Fail(std::move(reason)); },
                                      [stage, deliver] {
                                          stage->EndOwned();
                                          deliver();
                                          stage->Close();
                                      }}));
        return Subscription(stage);
    });
}

namespace Streams {

template <class T>
Observable<T> Delayed(Observable<T> source, std::function<void(Owner&, std::function<void()>)> wait) {
    return Observable<T>([source, wait = std::move(wait)](Observer<T> out) {
        auto stage = MakeWideStage(std::move(out));
        stage->Join(0, source.Connect({[stage, wait](const T& value) {
                                           ++stage->open;
                                           wait(*stage, [stage, value] {
                                               stage->Next(value);
                                               stage->Close();
                                           });
                                       },
                                       [stage](std::exception_ptr reason) { stage->Fail(std::move(reason)); },
                                       [stage] { stage->Close(); }}));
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
    return Streams::Delayed<T>(
        *this, [frames](Owner& owner, auto action) { Streams::RunAfterFrames(owner, frames, std::move(action)); });
}

template <class T>
Observable<T> Observable<T>::Timeout(double seconds) const {
    return Observable([from = _source, seconds](Observer<T> out) {
        auto stage = Streams::MakeWideStage(std::move(out));
        auto wait = [stage, seconds] {
            stage->EndOwned();
            Streams::RunAfter(*stage, seconds,
                              [stage] { stage->Fail(std::make_exception_ptr(StreamError("no value came in time"))); });
        };
        wait();
        stage->Join(0, from->Connect({[stage, wait](const T& value) {
                                          if (stage->ended) return;
                                          wait();
                                          stage->Next(value);
                                      },
                                      [stage](std::exception_ptr reason) { stage->Fail(std::move(reason)); },
                                      [stage] {
                                          stage->EndOwned();
                                          stage->Close();
                                      }}));
        return Subscription(stage);
    });
}

}

#include "runtime/streams/Publisher.h"
