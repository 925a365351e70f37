// Lines, particles, covers to scratch off, and pictures as files.
#include "DrawTest.h"
#include "runtime/data/Json.h"
#include "runtime/device/Files.h"
#include "runtime/draw/LineRenderer.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/draw/ScratchSurface.h"
#include "runtime/templates/Template.h"

namespace Tests {

namespace {

// Wraps the given settings in a template of one component and makes a new object from it. The
// doubled braces are fmt's way to write single ones. A setting that the template does not accept
// fails the test through the list of problems.
ParticleSystem& Copy(std::string_view particleSystem) {
    std::vector<std::string> problems;
    Template effect("effect", Json::Parse(fmt::format(R"({{ "ParticleSystem": {} }})", particleSystem)), problems);
    EXPECT_EQ(problems, std::vector<std::string>());
    return *Instantiate(effect).Get<ParticleSystem>();
}

Vec2 Middle(const ParticleSystem& particles) {
    return particles.LocalBounds().Center();
}

}

TEST_F(DrawTest, ParticlesFollowTheirData) {
    constexpr std::string_view effect = R"({
        "rate": 100, "duration": 0.5, "loop": false, "bursts": [{ "time": 0.2, "count": 7 }], "life": 1,
        "direction": 0, "spread": 0, "speed": 2, "startSize": [0.1, 0.2], "seed": 4,
        "colorOverLife": [[0, "#ffffff"], [1, "#ffffff00"]], "sizeOverLife": [[0, 1], [1, 0]] })";
    auto &first = Copy(effect), &second = Copy(effect);
    Advance(0.1);
    // 100 a second for 0.1 seconds.
    EXPECT_NEAR(first.Count(), 10, 1);
    EXPECT_TRUE(first.IsPlaying());
    Advance(0.9);
    // Emission ended at 0.5 seconds after 50 particles, and the burst added 7. The first ones are
    // just reaching the end of their life of one second, hence the tolerance.
    EXPECT_NEAR(first.Count(), 57, 1);
    EXPECT_GT(Middle(first).x, 0.9f) << "they fly to the right";
    EXPECT_EQ(first.LocalBounds(), second.LocalBounds()) << "the same seed, the same picture";
    // Now 1.6 seconds have passed, and the last particle, born at 0.5, ended at 1.5.
    Advance(0.6);
    EXPECT_FALSE(first.IsPlaying()) << "the last one has faded";

    first.Emit(3);
    EXPECT_EQ(first.Count(), 3);
    // This adds to the speed of 2 that the data gives to the right: 12 units a second for half a
    // second make 6.
    first.velocityX = 10;
    Advance(0.5);
    EXPECT_NEAR(Middle(first).x, 6, 0.3f);
    first.Object().SetActive(false);
    EXPECT_EQ(first.Count(), 0);
}

TEST_F(DrawTest, AMovedEffectLeavesItsParticlesBehind) {
    for (bool worldSpace : {false, true}) {
        // With a rate of 0 the one emitted particle is the whole effect. Its world position moves
        // by 5 along with the object, or stays where it was in world space.
        auto& particles = Copy(worldSpace ? R"({ "rate": 0, "worldSpace": true })" : R"({ "rate": 0 })");
        particles.Emit(1);
        float before = particles.WorldBounds().Center().x;
        particles.Object().SetPosition({5, 0});
        EXPECT_NEAR(particles.WorldBounds().Center().x - before, worldSpace ? 0 : 5, 1e-4);
    }
}

TEST_F(PictureTest, LinesAreAsWideInTheirCornersAsElsewhere) {
    auto& line = SceneObject::Create("line").Add<LineRenderer>();
    line.Object().SetPosition({7, 7}); // the points are the world's
    line.SetPoints({{-1, -1}, {-0.5f, 1}, {0, -1}, {0.5f, -1}, {1.5f, -1}});
    line.SetWidthFactor(2);
    line.SetGradient(Red.WithAlpha(0.5f), Red.WithAlpha(0.5f));
    // Half transparent red over black gives 0.5 where it is drawn once. Two parts of the line
    // blended over each other in a corner would give 0.75, so the corner probes also show that
    // nothing is covered twice.
    const Color half{0.5f, 0, 0, 1};
    ExpectPixels({{"a sharp corner's tip", {-0.5f, 1.05f}, half},
                  {"where its parts meet", {-0.5f, 0.8f}, half},
                  {"between them", {-0.5f, 0.3f}, Color::Black()},
                  {"the round end", {1.57f, -1}, half},
                  {"beyond it", {1.65f, -1}, Color::Black()}});
    EXPECT_TRUE(line.WorldBounds().Contains({1.5f, -1}));
}

