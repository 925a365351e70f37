/*
 * Draws small scenes and checks single pixels of them: what a rectangle or a picture cuts away,
 * and how far a bar is filled. Each canvas is 400 by 300 reference pixels, while the pixel checks
 * count in hundreds of these from the centre, so an image placed at -100 is looked for at -1.
 */
#include "runtime/ui/Mask.h"

#include "runtime/data/Json.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Canvas.h"
#include "tests/runtime/draw/DrawTest.h"

using namespace Tests;

namespace {
using MaskTest = PictureTest;
}

TEST_F(MaskTest, MasksCutWhatIsInsideThem) {
    auto& canvas = SceneObject::Create("canvas").Add<Canvas>();
    canvas.SetReference({400, 300});
    auto add = [](SceneObject& parent, Vec2 place, Vec2 size, Color color) -> Image& {
        SceneObject& object = SceneObject::Create("image", &parent);
        object.SetRect({.anchoredPosition = place, .sizeDelta = size});
        auto& image = object.Add<Image>();
        image.SetColor(color);
        return image;
    };
    // Left: cut to a rectangle. Right: to a picture whose left half is empty.
    auto& window = add(canvas.Object(), {-100, 0}, {100, 100}, Color::Clear()).Object();
    auto& mask = window.Add<RectMask>();
    auto& content = add(window, {0, 0}, {180, 180}, Red);
    Picture half(100, 100, Color::White());
    // Four bytes make a pixel, so i / 4 % 100 is its column: i = 196 gives column 49, which loses
    // its alpha, and i = 200 gives column 50, which keeps it.
    for (std::size_t i = 0; i < half.rgba.size(); i += 4)
        if (i / 4 % 100 < 50) half.rgba[i + 3] = 0;
    auto& shape = add(canvas.Object(), {100, 0}, {100, 100}, Color::White());
    shape.SetSprite(Sprite::Whole(Texture::Create(100, 100, half.rgba)));
    shape.Object().Add<Mask>();
    add(shape.Object(), {0, 0}, {180, 180}, Blue);
    Frames();
    // The contents reach 90 from their centres but the masks only 50, so a point 0.7 up is inside
    // the content and outside the window.
    ExpectPixels({{"in the rectangle", {-1, 0}, Red},
                  {"beside it", {-1, 0.7f}, Color::Black()},
                  {"where the picture is full", {1.25f, 0}, Blue},
                  {"where it is empty", {0.75f, 0}, Color::Black()}});

    auto& flying = content.Object().Add<Canvas>();
    flying.SetOrder(5);
    flying.SetOverridesOrder(true);
    ExpectPixels({{"out of its mask, above everything", {-1, 0.7f}, Red}});
    // Back under the mask first, so that the red pixel below can only come from switching the mask
    // off.
    flying.SetOverridesOrder(false);
    mask.SetEnabled(false);
    ExpectPixels({{"the mask is off", {-1, 0.7f}, Red}});
}

TEST_F(MaskTest, ABarIsFilledAtLeastAsFarAsItIsThick) {
    auto& canvas = SceneObject::Create("canvas").Add<Canvas>();
    canvas.SetReference({400, 300});
    std::vector<std::string> problems;
    const Template bar("bar", Json::Parse(R"({"rect": {"size": [200, 40]}, "Image": {"fill": "Right"}})"), problems);
    auto& image = *Instantiate(bar.Root(), canvas.Object()).Get<Image>();
    auto round = Plain();
    round->left = round->right = 50;
    image.SetSprite(round);
    struct Case {
        float amount, end; // of what is filled, from the bar's left
    };
    for (auto [amount, end] : {Case{0, 0}, {0.01f, 40}, {0.5f, 100}, {1, 200}}) {
        SCOPED_TRACE(amount);
        image.SetFillAmount(amount);
        Frames();
        // The bar begins at -100, so its fill ends at end - 100, and the two points lie 2 before
        // and 2 behind that. An amount of 0.01 would be 2 wide, but the bar is 40 thick: end is 40
        // and the points are -0.62 and -0.58.
        if (end > 0) ExpectPixels({{"filled", {(end - 102) / 100, 0}, Color::White()}});
        ExpectPixels({{"empty", {(end - 98) / 100, 0}, Color::Black()}});
    }
}
