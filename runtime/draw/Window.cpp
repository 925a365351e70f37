/*
 * Opens the one target for drawing, either an SDL window with an OpenGL ES 3 context or an EGL
 * context without a surface, and puts a Gpu on top of both. TakeWindowEvents is the way in for
 * events: it translates SDL's, appends the posted ones and hands the new part of the list to
 * Device::Handle. The sizes of window and screen are shared by the whole namespace and change only
 * through SetWindowSize, which has to run before anyone hears of a new size. Code that needs the
 * window finds it through a static pointer, and has a fallback for when there is none.
 */
#include "runtime/draw/Window.h"

#include "runtime/assets/Assets.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Fullscreen.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/Picture.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <optional>
#include <stdexcept>
#include <utility>

namespace Runtime {

namespace {

// Set as the last step of the constructor, so a window whose opening throws is not seen by the
// functions below.
Window* current = nullptr;
Vec2 windowSize{1920, 1080};
Vec2 screenSize = windowSize; // the game's part of it

// The screen is as wide as the window but at most three quarters as high as wide. A window of 1080
// x 2400 gets a screen of 1080 x 810, while 1920 x 1080 stays whole because 1440 would be allowed.
// Rounding up keeps the height in whole pixels.
void SetWindowSize(Vec2 size) {
    constexpr float TallestShape = 3.0f / 4;
    windowSize = size;
    screenSize = {size.x, std::min(size.y, std::ceil(size.x * TallestShape))};
}

// The bar below the screen. Rounded down, so an odd pixel goes to the upper bar: 2401 - 810 leaves
// 1591, of which 795 are below and 796 above.
float BarHeight() {
    return std::floor((windowSize.y - screenSize.y) / 2);
}

// From parts of the window, counted from its top left corner.
Vec2 ToScreen(float across, float down) {
    // Turns the vertical axis over and takes off the lower bar. In a window of 1080 x 2400, down =
    // 0.5 gives 1200 - 795 = 405, the middle of the 810 pixels. Points on the bars come out below
    // 0 or above the screen's height, and are not clamped.
    return {across * windowSize.x, (1 - down) * windowSize.y - BarHeight()};
}

// Made at the first use, so events can be posted before there is a window.
std::vector<WindowEvent>& Posted() {
    static std::vector<WindowEvent> events;
    return events;
}

}

// Owns the handles of the system. Either the SDL ones or the EGL ones are filled, depending on
// which of the two Open methods ran.
struct Window::Data {
    // hasLostFrame goes up with any SDL window event and comes down in Present.
    bool offscreen = false, hasLostFrame = false;
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLContext eglContext = EGL_NO_CONTEXT;
    std::unique_ptr<Gpu> gpu;
    std::vector<SDL_FingerID> fingers; // by pointer number; free places hold NoFinger

    static constexpr SDL_FingerID NoFinger = -1;

    // Also runs when opening throws halfway, so handles are checked before they are given back.
    // The Gpu has to go first, while the context that its objects live in still exists and is
    // current; then the context, then the window it belongs to.
    ~Data() {
        gpu.reset();
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        if (window || !offscreen) SDL_QuitSubSystem(SDL_INIT_VIDEO);
        if (eglContext != EGL_NO_CONTEXT) {
            // A context that is still current would only be marked for deletion, so it is released
            // first.
            eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
            eglDestroyContext(display, eglContext);
        }
        if (display != EGL_NO_DISPLAY) eglTerminate(display);
    }

