// An object and what to call on it, as a value: how the event bus and the signals know their listeners. Neither the
// callbacks nor their list are templates, because some 300 parameter lists would each compile them anew.
#pragma once

#include "runtime/core/Ref.h"
#include "runtime/core/World.h"

#include <array>
#include <cstddef>
#include <cstring>
#include <type_traits>
#include <vector>

namespace Runtime {

// Two made from the same object and the same method are equal, also two from the same lambda with the same captures.
class Callback {
public:
    // To be called with exactly these parameters, which the function may take or not.
    template <class... Args, class T, class F>
    static Callback With(T& object, F function) {
        if constexpr (std::is_member_function_pointer_v<F>)
            return Make<Args...>(object, Method<T, F>{&object, function});
        else
            return Make<Args...>(object, function);
    }

    bool IsAlive() const { return bool(_lifetime); }
    const Tracked* Object() const { return _lifetime.Object(); }
    // Safe when the call destroys this callback or moves it.
    template <class... Args>
    void Call(Args... args) const {
        reinterpret_cast<Function<Args...>>(_call)(_function, args...);
    }
    friend bool operator==(const Callback& a, const Callback& b);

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
    template <class... Args>
    using Function = void (*)(const Storage&, Args...);

    explicit Callback(const Tracked& object) : _lifetime(object) {}

    template <class... Args, class F>
    static Callback Make(const Tracked& object, F function) {
        static_assert(std::is_trivially_copyable_v<F> && sizeof(F) <= sizeof(Storage),
                      "a listener captures its object and little else");
        static_assert(std::is_invocable_v<F&, Args...> || std::is_invocable_v<F&>,
                      "the listener does not take these parameters");
        Callback callback(object);
        std::memcpy(&callback._function, &function, sizeof(F));
        Function<Args...> call = [](const Storage& storage, Args... args) {
            F target = reinterpret_cast<const F&>(storage); // a copy, see above
            if constexpr (std::is_invocable_v<F&, Args...>)
                target(args...);
            else
                target();
        };
        callback._call = reinterpret_cast<void (*)()>(call);
        return callback;
    }

    Lifetime _lifetime;
    void (*_call)() = nullptr; // a Function<Args...>
    Storage _function;
};

// Callbacks in the order added. Whoever is added during a walk joins the next one, whoever is removed is no longer
// called, and the list may even be destroyed.
class Callbacks {
public:
    Callbacks() = default;
    Callbacks(const Callbacks&) = delete;
    ~Callbacks();

    void Add(Callback callback);
    void RemoveFirst(const Callback& callback);
    void RemoveAll(const Callback& callback);
    void RemoveAll(const Tracked& object);
    int Count() const;

    enum class Order { OldestFirst, NewestFirst };
    class Walk {
    public:
        Walk(Callbacks& list, Order order);
        Walk(const Walk&) = delete;
        ~Walk();
        // The next callback whose object is still there, none at the end. It is good for one call.
        const Callback* Next();
        // Whose callback Next returned last; none when it or the list is gone.
        const Tracked* Object() const;

    private:
        friend class Callbacks;
        World::CallScope _scope; // whoever is called may end itself
        Callbacks* _list;        // none: destroyed meanwhile
        Walk* _outer;
        Order _order;
        std::size_t _count;
        std::size_t _next = 0;
        std::size_t _current = 0;
        bool _sawDead = false;
    };

private:
    struct Entry {
        Callback callback;
        bool removed = false;
        bool IsAlive() const { return !removed && callback.IsAlive(); }
    };
    void RemoveDead();

    std::vector<Entry> _entries;
    Walk* _walk = nullptr;
};

inline const Callback* Callbacks::Walk::Next() {
    while (_list && _next < _count) {
        _current = _order == Order::OldestFirst ? _next : _count - 1 - _next;
        ++_next;
        const Entry& entry = _list->_entries[_current];
        if (entry.IsAlive()) return &entry.callback;
        _sawDead = true;
    }
    return nullptr;
}

}
