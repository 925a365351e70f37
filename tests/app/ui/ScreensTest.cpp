/*
 * Puts screens through the real screen manager: queueing, replacing, closing, failing, themes and
 * scene changes. ScreenA loads, stalls, throws or closes itself as static switches tell it,
 * ScreenB takes a parameter and ScreenC has no template. The manager's events are noted as signs,
 * "?" for opening, "+" for opened and "-" for closed, and Heard lets frames pass before it hands
 * them over. One screen is open at a time; the others wait until it closes.
 */
#include "app/ui/screens/ScreenManager.h"
#include "runtime/assets/Scenes.h"
#include "tests/app/ui/StageTest.h"

namespace {

using namespace App;

// Loads for as long as the test wants.
struct ScreenA : ScreenBase {
    // Static because the manager creates the screen from its template, so a test has to choose
    // before there is an object to set.
    static inline bool isReady = true, fails = false, closesItself = false;
    // A screen opens once its assets are there. Adding "picture" without marking it keeps it
    // loading until someone marks it or the manager gives up.
    void InitScreen() override {
        if (closesItself) CloseScreen();
        isReady ? AssetAwaiter.MarkAsReady("picture") : AssetAwaiter.AddAsset("picture");
    }
    Routine LoadScreen() override {
        // Lets a frame pass first, so that the error comes while the screen is already loading and
        // not while it starts.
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

class ScreensTest : public Tests::StageTest {
protected:
    // ScreenB's template lies under another name, so its object is called "B". ScreenC is known to
    // the bundle but has no template. The second bundle has a ScreenA for the winter theme only,
    // whose object is called "Snow".
    ScreensTest()
        : StageTest(
              {{"one/bundle.json", R"({ "Screens": { "ScreenB": { "Reference": "Screens/B", "NestedInCanvas": false },
                                                           "ScreenC": {} } })"},
               {"one/templates/ScreenA.json", R"({ "ScreenA": {} })"},
               {"one/templates/Screens/B.json", R"({ "ScreenB": {} })"},
               {"one/templates/scenes/Lobby.json", R"({ "children": [{ "name": "Desk" }] })"},
               {"snow/bundle.json", R"({ "theme": "winter" })"},
               {"snow/templates/winter/ScreenA.json", R"({ "name": "Snow", "ScreenA": {} })"}}) {
        // Statics outlast a test, so what an earlier one has set must not reach the next.
        ScreenA::isReady = true;
        ScreenA::fails = false;
        for (auto [event, sign] :
             {std::pair{&screens.ScreenOpening, "?"}, {&screens.ScreenOpened, "+"}, {&screens.ScreenClosed, "-"}})
            event->Subscribe(owner, [this, sign = std::string(sign)](const std::string& screen) {
                // Cuts off "Screen", so that "ScreenA" opening and opened reads "?A +A".
                heard += (heard.empty() ? "" : " ") + sign + screen.substr(6);
            });
    }

    static bool HasCrown() { return Scene::FindByName("CrownLoadingView"); }
    // Moves the world on as well: some tests call it only to let a screen come or go and to forget
    // what was heard.
    std::string Heard() {
        Frames(6);
        return std::exchange(heard, {});
    }
    static std::string Seen() {
        std::string seen;
        // Only active screens count, so one that is still loading behind another is left out.
        for (auto* screen : Scene::FindAllByType<ScreenBase>())
            seen += screen->Object().Name();
        return seen;
    }

    IScreenManager& screens = Get<IScreenManager>();
    Owner owner;
    std::string heard;
};

}

// ScreenB and the second ScreenA wait in the order they were asked for. A name that is not known
// throws at once and leaves the queue as it was.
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
    // Must not close ScreenB, which takes over from here.
    first->CloseScreen(); // a second tap
    EXPECT_EQ(Heard(), "-A ?B +B");
    EXPECT_EQ(Scene::FindByType<ScreenB>()->ScreenParameter, "for you");
    screens.CloseCurrentActiveScreen();
    EXPECT_EQ(Heard(), "-B ?A +A");
    screens.CloseCurrentActiveScreen();
    EXPECT_EQ(Heard(), "-A");
    EXPECT_FALSE(screens.IsOpenScreen());
    EXPECT_FALSE(HasCrown());
    EXPECT_FALSE(log.Has("ScreenLoadingFailed")) << log.Text();
    // Nothing is active any more, so this passes null, which is logged and does not crash.
    screens.CloseScreen(screens.ActiveScreenDefinition());
    EXPECT_TRUE(log.Has("definition is null"));
}

// Each row shows a screen with a ScreenB behind it. ScreenA still waits after 9 s and is given up
// before 11 s. In the fourth row the init callback casts a ScreenB to ScreenA, which throws, so it
// closes without having announced itself. ScreenC fails before any event.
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
        // A row may end with one screen loading and another behind it, so closing goes on until
        // none is left.
        while (screens.ActiveScreenDefinition())
            screens.CloseCurrentActiveScreen();
        Heard();
        EXPECT_FALSE(HasCrown()) << what;
    }
}

// What is heard depends on how far it got: closed in its own InitScreen it gives "-A", closed
// before any frame nothing at all, and closed while loading "?A" and then "-A".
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
    Advance(0.5);
    EXPECT_TRUE(HasCrown());
    screens.CloseCurrentActiveScreen();
    ScreenA::isReady = true;
    EXPECT_EQ(Heard(), "-A");
    EXPECT_FALSE(HasCrown());
    EXPECT_EQ(Seen(), "");
}

TEST_F(ScreensTest, TheOldScreenStaysUntilItsReplacementIsThere) {
    screens.DisplayScreen("ScreenB");
    Heard();
    ScreenA::isReady = false;
    screens.ReplaceActiveScreen("ScreenA");
    EXPECT_EQ(Heard(), "?A");
    EXPECT_EQ(Seen(), "B");
    // The replacement is inactive while it loads, so it is found only with true. Marking the asset
    // that InitScreen has added lets it open, and only then ScreenB closes.
    Scene::FindByType<ScreenA>(true)->AssetAwaiter.MarkAsReady("picture");
    EXPECT_EQ(Heard(), "+A -B");
    EXPECT_EQ(Seen(), "ScreenA");

    screens.ReplaceActiveScreen("ScreenC");
    EXPECT_EQ(Heard(), "") << "a replacement that fails leaves the old one";
    EXPECT_TRUE(screens.IsActive("ScreenA"));
}

// A theme without a template of its own falls back to the plain one, as "summer" does. A screen
// can replace itself: the new one opens before the old one closes.
TEST_F(ScreensTest, AScreenCanHaveAnotherTheme) {
    screens.DisplayScreen("ScreenA", "winter");
    EXPECT_EQ(Heard(), "?A +A");
    EXPECT_EQ(Seen(), "Snow");
    screens.ReplaceActiveScreen("ScreenA", "summer");
    EXPECT_EQ(Heard(), "?A +A -A");
    EXPECT_EQ(Seen(), "ScreenA") << "as always";
}

// The scene does not change at once: six frames later the screen is still open, and 0.4 s after
// that it is closed.
TEST_F(ScreensTest, ANewSceneClosesTheScreen) {
    screens.DisplayScreen("ScreenB");
    Heard();
    Scenes::Load("Lobby");
    EXPECT_EQ(Heard(), "");
    Advance(0.4);
    EXPECT_EQ(Heard(), "-B");
}