    void OpenScreen(const Settings& settings) {
        // Otherwise SDL would send a mouse event along with each touch, and one tap would arrive
        // twice.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        // On X11 the context comes from EGL instead of GLX.
        SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
            throw std::runtime_error(fmt::format("there is no display: {}", SDL_GetError()));
        // SDL reads these attributes while it creates the window and the context, so they have to
        // be set before.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
        // Hidden: who looks on would see each window that is tried.
        Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN;
        // X11 fills the screen only once the window shows: until then it needs no frame.
        if (settings.fullscreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP | SDL_WINDOW_BORDERLESS;
        // Copies, as FitOnDisplay changes them in place.
        int width = settings.width, height = settings.height;
        FitOnDisplay(width, height);
        // At most two rounds: with the wanted samples, then with none. A round that ends without a
        // context destroys its window too, since the pixel format is chosen with the window and
        // cannot be changed later. Settings of 1 sample count as none.
        for (int samples : {settings.samples, 0}) { // some cards have no smooth edges
            SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, samples > 1);
            SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, samples > 1 ? samples : 0);
            window = SDL_CreateWindow(settings.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width,
                                      height, flags);
            if (window) context = SDL_GL_CreateContext(window);
            // InContext can ask the new context, because SDL makes a context current when it
            // creates it. If the answer is byRows, this context is given up and the second round,
            // where samples is 0 and this test fails, makes a plain window.
            if (context && samples > 0 && BestDrawing::InContext(samples, true).byRows) {
                // There each sample costs as much as a pixel, and a window that is only copied into needs no more.
                SDL_GL_DeleteContext(std::exchange(context, nullptr));
                // For the second round, which then asks for neither stencil nor depth.
                SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 0);
                SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
            }
            if (context) break;
            // Emptied along with being destroyed, so neither the next round nor the destructor
            // meets a dead handle.
            if (window) SDL_DestroyWindow(std::exchange(window, nullptr));
        }
        if (!context) throw std::runtime_error(fmt::format("no window with OpenGL ES 3: {}", SDL_GetError()));
        SetIcon();
        SDL_ShowWindow(window);
        SDL_GL_SetSwapInterval(1);
        SDL_DisableScreenSaver();
        // Asks what the driver has granted, which may differ from what was wanted.
        int samples = 0;
        SDL_GL_GetAttribute(SDL_GL_MULTISAMPLESAMPLES, &samples);
        // The size in pixels, not the one that was asked for: fullscreen and high density displays
        // both change it.
        Vec2 size = PixelSize();
        gpu = std::make_unique<Gpu>(int(size.x), int(size.y), samples, false);
        SetWindowSize(size);
    }

    // For the task bar, and whatever else lists windows.
    void SetIcon() {
        const auto file = Assets::LoadNow<std::string>("window-icon");
        // Without the file the window keeps the system's own icon.
        if (!file) return;
        Picture icon = Picture::Decode(std::as_bytes(std::span(*file)));
        // The surface only borrows the pixels of the icon, which therefore has to outlive it;
        // freeing the surface leaves them alone. A row is width * 4 bytes, one each for red,
        // green, blue and alpha.
        SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(icon.rgba.data(), icon.width, icon.height, 32,
                                                                  icon.width * 4, SDL_PIXELFORMAT_RGBA32);
        SDL_SetWindowIcon(window, surface);
        SDL_FreeSurface(surface);
    }

    // Keeps the shape, and leaves room for the frame around the window.
    static void FitOnDisplay(int& width, int& height) {
        constexpr float Room = 0.92f;
        SDL_Rect area;
        // If the display cannot be measured, the size stays as it was set.
        if (SDL_GetDisplayUsableBounds(0, &area) != 0) return;
        // The tighter direction decides. For 1920 x 1080 on a usable area of 1920 x 1040, min(1,
        // 0.963) * 0.92 is about 0.886, which gives 1700 x 956. On 2560 x 1400 the result is about
        // 1.19 and nothing changes, as windows are only made smaller.
        float fit = std::min(float(area.w) / float(width), float(area.h) / float(height)) * Room;
        if (fit >= 1) return;
        width = int(float(width) * fit);
        height = int(float(height) * fit);
    }

    void OpenOffscreen(const Settings& settings) {
        // Set before anything can throw: the destructor reads it to know that SDL's video part was
        // not opened here.
        offscreen = true;
        // Mesa's surfaceless platform works without a display server.
        display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        // A surface type of 0 accepts configurations that cannot draw to a window. Left out, EGL
        // would insist on window support.
        const EGLint wanted[] = {EGL_SURFACE_TYPE, 0, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
        const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        EGLConfig config = nullptr;
        EGLint count = 0;
        // The order counts: a display must be initialized before configurations can be chosen from
        // it. eglChooseConfig also succeeds when nothing matches, hence the look at count.
        if (display == EGL_NO_DISPLAY || !eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API) ||
            !eglChooseConfig(display, wanted, &config, 1, &count) || count == 0)
            throw std::runtime_error("there is no driver that draws without a display");
        eglContext = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
        // Current without any surface, so there is nothing to draw into but framebuffers made
        // within the context.
        if (eglContext == EGL_NO_CONTEXT || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, eglContext))
            throw std::runtime_error("the driver that draws without a display has no OpenGL ES 3");
        gpu = std::make_unique<Gpu>(settings.width, settings.height, settings.samples, true);
        SetWindowSize({float(settings.width), float(settings.height)});
    }

    // Pixels, where SDL_GetWindowSize counts in the system's points; on a high density display the
    // two differ.
    Vec2 PixelSize() const {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(window, &width, &height);
        return {float(width), float(height)};
    }

    // Gives a finger the same small number from down to up. It is looked for first, then a free
    // place, then the list grows. If fingers 7 and 9 have 0 and 1 and finger 7 lifts, finger 9
    // keeps 1 and the next new one gets 0. An ending finger still returns its number while its
    // place is freed for the next.
    int PointerOf(SDL_FingerID finger, bool ends) {
        auto place = std::find(fingers.begin(), fingers.end(), finger);
        if (place == fingers.end()) place = std::find(fingers.begin(), fingers.end(), NoFinger);
        // Growing may move the list, so the place is taken from what insert returns.
        if (place == fingers.end()) place = fingers.insert(fingers.end(), finger);
        *place = ends ? NoFinger : finger;
        return int(place - fingers.begin());
    }

    std::optional<WindowEvent> Translate(const SDL_Event& event);
};

