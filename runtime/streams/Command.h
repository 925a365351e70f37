// Something that is done, and that others hear of.
#pragma once

#include "runtime/streams/Property.h"
#include "runtime/streams/Subject.h"

namespace Runtime {

template <class T = Unit>
class Command : public Subject<T> {
public:
    void Execute(const T& value) { this->OnNext(value); }
    void Execute()
        requires std::is_same_v<T, Unit>
    {
        this->OnNext();
    }
};

}
