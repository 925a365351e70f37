#include "tests/journeys/Journey.h"

#include "game/Show.h"
#include "runtime/draw/Camera.h"
#include "runtime/draw/Drawable.h"
#include "runtime/draw/Renderer.h"
#include "runtime/input/Picking.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Control.h"

#include <filesystem>

namespace Tests {

namespace {

constexpr int TapFrames = 4; // about as long as a finger stays

// Whether the object's own name and those above it end in that path.
bool IsCalled(const SceneObject* object, std::string_view path) {
    for (;;) {
        auto slash = path.rfind('/');
        if (!object || object->Name() != path.substr(slash + 1)) return false;
        if (slash == path.npos) return true;
        path = path.substr(0, slash);
        object = object->Parent();
    }
}

}

Journey::Journey() {
    world.waitsForPending = true;
}

void Journey::Show(std::string_view key) {
    if (!Stage(key)) throw std::runtime_error("there is no template " + std::string(key));
    Frames(2); // laid out
}

SceneObject* Journey::Find(std::string_view path) const {
    for (SceneObject* root : Scene::Roots()) {
        if (!root->IsActive()) continue;
        auto found = root->FindAll([&](SceneObject& o) { return !o.IsDestroying() && IsCalled(&o, path); });
        if (!found.empty()) return found.front();
    }
    return nullptr;
}

void Journey::WaitUntil(std::string_view what, const std::function<bool()>& holds, double seconds) {
    for (double end = Time::RealNow() + seconds; !holds(); Frames()) {
        if (Time::RealNow() < end) continue;
        Picture("failure");
        throw std::runtime_error(fmt::format("{} s have passed without this: {}. {}", seconds, what, WhatIsThere()));
    }
}

SceneObject& Journey::WaitFor(std::string_view path, double seconds) {
    SceneObject* found = nullptr;
    WaitUntil(
        fmt::format("{} is shown", path), [&] { return (found = Find(path)) != nullptr; }, seconds);
    return *found;
}

void Journey::WaitUntilGone(std::string_view path, double seconds) {
    WaitUntil(
        fmt::format("{} is gone", path), [&] { return !Find(path); }, seconds);
}

Journey::Spot Journey::WhereIs(const SceneObject& object) {
    View view = Camera::MainView();
    for (const SceneObject* above = &object; above; above = above->Parent())
        if (auto* canvas = above->Get<Canvas>(); canvas && canvas->GetCamera()) view = canvas->GetCamera()->GetView();
    Vec2 place = object.Position().XY();
    if (object.HasRect()) {
        place = object.WorldRect().Center();
    } else if (auto* drawn = object.GetInChildren<Drawable>()) {
        place = drawn->WorldBounds().Center();
    }
    return {view.WorldToScreen(place), view};
}

void Journey::Pointer(WindowEvent::Kind kind, Vec2 screen) {
    PostWindowEvent({.kind = kind, .position = screen});
}

bool Journey::CanTap(std::string_view path) const {
    SceneObject* object = Find(path);
    if (!object) return false;
    SceneObject* hit = Picking::At(WhereIs(*object).screen).object;
    auto* control = object->Get<Control>();
    return hit && hit->IsChildOf(*object) && (!control || (control->IsEnabled() && control->IsInteractable()));
}

Journey::Spot Journey::WaitToTouch(std::string_view path) {
    WaitFor(path);
    WaitUntil(fmt::format("{} can be touched", path), [&] { return CanTap(path); });
    return WhereIs(*Find(path));
}

void Journey::TapOn(Vec2 screen) {
    Pointer(WindowEvent::Kind::PointerMove, screen);
    Pointer(WindowEvent::Kind::PointerDown, screen);
    Frames(TapFrames);
    Pointer(WindowEvent::Kind::PointerUp, screen);
    Frames();
}

void Journey::Tap(std::string_view path) {
    TapOn(WaitToTouch(path).screen);
}

void Journey::TapAt(Vec2 place) {
    TapOn(Camera::MainView().WorldToScreen(place / PixelsPerUnit));
}

void Journey::Drag(std::string_view path, Vec2 by, double seconds) {
    auto [from, view] = WaitToTouch(path);
    Vec2 way = view.WorldToScreen(by / PixelsPerUnit) - view.WorldToScreen({});
    Pointer(WindowEvent::Kind::PointerDown, from);
    Frames();
    const int steps = std::max(int(seconds / FrameTime), 1);
    for (int i = 1; i <= steps; ++i) {
        Pointer(WindowEvent::Kind::PointerMove, from + way * (float(i) / float(steps)));
        Frames();
    }
    Pointer(WindowEvent::Kind::PointerUp, from + way);
    Frames();
}

void Journey::Type(std::string_view text) {
    PostWindowEvent({.kind = WindowEvent::Kind::Text, .text = std::string(text)});
    Frames();
}

void Journey::Press(Key key) {
    for (auto kind : {WindowEvent::Kind::KeyDown, WindowEvent::Kind::KeyUp}) {
        PostWindowEvent({.kind = kind, .key = key});
        Frames();
    }
}

void Journey::Picture(std::string_view name) {
    auto* test = testing::UnitTest::GetInstance()->current_test_info();
    auto folder = std::filesystem::path("build/journeys") / test->test_suite_name() / test->name();
    std::filesystem::create_directories(folder);
    Renderer::Get().TakePicture().Save(folder / (std::string(name) + ".png"));
}

std::string Journey::WhatIsThere() const {
    std::string seen;
    for (Text* text : Scene::FindAllByType<Text>())
        if (text->IsActiveAndEnabled() && !text->GetText().empty())
            seen += (seen.empty() ? "" : ", ") + ("\"" + text->GetText() + "\"");
    return "On the screen: " + (seen.empty() ? "no text" : seen);
}

}
