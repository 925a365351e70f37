// Something happened: no replay, oldest subscriber first.
#pragma once

#include "runtime/streams/Observable.h"

namespace Runtime {

// Next runs through the publisher that is also the observable's source, so subscribing and sending
// share one list of subscribers.
template <class T = Unit>
class Subject : public Observable<T> {
public:
    Subject() : Observable<T>(Publisher<T>::Shared(new Publisher<T>)) {}
    Subject(const Subject&) = delete;
    Subject& operator=(const Subject&) = delete;
    ~Subject() { Subscribers().Close(); } // subscribers hear nothing of it

    void OnNext(const T& value) { Subscribers().Next(value); }
    void OnNext()
        requires std::is_same_v<T, Unit>
    {
        OnNext(Unit());
    }

private:
    // The cast holds because the constructor gave the base a Publisher<T> as its source.
    Publisher<T>& Subscribers() const { return static_cast<Publisher<T>&>(this->Source()); }
};

}
