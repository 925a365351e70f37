/*
 * Plays wheel bonuses from the enter popup through the turns of the disc to the summary, and
 * checks that the disc stops where the result says. Enter() starts a round and leaves it just
 * after the first popup. From then on each win sound notes the label under the pointer, so Heard()
 * lists the prizes in the order of the stops. The other tests cover holding the wheel, running
 * without it, unusable values and auto spins.
 */
#include "engine/hud/wheel/Wheel.h"
#include "engine/core/signals/Audio.h"
#include "tests/engine/hud/BonusMachine.h"

using namespace Tests;
namespace Project = Client::Project;

namespace {

class WheelTest : public WorldTest {
protected:
    // The machine is optional because its extras differ from test to test and are needed to build
    // it. The fatal assertion leaves only this method, not the test that called it, so a test goes
    // on after a failure here.
    void Enter(const HudMachine::Extras& extras, const std::string& round) {
        machine.emplace(*this, extras);
        machine->api.OnCollectBonus.Subscribe(machine->owner, [this](Unit) { machine->Note("collect"); });
        machine->Listen<Project::Audio::WheelWinAnimationSoundSignal>([this] { return UnderThePointer(); });
        machine->answers = {round};
        machine->Tap("Spin");
        ASSERT_TRUE(machine->Await("WheelEnterPopup"));
        announced = machine->TextOf("WheelEnterPopup/Amount");
        machine->Tap("Button");
    }
    // The label that lies highest, if the pointer is well inside its wedge.
    std::string UnderThePointer() const {
        auto& disc = machine->Find("Disc");
        for (auto* label : disc.GetAllInChildren<Text>()) {
            // With the arguments in the order x, y the angle is measured from straight up: a label
            // right above the centre gives 0. The factor 57.3 turns radians into degrees, so a
            // label counts within 13 degrees on either side.
            auto way = label->Object().Position() - disc.Position();
            // Keeps what follows the last '>', which drops markup in front of the number. Without
            // a '>' rfind gives npos, npos + 1 wraps to 0 and the whole text is returned.
            if (std::abs(std::atan2(way.x, way.y)) * 57.3f < 13)
                return label->GetText().substr(label->GetText().rfind('>') + 1);
        }
        return "an edge";
    }
    bool IsTurning() const {
        return machine->Find("Disc").Get<Client::Wheel>()->GetState() != Client::WheelState::IDLE;
    }

    std::optional<HudMachine> machine;
    std::string announced;
};

// The parameter is the JSON of the wheel's options: once the defaults, once turning the other way
// without winding back.
class WheelDirectionTest : public WheelTest, public testing::WithParamInterface<const char*> {};

}

INSTANTIATE_TEST_SUITE_P(, WheelDirectionTest,
                         testing::Values("{}", R"({"spin_clockwise": false, "windback_degrees": 0})"));

TEST_P(WheelDirectionTest, StopsOnEachPrizeAndAddsThemUp) {
    Enter(BonusGames(GetParam()), WheelRound({3, 3, 1, 12}, {1250, 1250, 25000, 3000}));
    EXPECT_EQ(announced, "4");
    ASSERT_TRUE(machine->Await("Disc"));
    std::string seen;
    // Records each change of "spins left:win", looking ten times a second. A spin is taken off
    // when the disc starts and the win is added when it stops: 4:0, 3:0, 3:1250 and so on up to
    // 1250 + 1250 + 25000 + 3000 = 30500.
    for (int i = 0; i < 600 && !machine->Shows("WheelSummaryPopup"); ++i) {
        Advance(0.1);
        auto now = machine->TextOf("Spins/Amount") + ":" + machine->TextOf("Win/Amount") + " ";
        if (!seen.ends_with(now)) seen += now;
        if (i % 7 == 0) machine->Tap("Hub"); // a round is never played twice
    }
    EXPECT_EQ(seen, "4:0 3:0 3:1250 2:1250 2:2500 1:2500 1:27500 0:27500 0:30500 ");
    EXPECT_EQ(machine->TextOf("Bet/Amount"), "50");
    EXPECT_EQ(machine->TextOf("Total"), "30500");
    machine->Tap("Button");
    Advance(3);
    // The labels are multiples of the bet of 50: 1250 / 50 = 25, 25000 / 50 = 500 and 3000 / 50 =
    // 60.
    EXPECT_EQ(machine->Heard(), "25, 25, 500, 60, collect");
    EXPECT_FALSE(machine->Shows("Disc"));
    EXPECT_EQ(machine->TextOf("bbBottomText"), "30500");
    EXPECT_TRUE(machine->CanTap("Spin") && machine->CanTap("More"));
}

