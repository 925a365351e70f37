// What subscriptions, routines, timers, tweens and loads end with.
#pragma once

#include "runtime/core/Ref.h"

#include <functional>
#include <memory>
#include <tuple>
#include <utility>

namespace Runtime {

class Owner;

// Something that ends with its owner. It sits in the owner's list without an allocation of its own.
class OwnedLink {
public:
    OwnedLink() = default;
    OwnedLink(const OwnedLink&) = delete;
    OwnedLink& operator=(const OwnedLink&) = delete;

    void AttachTo(Owner& owner); // an owner that has ended ends it at once
    void Detach() noexcept;
    Owner* GetOwner() const { return _owner; }

protected:
    virtual ~OwnedLink() { Detach(); }
    // Called once, already detached. It may delete this.
    virtual void OnOwnerEnded() noexcept = 0;

private:
    friend class Owner;
    Owner* _owner = nullptr;
    OwnedLink *_previous = nullptr, *_next = nullptr;
};

// Components, and services and plain objects that wait for something. What it owns ends before the destructor of the
// most derived class starts, since a routine's locals may still use members: the object tree sees to that for
// components, MakeOwner for everything else. An Owner can also be a member that ends what it owns at a chosen moment:
//
//     Owner _whileShown;                                  // OnDisable: _whileShown.EndOwned();
class Owner : public Tracked {
public:
    ~Owner() override;

    // Ends everything that is owned now, oldest first, also listeners of the bus, of signals, of events and of loads.
    // The owner can go on to be used.
    void EndOwned() noexcept;

private:
    friend class OwnedLink;
    friend void ReleaseOwner(Owner*) noexcept;
    OwnedLink *_first = nullptr, *_last = nullptr;
};

// Calls EndOwned and makes all Refs false at once, and frees the object when no handler of it can be on the stack:
// at the end of the frame, or now outside of one.
void ReleaseOwner(Owner* owner) noexcept;

// A shared object that may own things. Once the last pointer goes, what it owns ends first.
template <class T, class... Args>
std::shared_ptr<T> MakeOwner(Args&&... args) {
    return std::shared_ptr<T>(new T(std::forward<Args>(args)...), [](T* object) { ReleaseOwner(object); });
}

// A callback for others to keep: it does nothing (and returns a default value) once its owner has ended.
//
//     params.OnResult = Bound(*this, &WOTScreen::OnPurchaseDone);
//     button.OnClick = Bound(*this, [this] { Close(); });
template <class T, class R, class C, class... A>
    requires std::is_base_of_v<C, T>
std::function<R(A...)> Bound(T& owner, R (C::*method)(A...)) {
    return [ref = Ref<T>(&owner), method](A... args) -> R {
        if (T* target = ref.Get()) return (target->*method)(std::forward<A>(args)...);
        return R();
    };
}
template <class F>
auto Bound(Owner& owner, F function) {
    return [ref = Ref<Owner>(&owner),
            function = std::move(function)]<class... A>(A&&... args) mutable -> std::invoke_result_t<F&, A...> {
        if (ref) return function(std::forward<A>(args)...);
        return std::invoke_result_t<F&, A...>();
    };
}

}
