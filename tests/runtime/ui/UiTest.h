// What tests of the interface share: a canvas whose reference pixels are the screen's, and a finger.
#pragma once

#include "runtime/data/Json.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Image.h"
#include "tests/Fixture.h"

namespace Tests {

class UiTest : public WorldTest {
public:
    using Kind = WindowEvent::Kind;

    // Positions are from the screen's centre, in reference pixels, y up.
    SceneObject& Add(std::string name, Vec2 size, Vec2 position = {}, SceneObject* parent = nullptr) {
        SceneObject& object = SceneObject::Create(std::move(name), parent ? parent : &canvas.Object());
        object.SetRect({.anchoredPosition = position, .sizeDelta = size});
        return object;
    }
    // The image is added before the T, so a T that looks for one on its object finds it.
    template <class T>
    T& AddPicture(std::string name, Vec2 size, Vec2 position = {}, SceneObject* parent = nullptr) {
        SceneObject& object = Add(std::move(name), size, position, parent);
        object.Add<Image>();
        return object.Add<T>();
    }

    // From a template's text, on the canvas.
    SceneObject& Show(std::string_view json) {
        std::vector<std::string> problems;
        const Template shown("test", Json::Parse(json, true), problems);
        // Not an ASSERT, since those can stand only in functions that return nothing.
        EXPECT_EQ(problems, std::vector<std::string>());
        return Instantiate(shown.Root(), canvas.Object());
    }

    // Moves the origin from the centre to the corner of a 1920 by 1080 screen, so {0, -120} is
    // posted as {960, 420}. It runs no frame: who calls it directly has to do that before looking
    // at the effect.
    static void Post(Kind kind, Vec2 position, Vec2 delta = {}) {
        PostWindowEvent({.kind = kind, .position = position + Vec2{960, 540}, .delta = delta});
    }
    // Each step of the finger gets a frame of its own, so that presses, moves and releases are not
    // handled together.
    void Down(Vec2 position) { Post(Kind::PointerDown, position), Frames(); }
    void Move(Vec2 position) { Post(Kind::PointerMove, position), Frames(); }
    void Up(Vec2 position) { Post(Kind::PointerUp, position), Frames(); }
    void Tap(Vec2 position) { Down(position), Up(position); }
    // Takes steps + 2 frames. The last move is exactly at the end, so the release adds no
    // distance: from -200 to 90 in 3 steps the finger passes about -103 and -7 and ends at 90.
    void Drag(Vec2 from, Vec2 to, int steps = 10) {
        Down(from);
        for (int i = 1; i <= steps; ++i)
            Move(Lerp(from, to, float(i) / float(steps)));
        Up(to);
    }

    // Made before the members of derived fixtures, which may therefore call Show() and Add() in
    // their own initialisers.
    Canvas& canvas = SceneObject::Create("canvas").Add<Canvas>();
};

}
