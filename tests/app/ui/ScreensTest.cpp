#include "app/ui/screens/ScreenManager.h"
#include "runtime/assets/Scenes.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

namespace {

using namespace App;

// Loads for as long as the test wants.
struct ScreenA : ScreenBase {
    static inline bool isReady = true, fails = false, closesItself = false;
    void InitScreen() override {
        if (closesItself) CloseScreen();
        isReady ? AssetAwaiter.MarkAsReady("picture") : AssetAwaiter.AddAsset("picture");
    }
    Routine LoadScreen() override {
        co_await NextFrame();
        if (fails) throw std::runtime_error("no connection");
        if (isReady) AssetAwaiter.MarkAsReady("picture");
    }
};
struct ScreenB : ScreenWith<std::string> {};
struct ScreenC : ScreenBase {}; // without a template
EXPOSE(ScreenA, ScreenBase)
EXPOSE(ScreenB, ScreenBase)
EXPOSE(ScreenC, ScreenBase)

struct Crown : ILoadingManager {
    void DisplayCrownLoading(std::string_view) override { ++count; }
    void RemoveCrownLoading(std::string_view) override { --count; }
    int count = 0;
};

class ScreensTest : public Tests::WorldTest {
protected:
    ScreensTest() {
        for (auto [event, sign] :
             {std::pair{&screens.ScreenOpening, "?"}, {&screens.ScreenOpened, "+"}, {&screens.ScreenClosed, "-"}})
            event->Subscribe(owner, [this, sign = std::string(sign)](const std::string& screen) {
                heard += (heard.empty() ? "" : " ") + sign + screen.substr(6);
            });
    }
    ~ScreensTest() override { Container::SetCurrent(nullptr); }

    ScreenManager& Start() {
        ScreenA::isReady = true;
        ScreenA::fails = false;
        Assets::AddBundles(Assets::ContentFolder());
        bundles.Add("one/templates/ScreenA.json", R"({ "ScreenA": {} })");
        bundles.Add("one/templates/winter/ScreenA.json", R"({ "name": "Snow", "ScreenA": {} })");
        bundles.Add("one/templates/Screens/B.json", R"({ "ScreenB": {} })");
        bundles.Add("one/templates/scenes/Lobby.json", R"({ "children": [{ "name": "Desk" }] })");
        bundles.Use();
        Container::SetCurrent(&container);
        ScreensConfig config;
        config.ScreenData = {
            {"ScreenX", "", true}, {"ScreenA", "", true}, {"ScreenB", "Screens/B", false}, {"ScreenC", "", true}};
        container.Bind<ScreensConfig>(config);
        container.BindInstance(crown).As<ILoadingManager>();
        container.Bind<ScreenManager>().As<ScreenManager, IScreenManager, IInitializable, IDisposable>();
        container.Start();
        return container.Resolve<ScreenManager>();
    }
    std::string Heard() {
        Frames(6);
        return std::exchange(heard, {});
    }
    static std::string Seen() {
        std::string seen;
        for (auto* screen : Scene::FindAllByType<ScreenBase>())
            seen += screen->Object().Name();
        return seen;
    }

    Log::Capture log;
    Tests::TestBundles bundles;
    Crown crown;
    Container container;
    ScreenManager& screens = Start();
    Owner owner;
    std::string heard;
};

}

TEST_F(ScreensTest, ScreensComeOneAfterTheOther) {
    screens.DisplayScreen("ScreenA");
    screens.DisplayScreen("ScreenB", {},
                          [](ScreenBase& screen) { dynamic_cast<ScreenB&>(screen).ScreenParameter = "for you"; });
    screens.DisplayScreen("ScreenA");
    EXPECT_TRUE(screens.IsProcessingScreen("ScreenB")) << "under a name of its own";
    EXPECT_THROW(screens.DisplayScreen("ScreenY"), std::logic_error);
    EXPECT_EQ(Heard(), "?A +A");
    EXPECT_TRUE(screens.IsActive("ScreenA"));
    EXPECT_EQ(Seen(), "ScreenA");

    auto first = Scene::FindByType<ScreenBase>();
    first->CloseScreen();
    first->CloseScreen(); // a second tap
    EXPECT_EQ(Heard(), "-A ?B +B");
    EXPECT_EQ(Scene::FindByType<ScreenB>()->ScreenParameter, "for you");
    screens.CloseCurrentActiveScreen();
    EXPECT_EQ(Heard(), "-B ?A +A");
    screens.CloseCurrentActiveScreen();
    EXPECT_EQ(Heard(), "-A");
    EXPECT_FALSE(screens.IsOpenScreen());
    EXPECT_EQ(crown.count, 0);
    EXPECT_EQ(log.Count(Log::Level::Error), 0) << log.Text();
}

