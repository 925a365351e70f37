/*
 * Turns a frame's window events into calls on the components of scene objects, and keeps the state
 * that the static questions of Input read. OnStep first notes keys and presses from all events,
 * then handles them in order, and finally brings hovering up to date. A pointer goes from Press,
 * perhaps through BeginDrag and Drag, to Release, and holds references that turn empty when a
 * handler destroys an object. Beside that runs a memory of recent taps, which keeps the taps of a
 * burst from hitting what appears where the first one closed something. Handlers run in the midst
 * of all this, so state is changed and events are copied before they are called.
 */
#include "runtime/input/Input.h"

#include "runtime/draw/Camera.h"
#include "runtime/input/Collider.h"
#include "runtime/input/EventSystem.h"
#include "runtime/input/LateTaps.h"
#include "runtime/input/Picking.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/templates/Expose.h"

#include <algorithm>

namespace Runtime {

namespace {

// On a screen 1080 high this is 10.8 pixels: a finger that moved by (6, 8), a length of 10, still
// taps, and one that moved by (6, 10) drags.
constexpr float DragThreshold = 0.01f; // of the screen's height
constexpr double TapMemory = 0.5;      // seconds
constexpr double LongestPause = 0.45;  // between quick taps, from the second on
constexpr double LongestBurst = 1;     // of those that are meant for what the first has closed
// Half the side of the square around a tap, which is thus 1 x 1 unit.
constexpr float TapReach = 0.5f;       // world units; two taps are never in quite the same place

std::vector<EventSystem*> enabledSystems;
int eventSystemCount = 0;

// Two numbers are needed to tell a game without any event system, where pointers work, from one
// whose systems are all disabled, where they do not.
bool TakesPointers() {
    return eventSystemCount == 0 || !enabledSystems.empty();
}

// Begins with the object itself and goes outward; null if nothing up to the root has such a
// component.
template <class Handler>
SceneObject* Innermost(SceneObject* object) {
    while (object && !object->Get<Handler>())
        object = object->Parent();
    return object;
}

// Handlers may destroy the object, or add and remove components.
template <class Handler, class F>
void Tell(const Ref<SceneObject>& object, F&& call) {
    if (!object) return;
    World::CallScope scope;
    // By index and with a fresh look at object and size in each round, since a handler may have
    // emptied the reference or changed the list.
    for (std::size_t i = 0; object && i < object->Components().size(); ++i) {
        Component* component = object->Components()[i];
        if (auto* handler = dynamic_cast<Handler*>(component))
            Guarded(component, "a pointer event", [&] { call(*handler); });
    }
}

}

struct InputSystem::Data {
    struct Pointer {
        PointerEvent event;
        // Chosen by the press and kept until the next one, so a drag is measured with the same
        // view from start to end.
        View view;
        bool isDown = false, isKnown = false, isDragging = false, isOverUi = false;
        Ref<SceneObject> touched; // the innermost thing below it when it came down
        // pressed hears down, up and click, dragged hears the drag. They can differ, for example
        // when a parent of the pressed object takes the drag.
        Ref<SceneObject> pressed, dragged;
        Vec2 grip;                             // where it touched the pressed one, in that one's own coordinates
        std::vector<Ref<SceneObject>> hovered; // innermost first
    };
    // What was tapped just now, and may still be meant by the next tap there.
    struct Recent {
        // Empty for a tap whose target is gone; such an entry only holds back further taps at its
        // place.
        Ref<SceneObject> thing;
        Box place;            // of the world
        double first, latest; // when it was tapped

        bool IsThere() const;
        double Until() const;
    };
    std::vector<Pointer> pointers;
    std::vector<Recent> recent;
    double clock = 0;         // a long frame counts little in it: nobody has seen yet what that changed
    bool isSecondTap = false; // the last press
    std::vector<WindowEvent> events;
    // Used only within Hover, and kept here so that its memory serves again in the next frame.
    std::vector<SceneObject*> entered;
    bool wentDown = false, wentUp = false;
    std::vector<Key> keys, releasedKeys, heldKeys; // the first two of this frame
    // A plain pointer that nothing here clears when the handler is destroyed, so a handler has to
    // give up the focus before it goes.
    KeyHandler* focus = nullptr;

