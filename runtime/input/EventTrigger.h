// Lets others listen to the pointer events of an object.
#pragma once

#include "runtime/input/PointerEvent.h"
#include "runtime/templates/Event.h"

#include <functional>
#include <memory>
#include <vector>

namespace Runtime {

// The three drag kinds have to stay last: CanDrag takes every kind from DragBegin on as one of
// them.
NAMED_ENUM(PointerEventKind, Down, Up, Click, Enter, Hover, Exit, DragBegin, Drag, DragEnd)

class EventTrigger : public Component, public PressHandler, public HoverHandler, public DragHandler {
public:
    // In the order added, after those that the template names.
    void Add(PointerEventKind kind, Owner& owner, std::function<void(const PointerEvent&)> listener);

    // Invoked without the PointerEvent, so whoever needs the position or the pointer has to use
    // Add.
    Event<> onDown, onUp, onClick, onEnter, onExit;

    bool CanDrag() const override; // only with a listener for it
    void OnPointerDown(const PointerEvent& event) override { Tell(PointerEventKind::Down, event, &onDown); }
    void OnPointerUp(const PointerEvent& event) override { Tell(PointerEventKind::Up, event, &onUp); }
    void OnPointerClick(const PointerEvent& event) override { Tell(PointerEventKind::Click, event, &onClick); }
    void OnPointerEnter(const PointerEvent& event) override { Tell(PointerEventKind::Enter, event, &onEnter); }
    // Comes in each frame for a pointer that stays above the object, also in the one of
    // OnPointerEnter.
    void OnPointerHover(const PointerEvent& event) override { Tell(PointerEventKind::Hover, event); }
    void OnPointerExit(const PointerEvent& event) override { Tell(PointerEventKind::Exit, event, &onExit); }
    void OnDragBegin(const PointerEvent& event) override { Tell(PointerEventKind::DragBegin, event); }
    void OnDrag(const PointerEvent& event) override { Tell(PointerEventKind::Drag, event); }
    void OnDragEnd(const PointerEvent& event) override { Tell(PointerEventKind::DragEnd, event); }

private:
    // Hover and the drag kinds have no Event<> of their own and leave handlers null.
    void Tell(PointerEventKind kind, const PointerEvent& event, Event<>* handlers = nullptr);

    struct Listener {
        PointerEventKind kind;
        // Turns empty when the owner is destroyed, which silences the listener without anyone
        // having to remove it.
        Ref<Owner> owner;
        std::shared_ptr<std::function<void(const PointerEvent&)>> call;
    };
    std::vector<Listener> _listeners;
};

}