TEST_F(WheelTest, StartsByItselfOrByATapAndStandsStillWhileTheAppHoldsIt) {
    Enter(BonusGames(R"({"spin_start_delay": 5000})"), WheelRound({7, 2}, {1, 2}));
    Advance(2);
    machine->api.PauseSlot(true); // something covers it
    // Together with the two seconds before, this passes the start delay of 5 seconds, yet a paused
    // machine must not start the wheel.
    Advance(4);
    EXPECT_FALSE(IsTurning());
    machine->api.PauseSlot(false);
    machine->Tap("Hub");
    Advance(1.5);
    EXPECT_TRUE(IsTurning());
    // Speed 0 freezes the disc in the middle of a turn, so the angle must be exactly the same 20
    // seconds later. Afterwards the turn goes on, and the second round needs no tap.
    machine->api.SetTurboSpeed(0);
    float angle = machine->Find("Disc").Rotation();
    Advance(20);
    EXPECT_EQ(machine->Find("Disc").Rotation(), angle);
    machine->api.SetTurboSpeed(2);
    EXPECT_TRUE(machine->Await("WheelSummaryPopup"));
    EXPECT_EQ(machine->Heard(), "200, 10");
}

TEST_F(WheelTest, AMachineWithoutItsWheelStillPays) {
    auto extras = BonusGames();
    // Takes away the wheel itself but leaves the popups, as Enter() still waits for the first of
    // them.
    std::erase_if(extras.templates, [](auto& entry) { return entry.first.starts_with("wheel/"); });
    Enter(extras, WheelRound({1}, {5}));
    ASSERT_TRUE(machine->Await("WheelSummaryPopup"));
    EXPECT_EQ(machine->TextOf("Total"), "5");
}

TEST_F(WheelTest, NeitherNoSpeedNorMissingWedgesHoldTheSpin) {
    // Neither 99 nor -4 is a wedge, and there is one win for two stops. The round must still reach
    // its summary with the 5.
    Enter(BonusGames(R"({"spin_speed": 0})"), WheelRound({99, -4}, {5}));
    ASSERT_TRUE(machine->Await("WheelSummaryPopup"));
    EXPECT_EQ(machine->TextOf("Total"), "5");
}

TEST_F(WheelTest, LikePicksItCostsARunOneSpin) {
    machine.emplace(*this, BonusGames());
    machine->answers = {WheelRound({3}, {1250}),
                        PickemRound("picks", 500, PickemGame("picks", 1, 500, {Coins}, {500}))};
    machine->api.SetAutoSpinCount(4);
    std::string summaries;
    // Plays for up to 80 seconds and taps whatever can be tapped. A summary is written down when
    // it isn't already the last one, so a popup that stays for many steps counts once.
    for (int i = 0; i < 400; ++i, Advance(0.2)) {
        for (auto part : {"WheelSummaryPopup", "PickemSummaryPopup"})
            if (machine->Shows(part) && !summaries.ends_with(part)) summaries += part;
        for (auto part : {"Button", "Hub", "Board/1"})
            if (machine->Shows(part) && machine->CanTap(part)) machine->Tap(part);
    }
    EXPECT_EQ(summaries, "WheelSummaryPopupPickemSummaryPopup");
    EXPECT_EQ(machine->spins, 4);
}