    // Fills the list up to the index, so pointer 0 exists as soon as any other does. Handlers that
    // ask for pointer 0 therefore do not move the list while a reference into it is in use.
    Pointer& Get(int index) {
        while (int(pointers.size()) <= index)
            pointers.emplace_back().event.pointer = int(pointers.size()) - 1;
        return pointers[std::size_t(index)];
    }

    void Note(const WindowEvent& event);
    void Handle(const WindowEvent& event);
    void MoveTo(Pointer& pointer, const WindowEvent& event);
    void Press(Pointer& pointer);
    static bool HearsEveryTap(const SceneObject* object);
    Picking::Hit HitAt(Vec2 screen) const;
    bool HasRecent(Vec2 screen, bool isThere) const;
    bool HasRecent(const Box& area, bool isThere) const; // of the world
    void Remember(SceneObject* thing, Vec2 screen);
    void GoOnHoldingBack(Vec2 screen);
    void Drag(Pointer& pointer);
    void BeginDrag(Pointer& pointer);
    void Release(Pointer& pointer, bool clicks);
    static SceneObject* TakenAlong(const Pointer& pointer);
    void LetGo(Pointer& pointer);
    void Hover(Pointer& pointer);
    void Leave(Pointer& pointer);
    void Wheel(Pointer& pointer, Vec2 notches);
    void SetFocus(KeyHandler* handler);
};

InputSystem::InputSystem() : _data(new Data) {
    World::Get().Join(FrameStep::Input, *this);
}
// Here and not in the header, because destroying Data needs its full definition.
InputSystem::~InputSystem() = default;

void InputSystem::OnStep(FrameStep) {
    Data& data = *_data;
    data.clock += Time::RealDelta();
    // Until does not reach beyond first + LongestBurst, so these entries can no longer matter.
    std::erase_if(data.recent, [&](const Data::Recent& one) { return one.first + LongestBurst <= data.clock; });
    data.wentDown = data.wentUp = false;
    data.keys.clear();
    data.releasedKeys.clear();
    data.events.clear();
    TakeWindowEvents(data.events);
    for (const WindowEvent& event : data.events)
        data.Note(event);
    for (std::size_t i = 0; i < data.events.size(); ++i)
        data.Handle(data.events[i]);
    // After the events and even without any: objects also move, appear and vanish under a pointer
    // that rests.
    for (std::size_t i = 0; i < data.pointers.size(); ++i)
        data.Hover(data.pointers[i]);
}

// What can be asked for has to be right before the first handler asks.
void InputSystem::Data::Note(const WindowEvent& event) {
    // A held key repeats and is then listed more than once. The erase at KeyUp removes all its
    // copies, so one release is enough.
    if (event.kind == WindowEvent::Kind::KeyDown) keys.push_back(event.key), heldKeys.push_back(event.key);
    if (event.kind == WindowEvent::Kind::KeyUp) releasedKeys.push_back(event.key), std::erase(heldKeys, event.key);
    // WentDown and WentUp without a key speak only of the left button or the first finger.
    if (event.pointer != 0 || event.button != 0) return;
    if (event.kind == WindowEvent::Kind::PointerDown) wentDown = true;
    if (event.kind == WindowEvent::Kind::PointerUp) wentUp = true;
}

void InputSystem::Data::Handle(const WindowEvent& event) {
    using Kind = WindowEvent::Kind;
    switch (event.kind) {
    case Kind::PointerDown:
    case Kind::PointerUp:
    case Kind::PointerMove: {
        if (event.button != 0) return;
        Pointer& pointer = Get(event.pointer);
        // Comes first, so that the press, drag or release finds the new position.
        MoveTo(pointer, event);
        if (event.kind == Kind::PointerDown) Press(pointer);
        if (event.kind == Kind::PointerMove) Drag(pointer);
        if (event.kind == Kind::PointerUp) Release(pointer, true);
        return;
    }
    case Kind::Wheel: {
        Pointer& pointer = Get(event.pointer);
        MoveTo(pointer, event);
        return Wheel(pointer, event.delta);
    }
    case Kind::FocusLost:
    case Kind::Paused:
        // The real release may not arrive any more, so presses and drags end here, without a
        // click.
        for (std::size_t i = 0; i < pointers.size(); ++i)
            Release(pointers[i], false);
        return;
    case Kind::KeyDown:
    case Kind::Text:
        // Key presses and typed text both go to the focused handler; key releases do not.
        if (focus) Guarded(dynamic_cast<Tracked*>(focus), "typing", [&] { focus->OnKey(event); });
        return;
    default:
        return;
    }
}

void InputSystem::Data::MoveTo(Pointer& pointer, const WindowEvent& event) {
    PointerEvent& e = pointer.event;
    // A pointer that was not known has no earlier place. Its first delta is 0, not the jump from
    // where the last finger was lifted.
    const Vec2 before = pointer.isKnown ? e.position : event.position;
    pointer.isKnown = true;
    e.isTouch = event.touch;
    e.position = event.position;
    e.delta = e.position - before;
    e.world = pointer.view.ScreenToWorld(e.position);
    // Both points go through the same view, so this is the pointer's own way, without any movement
    // of the camera.
    e.worldDelta = e.world - pointer.view.ScreenToWorld(before);
}

// Asks what a press at the middle of the remembered place would reach. The answer is no if the
// thing is gone, and also if something now covers it there.
bool InputSystem::Data::Recent::IsThere() const {
    const Vec2 screen = Camera::MainView().WorldToScreen(place.Center());
    return thing && Innermost<PressHandler>(Picking::At(screen, thing.Get()).object) == thing.Get();
}

// What is only off, as a spin button is between two spins, takes no burst: there may be a win to skip.
double InputSystem::Data::Recent::Until() const {
    // The burst in numbers: a tap at 10.0 counts until 10.5. A second at 10.4 extends that to
    // 10.85, and a third at 10.8 would reach 11.25 but is cut to 11.0, one second after the first.
    // For a thing that is active with only its collider disabled, it stays at 10.5.
    const Collider* collider = thing ? thing->Get<Collider>() : nullptr;
    if (collider && !collider->IsEnabled() && thing->IsActiveInHierarchy()) return first + TapMemory;
    return std::min(latest + (latest == first ? TapMemory : LongestPause), first + LongestBurst);
}

bool InputSystem::Data::HasRecent(Vec2 screen, bool isThere) const {
    const Vec2 world = Camera::MainView().ScreenToWorld(screen);
    return HasRecent(Box{world, world}, isThere);
}

// With isThere false it finds taps whose target has gone, with true those whose target can still
// be pressed. IsThere comes last in the test because it has to pick.
bool InputSystem::Data::HasRecent(const Box& area, bool isThere) const {
    return std::ranges::any_of(recent, [&](const Recent& one) {
        return one.place.Overlaps(area) && clock < one.Until() && one.IsThere() == isThere;
    });
}

bool InputSystem::Data::HearsEveryTap(const SceneObject* object) {
    auto* handler = object ? object->GetInParents<EveryTapHandler>() : nullptr;
    return handler && handler->HearsEveryTap();
}

// Nothing where a tap is still meant for what has gone.
Picking::Hit InputSystem::Data::HitAt(Vec2 screen) const {
    const Picking::Hit hit = Picking::At(screen);
    // The usual case: no vanished target is remembered here and no LateTapsArea was hit. Otherwise
    // only a thing that hears every tap gets through, and the rest of the world seems empty.
    if (!HasRecent(screen, false) && !(hit.object && hit.object->Get<LateTapsArea>())) return hit;
    const Picking::Hit below = Picking::BelowLateTaps(screen);
    return HearsEveryTap(Innermost<PressHandler>(below.object)) ? below : Picking::Hit();
}

// The place is kept in units of the main camera's world, so it moves with the world and not with
// the screen. Equal times mark a single tap, which Until relies on.
void InputSystem::Data::Remember(SceneObject* thing, Vec2 screen) {
    const Vec2 world = Camera::MainView().ScreenToWorld(screen);
    recent.push_back({thing, Box::Around(world, {2 * TapReach, 2 * TapReach}), clock, clock});
}

// Whoever goes on tapping means the same thing, but not for ever.
void InputSystem::Data::GoOnHoldingBack(Vec2 screen) {
    // HitAt found nothing although something lies here and no vanished target is remembered: a
    // LateTapsArea held the tap back. An entry without a thing makes the following taps wait as
    // well.
    if (!HasRecent(screen, false) && Picking::At(screen).object) Remember(nullptr, screen);
    const Vec2 world = Camera::MainView().ScreenToWorld(screen);
    // A later latest lengthens the wait, while first stays and sets its end.
    for (Recent& one : recent)
        if (one.place.Contains(world) && clock < one.Until()) one.latest = clock;
}

void InputSystem::Data::Press(Pointer& pointer) {
    if (pointer.isDown) Release(pointer, false); // its release got lost
    // Set even when pointers are switched off, so Input::IsDown still tells the truth.
    pointer.isDown = true;
    pointer.event.pressPosition = pointer.event.position;
    pointer.touched = nullptr;
    if (!TakesPointers()) return;
    const Vec2 place = pointer.event.position;
    const Picking::Hit hit = HitAt(place);
    if (!hit.object) GoOnHoldingBack(place);
    // Asked while this press is not yet remembered, as that happens in its release; otherwise each
    // tap would be its own second.
    isSecondTap = HasRecent(place, true);
    pointer.view = hit.object ? hit.view : Camera::MainView();
    pointer.isOverUi = hit.isUi;
    // MoveTo used the view of the previous press, so the place in the world is computed again and
    // the step between the two views is dropped.
    pointer.event.world = pointer.view.ScreenToWorld(pointer.event.position);
    pointer.event.worldDelta = {};
    pointer.event.target = pointer.touched = hit.object;
    const PointerEvent event = pointer.event;

    // The focus survives only a press on its own object or on something inside it. It is taken
    // away before the handlers run, so that one of them can claim it for itself.
    if (auto* focused = dynamic_cast<Component*>(focus);
        focused && !(hit.object && hit.object->IsChildOf(focused->Object())))
        SetFocus(nullptr);
    bool isKept = false;
    // Each drag handler from the innermost outward hears of the touch, even after one has kept it.
    // A kept touch presses nothing and so cannot click, but touched is set and it can still become
    // a drag.
    for (SceneObject* around = hit.object; around; around = around->Parent())
        Tell<DragHandler>(around, [&](DragHandler& handler) { isKept |= handler.OnTouched(event); });
    if (isKept) return;
    pointer.pressed = Innermost<PressHandler>(hit.object);
    // Remembered in the object's own coordinates, so that TakenAlong can find the same spot after
    // the object has moved.
    if (pointer.pressed) pointer.grip = pointer.pressed->ToWorld().Inverse().Apply(event.world);
    // A copy of the reference, as the handler may cause pointer.pressed to be emptied.
    Tell<PressHandler>(Ref(pointer.pressed), [&](PressHandler& handler) { handler.OnPointerDown(event); });
}

void InputSystem::Data::Drag(Pointer& pointer) {
    if (!pointer.isDown) return;
    if (!pointer.isDragging) {
        const Vec2 way = pointer.event.position - pointer.event.pressPosition;
        if (way.Length() < DragThreshold * Screen::Size().y) return;
        // The event that passes the threshold brings both OnDragBegin and the first OnDrag.
        BeginDrag(pointer);
    }
    const PointerEvent event = pointer.event;
    Tell<DragHandler>(Ref(pointer.dragged), [&](DragHandler& handler) { handler.OnDrag(event); });
}

void InputSystem::Data::BeginDrag(Pointer& pointer) {
    // Stays set even if nobody takes the drag, so the search is made once per press.
    pointer.isDragging = true;
    const Vec2 way = pointer.event.position - pointer.event.pressPosition;
    SceneObject *first = nullptr, *taker = nullptr;
    // If A lies in B and both can drag, B wins when only B takes this direction, and A wins when
    // both do or neither does. The search goes outward and stops at the first object that takes
    // it; the innermost that can drag is the fallback.
    for (SceneObject* around = pointer.touched.Get(); around && !taker; around = around->Parent())
        for (Component* component : around->Components()) {
            auto* handler = dynamic_cast<DragHandler*>(component);
            if (!handler || !handler->CanDrag()) continue;
            if (!first) first = around;
            if (handler->TakesDrag(way)) taker = around;
        }
    if (!taker) taker = first;
    if (!taker) return;
    pointer.dragged = taker;
    const PointerEvent event = pointer.event;
    // A press that turns into somebody else's drag ends here and cannot click any more. An object
    // that drags itself stays pressed, and can still be clicked when the pointer comes up over it.
    if (pointer.pressed.Get() != taker) LetGo(pointer);
    Tell<DragHandler>(taker, [&](DragHandler& handler) { handler.OnDragBegin(event); });
}

void InputSystem::Data::LetGo(Pointer& pointer) {
    // Emptied before the call, so the up event is told once per press, whether a drag or the
    // release ends it.
    const Ref<SceneObject> pressed = std::exchange(pointer.pressed, nullptr);
    const PointerEvent event = pointer.event;
    Tell<PressHandler>(pressed, [&](PressHandler& handler) { handler.OnPointerUp(event); });
}

// What moves away from under a finger, as a button does while its popup opens, takes the finger along.
SceneObject* InputSystem::Data::TakenAlong(const Pointer& pointer) {
    // Where the touched spot is now. If the finger came down at 100 and lifts at 104 while the
    // button moved 300 to the right, the spot is at 400 and 104 + 400 - 100 = 404 is tested. The
    // pressed object must still exist.
    const Vec2 grip = pointer.view.WorldToScreen(pointer.pressed->ToWorld().Apply(pointer.grip));
    return Picking::At(pointer.event.position + grip - pointer.event.pressPosition, pointer.pressed.Get()).object;
}

void InputSystem::Data::Release(Pointer& pointer, bool clicks) {
    if (!pointer.isDown) return;
    pointer.isDown = false;
    // Kept here, because LetGo empties the pointer's own reference before the click is told.
    const Ref<SceneObject> pressed = pointer.pressed, dragged = std::exchange(pointer.dragged, nullptr);
    const bool wasDragging = std::exchange(pointer.isDragging, false);
    if (clicks && pressed && TakesPointers()) {
        const Collider* collider = pressed->Get<Collider>();
        pointer.event.target = Picking::At(pointer.event.position, pressed.Get()).object;
        // Three ways to a click: the pointer is over the pressed thing, or would be if it had
        // moved along with it, or the thing hears every tap and its collider holds the point,
        // whatever lies in front.
        clicks = Innermost<PressHandler>(pointer.event.target.Get()) == pressed.Get() ||
                 Innermost<PressHandler>(TakenAlong(pointer)) == pressed.Get() ||
                 (collider && HearsEveryTap(pressed.Get()) && collider->Contains(pointer.event.world));
    } else {
        clicks = false;
    }
    // True only during OnPointerUp, so its handlers can tell a release that clicks from one that
    // does not.
    pointer.event.willClick = clicks;
    // Before the handlers run, so that one which closes something finds this tap in
    // WasClosedByTap.
    if (clicks) Remember(pressed.Get(), pointer.event.position);
    LetGo(pointer);
    pointer.event.willClick = false;
    const PointerEvent event = pointer.event;
    if (clicks) Tell<PressHandler>(pressed, [&](PressHandler& handler) { handler.OnPointerClick(event); });
    if (wasDragging) Tell<DragHandler>(dragged, [&](DragHandler& handler) { handler.OnDragEnd(event); });
    // A lifted finger is nowhere, whereas the mouse stays where it is and goes on hovering.
    if (event.isTouch) Leave(pointer);
}

void InputSystem::Data::Hover(Pointer& pointer) {
    if (!pointer.isKnown) return;
    // Stays empty while pointers are switched off, and everything that was hovered is then left.
    Picking::Hit hit;
    if (TakesPointers())
        hit = pointer.pressed ? Picking::At(pointer.event.position, pointer.pressed.Get())
                              : HitAt(pointer.event.position);
    pointer.isOverUi = hit.isUi;
    entered.clear();
    for (SceneObject* around = hit.object; around; around = around->Parent())
        if (around->Get<HoverHandler>()) entered.push_back(around);

    PointerEvent event = pointer.event;
    event.target = hit.object;
    auto& hovered = pointer.hovered;
    // Leaving comes before entering. An entry is taken out before its handler is called, and the
    // index moves on only past those that stay. Destroyed objects are found in no list and drop
    // out here too.
    for (std::size_t i = 0; i < hovered.size();) {
        if (std::find(entered.begin(), entered.end(), hovered[i].Get()) != entered.end()) {
            ++i;
            continue;
        }
        const Ref<SceneObject> left = hovered[i];
        hovered.erase(hovered.begin() + std::ptrdiff_t(i));
        Tell<HoverHandler>(left, [&](HoverHandler& handler) { handler.OnPointerExit(event); });
    }
    // From this index on the entries are new: they hear Enter and then Hover, the older ones only
    // Hover.
    const std::size_t stayed = hovered.size();
    for (SceneObject* object : entered)
        if (std::find(hovered.begin(), hovered.end(), object) == hovered.end()) hovered.emplace_back(object);
    for (std::size_t i = 0; i < hovered.size(); ++i) {
        const Ref<SceneObject> object = hovered[i];
        if (i >= stayed) Tell<HoverHandler>(object, [&](HoverHandler& handler) { handler.OnPointerEnter(event); });
        Tell<HoverHandler>(object, [&](HoverHandler& handler) { handler.OnPointerHover(event); });
    }
}

void InputSystem::Data::Leave(Pointer& pointer) {
    // Until its next event the pointer is skipped by Hover, and its first step then counts as 0.
    pointer.isKnown = pointer.isOverUi = false;
    const PointerEvent event = pointer.event;
    for (const auto& left : std::exchange(pointer.hovered, {}))
        Tell<HoverHandler>(left, [&](HoverHandler& handler) { handler.OnPointerExit(event); });
}

void InputSystem::Data::Wheel(Pointer& pointer, Vec2 notches) {
    if (!TakesPointers()) return;
    // Picked directly and not through HitAt, so recent taps do not hold back the wheel.
    const Picking::Hit hit = Picking::At(pointer.event.position);
    PointerEvent event = pointer.event;
    event.target = hit.object;
    event.wheel = notches;
    // Goes outward until an object has used the notches. Within one object each handler is asked,
    // even after another has used them.
    bool isUsed = false;
    for (Ref<SceneObject> around = hit.object; around && !isUsed; around = around->Parent())
        Tell<WheelHandler>(around, [&](WheelHandler& handler) { isUsed |= handler.OnWheel(event); });
}

void InputSystem::Data::SetFocus(KeyHandler* handler) {
    if (handler == focus) return;
    // The new handler is in place before the old one hears of its loss, so HasFocus already gives
    // the new answer there.
    KeyHandler* before = std::exchange(focus, handler);
    if (before) Guarded(dynamic_cast<Tracked*>(before), "losing the focus", [&] { before->OnFocusLost(); });
}

void InputSystem::SetFocus(KeyHandler* handler) {
    _data->SetFocus(handler);
}

bool InputSystem::HasFocus(const KeyHandler& handler) const {
    return _data->focus == &handler;
}

SceneObject* InputSystem::WhatIsAt(Vec2 screen) const {
    return _data->HitAt(screen).object;
}

// The thing needs a collider, which is used without a check. Only the middle has to be free of
// things in front, but a vanished target remembered anywhere over the area is enough to say no.
bool InputSystem::IsInReach(const SceneObject& thing) const {
    const Box area = thing.ToWorld().Apply(thing.Get<Collider>()->LocalBounds());
    const Vec2 middle = Camera::MainView().WorldToScreen(area.Center());
    return Innermost<PressHandler>(_data->HitAt(middle).object) == &thing && !_data->HasRecent(area, false);
}

bool InputSystem::WasClosedByTap() {
    // Something may close on the press already, when the release has not yet put the tap into the
    // memory. A pointer that is down therefore counts as a tap made now.
    for (const Data::Pointer& pointer : _data->pointers)
        if (pointer.isDown) _data->Remember(pointer.pressed.Get(), pointer.event.position);
    // Looks only at the entry added last; if its tap is TapMemory old, the closing had another
    // cause.
    if (_data->recent.empty() || _data->recent.back().latest + TapMemory <= _data->clock) return false;
    Data::Recent& tap = _data->recent.back();
    if (!tap.IsThere()) tap.thing = nullptr; // also when it comes again, as a popup's button may
    return true;
}

bool InputSystem::IsSecondTap() const {
    return _data->isSecondTap;
}

// Together with WentUp this can be true in one frame, when a quick tap begins and ends between two
// steps.
bool Input::WentDown() {
    return InputSystem::Get()._data->wentDown;
}
bool Input::WentUp() {
    return InputSystem::Get()._data->wentUp;
}
// Before any pointer event this creates pointer 0, which is up and at the origin.
bool Input::IsDown() {
    return InputSystem::Get()._data->Get(0).isDown;
}
Vec2 Input::PointerPosition() {
    return InputSystem::Get()._data->Get(0).event.position;
}
int Input::TouchCount() {
    auto& pointers = InputSystem::Get()._data->pointers;
    // Counts a held mouse button as well, as the mouse is a pointer like the fingers.
    return int(std::count_if(pointers.begin(), pointers.end(), [](auto& pointer) { return pointer.isDown; }));
}
bool Input::IsOverUi() {
    return InputSystem::Get()._data->Get(0).isOverUi;
}
bool Input::WentDown(Key key) {
    return std::ranges::count(InputSystem::Get()._data->keys, key) > 0;
}
bool Input::WentUp(Key key) {
    return std::ranges::count(InputSystem::Get()._data->releasedKeys, key) > 0;
}
bool Input::IsDown(Key key) {
    return std::ranges::count(InputSystem::Get()._data->heldKeys, key) > 0;
}

// --- which input system is active

EventSystem* EventSystem::Current() {
    return enabledSystems.empty() ? nullptr : enabledSystems.front();
}

// Counted from here to OnDestroy, while the list of enabled ones follows OnEnable and OnDisable.
// Both pairs have to stay balanced for TakesPointers to be right.
void EventSystem::Awake() {
    ++eventSystemCount;
}
void EventSystem::OnEnable() {
    enabledSystems.push_back(this);
}
void EventSystem::OnDisable() {
    std::erase(enabledSystems, this);
}
void EventSystem::OnDestroy() {
    --eventSystemCount;
}

EXPOSE(EventSystem, Component)

}
