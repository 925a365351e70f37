// Checks of what the server sent. The kind of a value is checked where it is read: KeyValueObject::Read.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Log.h"

#include <iterator>
#include <type_traits>

namespace App::OV_ValidationUtils {

template <class List>
bool IsIndexValid(const List& list, int64_t index, bool log = false) {
    if (0 <= index && index < std::ssize(list)) return true;
    if (log)
        Log::Error("Sanity Check FAILURE :: Index is out of range! (Index: {}, {}: {})", index,
                   std::is_array_v<List> ? "Array.Length" : "List.Count", std::size(list));
    return false;
}

}
