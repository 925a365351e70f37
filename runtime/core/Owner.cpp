/*
 * Ends things together with their owner through an intrusive list: AttachTo adds a link at the
 * tail, Detach takes it out from anywhere, and EndOwned works from the head.
 */
#include "runtime/core/Owner.h"

#include "runtime/core/World.h"

#include <fmt/format.h>

#include <cxxabi.h>

namespace Runtime {

// Starts with a count that no Ref holds, so the last Ref to go can't bring it to 0 and delete a
// static.
Anchor Tracked::Ended{nullptr, 1};

void ThrowDestroyed(const char* type, bool wasSet) {
    int status = 0;
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type, nullptr, nullptr, &status), &std::free);
    throw DestroyedError(fmt::format("{} {}", name ? name.get() : type, wasSet ? "is destroyed" : "is not set"));
}

void OwnedLink::AttachTo(Owner& owner) {
    Detach();
    if (owner.HasEnded()) return OnOwnerEnded();
    _owner = &owner;
    _previous = owner._last;
    (owner._last ? owner._last->_next : owner._first) = this;
    owner._last = this;
}

void OwnedLink::Detach() noexcept {
    if (!_owner) return;
    (_previous ? _previous->_next : _owner->_first) = _next;
    (_next ? _next->_previous : _owner->_last) = _previous;
    _owner = nullptr;
    _previous = _next = nullptr;
}

Owner::~Owner() {
    EndTracking();
    EndOwned();
}

void Owner::EndOwned() noexcept {
    EndLifetimes();
    if (!_first) return;
    // What an ending thing adds comes after the mark and stays.
    struct Mark : OwnedLink {
        void OnOwnerEnded() noexcept override {}
    } mark;
    // Linked by hand, since the destructor gets here after EndTracking, when AttachTo would turn
    // the mark away.
    mark._owner = this;
    mark._previous = _last;
    _last->_next = &mark;
    _last = &mark;
    // The head is read anew each time, as a callback may detach other links; the mark's own turn
    // clears its `_owner` and ends the loop.
    while (mark._owner) {
        OwnedLink* link = _first;
        link->Detach();
        link->OnOwnerEnded();
    }
}

void ReleaseOwner(Owner* owner) noexcept {
    if (!owner) return;
    World::CallScope scope;
    owner->EndOwned();
    owner->EndTracking();
    World::FreeAtFrameEnd(owner);
}

}
