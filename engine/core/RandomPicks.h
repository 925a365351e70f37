// Random picks from a list, where nobody minds the seed.
#pragma once

#include "runtime/core/Random.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace KVR::SlotEngine::Client {

// None from an empty list.
template <class T>
std::optional<T> RandomElement(const std::vector<T>& items) {
    if (items.empty()) return std::nullopt;
    return items[std::size_t(Runtime::Random::Shared().Whole(0, int64_t(items.size()) - 1))];
}

// The same one may come again. Nothing from an empty list.
template <class T>
std::vector<T> RandomElements(const std::vector<T>& items, int count) {
    std::vector<T> picks;
    for (; count > 0 && !items.empty(); --count)
        picks.push_back(*RandomElement(items));
    return picks;
}

// Each at most once: fewer than asked for when the list is short.
template <class T>
std::vector<T> RandomUniqueElements(std::vector<T> items, int count) {
    Runtime::Random::Shared().Shuffle(items);
    if (std::size_t(std::max(count, 0)) < items.size()) items.erase(items.begin() + std::max(count, 0), items.end());
    return items;
}

}
