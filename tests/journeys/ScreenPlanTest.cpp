// The plan of docs/screen.md, with every feature at its place.
#include "app/net/data/BetsDataManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/GridManager.h"
#include "engine/reels/Reel.h"
#include "runtime/draw/Camera.h"
#include "runtime/ui/CanvasGroup.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;

namespace {

// Both loops over these sizes leave the screen at the last one, so whatever a test taps or
// pictures after such a check happens at 1920 by 1080.
constexpr Vec2 Shapes[] = {{2880, 810}, {2520, 1080}, {1440, 1080}, {1920, 1080}};

// As the plan has it, before a rail that overflows shrinks.
Box RoomOf(const SceneObject& place) {
    // Undoes the place's own scale about its pivot: with the pivot at 10, an edge at 4 and a scale
    // of 0.5, the edge goes back to 10 + (4 - 10) / 0.5 = -2. The y scale serves both axes, so the
    // two must be equal, and not zero.
    const Vec2 pivot = place.Position().XY();
    const float scale = place.LocalScale().y;
    return {pivot + (place.WorldRect().min - pivot) / scale, pivot + (place.WorldRect().max - pivot) / scale};
}

Box Reels() {
    using namespace KVR::SlotEngine::Client;
    Box reels;
    // The callback fills a local box that is returned right after, so this needs an answer within
    // the dispatch. Two opposite corners, half a cell either way from a symbol's centre, take in
    // its whole cell.
    SignalManager::Get().GetSignalHub(0).Dispatch<Project::Slot::GetGridManagerSignal>([&](GridManager& grid) {
        const auto& frame = *grid.GetFrameData("main");
        for (auto& reel : frame.reels)
            for (auto& symbol : reel->GetVisibleSymbols())
                for (float side : {-0.5f, 0.5f})
                    reels.Include(symbol->Position().XY() + frame.Cell() * side);
    });
    return reels;
}

// The indicators' parts of that class that are seen.
std::vector<SceneObject*> Seen(std::string_view part) {
    std::vector<SceneObject*> seen;
    // Groups are matched by class name, and one that is fading counts as seen only above half its
    // alpha.
    for (auto* group : Scene::FindAllByType<CanvasGroup>())
        if (group->Class().Name() == part && group->Alpha() > 0.5f) seen.push_back(&group->Object());
    return seen;
}

class ScreenPlanJourney : public RoadJourney {
protected:
    void SetUp() override {
        // Level and offers are set before the second start of the app, so the lobby that the tests
        // see is entered with them in place.
        EnterLobby();
        Order("change", R"({"Level": 60})");
        CloseApp();
        OfferAllFeatures();
        Order("offer", R"({"tutorials": false, "crm": false, "wot": false})"); // they cover the screen
        EnterLobby();
    }
    void Settle(int seconds) {
        // Popups are hidden before a second passes, not after, so one that opens in the last
        // second is still there on return.
        for (int i = 0; i < seconds; ++i) {
            Get<App::IPopupManager>().HideAll();
            Advance(1, 0.2);
        }
    }
    // The children of these places lie on the screen and apart, in every shape.
    void ExpectApart(std::initializer_list<std::string_view> places) {
        for (Vec2 size : Shapes) {
            Screen::SetSize(size);
            Frames(3);
            const Box screen = Camera::MainView().WorldBounds();
            // Starts empty for each shape but is shared by the places, so a child is compared with
            // those of the other places as well as with its neighbours.
            std::vector<std::pair<std::string, Box>> taken;
            for (auto place : places)
                for (SceneObject* child : WaitFor(place).Children()) {
                    // The rim lets neighbours touch without counting as overlapping. It also drops
                    // flat children: one that is 0.04 high or less has no height left and is
                    // skipped.
                    constexpr Vec2 rim{0.02f, 0.02f};
                    const Box room{child->WorldRect().min + rim, child->WorldRect().max - rim};
                    if (!child->IsActive() || room.Height() <= 0) continue;
                    SCOPED_TRACE(fmt::format("{} at {}", child->Path(), size.x));
                    const Box whole = RoomOf(*child->Parent());
                    EXPECT_TRUE(whole.Contains(room.min) && whole.Contains(room.max)) << "it runs out of its place";
                    EXPECT_TRUE(screen.Contains(room.min) && screen.Contains(room.max));
                    for (auto& [other, itsRoom] : taken)
                        EXPECT_FALSE(room.Overlaps(itsRoom)) << other;
                    taken.emplace_back(child->Path(), room);
                }
            // Without this, places whose children are all hidden or flat would pass with nothing
            // compared. It counts them together, not place by place.
            EXPECT_GE(taken.size(), places.size());
        }
    }
    // Neither reels nor buttons nor other indicators, by what has come out of the indicators.
    void ExpectNothingCovered(std::string_view flyout) {
        SCOPED_TRACE(flyout);
        for (Vec2 size : Shapes) {
            Screen::SetSize(size);
            Advance(0.4, 0.1);
            // Gathered anew for each size, after 0.4 seconds to follow it. The tray and the bet
            // tips are added by path and may be absent.
            std::vector<SceneObject*> out = Seen("RailFlyout");
            for (auto other : {"MachineTray/Body", "Bar/BetTip/Plate", "Bar/MaxBetTip/Plate"})
                if (SceneObject* view = Find(other)) out.push_back(view);
            // The caller's flyout must be among them, or the checks below could pass with nothing
            // out.
            EXPECT_TRUE(
                std::ranges::any_of(out, [&](auto* one) { return one->Path().find(flyout) != std::string::npos; }));
            for (SceneObject* one : out) {
                SCOPED_TRACE(fmt::format("{} at {}", one->Path(), size.x));
                EXPECT_FALSE(one->WorldRect().Overlaps(Reels()));
                for (SceneObject* dial : Seen("RailDial"))
                    EXPECT_TRUE(one->IsChildOf(*dial) || !one->WorldRect().Overlaps(dial->WorldRect())) << dial->Path();
            }
            for (auto button : {"Bar/Spin", "Bar/Info", "LessBet", "MoreBet", "MaxBet", "WinArea", "HomeButton"})
                EXPECT_TRUE(CanTap(button)) << button << " at " << size.x;
        }
    }
    // What comes out by itself, one after the other.
    std::vector<std::string> CardsWithin(double seconds) {
        std::vector<std::string> cards;
        for (const double end = Time::Now() + seconds; Time::Now() < end; Advance(0.1, 0.1)) {
            const std::vector<SceneObject*> out = Seen("RailFlyout");
            EXPECT_LE(out.size(), 1u) << out.front()->Path() << ", " << out.back()->Path();
            // A card that stays out is listed once. It is listed again only if another came
            // between: A, A, B, A gives A, B, A.
            if (out.empty() || (!cards.empty() && cards.back() == out.front()->Path())) continue;
            cards.push_back(out.front()->Path());
            // Gives the card time to come out before its width is measured. It may have gone by
            // then, hence the second look.
            Advance(0.8, 0.1);
            if (auto now = Seen("RailFlyout"); !now.empty())
                EXPECT_NEAR(now.front()->WorldRect().Width() * PixelsPerUnit, now.front()->Size().x, 1)
                    << now.front()->Path() << " shrinks with its rail";
            Picture(fmt::format("card {}", cards.size()));
        }
        return cards;
    }
    void Fill(std::string_view place, int count) {
        SceneObject& rail = WaitFor(place);
        // Active children with some height lower the count, so asking for four with one in place
        // adds three boxes, and a rail that has enough gets none.
        for (SceneObject* child : rail.Children())
            count -= child->IsActive() && child->Size().y > 0;
        for (; count > 0; --count)
            SceneObject::Create("Box", &rail).SetRect({.sizeDelta = {170, 170}});
    }
};

}