TEST_F(ScreensTest, WhatCannotLoadMakesRoomForTheNext) {
    struct Case {
        std::string_view what, screen;
        bool isReady, fails;
        double seconds;
        std::string_view heard;
    };
    for (auto& [what, screen, isReady, fails, seconds, says] : {
             Case{"its step throws", "ScreenA", true, true, 1, "?A -A ?B +B"},
             Case{"it never has what it needs", "ScreenA", false, false, 9, "?A"},
             Case{"for too long", "ScreenA", false, false, 11, "?A -A ?B +B"},
             Case{"it is given something wrong", "", true, false, 1, "-B ?B +B"},
             Case{"there is no template", "ScreenC", true, false, 1, "?B +B"},
         }) {
        ScreenA::isReady = isReady;
        ScreenA::fails = fails;
        if (screen.empty())
            screens.DisplayScreen("ScreenB", {}, [](ScreenBase& other) { dynamic_cast<ScreenA&>(other).InitScreen(); });
        else
            screens.DisplayScreen(screen);
        screens.DisplayScreen("ScreenB");
        Advance(seconds);
        EXPECT_EQ(std::exchange(heard, {}), says) << what;
        while (screens.ActiveScreenDefinition())
            screens.CloseCurrentActiveScreen();
        Heard();
        EXPECT_EQ(crown.count, 0) << what;
    }
}

TEST_F(ScreensTest, AScreenClosedTooEarlyNeverComes) {
    ScreenA::closesItself = true;
    screens.DisplayScreen("ScreenA");
    EXPECT_EQ(Heard(), "-A");
    ScreenA::closesItself = false;
    screens.DisplayScreen("ScreenA");
    screens.CloseCurrentActiveScreen();
    EXPECT_EQ(Heard(), "");
    ScreenA::isReady = false;
    screens.DisplayScreen("ScreenA");
    EXPECT_EQ(Heard(), "?A");
    EXPECT_EQ(crown.count, 1);
    screens.CloseCurrentActiveScreen();
    ScreenA::isReady = true;
    EXPECT_EQ(Heard(), "-A");
    EXPECT_EQ(crown.count, 0);
    EXPECT_EQ(Seen(), "");
}

TEST_F(ScreensTest, TheOldScreenStaysUntilItsReplacementIsThere) {
    screens.DisplayScreen("ScreenB");
    Heard();
    ScreenA::isReady = false;
    screens.ReplaceActiveScreen("ScreenA");
    EXPECT_EQ(Heard(), "?A");
    EXPECT_EQ(Seen(), "B");
    Scene::FindByType<ScreenA>(true)->AssetAwaiter.MarkAsReady("picture");
    EXPECT_EQ(Heard(), "+A -B");
    EXPECT_EQ(Seen(), "ScreenA");
}

TEST_F(ScreensTest, AScreenCanHaveAnotherTheme) {
    screens.DisplayScreen("ScreenA", "winter");
    EXPECT_EQ(Heard(), "?A +A");
    EXPECT_EQ(Seen(), "Snow");
    screens.ReplaceActiveScreen("ScreenA", "summer");
    EXPECT_EQ(Heard(), "?A +A -A");
    EXPECT_EQ(Seen(), "ScreenA") << "as always";
}

TEST_F(ScreensTest, ANewSceneClosesTheScreen) {
    screens.DisplayScreen("ScreenB");
    Heard();
    Scenes::Load("Lobby");
    EXPECT_EQ(Heard(), "");
    Advance(0.4);
    EXPECT_EQ(Heard(), "-B");
}
