// An object and what to call on it, as a value: how the event bus and the signals know their listeners.
#pragma once

#include "runtime/core/Ref.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <type_traits>
#include <vector>

namespace Runtime {

// Two made from the same object and the same method are equal, also two from the same lambda with the same captures.
// Calls nothing once its object is gone. The function may take the arguments or none.
template <class... Args>
class Callback {
public:
    template <class T, class F>
    Callback(T& object, F function) : _object(&object) {
        if constexpr (std::is_member_function_pointer_v<F>)
            Store(Method<T, F>{&object, function});
        else
            Store(std::move(function));
    }

    bool IsAlive() const { return bool(_object); }
    const Tracked* Object() const { return _object.Get(); }
    bool IsOf(const Tracked& object) const { return _object == &object; }
    // Safe when the call destroys this callback or moves it.
    void operator()(Args... args) const { _call(_function, args...); }
    friend bool operator==(const Callback& a, const Callback& b) {
        return a._object == b._object && a._call == b._call && a._function.bytes == b._function.bytes;
    }

private:
    template <class T, class F>
    struct Method {
        T* object;
        F method;
        template <class... A>
            requires std::is_invocable_v<F, T&, A...>
        void operator()(A&&... args) const {
            (object->*method)(std::forward<A>(args)...);
        }
    };
    struct Storage {
        alignas(void*) std::array<std::byte, 24> bytes{};
    };

    template <class F>
    void Store(F function) {
        static_assert(std::is_trivially_copyable_v<F> && sizeof(F) <= sizeof(Storage),
                      "a listener captures its object and little else");
        static_assert(std::is_invocable_v<F&, Args...> || std::is_invocable_v<F&>,
                      "the listener does not take these parameters");
        std::memcpy(_function.bytes.data(), &function, sizeof(F));
        _call = [](const Storage& storage, Args... args) {
            F target = *reinterpret_cast<const F*>(storage.bytes.data()); // a copy, see above
            if constexpr (std::is_invocable_v<F&, Args...>)
                target(args...);
            else
                target();
        };
    }

    Ref<const Tracked> _object;
    void (*_call)(const Storage&, Args...);
    Storage _function;
};

// Callbacks in the order added. Whoever is added during a call joins the next one, whoever is removed is no longer
// called, and the list may even be destroyed.
template <class... Args>
class Callbacks {
public:
    using Item = Callback<Args...>;

    Callbacks() = default;
    Callbacks(const Callbacks&) = delete;
    ~Callbacks() {
        for (Walk* walk = _walk; walk; walk = walk->outer)
            walk->list = nullptr;
    }

    void Add(Item item) {
        if (!_walk) RemoveDead();
        _entries.push_back({std::move(item)});
    }
    void RemoveFirst(const Item& item) {
        RemoveWhere(
            [&, found = false](const Item& other) mutable { return !found && other == item && (found = true); });
    }
    template <class F>
    void RemoveWhere(F matches) {
        for (auto& entry : _entries)
            if (!entry.removed && matches(entry.item)) entry.removed = true;
        if (!_walk) RemoveDead();
    }
    int Count() const {
        return int(std::count_if(_entries.begin(), _entries.end(), [](auto& entry) { return entry.IsAlive(); }));
    }

    enum class Order { OldestFirst, NewestFirst };
    // `call` is given each callback that is still there.
    template <class F>
    void ForEach(Order order, F&& call) {
        Walk walk{this, _walk};
        _walk = &walk;
        struct End {
            Walk& walk;
            ~End() {
                if (!walk.list) return;
                walk.list->_walk = walk.outer;
                if (!walk.outer && walk.sawDead) walk.list->RemoveDead();
            }
        } end{walk};
        for (std::size_t i = 0, count = _entries.size(); i < count && walk.list; ++i) {
            auto& entry = _entries[order == Order::OldestFirst ? i : count - 1 - i];
            if (entry.IsAlive())
                call(entry.item);
            else
                walk.sawDead = true;
        }
    }

private:
    struct Entry {
        Item item;
        bool removed = false;
        bool IsAlive() const { return !removed && item.IsAlive(); }
    };
    struct Walk {
        Callbacks* list; // none: destroyed meanwhile
        Walk* outer;
        bool sawDead = false;
    };
    void RemoveDead() {
        std::erase_if(_entries, [](auto& entry) { return !entry.IsAlive(); });
    }

    std::vector<Entry> _entries;
    Walk* _walk = nullptr;
};

}
