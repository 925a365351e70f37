/*
 * Plays bonus games in which the player opens places on a board, and compares the counters, the
 * places and the summary with the server's answer. Enter builds a machine, spins into the bonus
 * and closes its first popup, so it comes before the other helpers. Pick, PrizeAt and Counters
 * then work on the open board, and ExpectSummary ends the bonus. The answer lists the prizes in
 * the order of the picks, not by place, so the tests can choose where to tap.
 */
#include "runtime/text/Text.h"
#include "tests/engine/hud/BonusMachine.h"

using namespace Tests;

namespace {

class PickemTest : public WorldTest {
protected:
    void Enter(const std::string& round, std::string_view definition = "{}") {
        Enter(round, BonusGames("{}", definition));
    }
    void Enter(const std::string& round, const HudMachine::Extras& extras) {
        machine.emplace(*this, extras);
        machine->api.OnCollectBonus.Subscribe(machine->owner, [this](Unit) { machine->Note("collect"); });
        // Starting from 0, the balance in the end must equal the win, so a win that is counted
        // twice would show.
        machine->api.UpdateCoinBalance(0, true);
        machine->answers = {round};
        machine->Tap("Spin");
        ASSERT_TRUE(machine->Await("PickemEnterPopup"));
        machine->Tap("Button");
        Advance(1.2);
    }
    static std::string At(int location) { return fmt::format("Board/{}", location); }
    // "picks left, multiplier, win" once the prize shows.
    std::string Pick(int location) {
        machine->Tap(At(location));
        Advance(0.6);
        return Counters();
    }
    std::string Counters() const {
        return fmt::format("{} x{} {}", machine->TextOf("Picks/Amount"), machine->TextOf("Multiplier/Amount"),
                           machine->TextOf("Win/Amount"));
    }
    // "coins 500", "(bag 20)" for one that was not picked, "" for a closed one.
    std::string PrizeAt(int location) const {
        // An opened place contains "Pop", and the name of its parent says what the prize is.
        // "MissedPick" marks one that was revealed without having been picked.
        auto& object = machine->Find(At(location));
        auto* picture = object.FindByName("Pop");
        if (!picture) return "";
        auto shown = picture->Parent()->Name();
        if (auto* place = object.FindByName("Place")) shown += " " + place->GetInChildren<Text>()->GetText();
        return object.FindByName("MissedPick") ? "(" + shown + ")" : shown;
    }
    void ExpectSummary(const std::string& total) {
        ASSERT_TRUE(machine->Await("PickemSummaryPopup"));
        EXPECT_EQ(machine->TextOf("Total"), total);
        machine->Tap("Button");
        Advance(3);
        // The bonus is collected once; a second signal would read "collect, collect".
        EXPECT_EQ(machine->Heard(), "collect");
        EXPECT_FALSE(machine->Shows("Board"));
        EXPECT_EQ(machine->TextOf("bbBottomText"), total);
        EXPECT_EQ(machine->TextOf("extendedBottomText"), total) << "the coins count once";
        EXPECT_TRUE(machine->CanTap("Spin"));
    }

    std::optional<HudMachine> machine;
};

template <class Case>
class PickemCases : public PickemTest, public testing::WithParamInterface<Case> {};
using PickemMultiplierTest = PickemCases<std::pair<const char*, int>>;
using PickemWinAllTest = PickemCases<const char*>;
using PickemEndTest = PickemCases<std::tuple<int, std::size_t, const char*>>; // picks, prizes, the board's fields

}

