// Pixels of small off-screen pictures: blending, masks, cameras.
#include "DrawTest.h"
#include "runtime/assets/Assets.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/GpuTexture.h"
#include "runtime/draw/LineRenderer.h"
#include "runtime/draw/LoadedPictures.h"

namespace Tests {

namespace {

// Cuts what lies below it in the tree, by the rectangle as long as no shape is set and by the
// shape otherwise. The fields are public so that a test can change them at any time.
class Cutting : public DrawScope {
public:
    Drawable* shape = nullptr;
    Box rect = Box::Around({}, {1, 1});

protected:
    Cut Cuts() const override { return shape ? Cut::Shape : Cut::Rectangle; }
    Box CutRect() const override { return rect; }
    Drawable* CutShape() const override { return shape; }
};

// Of the last frame, from the same drawn anew.
int GreatestDifference() {
    // The shown frame has to be read first, because TakePicture draws again.
    const Picture shown = Gpu::Current()->Read(nullptr), anew = Renderer::Get().TakePicture();
    // Sizes that differ count as the greatest possible difference, which no tolerance accepts.
    if (shown.rgba.size() != anew.rgba.size()) return 255;
    int most = 0;
    // The greatest difference of any single channel counts, so one wrong pixel is not lost in an
    // average.
    for (std::size_t i = 0; i < anew.rgba.size(); ++i)
        most = std::max(most, std::abs(shown.rgba[i] - anew.rgba[i]));
    return most;
}

}

TEST_F(PictureTest, BlendsWithoutDarkEdges) {
    // White where it is opaque, and black (as many tools leave it) where it is not.
    Picture half(2, 1, Color::White());
    // Halfway between the two pixels, plain interpolation gives gray at half alpha, and over white
    // that would be 0.5 * 0.5 + 0.5 = 0.75, a dark edge. Weighting colours by alpha first gives
    // 0.5 + 0.5 = 1, the white expected at the origin.
    half.Set(1, 0, Color::Clear());
    auto sprite = Sprite::Whole(Texture::Create(2, 1, half.rgba));
    AddSprite(Plain(400), Color::White());
    AddSprite(sprite, Color::White()).SetSize({2, 1});
    AddSprite(Plain(), Red.WithAlpha(0.5f), {0, 1});
    auto& glow = AddSprite(Plain(), Blue.WithAlpha(0.5f), {0, -1});
    glow.SetEffect(Effect::Additive);
    AddSprite(Plain(), Color::Black(), {1.4f, -1}).SetOrder(-1);
    ExpectPixels({{"between opaque and clear", {0, 0}, Color::White()},
                  {"half red on white", {0, 1}, {1, 0.5f, 0.5f, 1}},
                  {"a glow on white", {0, -1}, Color::White()}});
}

TEST_F(PictureTest, AFramesEdgesStaySharpHoweverLowItIs) {
    Picture framed(100, 100, Green);
    for (int i = 0; i < 100; ++i)
        for (int line = 0; line < 4; ++line) {
            framed.Set(line, i, Red);
            framed.Set(i, line, Blue);
        }
    auto sprite = Sprite::Whole(Texture::Create(100, 100, framed.rgba));
    // Borders of 10 pixels hold the coloured edges of 4 and keep their size while the middle is
    // stretched. The low sprite is 24 pixels high, barely more than its two borders. Its left side
    // is at x = -1, so -0.965 is 3.5 pixels in and still red, and -0.955 is 4.5 pixels in and
    // green.
    sprite->left = sprite->right = sprite->top = sprite->bottom = 10;
    AddSprite(sprite, Color::White(), {0, 1}).SetSize({2, 0.24f});
    AddSprite(sprite, Color::White(), {0, -0.5f}).SetSize({0.24f, 1});
    AddSprite(sprite, Color::White(), {1, -0.5f}).SetSize({0.6f, 1});
    ExpectPixels({{"a low one's left edge", {-0.965f, 1}, Red},
                  {"what it frames", {-0.955f, 1}, Green},
                  {"a narrow one's upper edge", {0, -0.035f}, Blue},
                  {"what that frames", {0, -0.045f}, Green},
                  {"a less narrow one's upper edge", {1, -0.035f}, Blue},
                  {"what that frames", {1, -0.045f}, Green}});
}

TEST_F(PictureTest, WhatNobodySeesIsNotFilled) {
    AddSprite(Plain(400), Green);
    Picture holed(400, 400, Color::White());
    // One clear pixel in a picture that covers the window: what lies behind may be left out
    // elsewhere, but not around it.
    holed.Set(200, 200, Color::Clear());
    Picture frame(400, 400, Color::White());
    for (int y = 32; y < 368; ++y)
        for (int x = 32; x < 368; ++x)
            frame.Set(x, y, Color::Clear());
    auto& front = AddSprite(Plain(400), Red);
    struct Case {
        std::string_view what;
        std::shared_ptr<Sprite> sprite;
        Color color;
        float across;
        double layers;
        Color left, right;
    };
    // Layers tells how often a pixel is filled on average: 1 if the front hides the back or is
    // left out itself, 2 if both are filled whole. At 2 units across, the front covers the right
    // half and the back is needed only on the left, which is 1 again. A hole or a frame lies
    // between the two, because parts of the back are still hidden or parts of the front are empty.
    for (auto& [what, sprite, color, across, layers, left, right] : {
             Case{"something opaque", Plain(400), Red, 0, 1, Red, Red},
             Case{"on one half", Plain(400), Red, 2, 1, Green, Red},
             Case{"almost opaque", Plain(400), Red.WithAlpha(0.5f), 0, 2, {0.5f, 0.5f, 0, 1}, {0.5f, 0.5f, 0, 1}},
             Case{"clear", Plain(400), Red.WithAlpha(0), 0, 1, Green, Green},
             Case{"with a hole", Sprite::Whole(Texture::Create(400, 400, holed.rgba)), Red, 0, 1.11, Red, Red},
             Case{"a frame", Sprite::Whole(Texture::Create(400, 400, frame.rgba)), Red, 0, 1.28, Green, Green},
         }) {
        front.SetSprite(sprite);
        front.SetColor(color);
        front.Object().SetLocalPosition({across, 0});
        EXPECT_NEAR(Renderer::Get().Layers(), layers, 0.01) << what;
        // The probes are the two pixel columns next to the middle, so a gap or an overlap of one
        // pixel at the seam would show.
        ExpectPixels({{what, {-0.005f, 1}, left}, {what, {0.005f, 1}, right}});
    }
}

TEST_F(PictureTest, WhatMovesFastIsBlurredAlongItsWay) {
    // The smear spreads the square half a unit up and down, so it reaches from -1 to 1. The sixth
    // at 0.9 is what six evenly spread copies give: only the outermost, shifted by 0.5, reaches
    // that far, while at the origin all six overlap.
    AddSprite(Plain(), Red).SetSmear({0, 1});
    auto& cutting = SceneObject::Create("cutting").Add<Cutting>();
    // This rectangle starts at y = 0.6, above the square's own edge at 0.5. Just the smear reaches
    // into it, so whatever decides that something lies outside has to count the smear too.
    cutting.rect = Box::Around({1.5f, 1.1f}, {1, 1});
    AddSprite(Plain(), Red, {1.5f, 0}, &cutting.Object()).SetSmear({0, 1});
    ExpectPixels({{"the middle", {0, 0}, Red},
                  {"one end", {0, 0.9f}, {1 / 6.0f, 0, 0, 1}},
                  {"beyond", {0, 1.1f}, Color::Black()},
                  {"beside", {0.6f, 0}, Color::Black()},
                  {"only its end is inside of a mask", {1.5f, 0.9f}, {1 / 6.0f, 0, 0, 1}},
                  {"outside", {1.5f, 0.55f}, Color::Black()}});
}

TEST_F(PictureTest, SpriteMasksCutInsideAndOutside) {
    auto sprite = Plain();
    // Adds a flat bar that runs through both masks and beyond them, so that one probe lies within
    // a mask and one beside them.
    auto add = [&](MaskMode mode, Color color, float y, int order) {
        auto& renderer = AddSprite(Plain(10), color, {0, y});
        renderer.SetSize({3, 0.2f});
        renderer.SetMaskMode(mode);
        renderer.SetOrder(order);
    };
    add(MaskMode::Inside, Red, 0.3f, 0);
    add(MaskMode::Outside, Green, 0, 0);
    add(MaskMode::None, Blue, -0.3f, 0);
    auto mask = [&](float x) -> SpriteMask& {
        auto& added = SceneObject::Create("mask").Add<SpriteMask>();
        added.SetSprite(sprite);
        added.Object().SetPosition({x, 0});
        return added;
    };
    // The masks cover -1 to 0 and -0.1 to 0.9. Overlapping must not cancel out: what is inside of
    // either one is inside.
    mask(-0.5f);
    auto& second = mask(0.4f); // they overlap
    ExpectPixels({{"inside", {0, 0.3f}, Red},
                  {"inside, beside both", {1.2f, 0.3f}, Color::Black()},
                  {"outside", {0, 0}, Color::Black()},
                  {"outside, beside both", {1.2f, 0}, Green},
                  {"no mask", {1.2f, -0.3f}, Blue}});

    // Only orders above 0 up to 2.
    second.SetRange("", 2, 0);
    add(MaskMode::Inside, Red, 0.1f, 0);
    add(MaskMode::Inside, Green, -0.1f, 2);
    // At x = 0.7 there is only the second mask. The heights of 0.15 lie beyond the older bars,
    // which end at 0.1 and start at 0.2, so each probe meets just the new one.
    ExpectPixels({{"not in the range", {0.7f, 0.15f}, Color::Black()}, {"in the range", {0.7f, -0.15f}, Green}});
}

TEST_F(PictureTest, ScopesCutWhatIsBelowThem) {
    auto& cutting = SceneObject::Create("cutting").Add<Cutting>();
    AddSprite(Plain(), Green, {1.5f, 0}, &cutting.Object()); // beside it
    auto& wide = AddSprite(Plain(), Red, {}, &cutting.Object());
    wide.SetSize({3, 0.5f});
    auto& turned = AddSprite(Plain(), Blue, {0, 0.6f}, &cutting.Object());
    // The turned square's corner reaches down to about y = -0.11, so it crosses the rectangle's
    // upper edge at 0.5 on slanted sides. Shortening its own sides would not give that cut.
    turned.Object().SetLocalRotation(45);
    ExpectPixels({{"inside", {0.45f, 0}, Red},
                  {"cut by the rectangle", {0.55f, 0}, Color::Black()},
                  {"a turned one inside", {0, 0.45f}, Blue},
                  {"a turned one, cut", {0, 0.55f}, Color::Black()}});

    // The rectangle and the wide red sprite turn together. Along the diagonal, (0.3, 0.3) is 0.42
    // from the centre and within the half width of 0.5, while (0.4, 0.4) is 0.57 away and outside.
    cutting.Object().SetLocalRotation(45);
    ExpectPixels({{"turned, inside", {0.3f, 0.3f}, Red}, {"turned, cut", {0.4f, 0.4f}, Color::Black()}});
    cutting.Object().SetLocalRotation(0);

    // Cut by a shape inside the rectangle: a ring's hole hides.
    Picture ring(100, 100, Color::White());
    // The hole is 20 pixels wide, from -0.1 to 0.1 in the world. The probe at (0.08, -0.08) lies
    // in it and shows the red sprite underneath.
    for (int y = 40; y < 60; ++y)
        for (int x = 40; x < 60; ++x)
            ring.Set(x, y, Color::Clear());
    auto& inner = SceneObject::Create("inner", &cutting.Object()).Add<Cutting>();
    auto& shape = AddSprite(Sprite::Whole(Texture::Create(100, 100, ring.rgba)), Color::White(), {}, &inner.Object());
    shape.SetOrder(-1);
    inner.shape = &shape;
    // Switching the scope off and on again must bring its cut back, both by the shape and by the
    // rectangle around it.
    inner.SetEnabled(false);
    inner.SetEnabled(true);
    AddSprite(Plain(), Green, {0.3f, 0}, &inner.Object()).SetSize({1, 1});
    ExpectPixels({{"in the ring", {0.3f, 0.3f}, Green},
                  {"in its hole", {0.08f, -0.08f}, Red},
                  {"outside of the rectangle", {0.6f, 0.3f}, Color::Black()}});

    // One beside the other has nothing to show, however wide things in it are.
    auto& beside = SceneObject::Create("beside", &cutting.Object()).Add<Cutting>();
    // It reaches from 0.7 to 1.7 and the outer rectangle ends at 0.5. Cuts in one another leave
    // what they have in common, which is nothing here, even for a sprite 4 units wide.
    beside.rect = Box::Around({1.2f, 0}, {1, 1});
    AddSprite(Plain(), Blue, {}, &beside.Object()).SetSize({4, 0.2f});
    ExpectPixels({{"between two rectangles", {0.6f, 0}, Color::Black()}, {"in the second", {1, 0}, Color::Black()}});
}

TEST_F(PictureTest, OneThatThrowsInAMaskLeavesTheOthersWhole) {
    class Broken : public Drawable {
        Box LocalBounds() const override { return {}; }
        void Draw(DrawList& list) override {
            // The quad is begun inside the mask and never finished. The mask still has to be
            // ended, or the red sprite drawn after it would be cut to the mask's half unit.
            list.Quads({}, 1);
            throw std::runtime_error("no picture");
        }
    };
    SceneObject::Create("mask").Add<SpriteMask>().SetSprite(Plain(50));
    SceneObject::Create("broken").Add<Broken>().SetMaskMode(MaskMode::Inside);
    AddSprite(Plain(200), Red).SetOrder(1);
    Log::Capture log;
    ExpectPixels({{"beside the mask", {0.9f, 0.9f}, Red}});
    EXPECT_TRUE(log.Has("no picture"));
}

TEST_F(PictureTest, CamerasShowTheirLayersInOrder) {
    auto& world = AddSprite(Plain(), Red);
    world.SetOrder(100);
    auto& popup = AddSprite(Plain(), Green, {0.5f, 0});
    popup.Object().SetLayer(3);
    // Layers are bits: 1 shows layer 0, and 1 << 3 shows layer 3, where the popup is. The red
    // sprite's order of 100 does not help it, since the depth of the cameras decides first.
    Camera::All().front()->SetLayers(1);
    auto& over = SceneObject::Create("popups").Add<Camera>();
    // With the same size both cameras show a place in the world at the same pixel.
    over.SetSize(Camera::All().front()->Size());
    over.SetDepth(1);
    over.SetLayers(1 << 3);
    ExpectPixels({{"the later camera is on top", {0.25f, 0}, Green}, {"the first one's", {-0.25f, 0}, Red}});
    over.SetEnabled(false);
    ExpectPixels({{"switched off", {0.25f, 0}, Red}});

    // Into a picture, which a sprite shows the right way up.
    popup.Object().SetPosition({0.5f, 1});
    auto& once = SceneObject::Create("once").Add<Camera>();
    // Disabled, it takes no part in ordinary pictures; the target is filled by the call to Render.
    once.SetEnabled(false);
    once.SetTarget(Texture::CreateTarget(64, 64));
    once.SetLayers(1 << 3);
    once.SetSize(1);
    once.Render();
    // Now the green can come only from the picture that was taken.
    popup.Object().SetActive(false);
    AddSprite(Sprite::Whole(once.Target()), Color::White(), {-1, -1}).SetSize({1, 1});
    // The target shows -1 to 1 both ways, and the popup fills its right half above y = 0.5. On the
    // sprite, which reaches from -1.5 to -0.5, that is x from -1 and y from -0.75, so (-0.7, -0.6)
    // would be clear if the picture stood on its head.
    ExpectPixels({{"upper right part", {-0.7f, -0.6f}, Green}, {"the rest is clear", {-1.3f, -1.4f}, Color::Black()}});
}

// Where no card draws, one sample a pixel takes other ways through the driver.
TEST_F(DrawTest, WithAndWithoutSmoothEdgesTheColoursAreTheSame) {
    Picture striped(256, 256, {0.2f, 0.6f, 0.9f, 1});
    for (int y = 0; y < 256; ++y)
        for (int x = 0; x < 256; ++x)
            if (x / 32 % 2) striped.Set(x, y, {0.9f, 0.5f, 0.1f, y < 128 ? 1 : 0.5f});
    // Draws the same scene in a window of its own with the given number of samples. Everything
    // hangs below one object, which is destroyed before the window closes, so the second run does
    // not find sprites of the first.
    auto draw = [&](int samples) {
        Window window({.width = 400, .height = 300, .offscreen = true, .samples = samples});
        auto& scene = SceneObject::Create("scene");
        const auto sprite = Sprite::Whole(Texture::Create(256, 256, striped.rgba));
        AddSprite(Plain(1200), {0.3f, 0.2f, 0.4f, 1}, {}, &scene);
        auto add = [&](Vec2 place, Color color, float size = 2.4f) -> SpriteRenderer& {
            auto& added = AddSprite(sprite, color, place, &scene);
            added.SetSize({size, size});
            return added;
        };
        add({-7, 3}, Color::White());
        add({-4, 3}, {1, 0.5f, 0.2f, 0.7f});
        add({-1, 3}, {1, 0.8f, 0.6f, 0.5f}).SetEffect(Effect::Additive);
        auto& gray = add({2, 3}, Color::White());
        gray.SetEffect(Effect::Gray), gray.SetEffectAmount(0.7f);
        auto& flash = add({5, 3}, {1, 0.9f, 0.2f, 1});
        flash.SetEffect(Effect::Flash), flash.SetEffectAmount(0.5f);
        add({-6, -2}, Color::White()).Object().SetLocalRotation(30);
        add({-1, -2}, Color::White(), 5);
        Picture picture = Renderer::Get().TakePicture();
        scene.DestroyNow();
        return picture;
    };
    const Picture smooth = draw(4), plain = draw(0);
    int different = 0;
    // Counts channel values that differ clearly. Smoothed edges do, so a few are allowed: fewer
    // than one in forty.
    for (std::size_t i = 0; i < smooth.rgba.size(); ++i)
        different += std::abs(smooth.rgba[i] - plain.rgba[i]) > 8;
    EXPECT_LT(different, int(smooth.rgba.size()) / 40) << "more than edges";
    if (const char* folder = std::getenv("PICTURES"))
        smooth.Save(std::string(folder) + "/smooth.png"), plain.Save(std::string(folder) + "/plain.png");
}

// Without a card only what has changed is drawn, over the last frame.
TEST_F(DrawTest, FramesShowWhatANewPictureWouldShow) {
    Window window({.width = 640, .height = 360, .offscreen = true, .samples = 0});
    Renderer::Get().drawsOffscreenFrames = true;
    const Picture white(40, 40, Color::White());
    auto page = Texture::Create(40, 40, white.rgba);
    auto target = Texture::CreateTarget(40, 40);
    AddSprite(Plain(800), Blue, {-5, 0});
    auto& turning = AddSprite(Plain(300), Green.WithAlpha(0.5f), {-4, 1});
    auto& painted = AddSprite(Sprite::Whole(page), Color::White(), {5, 3});
    auto& filmed = AddSprite(Sprite::Whole(target), Color::White(), {5, -3});
    auto& scope = SceneObject::Create("mask").Add<Cutting>();
    auto& shape = AddSprite(Plain(200), Color::White(), {2, 0}, &scope.Object());
    // Hidden itself, it still serves as the shape that cuts.
    shape.SetVisible(false);
    scope.shape = &shape;
    AddSprite(Plain(200), Blue, {2, 0}, &scope.Object()).SetOrder(-3);
    AddSprite(Plain(400), Color::White(), {2, 0}).SetOrder(-2); // between two that one mask cuts
    auto& masked = AddSprite(Plain(200), Red, {2, 0}, &scope.Object());
    auto& camera = SceneObject::Create("camera").Add<Camera>();
    camera.SetTarget(target);
    camera.SetSize(0.2f);
    // The camera and what it films lie at x = 50, out of sight of the main view. Being inactive,
    // it fills the target only when a step calls Render, so the film changes just then.
    camera.Object().SetActive(false);
    auto& film = AddSprite(Plain(100), Red, {50, 0});
    camera.Object().SetPosition({50, 0});

    // Each step works on the scene that the earlier ones left, so their order matters: the painted
    // sprite is looked at before it is hidden, and the camera "main" is made before it turns.
    // "nothing" checks that a frame without changes keeps the last one.
    const std::pair<std::string_view, std::function<void()>> steps[] = {
        {"nothing", [] {}},
        {"a move",
         [&] {
             turning.Object().SetLocalPosition({-3, 0.3f});
         }},
        {"a turn", [&] { turning.Object().SetLocalRotation(30); }},
        {"a colour", [&] { turning.SetColor(Red.WithAlpha(0.7f)); }},
        {"a picture that is painted over", [&] { page->Update(0, 0, 40, 40, Picture(40, 40, Green).rgba); }},
        {"a film", [&] { camera.Render(); }},
        {"the film goes on", [&] { film.SetColor(Green), camera.Render(); }},
        {"a mask's shape",
         [&] {
             shape.Object().SetLocalPosition({3, 0.5f});
         }},
        {"what a mask shows", [&] { masked.SetColor(Green); }},
        {"an order", [&] { turning.SetOrder(-1); }},
        {"a look at what was painted over",
         [&] { EXPECT_EQ(Gpu::Current()->Read(nullptr).At(487, 80), Green) << "also where it is shown smaller"; }},
        {"what is gone", [&] { painted.SetVisible(false), filmed.SetVisible(false); }},
        {"a smaller window",
         [&] {
             Screen::SetSize({500, 300});
         }},
        {"a tall one, with bars",
         [&] {
             Screen::SetSize({300, 500});
         }},
        {"a move in it",
         [&] {
             turning.Object().SetLocalPosition({-1, 1});
         }},
        {"a camera that moves",
         [&] {
             // Until this step no active camera existed, so the view itself changes along with the
             // camera's position.
             SceneObject::Create("main").Add<Camera>().Object().SetPosition({1, 1});
         }},
        {"one that turns", [&] { Scene::FindByName("main")->SetLocalRotation(10); }},
        {"and back", [&] { Scene::FindByName("main")->SetLocalRotation(0); }},
    };
    Frames(2);
    for (const auto& [what, change] : steps) {
        change();
        Frames();
        EXPECT_LE(GreatestDifference(), 8) << what;
    }
}

// What moves behind a dimmer may wait a little, and what comes or goes there may not: the popups of the app share one,
// which moves behind the one in front.
TEST_F(DrawTest, APopupStaysThereWhenTheDimmerMovesInFrontOfIt) {
    for (const int height : {360, 601}) { // the latter with bars
        Window window({.width = 640, .height = height, .offscreen = true, .samples = 0});
        Renderer::Get().drawsOffscreenFrames = true;
        // One camera for each layer: the machine is drawn first, then the popup and the dimmer
        // over it.
        for (const int layer : {0, 1}) {
            auto& camera = SceneObject::Create("camera").Add<Camera>();
            camera.SetDepth(layer);
            camera.SetLayers(1 << layer);
        }
        auto& machine = AddSprite(Plain(800), Blue);
        auto& popup = AddSprite(Plain(400), Red);
        // A sprite without a texture, plain colour, large enough to cover the window.
        auto plain = std::make_shared<Sprite>();
        plain->size = {3000, 3000};
        auto& dimmer = AddSprite(plain, Color::Black().WithAlpha(0.6f));
        for (auto* above : {&popup, &dimmer})
            above->Object().SetLayer(1);
        popup.SetOrder(1);
        // The machine moves in every frame while the popup stands in front of the dimmer, so the
        // renderer is in the middle of such a movement when the order changes.
        for (float place = 0; place < 1; place += 0.2f) {
            machine.Object().SetLocalPosition({place, 0});
            Frames();
        }
        // The popup falls behind the dimmer in this very frame and has to appear darkened at once,
        // since just one frame is run before the comparison.
        dimmer.SetOrder(2);
        Frames();
        EXPECT_LE(GreatestDifference(), 8) << height;
        Scene::Clear();
    }
}

TEST_F(DrawTest, AFrameThatCouldNotBeDrawnIsMadeUpForByTheNext) {
    Window window({.width = 640, .height = 360, .offscreen = true, .samples = 0});
    Renderer::Get().drawsOffscreenFrames = true;
    auto damaged = Plain();
    auto& first = AddSprite(damaged, Color::White(), {-5, 0});
    auto& second = AddSprite(Plain(), Red);
    first.SetVisible(false);
    Frames(3);
    // Four zero bytes are no picture, so the frame that first shows this sprite fails.
    static_cast<GpuTexture&>(*damaged->texture).RestAs(std::array<std::byte, 4>{});
    first.SetVisible(true);
    // This change belongs to the failing frame. The next one must still know that the middle is
    // out of date, although nothing about this sprite changes again.
    second.SetColor(Green);
    Log::Capture log;
    Frames();
    EXPECT_TRUE(log.Has("a system's step"));
    Frames();
    EXPECT_EQ(Gpu::Current()->Read(nullptr).At(320, 180), Green);
}

TEST_F(DrawTest, WhatHasNotChangedIsNotFilledAgain) {
    Window window({.width = 640, .height = 360, .offscreen = true, .samples = 0});
    Renderer::Get().drawsOffscreenFrames = true;
    AddSprite(Plain(2000), Blue);
    auto& moving = AddSprite(Plain(100), Green, {-5, 0});
    Frames(3);
    if (!Gpu::DrawsBest().changesOnly) GTEST_SKIP() << "a card fills all of it";
    // Red now covers the whole window without the renderer knowing, and it stays wherever the next
    // frame fills nothing.
    Gpu::Current()->Draw({}, Camera::MainView(), nullptr, &Red); // behind the renderer's back
    moving.Object().SetLocalPosition({-5, 1});
    Frames();
    const Picture picture = Gpu::Current()->Read(nullptr);
    // The square is about 33 pixels high and moves up from row 180 to 147. Row 190 lies only in
    // its old place, which needs the backdrop again, and the third probe is far from both.
    EXPECT_EQ(picture.At(153, 147), Green) << "where it is";
    EXPECT_EQ(picture.At(153, 190), Blue) << "where it was";
    EXPECT_EQ(picture.At(480, 180), Red) << "elsewhere";
}

TEST_F(DrawTest, ATallWindowHasBarsAboveAndBelow) {
    Window window({.width = 80, .height = 100, .offscreen = true});
    AddSprite(Plain(), Red).SetSize({50, 50});
    const Picture picture = Renderer::Get().TakePicture();
    // The view is no taller than three quarters of its width: 60 of 100 rows, which leaves bars of
    // 20 above and below.
    EXPECT_EQ(Screen::Size(), (Vec2{80, 60}));
    for (auto [row, color] : {std::pair{19, Color::Black()}, {20, Red}, {79, Red}, {80, Color::Black()}})
        EXPECT_EQ(picture.At(40, row), color) << row;
}

TEST_F(DrawTest, PicturesOfAClosedWindowLeaveTheNextAlone) {
    std::optional<Window> window(std::in_place, Window::Settings{.width = 64, .height = 64, .offscreen = true});
    auto first = Plain(10, Red), second = Plain(10, Red);
    AddSprite(first, Color::White());
    AddSprite(second, Color::White());
    Renderer::Get().TakePicture();
    Scene::Clear();
    window.reset();
    // One texture is let go of while no window is open, the other further down, when the next
    // window has textures of its own. Neither may take away or change what the new window shows.
    first.reset();
    window.emplace(Window::Settings{.width = 64, .height = 64, .offscreen = true, .samples = 0});
    AddSprite(Plain(500, Green), Color::White());
    // A line has no picture, so it shows whether drawing without one still gives plain white in
    // the new window.
    auto& line = SceneObject::Create("line").Add<LineRenderer>();
    line.SetPoints({{-5, 4, 0}, {5, 4, 0}});
    line.SetWidthFactor(20);
    Renderer::Get().TakePicture();
    second.reset();
    const Picture picture = Renderer::Get().TakePicture();
    EXPECT_EQ(picture.At(32, 32), Green);
    EXPECT_EQ(picture.At(32, 14), Color::White()) << "without a picture";
}

// Ten pages are more than the eight that share a call. The squares are 0.2 wide and 0.3 apart, so
// every probe sees a single page, and a mixed-up picture shows as a wrong colour.
TEST_F(PictureTest, EachOfManyPagesInOneCallKeepsItsPictureAndEffect) {
    auto colorOf = [](int page) { return Color{float(page) / 10, 1 - float(page) / 10, 0.5f}; };
    auto placeOf = [](int page) { return Vec2{float(page) * 0.3f - 1.5f, 0}; };
    for (int page = 0; page < 10; ++page)
        AddSprite(Plain(20, colorOf(page)), Color::White(), placeOf(page));
    // Page 0 is {0, 1, 0.5}; adding red makes {1, 1, 0.5}. The page after it in the call must not
    // take over the effect.
    AddSprite(Plain(20, Red), Color::White(), placeOf(0)).SetEffect(Effect::Additive);
    ExpectPixels({{"lit", placeOf(0), {1, 1, 0.5f}}});
    for (int page = 1; page < 10; ++page)
        ExpectPixels({{"a page", placeOf(page), colorOf(page)}});
}

class LoadedPicturesTest : public PictureTest {
protected:
    // The switch is static and would stay off for later tests, so the destructor turns it on
    // again.
    LoadedPicturesTest() : PictureTest(0) { LoadedPictures::decodesWhenDrawn = false; }
    ~LoadedPicturesTest() override { LoadedPictures::decodesWhenDrawn = true; }
};

TEST_F(LoadedPicturesTest, ABackdropThatHasRestedIsDrawnLikeANewOne) {
    AddSprite(Assets::LoadNow<Sprite>("background"), Color::White()).Object().SetName("new");
    const Picture before = Renderer::Get().TakePicture();
    // If the backdrop were missing, the comparison at the end would find two black pictures equal.
    ASSERT_NE(before.At(200, 150), Color::Black());
    Scene::FindByName("new")->DestroyNow();
    const auto backdrop = Assets::LoadNow<Sprite>("background");
    // Ten seconds out of sight let the texture rest. The first picture after that must match byte
    // for byte, without a frame to catch up.
    Advance(10);
    AddSprite(backdrop, Color::White());
    EXPECT_EQ(Renderer::Get().TakePicture().rgba, before.rgba);
}

TEST_F(LoadedPicturesTest, AnAwaitedBackdropIsReadyHoweverLateItIsSeen) {
    Renderer::Get().drawsOffscreenFrames = true;
    for (const bool isStillAwaited : {true, false}) {
        const auto backdrop = Assets::LoadNow<Sprite>("background");
        Advance(10);
        std::optional<AwaitedPicture> awaited(backdrop->texture);
        Advance(1);
        // In the second round the wait is given up, and ten further seconds pass before the
        // backdrop is seen.
        if (!isStillAwaited) awaited.reset();
        Advance(10);
        // Counts from here, so that it holds just what this one picture had to make: nothing while
        // the backdrop is awaited, something after it was given up.
        GpuTexture::madePixels = 0;
        auto& shown = AddSprite(backdrop, Color::White());
        EXPECT_NE(Renderer::Get().TakePicture().At(200, 150), Color::Black());
        EXPECT_EQ(GpuTexture::madePixels == 0, isStillAwaited) << "otherwise it gives its memory back";
        shown.Object().DestroyNow();
    }
}

TEST_F(LoadedPicturesTest, ABackdropMayBeDrawnChangedOrLetGoOfWhileItIsDecoded) {
    std::shared_ptr<Sprite> backdrop;
    std::optional<AwaitedPicture> awaited;
    // Brings the test back to a rested backdrop that has just become awaited. The old sprite is
    // let go of before the new one is loaded; a plain assignment would release it only after
    // LoadNow had returned.
    auto awaitAnother = [&] {
        if (SceneObject* shown = Scene::FindByName("shown")) shown->DestroyNow();
        awaited.reset();
        backdrop.reset();
        backdrop = Assets::LoadNow<Sprite>("background");
        Advance(10);
        awaited.emplace(backdrop->texture);
    };
    auto show = [&] {
        if (!Scene::FindByName("shown")) AddSprite(backdrop, Color::White()).Object().SetName("shown");
        return Renderer::Get().TakePicture();
    };
    awaitAnother();
    // Drawn right after the wait began, with no frame in between. Two frames later the picture
    // must still be the same.
    const Picture drawn = show();
    EXPECT_NE(drawn.At(200, 150), Color::Black());
    Frames(2);
    EXPECT_EQ(show().rgba, drawn.rgba);

    awaitAnother();
    const int x = backdrop->texture->Width() / 2, y = backdrop->texture->Height() / 2;
    // Painted over before a frame has passed since the wait began. The result of the decoding must
    // not replace the green, and it also has to survive the second rest, while the corner keeps
    // the original.
    backdrop->texture->Update(x - 50, y - 50, 100, 100, Picture(100, 100, Green).rgba);
    Frames(2);
    awaited.reset();
    Advance(10);
    const Picture changed = show();
    EXPECT_EQ(changed.At(200, 150), Green);
    EXPECT_EQ(changed.At(20, 20), drawn.At(20, 20));

    awaitAnother();
    // Nobody holds the picture any longer while it may still be decoded. The last wait is left
    // open on purpose, so that the world ends in the middle of one.
    awaited.reset();
    backdrop.reset();
    Frames(2);
    awaitAnother(); // and the world ends
}

// Which takes a driver long.
TEST_F(LoadedPicturesTest, AFrameThatShowsALargePictureFirstNeedNotMakeRoomForIt) {
    Renderer::Get().drawsOffscreenFrames = true;
    Owner owner;
    std::shared_ptr<Sprite> loaded;
    Assets::Load<Sprite>("background").Then(owner, [&](const Asset<Sprite>& sprite) { loaded = sprite; });
    // It covers the whole window, so neither the large green picture nor the loaded one has been
    // seen when the counting starts.
    auto& cover = AddSprite(Plain(400), Red);
    Advance(1);
    auto& hidden = AddSprite(Plain(1000, Green), Color::White());
    hidden.SetOrder(-1);
    Advance(1);
    ExpectPixels({{"the cover", {}, Red}});
    // Room for both pictures was made while time passed behind the cover; showing them one after
    // the other must add nothing.
    GpuTexture::madePixels = 0;
    cover.Object().SetActive(false);
    ExpectPixels({{"what lay behind it", {}, Green}});
    hidden.SetSprite(loaded);
    EXPECT_NE(Renderer::Get().TakePicture().At(200, 150), Green);
    EXPECT_EQ(GpuTexture::madePixels, 0);

    hidden.Object().SetActive(false);
    // Ten seconds is the time that lets a backdrop rest in the tests above, but here seeing it
    // again must cost nothing either.
    Advance(10);
    hidden.Object().SetActive(true);
    Renderer::Get().TakePicture();
    EXPECT_EQ(GpuTexture::madePixels, 0) << "seen again, as the lobby after a machine";
}

}