namespace {

// Several codes may share one key, as both Enter keys do, and a phone's back button counts as
// Escape. A code that is not listed still makes an event, with Key::Unknown.
Key KeyOf(SDL_Keycode code) {
    static constexpr std::pair<SDL_Keycode, Key> keys[] = {{SDLK_ESCAPE, Key::Escape},
                                                           {SDLK_AC_BACK, Key::Escape},
                                                           {SDLK_RETURN, Key::Enter},
                                                           {SDLK_KP_ENTER, Key::Enter},
                                                           {SDLK_TAB, Key::Tab},
                                                           {SDLK_SPACE, Key::Space},
                                                           {SDLK_BACKSPACE, Key::Backspace},
                                                           {SDLK_DELETE, Key::Delete},
                                                           {SDLK_LEFT, Key::Left},
                                                           {SDLK_RIGHT, Key::Right},
                                                           {SDLK_UP, Key::Up},
                                                           {SDLK_DOWN, Key::Down},
                                                           {SDLK_HOME, Key::Home},
                                                           {SDLK_END, Key::End},
                                                           {SDLK_a, Key::A},
                                                           {SDLK_c, Key::C},
                                                           {SDLK_v, Key::V},
                                                           {SDLK_x, Key::X}};
    for (auto& [sdl, key] : keys)
        if (sdl == code) return key;
    return Key::Unknown;
}

}

