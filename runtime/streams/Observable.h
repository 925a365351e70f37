// Streams of values. Every subscription ends with its owner; a subscriber's exception is logged and the others run.
//
//     _session.IsOpen.Where(IsTrue).First().Subscribe(*this, [this](bool) { Show(); });
//
// Subscribing, unsubscribing and setting the same property inside a notification are safe.
#pragma once

#include "runtime/core/Owner.h"

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

namespace Runtime {

// A running subscription; copies share it. Letting go of it ends nothing.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> end);
    void Dispose() noexcept; // once; later calls do nothing
    bool IsActive() const;

private:
    struct State;
    std::shared_ptr<State> _state;
};

// Where values go: one subscriber, or the next operator.
template <class T>
struct Observer {
    std::function<void(const T&)> next;
    std::function<void(std::exception_ptr)> error; // none: logged
    std::function<void()> completed;
};

// What Async is for one value, this is for many: a recipe that starts anew with each subscriber, cheap to copy.
template <class T>
class Observable {
public:
    using Value = T;
    // `subscribe` connects an observer to the source and returns what ends the connection.
    using Source = std::function<Subscription(Observer<T>)>;
    explicit Observable(Source source) : _source(std::make_shared<Source>(std::move(source))) {}

    Subscription Subscribe(Owner& owner, std::function<void(const T&)> next,
                           std::function<void(std::exception_ptr)> error = nullptr,
                           std::function<void()> completed = nullptr) const;
    Subscription SubscribeUnowned(Observer<T> observer) const { return (*_source)(std::move(observer)); }

    Observable Where(std::function<bool(const T&)> condition) const;
    template <class F>
    auto Select(F convert) const -> Observable<std::decay_t<std::invoke_result_t<F, const T&>>>;
    Observable WhereNotNull() const;
    Observable WhereEquals(T value) const;
    Observable WhereNotEquals(T value) const;
    Observable First() const; // fails when the source ends without a value
    Observable First(std::function<bool(const T&)> condition) const { return Where(std::move(condition)).First(); }
    Observable Take(int count) const;
    Observable Skip(int count) const;
    Observable DistinctUntilChanged() const;
    Observable Merge(Observable other) const;
    template <class U>
    Observable<std::pair<T, U>> CombineLatest(Observable<U> other) const;
    Observable Share() const; // one connection for all subscribers
    Observable<std::pair<T, T>> Pairs() const; // 1-2, 3-4, ... without overlap
    Observable ThrottleFirst(double seconds) const;
    Observable<std::vector<T>> GroupUntilSilence(double seconds) const;
    Observable Delay(double seconds) const;
    Observable DelayFrames(int frames) const;
    Observable Timeout(double seconds) const; // fails when no value comes for that long

private:
    std::shared_ptr<const Source> _source;
};

// Something happened: no replay, oldest subscriber first.
template <class T>
class Subject {
public:
    void OnNext(const T& value);
    void OnError(std::exception_ptr error);
    void OnCompleted();
    bool HasObservers() const;
    Observable<T> AsObservable() const;
    operator Observable<T>() const { return AsObservable(); }
    Subscription Subscribe(Owner& owner, std::function<void(const T&)> next) const {
        return AsObservable().Subscribe(owner, std::move(next));
    }
    // The operators of Observable are also here: subject.Where(...), subject.First()...
    // (written once in a base that Property and Command share)
};

}
