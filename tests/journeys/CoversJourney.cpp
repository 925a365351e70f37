// Everything that covers the game says so, for as long as it does.
#include "app/features/tester/TestToolManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "app/ui/stage/Covers.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;
using App::CoverKind;

namespace {

// Brings up and takes away one kind of cover at a time, so that the tests can walk through the
// whole enum. Lay answers false for a kind it cannot show, and the caller decides whether to skip
// it. Lift expects that the same kind was laid before, and closes it by a tap or by a call to the
// manager in charge.
struct CoversJourney : MachineJourney {
    // At a machine, as far as that is possible there.
    bool Lay(CoverKind kind) {
        switch (kind) {
        case CoverKind::Popup:
            Tap("MenuButton");
            Tap("Menu/Settings");
            return true;
        case CoverKind::Promotion:
            Order("popup", R"({"id": 6})");
            return true;
        case CoverKind::Screen:
            Tap("StoreButton");
            return true;
        case CoverKind::Game:
            Order("diro", R"({"pots": "c"})");
            return true;
        case CoverKind::Loading:
            Get<App::ILoadingManager>().ShowLoading(App::LoadingViewType::Default);
            return true;
        case CoverKind::Crown:
            Get<App::ILoadingManager>().DisplayCrownLoading();
            return true;
        case CoverKind::Menu:
            Tap("MenuButton");
            return true;
        case CoverKind::Inbox:
            Tap("InboxButton");
            return true;
        case CoverKind::Paytable:
            Tap("Bar/Info");
            return true;
        case CoverKind::MachinePopup:
            Get<App::TestToolManager>().OnSlotPopupRequested.Execute("FreeSpinsEnterPopup");
            return true;
        case CoverKind::Maintenance:
            Order("maintenance");
            return true;
        case CoverKind::Tutorial: // in the lobby only
            return false;
        }
        return false;
    }
    // For a while, in which something else may come.
    void ExpectNothingElseToTouchThan(std::string_view view) {
        // The first look comes as soon as the view is found, and then one each half second: eight
        // looks, at 0 to 3.5 seconds. In each, the path of whatever can be tapped must contain the
        // view's name, so buttons inside it pass and those of anything else fail.
        WaitFor(view, 3);
        for (double seconds = 0; seconds < 4; seconds += 0.5, Advance(0.5))
            for (SceneObject* object : WhatCanBeTapped())
                EXPECT_NE(object->Path().find(view), std::string::npos) << object->Path();
    }
    void Lift(CoverKind kind) {
        switch (kind) {
        case CoverKind::Popup:
            return Tap("SettingsPopup/Panel/Close");
        case CoverKind::Promotion:
            return Tap("Close");
        case CoverKind::Screen:
            return Tap("StoreScreen/Close");
        case CoverKind::Game:
            return Get<App::IScreenManager>().CloseCurrentActiveScreen();
        case CoverKind::Loading:
            return Get<App::ILoadingManager>().HideLoading();
        case CoverKind::Crown:
            return Get<App::ILoadingManager>().RemoveCrownLoading();
        case CoverKind::Menu:
            return Tap("MenuButton");
        case CoverKind::Inbox:
            return Tap("Open/Panel/Close");
        case CoverKind::Paytable:
            return Tap("Paytable/Close");
        case CoverKind::MachinePopup:
            return Tap("Go/Button");
        // Nothing here ends maintenance, so callers must not wait for the way to become free after
        // it.
        case CoverKind::Maintenance:
        case CoverKind::Tutorial:
            return;
        }
    }
};

TEST_F(CoversJourney, WhoIsRefusedAndSignsOutTouchesNothingOfWhatWasOpen) {
    for (auto& [name, value] : App::EnumEntries(CoverKind{})) {
        SCOPED_TRACE(name);
        if (!Lay(CoverKind(value))) continue;
        WaitUntil("it covers the machine", [&] { return !Get<App::Covers>().IsFree(); });
        Order("popup", R"({"id": 6})"); // which waits until that has gone
        Advance(0.1);
        // The refusal is ordered before the connection drops, since it has to be in place when the
        // app logs in again.
        Order("answer", R"({"command": "ZONE_LOGIN", "as": "RESTRICTED_REGION"})");
        Order("drop");
        ExpectNothingElseToTouchThan("RegionalBanScreen");
        Tap("RegionalBanScreen/Panel/Restart");
        WaitUntilGone("RegionalBanScreen");
        ExpectNothingElseToTouchThan("LoginButtonsHolder");
        // The next kind is laid at a machine, so the round has to lead back to one through a new
        // login.
        Tap("GuestButton");
        Open();
    }
}

TEST_F(CoversJourney, WhatLiesOverTheGameIsKnown) {
    auto& covers = Get<App::Covers>();
    WaitUntil("nothing lies over the machine", [&] { return covers.IsFree(); });
    for (auto& [name, value] : App::EnumEntries(CoverKind{})) {
        const auto kind = CoverKind(value);
        if (!Lay(kind)) continue;
        // Both halves are needed. The first alone would accept any cover, and the second, which
        // leaves the given kind out of account, would also hold while nothing covers the game at
        // all.
        WaitUntil(fmt::format("{} covers the game", name), [&] { return !covers.IsFree() && covers.IsFree({kind}); });
        Lift(kind);
        if (kind != CoverKind::Maintenance)
            WaitUntil(fmt::format("{} has gone", name), [&] { return covers.IsFree(); });
    }
}

// The run goes on when the way is free again, and makes as many spins as were ordered.
TEST_F(CoversJourney, NothingIsBetBelowThem) {
    constexpr int Ordered = 4;
    auto& covers = Get<App::Covers>();
    for (auto& [name, value] : App::EnumEntries(CoverKind{})) {
        SCOPED_TRACE(name);
        for (int i = 0; i < Ordered; ++i)
            Force("lose");
        // The count of requests goes on through the whole test, so each round compares with its
        // own start: with 4 spins sent before, it must end at 8.
        const int before = Requests("SES_SPIN");
        Session().SlotEngineAPI().SetAutoSpinCount(Ordered);
        WaitUntil("the reels turn", [this] { return IsSpinning(); });
        WaitForTheEnd();
        if (Lay(CoverKind(value))) WaitUntil("it covers the machine", [&] { return !covers.IsFree(); });
        // Read only once the cover is there, because a spin may still have gone out while it was
        // on its way.
        const int sent = Requests("SES_SPIN");
        // Watches for up to nine seconds, 18 times half a second, and stops early if the cover
        // leaves by itself.
        for (int i = 0; i < 18 && !covers.IsFree(); ++i) {
            EXPECT_EQ(Requests("SES_SPIN"), sent);
            Advance(0.5);
        }
        // Maintenance cannot be lifted, so the run cannot be finished. This ends the whole test,
        // and kinds that follow in the enum are not tried.
        if (CoverKind(value) == CoverKind::Maintenance) return;
        Lift(CoverKind(value));
        WaitUntil("the run is over", [this] { return !Session().IsAutoSpin.Value() && !IsSpinning(); });
        Advance(3);
        EXPECT_EQ(Requests("SES_SPIN"), before + Ordered);
    }
}

TEST_F(CoversJourney, ARunWaitsWhileTheWindowIsMinimisedAndLosesNoSpin) {
    constexpr int Ordered = 4;
    for (int i = 0; i < Ordered; ++i)
        Force("small");
    Session().SlotEngineAPI().SetAutoSpinCount(Ordered);
    WaitUntil("the reels turn", [this] { return IsSpinning(); });
    // Pauses after the first, second and third of the four spins. Fifteen seconds of pause must
    // not raise the count, and only the return may let the next one out. The fourth has no
    // successor, so it is left to finish.
    for (int sent = 1; sent < Ordered; ++sent) {
        PostWindowEvent({.kind = WindowEvent::Kind::Paused});
        Advance(15);
        EXPECT_EQ(Requests("SES_SPIN"), sent);
        PostWindowEvent({.kind = WindowEvent::Kind::Resumed});
        WaitUntil("the next spin begins", [&] { return Requests("SES_SPIN") > sent; });
    }
    WaitUntil("the run is over", [this] { return !Session().IsAutoSpin.Value() && !IsSpinning(); });
    Advance(5);
    EXPECT_EQ(Requests("SES_SPIN"), Ordered);
}

TEST_F(CoversJourney, WhatIsTappedOrToldTwiceOpensOnce) {
    auto tapTwice = [this](std::string_view path) {
        // The place is found once, before the first press, so that the second press lands there
        // even when the first has already moved or closed the view.
        const Vec2 place = Sight::MiddleOf(WaitFor(path));
        for (int tap = 0; tap < 2; ++tap) {
            PostWindowEvent({.kind = WindowEvent::Kind::PointerDown, .position = place});
            Advance(0.05);
            PostWindowEvent({.kind = WindowEvent::Kind::PointerUp, .position = place});
            Advance(0.05);
        }
    };
    Tap("MenuButton");
    Advance(0.4);
    tapTwice("Menu/Settings");
    Tap("SettingsPopup/Panel/Close");
    WaitUntilGone("SettingsPopup");

    Tap("Bar/Info");
    tapTwice("Paytable/Close");
    Advance(1);
    EXPECT_EQ(Get<App::Covers>().Topmost(), "") << "below the cross";

    // The second push arrives while the first may still be on its way or open. One HidePopup has
    // to be enough: a second popup waiting its turn would come up afterwards and still be
    // processed.
    for (int push = 0; push < 2; ++push)
        Order("push", R"({"command": "WARN_INACTIVE_USER"})");
    WaitFor("StillPlayingPopup");
    Advance(1);
    Get<App::IPopupManager>().HidePopup("StillPlayingPopup");
    WaitUntilGone("StillPlayingPopup");
    Advance(1);
    EXPECT_FALSE(Get<App::IPopupManager>().IsProcessingPopup("StillPlayingPopup"));
}

TEST_F(CoversJourney, BetweenFreeSpinsTheBarAnswersAtOnceOrIsOff) {
    Spin("free_spins");
    ClosePopup("won");
    WaitUntil("the reels turn", [this] { return !CanTap("MenuButton"); });
    Tap("MenuButton");
    EXPECT_TRUE(IsSpinning());
    // These must be found but switched off, so the button itself is asked. CanTap alone could not
    // tell a disabled one from one that is covered or absent.
    for (auto waitsForTheRound : {"ProfilePhoto", "WhatsHotButton", "InboxButton"})
        EXPECT_FALSE(WaitFor(waitsForTheRound).Get<Button>()->IsInteractable()) << waitsForTheRound;
    Tap("Menu/Settings");
    WaitFor("SettingsPopup", 1);
    Tap("SettingsPopup/Panel/Close");
    Tap("StoreButton");
    Tap("Line5/Buy");
    Tap("PurchaseSuccessPopup/Panel/Content/Receipt");
    WaitFor("PurchaseReceiptPopup", 1);
    Tap("PurchaseReceiptPopup/Panel/Close");
    Tap("PurchaseSuccessPopup/Panel/Content/Go/Collect");
    Tap("StoreScreen/Close");
    ClosePopup("summary");
    EXPECT_TRUE(CanTap("ProfilePhoto") && CanTap("InboxButton"));
    EXPECT_FALSE(CanTap("WhatsHotButton")) << "offers wait until the win has been celebrated";
    WaitUntil("it has", [this] { return CanTap("WhatsHotButton"); });
    EXPECT_FALSE(Session().IsWinAnimating());
}

TEST_F(CoversJourney, WhoIsStillThereBetsNothingBehindWhatIsOpen) {
    for (auto kind : {CoverKind::Screen, CoverKind::Popup, CoverKind::Inbox}) {
        SCOPED_TRACE(App::EnumName(kind));
        Lay(kind);
        Advance(1);
        Order("push", R"({"command": "WARN_INACTIVE_USER"})");
        Tap("StillPlayingPopup/Panel/Content/Go/Button");
        WaitUntilGone("StillPlayingPopup");
        Lift(kind);
        Advance(1);
        EXPECT_EQ(Requests("SES_SPIN"), 0);
    }
}

TEST_F(CoversJourney, ARunOfFastSpinsLeavesTimeForANewLevelAndThenForAnOffer) {
    Get<App::IUserSettingsDataManager>().SpinSpeed.Set(true);
    for (int i = 0; i < 20; ++i)
        Force("lose");
    Session().SlotEngineAPI().SetAutoSpinCount(20);
    // The offer is ordered before the level, yet has to come after it, and while the run is still
    // on.
    Order("popup", R"({"id": 6})");
    Order("levelUp");
    WaitFor("Card/Star/NewLevel");
    WaitUntil("the offer comes", [&] { return Get<App::Covers>().Has({CoverKind::Promotion}); });
    EXPECT_TRUE(Session().IsAutoSpin.Value());
    WaitUntilGone("NewLevel", 1); // it was just leaving
}

TEST_F(CoversJourney, ARunOfSpinsCanBeEndedWhileItsWinIsCelebrated) {
    Force("mega");
    Session().SlotEngineAPI().SetAutoSpinCount(20);
    WaitUntil("the win is celebrated", [this] { return Session().IsWinAnimating(); });
    Advance(0.5);
    EXPECT_TRUE(CanTap("Bar/Spin"));
    Tap("Bar/Spin");
    EXPECT_FALSE(Session().IsAutoSpin.Value());
    Advance(10);
    // One of twenty: the spin whose win was celebrated stays the only one, even ten seconds after
    // the run was ended.
    EXPECT_EQ(Requests("SES_SPIN"), 1);
}

TEST_F(CoversJourney, WhatComesJustBeforeACelebrationDoesNotHideIt) {
    Spin("big");
    WaitUntil("the celebration is about to begin", [this] { return Session().IsWinAnimating(); });
    Order("push", R"({"command": "WARN_INACTIVE_USER"})");
    WaitFor("StillPlayingPopup");
    // The popup stays open for five seconds, in which the celebration must hold back and not play
    // beneath it. It has to come once the popup is closed.
    Advance(5);
    EXPECT_FALSE(Find("BigWin"));
    Tap("StillPlayingPopup/Panel/Content/Go/Button");
    WaitFor("BigWin", 5);
    // Has to be gone before the next spin, or the later checks would meet the old celebration.
    WaitUntilGone("BigWin");

    Spin("big");
    WaitUntil("the next one is about to begin", [this] { return Session().IsWinAnimating(); });
    Tap("StoreButton");
    Advance(5);
    EXPECT_FALSE(Find("BigWin"));
    Tap("StoreScreen/Close");
    WaitFor("BigWin", 5);
}

TEST_F(CoversJourney, TapsThatSkipACelebrationPressNothingBelowIt) {
    for (int spins : {1, 20}) {
        SCOPED_TRACE(spins);
        Force("mega");
        Session().SlotEngineAPI().SetAutoSpinCount(spins);
        WaitUntil("it is about to begin", [this] { return Session().IsWinAnimating(); });
        for (int taps = 0; taps < 4; ++taps) {
            for (auto below : {"Bar/Info", "Bar/MaxBet"})
                EXPECT_FALSE(CanTap(below)) << below << " after so many taps: " << taps;
            if (Find("MegaWin")) EXPECT_FALSE(CanTap("ChatButton"));
            // Holds in both directions: the button can be tapped while the run is on, and no
            // longer once it is off. In the run of 20 the second pass ends it, so passes three and
            // four expect it blocked.
            EXPECT_EQ(CanTap("Bar/Spin"), Session().IsAutoSpin.Value()) << "a run can be ended";
            if (taps == 1 && spins > 1) Tap("Bar/Spin");
            TapAt({});
            Advance(0.05);
        }
        WaitUntil("it is over", [this] { return CanTap("Bar/Info") && CanTap("ChatButton"); });
    }
}

TEST_F(CoversJourney, AMiniGameComesWhenTheReelsStandAndTheWinIsCelebrated) {
    Spin("big");
    Order("miniGame", R"({"kind": 2, "multiplier": 1})");
    bool wasCelebrated = false;
    WaitUntil("the game opens", [&] {
        // Remembered on every poll, because the celebration is over by the time the game opens.
        wasCelebrated |= Session().IsWinAnimating();
        if (Find("Funfair")) return true;
        EXPECT_FALSE(Get<App::IScreenManager>().IsOpenScreen() && IsSpinning());
        return false;
    });
    EXPECT_TRUE(wasCelebrated);
    EXPECT_FALSE(Session().IsWinAnimating() || IsSpinning());
    endsWithServersBalance = false;
}

}