TEST_F(ScreenPlanJourney, EveryFeatureHasItsRoomInTheLobbyAndBesideAMachine) {
    Settle(8);
    Order("chest");
    Settle(1);
    Picture("lobby");
    Fill("Safe/Right", 4);
    ExpectApart({"Safe/Right", "Icons", "Row/Left", "Row/Middle", "Row/Right"});
    Open();
    Picture("enter");
    Settle(8);
    Picture("machine");
    ExpectApart({"Edges/LeftRail", "Edges/RightRail", "Edges/Social", "Icons"});
}

TEST_F(ScreenPlanJourney, WhatComesOutBesideAMachineLeavesTheRestFree) {
    Order("chest");
    Open();
    Advance(1, 0.1);
    ExpectNothingCovered("MachineTray");
    Picture("enter");
    Settle(8);
    for (auto [tapped, flyout] : {std::pair{"Energy/Indicator/Button", "Energy/Tooltips"},
                                  {"Side/Panel/Drum", "Side/Panel/Tips"},
                                  {"Chests/Indicator/Icon", "Chests/Indicator/Cards/Panel"},
                                  {"MoreBet", "Side/Panel/Tips/Scale"}}) {
        Tap(tapped);
        ExpectNothingCovered(flyout);
        Picture(Find(flyout)->Name());
    }
    EXPECT_FALSE(CanTap("Cards/Panel/Info")) << "the chests give way to the lottery's bar";
    Settle(4);
    EXPECT_TRUE(CanTap("Cards/Panel/Info"));

    Order("chestWin", R"({"type": 2})");
    Order("luckySpin");
    Spin("lose");
    WaitFor("Cards/Won/Accept");
    Advance(0.5, 0.1);
    const SceneObject& ticket = WaitFor("Won/Ticket");
    // Groups that the ticket is not a child of pass whatever their alpha; those above it must be
    // fully opaque.
    for (auto* group : Scene::FindAllByType<CanvasGroup>())
        EXPECT_TRUE(group->Alpha() == 1 || !ticket.IsChildOf(group->Object()))
            << "it fades with " << group->Object().Path();
    ExpectNothingCovered("Chests/Indicator/Cards/Won");
    Picture("won");

    Order("levelUp");
    WaitFor("Toaster/Card/Rewards");
    ExpectNothingCovered("Toaster/Card");
    // Fired by hand, so the test does not depend on whether the level just reached raises the
    // highest bet.
    Get<App::IBetsDataManager>().OnNewMaxBet.Execute(); // which some levels bring
    ExpectNothingCovered("BetTip");
    Picture("new highest bet");
    Tap("MaxBet");
    Tap("LessBet");
    ExpectNothingCovered("MaxBetTip");
}

