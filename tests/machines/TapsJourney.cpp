// What lies on top takes the tap, and what can be tapped hears it.
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/stage/Covers.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/input/LateTaps.h"
#include "runtime/input/Picking.h"
#include "tests/machines/RoundsJourney.h"

using namespace Tests;

namespace {

constexpr auto Bet = "bbBetAmountText";

struct TapsJourney : RoundsJourney {
    TapsJourney() : RoundsJourney("MoonVault") {}

    // The machine that SetUp has opened comes first, without a move, then five more; what play
    // captures lives on from one to the next.
    void AtEachMachine(const std::function<void()>& play) {
        play();
        for (auto machine : {"OwlwickHollow", "CinderOrchard", "Wyrmhoard", "Tidewhisper", "FuseGulch"}) {
            SCOPED_TRACE(machine);
            MoveTo(machine);
            play();
        }
    }
    std::string Look(std::string_view button) { return WaitFor(button).Get<SpriteRenderer>()->GetSprite()->name; }
    // Nothing is checked before a tap, so it lands on whatever lies at the place by then. The
    // pause also follows the last tap.
    void TapQuickly(Vec2 place, int taps, double pause = 0) {
        for (int i = 0; i < taps; ++i, Advance(pause))
            TapOn(place);
    }
    // Waits for the button only once and keeps its place, so the later taps fall there even when
    // the button has gone.
    void TapQuickly(std::string_view path, int taps, double pause) {
        WaitUntil(fmt::format("{} can be tapped", path), [&] { return CanTap(path); });
        TapQuickly(Sight::MiddleOf(WaitFor(path)), taps, pause);
    }
};

TEST_F(TapsJourney, WhatIsSkippedOrClosedTakesAllTapsThatAreMeantForIt) {
    AtEachMachine([this] {
        const std::string bet = Read(Bet);
        const int before = Requests("SES_SPIN");
        for (std::string_view opened : {"Bar/Spin", "MenuButton", "InboxButton"}) {
            SCOPED_TRACE(opened);
            // Held for 1.1 seconds, Spin opens its choices instead of spinning; the other two get
            // a short press.
            Drag(opened, {}, opened == "Bar/Spin" ? 1.1 : 0.1);
            Advance(0.5);
            // All three taps are aimed at MaxBet below what is open. The first may close it, and
            // the others must not reach the button, or the bet compared at the end could have
            // changed.
            TapQuickly(Sight::MiddleOf(WaitFor("Bar/MaxBet")), 3, 0.3);
            WaitUntil("it has closed", [this] { return CanTap("Bar/MaxBet"); });
        }
        for (auto below : {"Bar/MaxBet", "Bar/Spin"}) {
            Spin("mega");
            WaitUntil("its celebration is about to begin", [this] { return Session().IsWinAnimating(); });
            TapQuickly(Sight::MiddleOf(WaitFor(below)), 3);
            WaitUntil("it is over", [this] { return CanTap("Bar/Spin"); });
        }
        EXPECT_EQ(Read(Bet), bet);
        // Just the two mega spins, one for each place tapped; a tap that went through to Spin
        // would make it more.
        EXPECT_EQ(Requests("SES_SPIN"), before + 2);
    });
}

TEST_F(TapsJourney, ImpatientTapsOnAClosingButtonPressNothingBelow) {
    auto& covers = Get<App::Covers>();
    auto lay = [this](std::string_view button, std::string_view entry = {}) {
        Tap(button);
        if (!entry.empty()) Tap(entry);
    };
    for (double pause : {0.2, 0.3, 0.35})
        for (auto& [open, close] : std::vector<std::pair<std::function<void()>, std::string_view>>{
                 {[&] { lay("Bar/Info"); }, "Paytable/Close"},
                 {[&] { lay("StoreButton"); }, "StoreScreen/Close"},
                 {[&] { lay("InboxButton"); }, "Open/Panel/Close"},
                 {[&] { lay("MenuButton", "Menu/Settings"); }, "SettingsPopup/Panel/Close"},
                 {[&] { Order("popup", R"({"id": 6})"); }, "Board/Close"}}) {
            SCOPED_TRACE(fmt::format("{} {}", close, pause));
            open();
            // The first tap closes, and the next two fall on the same place while it closes or
            // after. What they opened below would still lie on top a second later.
            TapQuickly(close, 3, pause);
            Advance(1);
            EXPECT_EQ(covers.Topmost(), "");
        }
}

TEST_F(TapsJourney, ImpatientTapsThatOpenDirosGameBreakNoPot) {
    Order("diro", R"({"pots": "c"})");
    // Three more taps follow the one that starts the game, and none may reach a pot that comes up
    // at the same place.
    TapQuickly("DiroInfoPopup/Panel/Play", 4, 0.2);
    WaitUntil("a pot may be broken", [this] { return CanTap("Pot0"); });
    EXPECT_EQ(Requests("COLLECT_DIRO_BONUS_ITEM"), 0);
}

// Who taps a second popup's button as soon as it is there is heard.
TEST_F(TapsJourney, PopupsInARowCloseAsQuicklyAsTheyCome) {
    constexpr std::string_view Ok = "GenericPopup/Panel/Content/Go/Button";
    // Hides the inherited popups: here it is the app's manager, not the list of those seen.
    auto& popups = Get<App::IPopupManager>();
    for (auto text : {"one", "two", "three"}) {
        auto settings = std::make_shared<App::GenericPopupSettings>();
        settings->Content = text;
        settings->PopupOrder = App::PopupOrder::BehindOfOpenPopup;
        popups.ShowPopup("GenericPopup", settings);
    }
    for (int popup = 0; popup < 3; ++popup) {
        // To exist is not enough: the button itself has to be what a tap at its middle hits.
        WaitUntil("it is there", [&] {
            SceneObject* button = Find(Ok);
            SceneObject* top = button ? Picking::At(Sight::MiddleOf(*button)).object : nullptr;
            return top && top->IsChildOf(*button);
        });
        TapOn(Sight::MiddleOf(WaitFor(Ok)));
        // Asked straight after the tap, as waiting would also pass a popup that hears it late.
        EXPECT_FALSE(popups.GetPopup()->IsVisible.Value());
    }
}

TEST_F(TapsJourney, AChoiceOfAutomaticSpinsIsHeardWhileItIsSeen) {
    const Vec2 spin = Sight::MiddleOf(WaitFor("Bar/Spin"));
    // Pressed and released as two events, so that the finger lifts only once the first choice can
    // be found.
    PostWindowEvent({.kind = WindowEvent::Kind::PointerDown, .position = spin});
    WaitFor("Choices/1");
    PostWindowEvent({.kind = WindowEvent::Kind::PointerUp, .position = spin});
    TapOn(Sight::MiddleOf(WaitFor("Choices/1"))); // which is the last to be uncovered
    Advance(1);
    EXPECT_EQ(Requests("SES_SPIN"), 0);
    EXPECT_FALSE(Find("Choices"));

    const int before = Requests("SES_SPIN");
    for (int spin = 0; spin < 2; ++spin)
        Force("lose");
    // A tap beside the choices closes them, and the one after it at Choices/4 comes too late and
    // starts nothing. Two taps on Choices/4 start one run, so one request.
    for (auto [first, spins] : {std::pair("Bar/MaxBet", 0), {"Choices/4", 1}}) {
        Drag("Bar/Spin", {}, 1.1);
        Advance(0.5);
        const Vec2 ten = Sight::MiddleOf(WaitFor("Choices/4"));
        TapOn(Sight::MiddleOf(WaitFor(first)));
        TapOn(ten);
        Advance(1);
        EXPECT_EQ(Requests("SES_SPIN"), before + spins) << first;
    }
    WaitUntil("the second spin has begun", [&] { return Requests("SES_SPIN") == before + 2; });
    EXPECT_EQ(Read("Left/Count"), "9") << "of one run";
}

TEST_F(TapsJourney, AFingerThatSlidesOffSpinStartsNothingHoweverLongItStays) {
    // Longer than the 1.1 seconds that open the choices elsewhere, but far off the button.
    Drag("Bar/Spin", {-900, 0}, 1.8);
    Advance(1);
    EXPECT_EQ(Requests("SES_SPIN"), 0);
    EXPECT_FALSE(Find("Choices"));
    Spin("lose");
    EXPECT_EQ(Requests("SES_SPIN"), 1);
}

// Also when its reels cannot be stopped, when a win is celebrated, and when something has just closed by itself.
TEST_F(TapsJourney, ARunOfSpinsEndsWithAnyTapOnItsButton) {
    // Grows by 0.27 seconds over all 18 cases, three kinds at six machines, so the press comes
    // from 0.27 to 4.86 seconds after the reels were seen to turn.
    double moment = 0;
    AtEachMachine([&] {
        for (auto kind : {"lose", "small", "big"}) {
            SCOPED_TRACE(fmt::format("{} {}", kind, moment));
            Force(kind);
            Session().SlotEngineAPI().SetAutoSpinCount(20);
            WaitUntil("the reels turn", [this] { return IsSpinning(); });
            Advance(moment += 0.27);
            // Stands for something that has just closed by itself. That ChatButton cannot be
            // tapped shows that it holds, and Spin has to hear the press all the same.
            LateTaps::Expect(WaitFor("StoreButton"));
            Frames(2);
            EXPECT_FALSE(CanTap("ChatButton"));
            PostWindowEvent({.kind = WindowEvent::Kind::PointerDown, .position = Sight::MiddleOf(WaitFor("Bar/Spin"))});
            Frames();
            // Counted after the press: neither the 0.4 seconds of holding nor the rest of the spin
            // may bring another request.
            const int before = Requests("SES_SPIN");
            Advance(0.4);
            PostWindowEvent({.kind = WindowEvent::Kind::PointerUp, .position = Sight::MiddleOf(WaitFor("Bar/Spin"))});
            Frames();
            EXPECT_FALSE(Session().IsAutoSpin.Value());
            PlayUntil("the spin is over", [this] { return IsAtRest() && CanTap("Bar/Info"); });
            EXPECT_EQ(Requests("SES_SPIN"), before);
        }
    });
}

TEST_F(TapsJourney, ARunOfSpinsEndsAlsoWhenSomethingComesBelowTheFinger) {
    Session().SlotEngineAPI().SetAutoSpinCount(20);
    WaitUntil("the reels turn", [this] { return IsSpinning(); });
    const Vec2 place = Sight::MiddleOf(WaitFor("Bar/Spin"));
    PostWindowEvent({.kind = WindowEvent::Kind::PointerDown, .position = place});
    Frames();
    // The popup comes between press and release, so the button is covered when the finger lifts,
    // and the run has to end even so.
    Order("push", R"({"command": "WARN_INACTIVE_USER"})");
    WaitFor("StillPlayingPopup");
    EXPECT_FALSE(CanTap("Bar/Spin"));
    PostWindowEvent({.kind = WindowEvent::Kind::PointerUp, .position = place});
    Frames();
    EXPECT_FALSE(Session().IsAutoSpin.Value());
    Tap("StillPlayingPopup/Panel/Content/Go/Button");
}

TEST_F(TapsJourney, WhatACelebrationDimsIsNotOpenedByTheTapsThatSkipIt) {
    auto isChatOpen = [this] { return CanTap("Chat/Thumb"); };
    Spin("big");
    WaitUntil("its celebration is about to begin", [this] { return Session().IsWinAnimating(); });
    // Opened and closed once before the celebration shows, which proves that the button works;
    // otherwise a closed chat at the end would tell nothing.
    Tap("ChatButton");
    WaitUntil("what looks on works", isChatOpen);
    Tap("ChatButton");
    WaitFor("BigWin");
    Advance(1.1);
    TapQuickly(Sight::MiddleOf(WaitFor("ChatButton")), 3, 0.3);
    EXPECT_FALSE(Find("BigWin"));
    Advance(0.5);
    EXPECT_FALSE(isChatOpen());
}

// Their pictures change once, when the machine can be played again.
TEST_F(TapsJourney, ButtonsAreOffUntilAWinHasBeenCelebrated) {
    const std::string spin = Look("Bar/Spin"), info = Look("Bar/Info");
    for (auto kind : {"small", "medium", "big", "five_of_a_kind"}) {
        SCOPED_TRACE(kind);
        Spin(kind);
        WaitUntil("the reels stand", [this] { return !IsSpinning(); });
        // 0 until Spin is first seen lit. From then on the loop looks 0.35 seconds longer, in
        // which it may not go dark again, while picture and tap of both buttons have to agree at
        // each look.
        double onSince = 0;
        while (!onSince || Time::Now() < onSince + 0.35) {
            const bool isOn = Look("Bar/Spin") == spin;
            EXPECT_TRUE(isOn || !onSince);
            EXPECT_EQ(Look("Bar/Info") == info, isOn);
            EXPECT_EQ(CanTap("Bar/Spin"), isOn);
            EXPECT_EQ(CanTap("Bar/Info"), isOn);
            if (isOn && !onSince) onSince = Time::Now();
            Frames();
        }
    }
}

TEST_F(TapsJourney, WhoeverHammersOnAButtonThroughAGreatWinIsHeardAsSoonAsItLightsUp) {
    const std::string lit = Look("Bar/Spin");
    const Vec2 place = Sight::MiddleOf(WaitFor("Bar/Spin")) + Vec2{60, 0}; // a hand does not meet the middle
    for (double pause : {0.15, 0.25, 0.4}) {
        SCOPED_TRACE(pause);
        Spin("mega");
        WaitFor("MegaWin");
        Force("lose");
        for (int tap = 0; tap < 100 && !IsSpinning(); ++tap) {
            // Read before the tap: only a tap on a lit button has to start a spin, within its
            // pause; those before may go unheard.
            const bool wasLit = Look("Bar/Spin") == lit;
            TapOn(place);
            Advance(pause);
            EXPECT_TRUE(IsSpinning() || !wasLit);
        }
        ASSERT_TRUE(IsSpinning());
        WaitForTheEnd();
    }
}

TEST_F(TapsJourney, ATapSkipsASmallWinAndTheNextOneSpins) {
    for (auto kind : {"small", "medium"}) {
        SCOPED_TRACE(kind);
        Spin(kind);
        WaitUntil("it is celebrated", [this] { return Session().IsWinAnimating(); });
        Advance(0.35);
        const int before = Requests("SES_SPIN");
        const Vec2 place = Sight::MiddleOf(WaitFor("Bar/Spin"));
        TapOn(place);
        Advance(0.3);
        // The first tap ends the celebration and asks for no spin; the second, at the same place,
        // has to bring just one.
        EXPECT_EQ(Requests("SES_SPIN"), before);
        Force("lose");
        TapOn(place);
        Advance(0.5);
        EXPECT_EQ(Requests("SES_SPIN"), before + 1);
        EXPECT_FALSE(Find("SmallWin") || Find("MediumWin")) << "over the reels of the next spin";
        WaitForTheEnd();
    }
}

// Respins take the button from under the finger, and give it back after they are over.
TEST_F(TapsJourney, AButtonThatWasHeldWhenRespinsBeganLightsUpAfterThem) {
    MoveTo("Wyrmhoard");
    const std::string lit = Look("Bar/Spin");
    Begin("respins");
    // The finger stays in place for 4 seconds. The picture's name, noted before the round, then
    // tells whether the button came back lit.
    Drag("Bar/Spin", {}, 4); // the reels stand meanwhile
    PlayUntil("it can be pressed again", [this] { return IsAtRest() && CanTap("Bar/Spin"); });
    EXPECT_EQ(Look("Bar/Spin"), lit);
}

}