TEST_F(PickemTest, RevealsThePrizesInTheirOrderAndThenWhatWasMissed) {
    // One pick at first, less the one used, plus two makes 2. The coins won are 500 + 300 = 800;
    // 9000 and 70 belong to prizes that are missed.
    auto round = PickemRound("picks", 800,
                             PickemGame("picks", 3, 800, {TwoPicks, Coins, Bag, Chest, Twice, 99, Coins},
                                        {0, 500, 300, 9000, 0, 1, 70}, R"({"initial_picks": 1})"));
    Enter(round);
    EXPECT_EQ(Counters(), "1 x1 0") << "nothing is given away";
    EXPECT_EQ(Pick(12), "2 x1 0");
    EXPECT_FALSE(machine->CanTap(At(12)));
    EXPECT_EQ(Pick(2), "1 x1 500");
    machine->Tap(At(7));
    if (machine->CanTap(At(1))) machine->Tap(At(1)); // one too many
    Advance(2);
    EXPECT_EQ(Counters(), "0 x1 800");
    std::vector<std::string> board;
    // The missed prizes go to the closed places in ascending order, here 1, 3, 4 and 5. The 99
    // shows nothing, so its place reads as closed but still takes its turn.
    for (int location : {12, 2, 7, 1, 3, 4, 5})
        board.push_back(PrizeAt(location));
    EXPECT_EQ(board, (std::vector<std::string>{"picks +2 PICKS", "coins 500", "bag 300", "(chest 9000)",
                                               "(multiplier x2)", "", "(coins 70)"}));
    ExpectSummary("800");

    machine->answers = {round};
    machine->Tap("Spin");
    ASSERT_TRUE(machine->Await("PickemEnterPopup"));
    machine->Tap("Button");
    Advance(1.2);
    EXPECT_EQ(PrizeAt(2) + PrizeAt(1), "") << "closed again";
    EXPECT_EQ(Pick(2), "2 x1 0");
    EXPECT_EQ(PrizeAt(2), "picks +2 PICKS");
}

INSTANTIATE_TEST_SUITE_P(, PickemMultiplierTest,
                         testing::Values(std::pair{"Multiply", 6}, std::pair{"Add", 5}, std::pair{"Maximum", 3}));

TEST_P(PickemMultiplierTest, CombinesAsTheDefinitionSays) {
    auto [mode, multiplier] = GetParam();
    // The prize in the answer already contains the multiplier. With "Multiply" it is 600, and the
    // place has to show 600 / 6 = 100 until 2 * 3 is applied in the end. "Add" makes 2 + 3 = 5 and
    // "Maximum" takes the 3.
    int64_t won = 100 * multiplier;
    Enter(PickemRound("picks", won,
                      PickemGame("picks", 3, won, {Twice, Coins, Thrice}, {0, won, 0},
                                 fmt::format(R"({{"final_multiplier": {}}})", multiplier))),
          fmt::format(R"({{"multiplier_usage_mode": "RoundEnd", "multiplier_combine_mode": "{}"}})", mode));
    EXPECT_EQ(Pick(1), "2 x2 0");
    EXPECT_EQ(Pick(2), "1 x2 100") << "the multiplier comes in the end";
    EXPECT_EQ(PrizeAt(2), "coins 100");
    Pick(3);
    Advance(1.2);
    EXPECT_EQ(Counters(), fmt::format("0 x{} {}", multiplier, won));
    ASSERT_TRUE(machine->Await("PickemSummaryPopup"));
    EXPECT_EQ(machine->TextOf("WithMultiplier/Multiplier"), fmt::format("100 x{} = ", multiplier));
    ExpectSummary(std::to_string(won));
}

INSTANTIATE_TEST_SUITE_P(, PickemWinAllTest,
                         testing::Values("{}",
                                         R"({"win_all_reveal_spacing": 0, "win_all_reveal_fade_duration": 200})"));

TEST_P(PickemWinAllTest, OpensTheRestHoweverFastThePlayerTaps) {
    Enter(PickemRound("picks", 1111,
                      PickemGame("picks", 5, 1111, {Coins, WinAll, Bag, Bag, Bag}, {1, -1, 10, 100, 1000})),
          GetParam());
    // The loop does not wait for a prize to show, so taps may come while the rest is being opened.
    for (int location = 1; location <= 6; ++location)
        if (machine->CanTap(At(location))) machine->Tap(At(location));
    Advance(2.5);
    EXPECT_EQ(Counters(), "0 x1 1111");
    std::multiset<std::string> picked;
    // There are twelve places and five prizes. A place left closed would add an empty text, so the
    // other seven have to be shown as missed.
    for (int location = 1; location <= 12; ++location)
        if (!PrizeAt(location).starts_with("(")) picked.insert(PrizeAt(location));
    EXPECT_EQ(picked, (std::multiset<std::string>{"coins 1", "win_all", "bag 10", "bag 100", "bag 1000"}));
    ExpectSummary("1111");
}

