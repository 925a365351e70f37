/*
 * Lands results on a machine, starts the show of wins and compares the order of its steps with the
 * expected one. Make builds a machine whose listeners turn signals into the words `all`, `each`,
 * `tune` and `over`; Check lands a result, shows it, lets time pass and reads those words, then
 * stops a show that still runs. Whether the show holds the game is read from the signal barrier.
 * Signals of one machine go through its own hub, those of the whole game through the global one.
 */
#include "engine/core/signals/AutoSpin.h"
#include "runtime/core/Random.h"
#include "tests/engine/wins/WinMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;
namespace SDF = KVR::SlotEngine::Client::SDF;

namespace {

// A line takes 200 ms and so does a pulse, 100 up and 100 down, so several celebrations fit into
// the 1.6 seconds that Check waits.
constexpr auto Quick = R"("payline_duration": 200, "payline_blink_on_time": 0, "scale_animation_loop_cycles": 1,
    "scale_animation_big_scale_duration": 100, "scale_animation_small_scale_duration": 100, "spine_animation_duration": 200)";

class WinManagerTest : public WorldTest {
protected:
    // Notes how a win is shown, celebration by celebration.
    std::unique_ptr<WinMachine> Make(std::string_view options = "", std::string_view game = "") {
        auto machine = std::make_unique<WinMachine>(
            *this, fmt::format("{}{}{}", Quick, *options.data() ? ", " : "", options), game);
        machine->Load();
        auto& m = *machine;
        // The listener refers to the machine on the heap, not to the local pointer, so it still
        // works after the pointer has been returned.
        m.hub.AddListener<Slot::SetLineStyleSignal>(m.Listener(), [&m](LineDisplayStyle style, const std::string&) {
            m.Note(style == LineDisplayStyle::PARALLEL ? "all" : "each");
        });
        m.Listen<Audio::WinningTuneSoundSignal>(SignalHub::Global(), "tune");
        m.Listen<Slot::DisplayWinsCompleteSignal>(m.hub, "over");
        return machine;
    }
    static constexpr auto Windows = "BCD EFG HAB CDE FGH";
    static constexpr auto Bonus = R"("bonus_prizes": [{"game_type": "freespins", "rounds": 8}])";
};

// Changes the first match alone: "coins_won" stands in the game result and again in its win
// result, and the outer one is meant. The text must contain `what`, or std::string::replace
// throws.
std::string Replace(std::string text, std::string_view what, std::string_view by) {
    text.replace(text.find(what), what.size(), by);
    return text;
}

struct Shown {
    const char* what;
    std::string result;
    const char* celebrations;
};

// `celebrations` is just the beginning of what is heard, as many shows repeat until they are
// stopped. If it ends with "over" the show must have ended by itself; otherwise it must still run,
// and a stop must then bring exactly one "over".
void Check(WinManagerTest& test, WinMachine& machine, const Shown& shown) {
    auto& [what, result, celebrations] = shown;
    machine.Land("BCD EFG HAB CDE FGH", result);
    machine.ShowWins();
    test.Advance(1.6);
    auto heard = machine.Heard();
    EXPECT_EQ(heard.substr(0, std::string_view(celebrations).size()), celebrations) << what;
    bool isOver = std::string_view(celebrations).ends_with("over");
    EXPECT_EQ(machine.IsShowingWins(), !isOver) << what;
    if (isOver) return;
    machine.hub.Dispatch<Slot::StopDisplayingWinsSignal>();
    EXPECT_EQ(machine.Heard(), "over") << what;
    EXPECT_FALSE(machine.IsShowingWins()) << what;
}

}

TEST_F(WinManagerTest, CelebratesUntilTheNextSpin) {
    auto machine = Make();
    auto one = LineWins({{1, "***.."}}), two = LineWins({{1, "***.."}, {4, "***.."}});
    for (auto& shown : {
             Shown{"one line", one, "all, each, each, each"},
             Shown{"two lines", two, "tune, all, each, all, each"},
             Shown{"a respin", Replace(two, "\"coins_won\"", R"("respin_index": 1, "coins_won")"), "tune, all, over"},
             Shown{"nothing", LineWins({}), "all, each, each, over"},
             Shown{"no win results", R"({"type": "slot", "game_mode_name": "main"})", "all, each, each, over"},
             Shown{"a line before the bonus", LineWins({{1, "***.."}}, Bonus), "each, each"},
             Shown{"the bonus", Replace(LineWins({{1, "***.."}}, Bonus), "[{", R"([{"is_bonus_prize": true, )"),
                   "all, each, over"},
             Shown{"a result that names a line, and a mask, that do not exist",
                   Replace(one, R"("winning_paylines": [1])", R"("winning_paylines": [0, 1, 9])"), "all, each, each"},
         })
        Check(*this, *machine, shown);
}

