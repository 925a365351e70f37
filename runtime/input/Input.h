// What the player does at this moment. Everything stays readable until the frame ends.
#pragma once

#include "runtime/core/SceneObject.h"
#include "runtime/core/World.h"
#include "runtime/draw/Window.h"

#include <memory>
#include <optional>

namespace Runtime {

class Collider;

namespace Input {
// The primary pointer: the mouse's left button or the first finger.
bool WentDown(); // in this frame
bool WentUp();
bool IsDown();
Vec2 PointerPosition(); // pixels from the lower left corner of the screen
int TouchCount();       // pointers that are down
bool IsOverUi();        // whether the primary pointer is over a touchable element of a canvas

bool WentDown(Key key);
bool WentUp(Key key);
bool IsDown(Key key);
}

// Gets what is typed while it has the focus.
class KeyHandler {
public:
    virtual ~KeyHandler() = default;
    virtual void OnKey(const WindowEvent& event) = 0; // keys that go down, and text
    virtual void OnFocusLost() = 0;
};

// Hands the window's events to the objects below the pointers.
class InputSystem : public FrameSystem {
public:
    InputSystem();
    ~InputSystem() override;
    static InputSystem& Get() { return World::Get().System<InputSystem>(); }
    void OnStep(FrameStep step) override;

    void SetFocus(KeyHandler* handler); // none: nobody
    bool HasFocus(const KeyHandler& handler) const;

    // What a press there would reach. For half a second after a tap on something that has gone since, taps there are
    // meant for it, and press nothing that has come there. So are those that follow as quickly, for a second in all.
    SceneObject* WhatIsAt(Vec2 screen) const;
    // Whether a press on it would be heard: nothing lies over its middle, and no tap on it is held back. It needs a
    // collider.
    bool IsInReach(const SceneObject& thing) const;
    // For LateTaps: whether something has just gone because of a tap, whose place then takes more of them.
    bool WasClosedByTap();
    // Whether the last press was the second of two quick taps on one thing, which may mean something else by now.
    bool IsSecondTap() const;

private:
    friend class Collider;
    friend class EventSystem;
    friend bool Input::WentDown();
    friend bool Input::WentUp();
    friend bool Input::IsDown();
    friend Vec2 Input::PointerPosition();
    friend int Input::TouchCount();
    friend bool Input::IsOverUi();
    friend bool Input::WentDown(Key key);
    friend bool Input::WentUp(Key key);
    friend bool Input::IsDown(Key key);
    struct Data;
    std::unique_ptr<Data> _data;
};

}
