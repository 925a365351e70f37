// State that others observe.
#pragma once

#include "runtime/streams/Observable.h"

namespace Runtime {

// A subscriber gets the current value at once, then changes only. A `const Property<T>&` is its read-only side.
//
// Values are compared by ==, shared objects by identity; what has no == always counts as changed. A setter has notified
// everybody when it returns, also inside a notification.
template <class T>
class Property : public Observable<T> {
public:
    Property() : Property(T()) {}
    explicit Property(T value) : Observable<T>(Publisher<T>::Shared(new Store(std::move(value)))) {}
    Property(const Property&) = delete;
    Property& operator=(const Property&) = delete;
    ~Property() { Stored().Close(); }

    const T& Value() const { return Stored().value; }

    void Set(T value) {
        if (!SameValue(Stored().value, value)) Assign(std::move(value), false);
    }
    // Notifies also when nothing changed.
    void SetAndNotify(T value) { Assign(std::move(value), true); }
    // For a change inside the value.
    void Notify() { SetAndNotify(Value()); }

private:
    struct Store final : Publisher<T> {
        explicit Store(T value) : value(std::move(value)) {}

        Subscription Connect(Observer<T> observer) override {
            const T now = value; // a copy, since the subscriber may set the next one
            return Publisher<T>::Connect(std::move(observer), &now);
        }

        T value;
    };
    Store& Stored() const { return static_cast<Store&>(this->Source()); }

    void Assign(T value, bool always) {
        auto keep = Stored().shared_from_this();
        Store& store = Stored();
        store.DeliverPending(); // while Value() is still what they get
        if (!always && SameValue(store.value, value)) return;
        store.value = value;
        store.Next(value);
    }
};

}
