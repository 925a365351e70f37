// Streams of values. Every subscription ends with its owner; a subscriber's exception is logged and the others run.
//
//     _session.IsOpen.Where(IsTrue).First().Subscribe(*this, [this] { Show(); });
//
// Subscribing, unsubscribing and setting the same property inside a notification are safe. Main thread only.
#pragma once

#include "runtime/core/Owner.h"

#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

namespace Runtime {

// The value of streams that only say that something happened.
struct Unit {
    friend bool operator==(Unit, Unit) { return true; }
};

// A source's side of a subscription. The source keeps it, with the observer, for as long as it may still deliver.
class Connection {
public:
    virtual ~Connection() = default;
    virtual void End() noexcept = 0;
    virtual bool IsActive() const = 0;
};

// A running subscription; copies share it. Letting go of it ends nothing.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> end); // for sources of one's own; called once at most
    explicit Subscription(const std::shared_ptr<Connection>& connection) : _connection(connection) {}

    void Dispose() noexcept; // once; later calls do nothing
    bool IsActive() const;

private:
    std::weak_ptr<Connection> _connection;
    std::shared_ptr<Connection> _kept; // when no source keeps it
};

// Holds one subscription at a time: ends it when it gets another, and at its own end.
class SerialSubscription {
public:
    SerialSubscription() = default;
    SerialSubscription(const SerialSubscription&) = delete;
    SerialSubscription& operator=(Subscription next) {
        std::exchange(_current, std::move(next)).Dispose();
        return *this;
    }
    ~SerialSubscription() { Dispose(); }

    void Dispose() noexcept { std::exchange(_current, {}).Dispose(); }
    bool IsActive() const { return _current.IsActive(); }

private:
    Subscription _current;
};

// Where values go: one subscriber, or the next operator.
template <class T>
using Observer = std::function<void(const T&)>;

template <class T>
class StreamSource {
public:
    virtual ~StreamSource() = default;
    virtual Subscription Connect(Observer<T> observer) = 0;
};

// What Async is for one value, this is for many: a recipe that starts anew with each subscriber, cheap to copy.
// Subject, Property and Command are Observables themselves.
template <class T>
class Observable {
public:
    using Value = T;
    // `connect` joins an observer to the source and returns what ends that.
    explicit Observable(std::function<Subscription(Observer<T>)> connect);
    explicit Observable(std::shared_ptr<StreamSource<T>> source) : _source(std::move(source)) {}

    // `next` takes the value or nothing, and may be a method of the owner: `Subscribe(*this, &Lobby::OnOpen)`.
    template <class O, class F>
    Subscription Subscribe(O& owner, F next) const;
    // For operators and sources: the caller ends it.
    Subscription Connect(Observer<T> observer) const { return _source->Connect(std::move(observer)); }

    Observable Where(std::function<bool(const T&)> condition) const;
    template <class F>
    auto Select(F convert) const -> Observable<std::decay_t<std::invoke_result_t<F, const T&>>>;
    Observable WhereNotNull() const;
    Observable WhereEquals(T value) const;
    Observable WhereNotEquals(T value) const;
    Observable First() const { return Take(1); }
    Observable First(std::function<bool(const T&)> condition) const { return Where(std::move(condition)).First(); }
    Observable FirstEquals(T value) const { return WhereEquals(std::move(value)).First(); }
    Observable Take(int count) const;
    Observable Skip(int count) const;
    Observable Merge(Observable other) const;
    template <class U>
    Observable<std::pair<T, U>> CombineLatest(Observable<U> other) const; // once both have a value
    // In game time.
    Observable ThrottleFirst(double seconds) const;
    Observable<std::vector<T>> GroupUntilSilence(double seconds) const;
    Observable Delay(double seconds) const;
    Observable DelayFrames(int frames = 1) const;

protected:
    StreamSource<T>& Source() const { return *_source; }

private:
    template <class U, class Make>
    Observable<U> Lift(Make makeHandler) const;

    std::shared_ptr<StreamSource<T>> _source;
};

}

#include "runtime/streams/Operators.h"