TEST_F(PictureTest, CoversAreScratchedOff) {
    auto& cover = SceneObject::Create("cover").Add<ScratchSurface>();
    cover.SetSprite(Plain());
    // The cover now reaches from -1 to 1, and the strokes from -2 to 2 cross it completely. They
    // leave y = 0.6 untouched.
    cover.Object().SetLocalScale(2);
    int completed = 0;
    std::vector<float> progress;
    cover.Completed().Subscribe(cover, [&](Unit) { ++completed; });
    cover.Progress().Subscribe(cover, [&](float value) { progress.push_back(value); });
    cover.Scratch({-2, 0}, {2, 0});
    ExpectPixels({{"scratched", {0.5f, 0}, Color::Black()}, {"left", {0.5f, 0.6f}, Color::White()}});
    EXPECT_NEAR(progress.back(), 0.27f, 0.03f);
    // The same stroke again finds nothing left to take off, so no further progress is told.
    cover.Scratch({-2, 0}, {2, 0});
    EXPECT_EQ(progress.size(), 2) << "nothing new";
    // Fill finishes what the mode began: here it takes off the rest, and after the change to
    // Restore it paints everything back, ending at 0. Both count as a completion.
    cover.Fill();
    EXPECT_EQ(progress.back(), 1);
    EXPECT_EQ(completed, 1);
    cover.SetMode(ScratchMode::Restore);
    cover.Scratch({-2, 0}, {2, 0});
    ExpectPixels({{"painted back", {0.5f, 0}, Color::White()}, {"still off", {0.5f, 0.6f}, Color::Black()}});
    cover.Fill();
    EXPECT_EQ(progress.back(), 0);
    EXPECT_EQ(completed, 2);
}

TEST_F(DrawTest, OneStrokeRunsOverSeveralCovers) {
    std::vector<ScratchSurface*> covers;
    for (float x : {-2.0f, 2.0f}) {
        covers.push_back(&SceneObject::Create("cover").Add<ScratchSurface>());
        covers.back()->SetSprite(Plain());
        covers.back()->Object().SetPosition({x, 0});
    }
    using Kind = WindowEvent::Kind;
    // Running a frame after each event lets it be handled before the next is posted. Places are
    // given in world units and turned into the screen position that a pointer would have.
    auto event = [&](Kind kind, float worldX) {
        PostWindowEvent({.kind = kind, .position = Camera::MainView().WorldToScreen({worldX, 0})});
        Frames();
    };
    // Moving without a pressed pointer scratches nothing.
    event(Kind::PointerMove, 0);
    EXPECT_EQ(covers[0]->Progress().Value(), 0);
    event(Kind::PointerDown, -4);
    // One move jumps over both covers, so the stroke has to be drawn along the whole way and not
    // just where events occur. It crosses both in the same manner, which is why their progress
    // must be equal.
    event(Kind::PointerMove, 4);
    event(Kind::PointerUp, 4);
    EXPECT_GT(covers[0]->Progress().Value(), 0.2f);
    EXPECT_EQ(covers[0]->Progress().Value(), covers[1]->Progress().Value());
    float before = covers[1]->Progress().Value();
    event(Kind::PointerMove, -4);
    EXPECT_EQ(covers[1]->Progress().Value(), before) << "the finger is up";
}

TEST(PictureFiles, KeepEveryPixel) {
    Picture picture(3, 2);
    picture.Set(0, 0, {1, 0.2f, 0, 1});
    // A translucent pixel has to survive as well, with its colour unchanged by its alpha.
    picture.Set(2, 1, {0, 1, 0.4f, 0.6f});
    Picture read = Picture::Decode(picture.EncodePng());
    EXPECT_EQ(read.width, 3);
    EXPECT_EQ(read.rgba, picture.rgba);
    EXPECT_THROW(Picture::Decode(std::as_bytes(std::span("no picture"))), std::runtime_error);
    const std::string vast = Files::Read("tests/runtime/draw/vast.webp"); // 750 bytes, which stand for 67 MB
    EXPECT_THROW(Picture::Decode(std::as_bytes(std::span(vast))), std::runtime_error);
}

}
