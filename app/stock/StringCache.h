// Texts of values that are shown again and again.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/Format.h"

#include <unordered_map>

namespace App {

template <class T>
class StringCache {
public:
    explicit StringCache(std::string format = "{0}", const Culture& culture = Culture::Invariant(),
                         std::size_t capacity = 128)
        : _format(std::move(format)), _culture(culture) {
        _cache.reserve(capacity);
    }

    const std::string& Get(const T& key) {
        auto [entry, isNew] = _cache.try_emplace(key);
        if (isNew) entry->second = FormatTextIn(_culture, _format, key);
        return entry->second;
    }

private:
    std::string _format;
    Culture _culture;
    std::unordered_map<T, std::string> _cache; // whose entries stay where they are
};

}