TEST_F(PickemTest, ASetPaysWhenItIsComplete) {
    Enter(PickemRound("sets", 5000,
                      PickemGame("sets", 5, 5000, {Ruby, Sapphire, Ruby, Ruby, Ruby}, {-1, -1, -1, -1, -1},
                                 R"({"sets_coin_prizes": [5000, 7]})")));
    std::string seen;
    auto stars = [this](const char* set) {
        return machine->Find(set).FindAll([](auto& object) { return object.Name() == "Found"; }).size();
    };
    for (int location = 1; location <= 5; ++location) {
        machine->Tap(At(location));
        Advance(0.6);
        seen += fmt::format("{}{}:{} ", stars("Set1"), stars("Set2"), machine->TextOf("Win/Amount"));
    }
    // The two digits count the stars of the two sets. The third ruby comes with the fourth pick
    // and completes the first set for 5000; the fifth pick adds neither a star nor coins.
    EXPECT_EQ(seen, "10:0 11:0 21:0 31:5000 31:5000 ");
    EXPECT_EQ(PrizeAt(1), "ruby");
    ExpectSummary("5000");
}

TEST_F(PickemTest, TwoLevelsLieOnTheReelsAndAreOneBonus) {
    Enter(PickemRound("over", 1000,
                      PickemGame("over", 1, 400, {Coins}, {400}, "{" + Wins("pickem", "over2") + "}") + "," +
                          PickemGame("over2", 2, 600, {Bag, Thrice}, {600, 0}, R"({"final_multiplier": 3})")),
          R"({"multiplier_usage_mode": "RoundEnd"})");
    auto liesOn = [this](int location, int reel, std::size_t row) {
        auto way = machine->Find(At(location)).Position() - machine->ReelAt(reel).GetVisibleSymbols()[row]->Position();
        return std::abs(way.x) + std::abs(way.y) < 0.01f;
    };
    // The first level numbers three places on a reel before it goes to the next: 4 is row 0 of the
    // second reel, 15 is row 2 of the fifth. The second level has two on each of the three middle
    // reels, so 6 ends on the fourth.
    EXPECT_TRUE(liesOn(1, 0, 0) && liesOn(4, 1, 0) && liesOn(15, 4, 2));
    EXPECT_EQ(Pick(15), "0 x1 400");
    Advance(4);
    EXPECT_FALSE(machine->Shows(At(15))) << "the first level has gone";
    EXPECT_TRUE(liesOn(1, 1, 1) && liesOn(6, 3, 2));
    EXPECT_EQ(Counters(), "2 x1 400");
    // The 600 in the answer contains the multiplier 3, so at first 200 is added to the 400. In the
    // end 400 + 600 = 1000: the multiplier leaves the first level alone.
    EXPECT_EQ(Pick(6), "1 x1 600");
    Pick(1);
    Advance(1.2);
    EXPECT_EQ(Counters(), "0 x3 1000");
    ExpectSummary("1000");
}

// No picks, more picks than prizes, more picks than the twelve places tried, and a board with
// other settings for its animations.
INSTANTIATE_TEST_SUITE_P(
    , PickemEndTest,
    testing::Values(std::tuple(0, 3, "{}"), std::tuple(5, 3, "{}"),
                    std::tuple(20, 20, R"({"allowConcurrentAnimations": false, "animationChance": 1})"),
                    std::tuple(2, 2, R"({"loopingAnimation": true, "fadeStyle": "FADE_COVER_OUT"})")));

TEST_P(PickemEndTest, EveryGameComesToAnEnd) {
    auto [picks, prizes, board] = GetParam();
    auto extras = BonusGames();
    extras.templates.emplace_back(
        "picks/Prefabs/Feature",
        fmt::format(R"({{"use": "Bonus/Pickem", "at": {{"Board": {{"PickemMatchGameMidgroundElements": {}}}}}}})",
                    board));
    // The total of 9 is not the sum of the prizes, which are 1 each, so the summary has to take it
    // from the answer.
    Enter(PickemRound("picks", 9,
                      PickemGame("picks", picks, 9, std::vector<int>(prizes, Coins), std::vector<int64_t>(prizes, 1))),
          extras);
    for (int location = 1; location <= 12; ++location, Advance(0.2))
        if (machine->Shows(At(location)) && machine->CanTap(At(location))) machine->Tap(At(location));
    ExpectSummary("9");
}
