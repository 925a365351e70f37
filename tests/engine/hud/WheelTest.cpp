#include "engine/core/signals/Audio.h"
#include "engine/hud/wheel/Wheel.h"
#include "tests/engine/hud/BonusMachine.h"

using namespace Tests;
namespace Project = Client::Project;

namespace {

class WheelTest : public WorldTest {
protected:
    void Enter(const HudMachine::Extras& extras, const std::string& round) {
        machine.reset();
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
            auto way = label->Object().Position() - disc.Position();
            if (std::abs(std::atan2(way.x, way.y)) * 57.3f < 13) return label->GetText().substr(label->GetText().rfind('>') + 1);
        }
        return "an edge";
    }
    bool IsTurning() const { return machine->Find("Disc").Get<Client::Wheel>()->GetState() != Client::WheelState::IDLE; }

    std::optional<HudMachine> machine;
    std::string announced;
};

}

TEST_F(WheelTest, StopsOnEachPrizeAndAddsThemUp) {
    for (auto* direction : {"{}", R"({"spin_clockwise": false, "windback_degrees": 0})"}) {
        Enter(BonusGames(direction), WheelRound({3, 3, 1, 12}, {1250, 1250, 25000, 3000}));
        EXPECT_EQ(announced, "4");
        ASSERT_TRUE(machine->Await("Disc"));
        std::string seen;
        for (int i = 0; i < 600 && !machine->Shows("WheelSummaryPopup"); ++i) {
            Advance(0.1);
            auto now = machine->TextOf("Spins/Amount") + ":" + machine->TextOf("Win/Amount") + " ";
            if (!seen.ends_with(now)) seen += now;
            if (i % 7 == 0) machine->Tap("Hub"); // a round is never played twice
        }
        EXPECT_EQ(seen, "4:0 3:0 3:1250 2:1250 2:2500 1:2500 1:27500 0:27500 0:30500 ") << direction;
        EXPECT_EQ(machine->TextOf("Bet/Amount"), "50");
        EXPECT_EQ(machine->TextOf("Total"), "30500");
        machine->Tap("Button");
        Advance(3);
        EXPECT_EQ(machine->Heard(), "25, 25, 500, 60, collect") << direction;
        EXPECT_FALSE(machine->Shows("Disc"));
        EXPECT_EQ(machine->TextOf("bbBottomText"), "30500");
        EXPECT_TRUE(machine->CanTap("Spin") && machine->CanTap("More"));
    }
}

TEST_F(WheelTest, StartsByItselfOrByATapAndStandsStillWhileTheAppHoldsIt) {
    Enter(BonusGames(R"({"spin_start_delay": 5000})"), WheelRound({7, 2}, {1, 2}));
    Advance(2);
    EXPECT_FALSE(IsTurning());
    machine->Tap("Hub");
    Advance(1.5);
    EXPECT_TRUE(IsTurning());
    machine->api.SetTurboSpeed(0);
    float angle = machine->Find("Disc").Rotation();
    Advance(20);
    EXPECT_EQ(machine->Find("Disc").Rotation(), angle);
    machine->api.SetTurboSpeed(2);
    EXPECT_TRUE(machine->Await("WheelSummaryPopup"));
    EXPECT_EQ(machine->Heard(), "200, 10");
}

TEST_F(WheelTest, NoFaultHoldsTheSpin) {
    auto without = BonusGames();
    without.templates.erase(without.templates.begin());
    for (auto& [extras, round] : std::vector<std::pair<HudMachine::Extras, std::string>>{
             {without, WheelRound({1}, {5})},
             {BonusGames(R"({"spin_speed": 0, "prize_pool": [{"coin_pay": 1}]})"), WheelRound({99, -4}, {5})},
             {BonusGames(R"({"spin_speed": 0})"), WheelRound({2}, {5})}}) {
        Enter(extras, round);
        ASSERT_TRUE(machine->Await("WheelSummaryPopup", 60)) << round;
        EXPECT_EQ(machine->TextOf("Total"), "5");
    }
}