TEST_F(ScreenPlanJourney, ChallengesTellOfThemselvesBesideTheReels) {
    Order("challengesVersion", R"({"version": 2})");
    // SetUp entered the lobby before this order, so the app is started again with the version set.
    CloseApp();
    EnterLobby();
    Open();
    WaitFor("Tooltips/Card");
    ExpectNothingCovered("Tooltips/Card");
    Picture("challenges");
    Tap("Card/Reward/More");
    ExpectNothingCovered("Info/Card");
    Picture("more");
    Tap("Carousel");
    ExpectNothingCovered("Carousel");
    Picture("carousel");
}

TEST_F(ScreenPlanJourney, CardsBesideTheReelsTakeTurnsAndAreReadOnce) {
    for (auto [challengesVersion, newCards] : {std::pair{1, 4u}, {3, 1u}}) {
        Order("challengesVersion", fmt::format(R"({{"version": {}}})", challengesVersion));
        CloseApp();
        EnterLobby();
        Open();
        WaitFor("MachineTray/Body", 3);
        EXPECT_GE(CardsWithin(45).size(), newCards);
        // Home and back without a restart: the second visit belongs to the same run, so the cards
        // read on the first must not come out again.
        GoHome();
        Open();
        WaitFor("MachineTray/Body", 3);
        EXPECT_EQ(CardsWithin(10), std::vector<std::string>());
    }
    Tap("Bar/Spin");
    WaitUntilGone("MachineTray/Body", 1);
}
