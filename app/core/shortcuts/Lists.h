// Lists that go round, and all values of an enumeration.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/core/Random.h"
#include "runtime/data/NamedEnum.h"

#include <algorithm>
#include <vector>

namespace App {

namespace Util_ListsIterations {

// Compares with == from the front. The item takes no part in deducing T, so a literal can be
// looked up in a list of std::string.
template <class T>
int FindIndex(const std::vector<T>& list, const std::type_identity_t<T>& item) { // -1: it is not there
    auto found = std::find(list.begin(), list.end(), item);
    return found == list.end() ? -1 : int(found - list.begin());
}
template <class T>
void AddIfNotContained(std::vector<T>& list, const std::type_identity_t<T>& item) {
    if (FindIndex(list, item) < 0) list.push_back(item);
}
template <class T>
void RemoveIfContained(std::vector<T>& list, const std::type_identity_t<T>& item) { // the first one
    if (int index = FindIndex(list, item); index >= 0) list.erase(list.begin() + index);
}

template <class T>
int NextToIndex(const std::vector<T>& list, int index) {
    // Both the last index and -1 lead to 0. An empty list gives 0 too, which is no valid index
    // there.
    return index + 1 < std::ssize(list) ? index + 1 : 0;
}
template <class T>
int PreviousToIndex(const std::vector<T>& list, int index) {
    // Both 0 and -1 lead to the last index; an empty list gives -1.
    return index > 0 ? index - 1 : int(list.size()) - 1;
}
template <class T>
int RandomIndex(const std::vector<T>& list) {
    // The 0 for an empty list keeps the range from ending at -1, and makes at() in RandomElement
    // throw.
    return list.empty() ? 0 : int(Random::Shared().Whole(0, std::ssize(list) - 1));
}

// These throw for an empty list. What is not in it lies between its last and its first.
template <class T>
const T& NextTo(const std::vector<T>& list, const std::type_identity_t<T>& item) {
    // In {a, b, c}, the next to c is a, and so is the next to an item that is not there, whose
    // index is -1.
    return list.at(std::size_t(NextToIndex(list, FindIndex(list, item))));
}
template <class T>
const T& PreviousTo(const std::vector<T>& list, const std::type_identity_t<T>& item) {
    // For an empty list the -1 becomes the largest size_t, which at() rejects.
    return list.at(std::size_t(PreviousToIndex(list, FindIndex(list, item))));
}
// The reference points into the list and is valid only until that element is moved or removed.
template <class T>
const T& RandomElement(const std::vector<T>& list) {
    return list.at(std::size_t(RandomIndex(list)));
}

enum class ComponentsInChildren { IncludeSelf, ExcludeSelf };
template <class T>
std::vector<T*> EnlistComponentsInChildren(const SceneObject& object, bool includeInactive = false,
                                           ComponentsInChildren which = ComponentsInChildren::IncludeSelf) {
    auto all = object.GetAllInChildren<T>(includeInactive);
    // Takes out the one component that Get finds on the object itself. If that is not in the list,
    // nothing changes.
    if (which == ComponentsInChildren::ExcludeSelf) RemoveIfContained(all, object.Get<T>());
    return all;
}

}

namespace Utils_Enum {

template <NamedEnumeration E>
std::vector<E> GetValues() { // ascending
    std::vector<E> values;
    for (const EnumEntry& entry : EnumEntries(E{}))
        values.push_back(E(entry.value));
    // Sorts by value, whatever order the entries come in. Two names for one value would give it
    // twice.
    std::sort(values.begin(), values.end());
    return values;
}

}

}
