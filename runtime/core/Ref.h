// The only pointer that is kept to something in the object tree, or to any other Tracked thing.
#pragma once

#include <cstddef>
#include <functional>
#include <stdexcept>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace Runtime {

// Thrown when a Ref is used whose object is gone (or that never had one).
struct DestroyedError : std::logic_error {
    using std::logic_error::logic_error;
};
[[noreturn]] void ThrowDestroyed(const char* type, bool wasSet);

class Tracked;

// What a Ref and its object share. It outlives the object as long as a Ref to it is left. Main thread only.
struct Anchor {
    Tracked* target = nullptr;
    unsigned refs = 0;
};

class Tracked {
public:
    Tracked() = default;
    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;
    virtual ~Tracked() { EndTracking(); }

    Anchor* GetAnchor() const {
        if (!_anchor) _anchor = new Anchor{const_cast<Tracked*>(this), 1};
        return _anchor;
    }

protected:
    void EndLifetimes() noexcept { ++_era; }
    bool HasEnded() const { return _anchor == &Ended; }
    // From here on every Ref to this is false.
    void EndTracking() noexcept {
        Anchor* anchor = std::exchange(_anchor, &Ended);
        if (!anchor || anchor == &Ended) return;
        anchor->target = nullptr;
        if (--anchor->refs == 0) delete anchor;
    }

private:
    friend class Lifetime;
    static Anchor Ended; // what a Ref made after the end shares; never freed
    mutable Anchor* _anchor = nullptr;
    unsigned _era = 0;
};

// False once the object is destroyed; using it then throws. Equality and hash stay what they were, so a Ref can be a
// map's key also after its object is gone. T may be an interface that the object implements.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : _object(object) {
        if (!object) return;
        if constexpr (std::is_base_of_v<Tracked, T>)
            _anchor = object->GetAnchor();
        else
            _anchor = dynamic_cast<const Tracked&>(*object).GetAnchor();
        ++_anchor->refs;
    }
    Ref(const Ref& other) : _object(other._object), _anchor(other._anchor) {
        if (_anchor) ++_anchor->refs;
    }
    Ref(Ref&& other) noexcept
        : _object(std::exchange(other._object, nullptr)), _anchor(std::exchange(other._anchor, nullptr)) {}
    template <class U>
        requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>)
    Ref(const Ref<U>& other) : Ref(other.Get()) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(_object, other._object);
        std::swap(_anchor, other._anchor);
        return *this;
    }
    ~Ref() {
        if (_anchor && --_anchor->refs == 0) delete _anchor;
    }

    explicit operator bool() const { return _anchor && _anchor->target; }
    // None when the object is gone.
    T* Get() const { return *this ? _object : nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!*this) ThrowDestroyed(typeid(T).name(), _anchor != nullptr);
        return *_object;
    }

    // One that was set and whose object is gone still differs from an empty one and from every other.
    friend bool operator==(const Ref& a, const Ref& b) { return a._anchor == b._anchor && a._object == b._object; }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }
    friend bool operator<(const Ref& a, const Ref& b) { return std::less<>()(a._anchor, b._anchor); }
    std::size_t Hash() const { return std::hash<const void*>()(_anchor); }

private:
    T* _object = nullptr;
    Anchor* _anchor = nullptr;
};

// What a list of listeners keeps of each: true until the object is destroyed, or ends what it owns.
class Lifetime {
public:
    explicit Lifetime(const Tracked& object) : _object(&object), _era(object._era) {}

    explicit operator bool() const { return _object && _object.Get()->_era == _era; }
    const Tracked* Object() const { return _object.Get(); }
    friend bool operator==(const Lifetime&, const Lifetime&) = default;

private:
    Ref<const Tracked> _object;
    unsigned _era;
};

}

template <class T>
struct std::hash<Runtime::Ref<T>> {
    std::size_t operator()(const Runtime::Ref<T>& ref) const noexcept { return ref.Hash(); }
};
