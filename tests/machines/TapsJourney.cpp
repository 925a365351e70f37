// What lies on top takes the tap, and what can be tapped hears it.
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/input/LateTaps.h"
#include "tests/machines/RoundsJourney.h"

using namespace Tests;

namespace {

constexpr auto Bet = "bbBetAmountText";

struct TapsJourney : RoundsJourney {
    TapsJourney() : RoundsJourney("MoonVault") {}

    void AtEachMachine(const std::function<void()>& play) {
        play();
        for (auto machine : {"OwlwickHollow", "CinderOrchard", "Wyrmhoard", "Tidewhisper", "FuseGulch"}) {
            SCOPED_TRACE(machine);
            MoveTo(machine);
            play();
        }
    }
    void TapQuickly(Vec2 place, int taps, double pause = 0) {
        for (int i = 0; i < taps; ++i, Advance(pause))
            TapOn(place);
    }
};

TEST_F(TapsJourney, WhatIsSkippedOrClosedTakesAllTapsThatAreMeantForIt) {
    AtEachMachine([this] {
        const std::string bet = Read(Bet);
        const int before = Requests("SES_SPIN");
        for (std::string_view opened : {"Bar/Spin", "MenuButton", "InboxButton"}) {
            SCOPED_TRACE(opened);
            Drag(opened, {}, opened == "Bar/Spin" ? 1.1 : 0.1);
            Advance(0.5);
            TapQuickly(Sight::MiddleOf(WaitFor("Bar/MaxBet")), 2);
            WaitUntil("it has closed", [this] { return CanTap("Bar/MaxBet"); });
        }
        for (auto below : {"Bar/MaxBet", "Bar/Spin"}) {
            Spin("mega");
            WaitUntil("its celebration is about to begin", [this] { return Session().IsWinAnimating(); });
            TapQuickly(Sight::MiddleOf(WaitFor(below)), 3);
            WaitUntil("it is over", [this] { return CanTap("Bar/Spin"); });
        }
        EXPECT_EQ(Read(Bet), bet);
        EXPECT_EQ(Requests("SES_SPIN"), before + 2);
    });
}

TEST_F(TapsJourney, ImpatientTapsThatOpenDirosGameBreakNoPot) {
    Order("diro", R"({"pots": "c"})");
    WaitUntil("it can be opened", [this] { return CanTap("DiroInfoPopup/Panel/Play"); });
    TapQuickly(Sight::MiddleOf(WaitFor("DiroInfoPopup/Panel/Play")), 3, 0.2);
    WaitUntil("a pot may be broken", [this] { return CanTap("Pot0"); });
    EXPECT_EQ(Requests("COLLECT_DIRO_BONUS_ITEM"), 0);
}

// Also when its reels cannot be stopped, when a win is celebrated, and when something has just closed by itself.
TEST_F(TapsJourney, ARunOfSpinsEndsWithAnyTapOnItsButton) {
    double moment = 0;
    AtEachMachine([&] {
        for (auto kind : {"lose", "small", "big"}) {
            SCOPED_TRACE(fmt::format("{} {}", kind, moment));
            Force(kind);
            Session().SlotEngineAPI().SetAutoSpinCount(20);
            WaitUntil("the reels turn", [this] { return IsSpinning(); });
            Advance(moment += 0.27);
            LateTaps::Expect(WaitFor("StoreButton"));
            Frames(2);
            EXPECT_FALSE(CanTap("ChatButton"));
            PostWindowEvent({.kind = WindowEvent::Kind::PointerDown, .position = Sight::MiddleOf(WaitFor("Bar/Spin"))});
            Frames();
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

TEST_F(TapsJourney, ASmallWinHoldsNobodyUp) {
    for (auto kind : {"small", "medium"})
        for (double moment : {0.4, 0.8}) {
            SCOPED_TRACE(fmt::format("{} {}", kind, moment));
            Spin(kind);
            WaitUntil("it is celebrated", [this] { return Session().IsWinAnimating(); });
            Advance(moment);
            const int before = Requests("SES_SPIN");
            EXPECT_TRUE(CanTap("Bar/MoreBet"));
            Snapshot(fmt::format("{}-{}", kind, moment));
            Force("lose");
            TapOn(Sight::MiddleOf(WaitFor("Bar/Spin")));
            Advance(0.3);
            EXPECT_EQ(Requests("SES_SPIN"), before + 1);
            WaitForTheEnd();
        }
}

}