// Does more than translate: it gives out pointer numbers, records lost frames and applies a new
// size. So SDL's events have to pass through here once each and in order. Those that nobody needs
// give nullopt.
std::optional<WindowEvent> Window::Data::Translate(const SDL_Event& event) {
    using Kind = WindowEvent::Kind;
    // The system's points may be larger than pixels, and count from the top.
    auto place = [this](float x, float y) {
        int width = 1, height = 1;
        // Dividing points by points gives the part of the window, which ToScreen turns into
        // pixels. In a window 960 points and 1920 pixels wide, x = 480 becomes 0.5 and then 960.
        SDL_GetWindowSize(window, &width, &height);
        return ToScreen(x / float(width), y / float(height));
    };
    auto mouse = [&](Kind kind, Sint32 x, Sint32 y, int button) {
        return WindowEvent{.kind = kind, .button = button, .position = place(float(x), float(y))};
    };
    // SDL gives touches as parts of the window from 0 to 1 already, so they skip the division that
    // the mouse needs.
    auto finger = [&](Kind kind) {
        auto& touch = event.tfinger;
        return WindowEvent{.kind = kind,
                           .pointer = PointerOf(touch.fingerId, kind == Kind::PointerUp),
                           .touch = true,
                           .position = ToScreen(touch.x, touch.y)};
    };
    auto key = [&](Kind kind) {
        auto modifiers = event.key.keysym.mod;
        return WindowEvent{.kind = kind,
                           .key = KeyOf(event.key.keysym.sym),
                           .shift = (modifiers & KMOD_SHIFT) != 0,
                           .control = (modifiers & (KMOD_CTRL | KMOD_GUI)) != 0};
    };
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
        // SDL counts buttons from 1 and WindowEvent from 0: left, middle and right become 0, 1 and
        // 2.
        return mouse(Kind::PointerDown, event.button.x, event.button.y, event.button.button - SDL_BUTTON_LEFT);
    case SDL_MOUSEBUTTONUP:
        return mouse(Kind::PointerUp, event.button.x, event.button.y, event.button.button - SDL_BUTTON_LEFT);
    case SDL_MOUSEMOTION:
        // Moves carry button 0 whatever is held, so receivers that skip other buttons still follow
        // the mouse.
        return mouse(Kind::PointerMove, event.motion.x, event.motion.y, 0);
    case SDL_MOUSEWHEEL: {
        auto wheel = mouse(Kind::Wheel, event.wheel.mouseX, event.wheel.mouseY, 0);
        // The precise values hold fractions of a notch, as touchpads send them.
        wheel.delta = {event.wheel.preciseX, event.wheel.preciseY};
        return wheel;
    }
    case SDL_FINGERDOWN:
        return finger(Kind::PointerDown);
    case SDL_FINGERUP:
        return finger(Kind::PointerUp);
    case SDL_FINGERMOTION:
        return finger(Kind::PointerMove);
    // SDL repeats this while a key is held, and the repeats are passed on like the first.
    case SDL_KEYDOWN:
        return key(Kind::KeyDown);
    case SDL_KEYUP:
        return key(Kind::KeyUp);
    case SDL_TEXTINPUT:
        return WindowEvent{.kind = Kind::Text, .text = event.text.text};
    case SDL_APP_WILLENTERBACKGROUND:
        return WindowEvent{.kind = Kind::Paused};
    case SDL_APP_DIDENTERFOREGROUND:
        return WindowEvent{.kind = Kind::Resumed};
    case SDL_QUIT:
        return WindowEvent{.kind = Kind::Quit};
    case SDL_WINDOWEVENT:
        // Ahead of the inner switch, so that events which translate to nothing, such as being
        // uncovered, count as well.
        hasLostFrame = true;
        switch (event.window.event) {
        // Comes whether a person or Screen::SetSize changed the size. Both sizes and the Gpu are
        // up to date before the Resize event reaches anyone.
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            SetWindowSize(PixelSize());
            gpu->Resize(int(windowSize.x), int(windowSize.y));
            return WindowEvent{.kind = Kind::Resize};
        case SDL_WINDOWEVENT_MINIMIZED: // all that a desktop tells
            return WindowEvent{.kind = Kind::Paused};
        case SDL_WINDOWEVENT_RESTORED:
            return WindowEvent{.kind = Kind::Resumed};
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            return WindowEvent{.kind = Kind::FocusGained};
        case SDL_WINDOWEVENT_FOCUS_LOST:
            return WindowEvent{.kind = Kind::FocusLost};
        default:
            return std::nullopt;
        }
    default:
        return std::nullopt;
    }
}

Window::Window(const Settings& settings) : _data(new Data) {
    if (current) throw std::logic_error("there is a window already");
    if (settings.offscreen)
        _data->OpenOffscreen(settings);
    else
        _data->OpenScreen(settings);
    current = this;
}

Window::~Window() {
    // Cleared before the members are destroyed, so nobody finds the window while its Gpu and
    // context are going.
    current = nullptr;
}

Window* Window::Current() {
    return current;
}

