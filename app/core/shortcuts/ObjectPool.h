// Objects that are used again.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"

#include <vector>

namespace App {

// A component that says itself whether it is in use.
class IObjectPoolable {
public:
    virtual ~IObjectPoolable() = default;
    virtual bool IsActive() const = 0;
    virtual void SetActive(bool active) = 0;
};

namespace Utils_ObjectPooling {

// For objects, and for components that are IObjectPoolable: the first free one, now active and where it was; else a new
// copy at that place, as its original is.
template <class T>
T& PickObjectFromPool(std::vector<Ref<T>>& pool, const T& original, const Placement& placement = {}) {
    std::erase_if(pool, [](auto& item) { return !item; });
    for (auto& item : pool) {
        if (item->IsActive()) continue;
        item->SetActive(true);
        return *item;
    }
    return *pool.emplace_back(&Instantiate(original, placement));
}

}

}
