// The plan of docs/screen.md, with every feature at its place.
#include "app/ui/popups/IPopupManager.h"
#include "runtime/draw/Camera.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;

namespace {

// As the plan has it, before a rail that overflows shrinks.
Box RoomOf(const SceneObject& place) {
    const Vec2 pivot = place.Position().XY();
    const float scale = place.LocalScale().y;
    return {pivot + (place.WorldRect().min - pivot) / scale, pivot + (place.WorldRect().max - pivot) / scale};
}

class ScreenPlanJourney : public RoadJourney {
protected:
    void SetUp() override {
        EnterLobby();
        Order("change", R"({"Level": 60})");
        CloseApp();
        OfferAllFeatures();
        Order("offer", R"({"tutorials": false, "crm": false, "wot": false})"); // they cover the screen
        EnterLobby();
    }
    void Settle(int seconds) {
        for (int i = 0; i < seconds; ++i) {
            Get<App::IPopupManager>().HideAll();
            Advance(1, 0.2);
        }
    }
    // The children of these places lie on the screen and apart, in every shape.
    void ExpectApart(std::initializer_list<std::string_view> places) {
        for (Vec2 size : {Vec2{2520, 1080}, Vec2{1440, 1080}, Vec2{1920, 1080}}) {
            Screen::SetSize(size);
            Frames(3);
            const Box screen = Camera::MainView().WorldBounds();
            std::vector<std::pair<std::string, Box>> taken;
            for (auto place : places)
                for (SceneObject* child : WaitFor(place).Children()) {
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
            EXPECT_GE(taken.size(), places.size());
        }
    }
    void Fill(std::string_view place, int count) {
        SceneObject& rail = WaitFor(place);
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

    Tap("Chests/Indicator/Icon");
    Advance(1, 0.1);
    EXPECT_TRUE(CanTap("Indicator/Panel/Info"));
    Tap("MoreBet");
    Advance(1, 0.1);
    Picture("bet");
    EXPECT_FALSE(CanTap("Indicator/Panel/Info")) << "the chests give way to the lottery's bar";
    Settle(4);
    EXPECT_TRUE(CanTap("Indicator/Panel/Info"));
}
