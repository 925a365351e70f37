// Any value as a record.
#pragma once

namespace App {

template <class T>
struct GenericData {
    T data;
};

}