// This order comes to an end, so both lists close with "over". A single line leaves out the step
// that shows lines together; two lines have it before "each".
TEST_F(WinManagerTest, CelebratesInTheMachinesOwnOrder) {
    auto machine = Make(R"("win_celebration_order": ["parallel_all", "bigwin"])");
    Check(*this, *machine, {"one line", LineWins({{1, "***.."}}), "each, over"});
    Check(*this, *machine, {"two lines", LineWins({{1, "***.."}, {4, "***.."}}), "tune, all, each, over"});
}

TEST_F(WinManagerTest, AutomaticSpinsHaveTheirOwnOrder) {
    auto machine = Make("", R"("autospin_experience": {"win_celebration_order": ["parallel"]})");
    // Sent before the result lands, so the show takes the order of autospin_experience: one line
    // gives "all, over" instead of the endless "all, each, each, each".
    SignalHub::Global().Dispatch<AutoSpin::AutoSpinningSignal>(true);
    Check(*this, *machine, {"one line", LineWins({{1, "***.."}}), "all, over"});
}

TEST_F(WinManagerTest, WithoutBigWinsTheShowEndsWhereTheyWouldCome) {
    auto machine = Make(R"("show_bigwin_animations": false)");
    machine->Land(Windows, LineWins({{1, "***.."}}));
    machine->ShowWins();
    Advance(1);
    // No "over" is heard, although the barrier is free. The end of this show can be seen from
    // IsShowingWins alone.
    EXPECT_EQ(machine->Heard(), "all");
    EXPECT_FALSE(machine->IsShowingWins());
}

TEST_F(WinManagerTest, ALossIsOverAtOnce) {
    auto machine = Make();
    machine->ShowWins();
    EXPECT_FALSE(machine->IsShowingWins()) << "before the first result";
    machine->Land(Windows, LineWins({}));
    machine->ShowWins();
    EXPECT_FALSE(machine->IsShowingWins());
    // Heard was not asked after the first call, so its notes may stand in front; just the end is
    // compared.
    EXPECT_TRUE(machine->Heard().ends_with("over"));
}

TEST_F(WinManagerTest, LeavingTheMachineEndsTheShow) {
    auto machine = Make();
    machine->Land(Windows, LineWins({{1, "***.."}}));
    machine->ShowWins();
    Advance(0.1);
    EXPECT_NE(machine->SymbolAt(0, 1).LocalScale().x, machine->SymbolAt(0, 0).LocalScale().x);
    SignalHub::Global().Dispatch<UI::LevelExitedSignal>();
    EXPECT_FALSE(machine->IsShowingWins());
    EXPECT_EQ(machine->SymbolAt(0, 1).LocalScale().x, machine->SymbolAt(0, 0).LocalScale().x);
}

TEST_F(WinManagerTest, TellsTheAmountOnce) {
    auto machine = Make();
    std::vector<int64_t> message;
    SignalHub::Global().AddListener<UI::DisplayWinMessageSignal>(
        machine->Listener(), [&](int64_t coins, int64_t scatter, int64_t bonus, int64_t freeSpins) {
            // The numbers are appended, not replaced, so a second message within the two seconds
            // would leave eight of them and fail. The 350 is 300 + 50 from the lines.
            message.insert(message.end(), {coins, scatter, bonus, freeSpins});
        });
    machine->Land(Windows, LineWins({{1, "***..", 300}, {4, "***..", 50}}, R"("scatter_coins_won": 20)"));
    machine->ShowWins();
    Advance(2);
    EXPECT_EQ(message, (std::vector<int64_t>{350, 20, 0, 0}));
}

