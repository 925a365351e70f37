/*
 * Passes a pointer event to the template's handlers first and then to listeners of its kind whose
 * owner still exists. Tell only skips the others; they leave the list at the next Add.
 */
#include "runtime/input/EventTrigger.h"

#include "runtime/core/World.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

void EventTrigger::Add(PointerEventKind kind, Owner& owner, std::function<void(const PointerEvent&)> listener) {
    std::erase_if(_listeners, [](const Listener& listener) { return !listener.owner; });
    _listeners.push_back(
        {kind, &owner, std::make_shared<std::function<void(const PointerEvent&)>>(std::move(listener))});
}

bool EventTrigger::CanDrag() const {
    return std::any_of(_listeners.begin(), _listeners.end(), [](const Listener& listener) {
        return listener.kind >= PointerEventKind::DragBegin && listener.owner;
    });
}

void EventTrigger::Tell(PointerEventKind kind, const PointerEvent& event, Event<>* handlers) {
    if (handlers) handlers->Invoke();
    const std::size_t count = _listeners.size(); // those added meanwhile hear the next one
    // Both bounds are needed: a listener may call Add, which lengthens the list but can also
    // shorten it by dropping entries without an owner.
    for (std::size_t i = 0; i < count && i < _listeners.size(); ++i) {
        const Listener& listener = _listeners[i];
        if (listener.kind != kind || !listener.owner) continue;
        Owner* owner = listener.owner.Get();
        // Holds its own share of the function, as the list may change while it runs.
        Guarded(owner, "a pointer event", [call = listener.call, &event] { (*call)(event); });
    }
}

EXPOSE(EventTrigger, Component, onDown, onUp, onClick, onEnter, onExit)

}
