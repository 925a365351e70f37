// What the drawing tests share: small pictures, and an off-screen window.
#pragma once

#include "runtime/draw/Camera.h"
#include "runtime/draw/DrawScope.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/SortingGroup.h"
#include "runtime/draw/SpriteMask.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/draw/Window.h"
#include "tests/Fixture.h"

namespace Tests {

inline constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

// One colour, `size` reference pixels wide and high.
inline std::shared_ptr<Sprite> Plain(int size = 100, Color color = Color::White()) {
    Picture picture(size, size, color);
    return Sprite::Whole(Texture::Create(size, size, picture.rgba));
}

class DrawTest : public WorldTest {
public:
    // The place is relative to the parent, or to the world without one. The returned renderer lets
    // a test change order, size or effect afterwards.
    SpriteRenderer& AddSprite(std::shared_ptr<Sprite> sprite, Color color, Vec2 place = {},
                              SceneObject* parent = nullptr) {
        auto& renderer = SceneObject::Create("sprite", parent).Add<SpriteRenderer>();
        renderer.SetSprite(std::move(sprite));
        renderer.SetColor(color);
        renderer.Object().SetLocalPosition(place);
        return renderer;
    }
};

// One pixel a reference pixel; the world's origin is in the middle.
class PictureTest : public DrawTest {
public:
    static constexpr int Width = 400, Height = 300;
    explicit PictureTest(int samples = Window::Settings().samples)
        : _window({.width = Width, .height = Height, .offscreen = true, .samples = samples}) {
        // The size is half the visible height in world units, so 300 pixels show exactly 300
        // reference pixels.
        auto& camera = SceneObject::Create("camera").Add<Camera>();
        camera.SetSize(float(Height) / 2 / PixelsPerUnit);
    }

    struct Pixel {
        std::string_view what;
        Vec2 place; // world
        Color color;
    };
    void ExpectPixels(std::initializer_list<Pixel> pixels) {
        Picture picture = Renderer::Get().TakePicture();
        for (auto& [what, place, color] : pixels) {
            // Floor keeps the pixels on both sides of the origin apart: at 100 pixels a unit, x =
            // -0.005 gives column 199 and 0.005 gives 200, where truncation would give 200 for
            // both. Rows count downwards while y goes up, so y = 0 falls into row 149.
            Color found = picture.At(Width / 2 + int(std::floor(place.x * PixelsPerUnit)),
                                     Height / 2 - 1 - int(std::floor(place.y * PixelsPerUnit)));
            // Alpha is not compared. The tolerance is about five steps of 255.
            for (auto part : {&Color::r, &Color::g, &Color::b})
                EXPECT_NEAR(found.*part, color.*part, 0.02) << what;
        }
        // The file is named after the test, so a later call in the same test overwrites the
        // picture of an earlier one.
        if (const char* folder = std::getenv("PICTURES"))
            picture.Save(std::string(folder) + "/" + testing::UnitTest::GetInstance()->current_test_info()->name() +
                         ".png");
    }

private:
    // As a member it is opened before the constructor's body adds the camera, and closed before
    // WorldTest is torn down.
    Window _window;
};

}