TEST_F(WinManagerTest, TellsWhatTheWinThatBringsABonusPays) {
    auto machine = Make();
    auto& m = *machine;
    auto spin = SDF::SpinResult::Read(R"({"game_results": [{"type": "slot", "game_mode_name": "main", "coins_won": 700,
        "bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 8}],
        "win_results": [{"is_bonus_prize": true, "is_scatter": true, "starting_coins": 200, "coins_won": 500,
                         "scatter_coins_won": 400, "bonus_coins_won": 100}]}]})");
    m.Land(Windows, LineWins({}));
    // Land has put the symbols in place with an empty result, and this one takes over from it. The
    // 700 are the 200 coins at the start plus the 500 won, which split into 400 for the scatter
    // and 100 for the bonus.
    m.hub.Dispatch<Slot::GameResultSignal>(spin->ProcessGameResult());
    std::vector<int64_t> said;
    SignalHub::Global().AddListener<UI::DisplayWinMessageSignal>(
        m.Listener(), [&](int64_t coins, int64_t scatter, int64_t bonus, int64_t freeSpins) {
            said = {coins, scatter, bonus, freeSpins};
        });
    m.ShowWins();
    Advance(2);
    EXPECT_EQ(said, (std::vector<int64_t>{700, 400, 100, 8}));
}

TEST_F(WinManagerTest, OnlySkeletonsPlayOneShots) {
    auto machine = Make();
    machine->Land(Windows, LineWins({}));
    machine->Listen<Slot::AnimatingSymbols>(machine->hub, "animating");
    machine->hub.Dispatch<Slot::PlayAnimationOneShotSignal>(std::vector<Ref<SceneObject>>{&machine->SymbolAt(0, 0)},
                                                            std::vector<std::string>{"stick"}, true, true);
    // Heard returns whatever was noted, so an empty string rules out a tune or an "over" as well
    // as the animation.
    EXPECT_EQ(machine->Heard(), "");
}

TEST_F(WinManagerTest, TheNextWinsOfTheMainGameFollowABonus) {
    auto machine = Make();
    machine->Land(Windows, LineWins({}));
    auto result = std::make_shared<SDF::GameResult>();
    // With two win results the index goes to 1 and, on the second signal, stays there instead of
    // running past the end. Both are empty, so there is nothing that could hold the barrier.
    result->win_results = {std::make_shared<SDF::WinResult>(), std::make_shared<SDF::WinResult>()};
    for (int shown : {1, 1}) { // the last one again
        machine->hub.Dispatch<Slot::DisplayMainGameNextWinsSignal>(result, true);
        EXPECT_EQ(result->currentWinResultIndex, shown);
        EXPECT_FALSE(machine->IsShowingWins());
    }
}

TEST_F(WinManagerTest, AnyShowEndsWhenItIsStopped) {
    auto machine = Make();
    // A fixed seed gives the same hundred spins in each run, so a failure can be repeated.
    Random random(5);
    auto some = [&random](int most) { return int(random.Whole(0, most)); };
    for (int spin = 0; spin < 100; ++spin) {
        std::vector<WinningLine> lines;
        for (int number = 0; number < 7; ++number) // the first and the last do not exist
            if (random.Chance(0.4)) lines.push_back({number, std::string("*****").substr(some(4)), some(900)});
        // Groups may be blank or reach over fewer reels than usual. They are put into the win
        // result, whose "[{" is the first in the text.
        auto groups = fmt::format(
            R"("winning_scatter_groups": [["S..", "{}", "S.."]], "winning_reels_filled_groups": [["PPP", "{}"]])",
            random.Chance(0.5) ? "..S" : "", random.Chance(0.5) ? "PP." : "PPPPP");
        auto result = LineWins(lines, random.Chance(0.3) ? Bonus : "");
        if (random.Chance(0.5)) result = Replace(result, "[{", "[{" + groups + ", ");
        machine->Land(Windows, result);
        machine->ShowWins();
        auto& hub = SignalHub::Global();
        hub.Dispatch<UI::SetTurboSpeedSignal>(float(some(2)));
        // A random time lets the stop meet the show in any phase, or before its first step.
        Advance(random.Between(0, 1.5f), 0.05);
        if (random.Chance(0.7))
            machine->hub.Dispatch<Slot::StopDisplayingWinsSignal>();
        else
            hub.Dispatch<UI::ReelCleanUpSignal>();
        // Ends the test at the first failure, because the next spin would otherwise start on top
        // of a show that still runs.
        ASSERT_FALSE(machine->IsShowingWins()) << result;
        machine->hub.Dispatch<Slot::SpinAllReelsSignal>();
        // A symbol left in the middle of its pulse would differ in scale from the others; a random
        // one is compared on each spin.
        auto& rested = machine->SymbolAt(some(4), some(2));
        EXPECT_EQ(rested.LocalScale(), machine->SymbolAt(0, 0).LocalScale()) << result;
    }
}
