// The window that the game draws in, or a picture in memory where there is no display; and what people do to it.
#pragma once

#include "runtime/core/Math.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Runtime {

enum class Key : uint8_t {
    Unknown,
    Escape,
    Enter,
    Tab,
    Space,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    A,
    C,
    V,
    X
};

struct WindowEvent {
    enum class Kind : uint8_t {
        PointerDown, // mouse button or finger
        PointerUp,
        PointerMove,
        Wheel, // delta: notches, up and right positive
        KeyDown,
        KeyUp,
        Text,   // typed text, also from an input method
        Resize, // Screen::Size has changed
        FocusGained,
        FocusLost,
        Paused, // the application went to the background
        Resumed,
        Quit, // someone closes the window
    };
    Kind kind;
    int pointer = 0; // 0: mouse or first finger
    int button = 0;  // 0: left
    bool touch = false;
    Vec2 position; // pixels from the lower left corner of the screen
    Vec2 delta;
    Key key = Key::Unknown;
    bool shift = false, control = false; // control: Ctrl, or Command where that is usual
    std::string text;
};

// The screen as the game sees it; without a window 1920 x 1080, or what a test sets. Of a window that is taller than
// 4:3 it is the middle, between two bars.
namespace Screen {
Vec2 Size();             // pixels
Box SafeArea();          // pixels, without notches and rounded corners
void SetSize(Vec2 size); // resizes the window if there is one, and posts a Resize event
}

class Window {
public:
    struct Settings {
        std::string title = "Lumaveil";
        int width = 1920, height = 1080;
        bool offscreen = false; // needs no display
        bool fullscreen = false;
        int samples = 4; // for smooth edges
    };
    // One at a time. Throws std::runtime_error when there is no display or no OpenGL ES 3.
    explicit Window(const Settings& settings);
    ~Window();
    Window(const Window&) = delete;

    static Window* Current();
    static bool HasDisplay(); // whether a window that is not off-screen can be opened
    // In a box of the system's, until it is closed: for what keeps the game from showing anything itself.
    static void ShowError(const std::string& title, const std::string& message);

    bool IsOffscreen() const;
    void Present();                                  // shows what was drawn; waits for the screen's next refresh
    void SetTextInput(bool on, Box screenArea = {}); // the on-screen keyboard and input methods

    struct Data;
    Data& GetData() { return *_data; }

private:
    std::unique_ptr<Data> _data;
};

// For the input system, in the frame's Input step: appends what came since the last call, posted events included.
void TakeWindowEvents(std::vector<WindowEvent>& events);
// What tests and journeys do instead of a person.
void PostWindowEvent(WindowEvent event);

}