// Opens SDL's video part for a moment to see what it finds. An open window on a display answers at
// once.
bool Window::HasDisplay() {
    if (current && !current->IsOffscreen()) return true;
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    std::string_view driver = SDL_GetCurrentVideoDriver();
    // These drivers start without a screen that anybody could look at, so success alone proves
    // nothing.
    bool real = driver != "dummy" && driver != "offscreen" && driver != "evdev";
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return real;
}

void Window::ShowError(const std::string& title, const std::string& message) {
    // Has no parent window, and SDL allows it even before it was initialized.
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), message.c_str(), nullptr);
}

bool Window::IsOffscreen() const {
    return _data->offscreen;
}

void Window::Present() {
    // What this frame draws makes up for the loss; later window events raise the flag again.
    _data->hasLostFrame = false;
    if (_data->window)
        SDL_GL_SwapWindow(_data->window);
    else
        _data->gpu->Finish();
}

void Window::SetTextInput(bool on, Box screenArea) {
    if (_data->offscreen) return;
    if (!on) return SDL_StopTextInput();
    if (!screenArea.IsEmpty()) {
        // The way of ToScreen backwards, as SDL wants the upper edge counted from the top. With a
        // window 2400 high, a lower bar of 795 and max.y = 810, the area begins at 795, right
        // under the upper bar.
        SDL_Rect area{int(screenArea.min.x), int(windowSize.y - BarHeight() - screenArea.max.y),
                      int(screenArea.Width()), int(screenArea.Height())};
        SDL_SetTextInputRect(&area);
    }
    SDL_StartTextInput();
}

Vec2 Screen::Size() {
    return screenSize;
}

Box Screen::SafeArea() {
    return Box::FromSize({}, screenSize);
}

// Compared with the whole window, bars included. A size that is already there posts no event.
void Screen::SetSize(Vec2 size) {
    if (size == windowSize) return;
    if (current && !current->IsOffscreen()) {
        SDL_SetWindowSize(current->GetData().window, int(size.x), int(size.y));
        return; // the window system answers with an event
    }
    // Off screen or without a window no system answers, so the same steps are done here, with the
    // event last so that listeners find the new size.
    SetWindowSize(size);
    if (current) current->GetData().gpu->Resize(int(size.x), int(size.y));
    PostWindowEvent({.kind = WindowEvent::Kind::Resize});
}

void Screen::SetFullscreen(bool on) {
    if (!current || current->IsOffscreen()) return;
    SDL_Window* window = current->GetData().window;
    SDL_SetWindowFullscreen(window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    // OpenScreen gives a fullscreen window no frame, so leaving fullscreen has to bring it back.
    if (!on) SDL_SetWindowBordered(window, SDL_TRUE);
}

// False without a window and off screen, where there is no SDL window to ask.
bool Screen::IsHidden() {
    SDL_Window* window = current ? current->GetData().window : nullptr;
    return window && SDL_GetWindowFlags(window) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED);
}

bool Screen::HasLostFrame() {
    return current && current->GetData().hasLostFrame;
}

// Goes by the size instead of SDL's flag, so a window that covers its display in another way
// counts too. On a display of 1920 x 1080, a window of 1920 x 1040 does not.
bool Screen::IsFullscreen() {
    if (!current || current->IsOffscreen()) return false;
    SDL_Window* window = current->GetData().window;
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    SDL_Rect display;
    return SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(window), &display) == 0 && width >= display.w &&
           height >= display.h;
}

void TakeWindowEvents(std::vector<WindowEvent>& events) {
    // Remembers where the new events begin, as those the caller already had must not reach
    // Device::Handle from here.
    std::size_t first = events.size();
    if (current && !current->IsOffscreen()) {
        SDL_Event event;
        while (SDL_PollEvent(&event))
            if (auto translated = current->GetData().Translate(event)) events.push_back(std::move(*translated));
    }
    for (auto& event : Posted())
        events.push_back(std::move(event));
    // Emptied before the handling below, so whatever is posted during it waits for the next call.
    Posted().clear();
    for (std::size_t i = first; i < events.size(); ++i)
        Device::Handle(events[i]); // focus, pause and quit
}

void PostWindowEvent(WindowEvent event) {
    Posted().push_back(std::move(event));
}

}
