// What reels show in the end is what the server said, whatever the player and the machine's speed do meanwhile.
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/UI.h"
#include "runtime/core/Random.h"
#include "tests/engine/reels/ReelMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

// One group per reel, read from top to bottom. With the blanks that makes 19 characters, a length
// the collapsing test relies on.
constexpr auto Windows = "BCD EFG HAB CDE FGH";

// Most tests load a definition, send a spin with its result, let it finish and compare what is
// shown. The order, times and sounds recorded on the way belong to the latest call of Spin. As in
// any class, members go in reverse order, so the machine is destroyed before the owner of the
// listeners.
class ReelsTest : public WorldTest {
protected:
    // Registered once, before any Load. Tests that load several definitions in a row still count
    // on these listeners, so the hubs must outlive a reload.
    ReelsTest() {
        machine.AddSquares();
        machine.hub.AddListener<Slot::ReelStoppedSignal>(owner, [this](int reel) { Note(std::to_string(reel)); });
        auto& global = SignalHub::Global();
        // Parentheses tell an anticipation from a stop: "(2) 2" means that reel 2 first
        // anticipated and then landed.
        global.AddListener<API::AnticipationSignal>(owner,
                                                    [this](int reel, const Box&) { Note(fmt::format("({})", reel)); });
        global.AddListener<Audio::ReelEndSoundSignal>(owner, [this] { ++sounds; });
    }
    // Adds to both records at once, so times[i] belongs to the i-th entry of the string,
    // anticipations included. Times count from the start of the spin.
    void Note(const std::string& what) {
        heard += (heard.empty() ? "" : " ") + what;
        times.push_back(Time::Now() - start);
    }
    // The record is cleared before the machine is touched, so signals sent during the call already
    // count. The result follows at once; tests about a slow server call the machine's Spin and
    // Answer themselves.
    void Spin(const std::string& result) {
        heard.clear();
        times.clear();
        sounds = 0;
        start = Time::Now();
        machine.Spin();
        machine.Answer(result);
    }
    // Until nothing holds the spin any more.
    void Finish(double frameTime = FrameTime) {
        // Gives up after 20 s of game time instead of hanging, and the failure then names what
        // still holds the spin. Frames of 2 s leave about ten steps until then.
        for (double end = Time::Now() + 20; machine.IsSpinning() && Time::Now() < end;)
            Frames(1, frameTime);
        EXPECT_FALSE(machine.IsSpinning()) << machine.manager.Barrier().Describe();
    }
    void Stop() { machine.hub.Dispatch<Slot::StopAllReelsSignal>(); }

    Owner owner;
    ReelMachine machine{*this};
    std::string heard; // reels that stopped, and those that (anticipate), in order
    std::vector<double> times;
    int sounds = 0;
    double start = 0;
};

}

TEST_F(ReelsTest, LandOneAfterTheOtherWithASoundEach) {
    machine.Load();
    Spin(LandOn(Windows));
    // Two frames in, reel 0 already stands higher than reel 1, so the start is staggered as well
    // and does not wait for anything.
    Frames(2);
    EXPECT_GT(machine.ReelAt(0).Object().Position().y, machine.ReelAt(1).Object().Position().y) << "at once";
    Finish();
    EXPECT_EQ(machine.Shown(), Windows);
    EXPECT_EQ(heard, "0 1 2 3 4");
    EXPECT_LT(times[0], 1.5);
    // From the second reel on, each follows its neighbour by 0.37 s, give or take 0.05. The index
    // is valid because this spin records stops alone.
    for (std::size_t reel = 1; reel < times.size(); ++reel)
        EXPECT_NEAR(times[reel] - times[reel - 1], 0.37, 0.05) << reel;
    // Leaves room for a sound that trails the stop of its reel before they are counted.
    Advance(0.5);
    EXPECT_EQ(sounds, 5);
}

TEST_F(ReelsTest, ShowTheResultHoweverLongFramesAre) {
    // The definitions vary the landing: as it comes, bouncing above only, no bounce with braking
    // from two cells or from none, no bounce cycles and no rollback, and several cycles with a
    // long braking distance.
    for (std::string_view bounce :
         {R"({})", R"({"reel_endbounce_info": {"bounce_distance_below": 0, "bounce_distance_above": 0.3}})",
          R"({"reel_endbounce_info": {"bounce_distance_below": 0, "bounce_distance_above": 0,
                                      "deceleration_starting_displacement": 2}})",
          R"({"reel_endbounce_info": {"bounce_distance_below": 0, "bounce_distance_above": 0,
                                      "deceleration_starting_displacement": 0}})",
          R"({"reel_endbounce_info": {"bounce_cycles": 0}, "reel_start_rollback_info": {"rollup_distance": 0}})",
          R"({"reel_endbounce_info": {"bounce_cycles": 3, "deceleration_starting_displacement": 4}})"}) {
        machine.Load(bounce);
        // From 1 ms up to 2 s. The longest frame outlasts whole phases of a spin, so reels have to
        // pass through several of them in one step and still end on the result. The machine is not
        // reloaded in between, so leftovers of one pace would meet the next.
        for (double frameTime : {0.001, 1.0 / 60, 1.0 / 7, 0.3, 2.0}) {
            // A spin of three seconds takes 3000 frames of 1 ms, so this pace is tried with the
            // plain definition alone.
            if (frameTime < 0.01 && bounce != "{}") continue;
            Spin(LandOn(Windows));
            Finish(frameTime);
            EXPECT_EQ(machine.Shown(), Windows) << bounce << " frames of " << frameTime;
            for (int reel = 0; reel < 5; ++reel) {
                auto& object = machine.ReelAt(reel).Object();
                // Compared exactly, not nearly: a remainder left by one spin would add up over the
                // following ones.
                EXPECT_EQ(object.LocalPosition(), Vec3());
                // The count has to stay the same after every spin; symbols that are added but not
                // given back would raise it.
                EXPECT_EQ(object.ChildCount(), 6);
            }
        }
    }
}

TEST_F(ReelsTest, AStopBringsThemDownAtOnceWheneverItComes) {
    machine.Load();
    // A fixed seed repeats the same moments in each run, so a failing spin number can be
    // reproduced.
    Random random(5);
    for (int i = 0; i < 60; ++i) {
        // Two results take turns, so a reel that kept the symbols of the previous spin is noticed.
        Spin(LandOn(i % 2 ? Windows : "HGF EDC BAH GFE DCB"));
        // One, two or three presses, as i % 3 is 0, 1 or 2. With up to 0.6 s before each, the last
        // may come as late as 1.8 s, when reels are already landing or at rest.
        for (int presses = 1 + i % 3; presses > 0; --presses) {
            Advance(random.Between(0.001f, 0.6f));
            Stop();
        }
        Finish(random.Between(0.01f, 0.2f));
        EXPECT_EQ(machine.Shown(), i % 2 ? Windows : "HGF EDC BAH GFE DCB") << "spin " << i;
    }
    Spin(LandOn(Windows));
    Advance(0.4);
    Stop();
    Finish();
    // Undisturbed, the last reel lands about 4 x 0.37 = 1.48 s after the first, so this limit
    // holds only if the stop brings all of them down together.
    EXPECT_LT(Time::Now() - start, 1.5);
    EXPECT_EQ(sounds, 1) << "for all that land together";
}

// The player stops the last reel just before it rests, and spins again at once.
TEST_F(ReelsTest, ALateStopDoesNotReachIntoTheNextSpin) {
    machine.Load(R"({"reel_force_stop_times": [800, 800, 800, 800, 800]})");
    Spin(LandOn(Windows));
    // Goes frame by frame to hit the bounce, so that the stop arrives when the last reel has
    // nothing left to cut short.
    while (machine.ReelAt(4).GetReelState() != Reel::BOUNCING)
        Frames();
    Stop();
    while (machine.ReelAt(4).GetReelState() != Reel::IDLE)
        Frames();
    // The answer is held back for half a second, time enough for a stop left over from the last
    // spin to do harm if it were still pending.
    machine.Spin();
    Advance(0.5);
    machine.Answer(LandOn("HGF EDC BAH GFE DCB"));
    Finish();
    EXPECT_EQ(machine.Shown(), "HGF EDC BAH GFE DCB");
}

TEST_F(ReelsTest, WaitForTheServer) {
    machine.Load();
    machine.Spin();
    Advance(30);
    // Pressed before there is a result. The reels cannot land yet, but the press is remembered.
    Stop();
    Advance(1);
    machine.Answer(LandOn(Windows));
    // Counts from the answer, not from the spin. Landing within a second shows that the earlier
    // stop took effect as soon as the result was there.
    start = Time::Now();
    Finish();
    EXPECT_LT(Time::Now() - start, 1);
    EXPECT_EQ(machine.Shown(), Windows);

    machine.Spin();
    Advance(1);
    // Ends the spin without a result. The reels must come to rest and let go of the spin, and the
    // next one must work as usual.
    machine.hub.Dispatch<Slot::TerminateAllReelsSignal>(); // there is no result
    Finish();
    EXPECT_EQ(machine.ReelAt(4).GetReelState(), Reel::IDLE);
    Spin(LandOn("AAA BBB CCC DDD EEE"));
    Finish();
    EXPECT_EQ(machine.Shown(), "AAA BBB CCC DDD EEE");
}

TEST_F(ReelsTest, AnticipateTheSymbolThatMayComplete) {
    struct Case {
        int mode, stops;
        std::string_view order;
    };
    // Without a stop, reels 2 and 4 anticipate in turn. In mode 0 one stop cancels both. In modes
    // 1 and 2 both survive the first stop and begin before reel 2 lands. The second stop tells
    // these apart: mode 1 drops the anticipation of reel 4, mode 2 keeps it.
    for (auto& [mode, stops, expected] :
         {Case{0, 0, "0 1 (2) 2 3 (4) 4"}, Case{0, 1, "0 1 2 3 4"}, Case{1, 1, "0 1 (2) (4) 2 3 4"},
          Case{1, 2, "0 1 (2) 2 3 4"}, Case{2, 1, "0 1 (2) (4) 2 3 4"}, Case{2, 2, "0 1 (2) 2 3 (4) 4"}}) {
        machine.Load(fmt::format(
            R"({{"anticipation_stop_mode": {}, "anticipation_effects": [{{"symbol": "A", "speedups": [2]}}]}})", mode));
        // One character for each reel: "..A.A" marks reels 2 and 4 as waiting for an A, the symbol
        // the definition has an effect for.
        Spin(LandOn("ABC DEF GHA BCD EFG", R"("anticipation_reels": "..A.A")"));
        // Stops come at 0.3 s and 1.2 s. The gap lets the first one bring down reels 0 and 1 and
        // the anticipation on reel 2 begin before the second is pressed.
        Advance(0.3);
        for (int i = 0; i < stops; ++i) {
            Stop();
            Advance(0.9);
        }
        Finish();
        EXPECT_EQ(heard, expected) << "mode " << mode << ", " << stops << " stops";
        EXPECT_EQ(machine.Shown(), "ABC DEF GHA BCD EFG");
    }
}

TEST_F(ReelsTest, StandStillWhileTheGameIsHeld) {
    machine.Load();
    Spin(LandOn(Windows));
    Advance(0.5);
    SignalHub::Global().Dispatch<UI::SetTurboSpeedSignal>(0);
    // Lets the new speed take hold before the height is read; from here on it must not change at
    // all.
    Frames();
    float height = machine.ReelAt(0).Object().Position().y;
    Advance(60);
    EXPECT_EQ(machine.ReelAt(0).Object().Position().y, height);
    SignalHub::Global().Dispatch<UI::SetTurboSpeedSignal>(2);
    Finish();
    EXPECT_EQ(machine.Shown(), Windows);
    // 0.5 s before the hold and 60 s within it leave about 2.5 s for the rest of the spin, so the
    // reels go on from where they stood.
    EXPECT_LT(Time::Now() - start, 63);
}

TEST_F(ReelsTest, CellsSpinByThemselvesWhereTheModeSaysSo) {
    machine.Load(R"({"individual_reels": "Conditional", "individual_reel_options": {"reel_spin_speeds": [30000]}})");
    std::string before = machine.Shown();
    // "Conditional" leaves the choice to this signal, while "Enabled" in the next test needs none.
    machine.hub.Dispatch<Slot::EnableIndividualReelsSignal>("main", true);
    machine.Spin();
    // No frame has passed yet. The cells take over with the symbols the reels were showing, so the
    // change cannot be seen.
    EXPECT_EQ(machine.Shown(), before);
    Frames(30);
    // While the cells spin, the reel they replace is hidden. It returns after landing, even though
    // the setting is still on.
    EXPECT_FALSE(machine.ReelAt(0).Object().IsActiveInHierarchy());
    machine.Answer(LandOn(Windows));
    Finish();
    EXPECT_TRUE(machine.ReelAt(0).Object().IsActiveInHierarchy());
    EXPECT_EQ(machine.Shown(), Windows);
    machine.hub.Dispatch<Slot::EnableIndividualReelsSignal>("main", false);
    Spin(LandOn("AAA BBB CCC DDD EEE"));
    Finish();
    EXPECT_EQ(machine.Shown(), "AAA BBB CCC DDD EEE");
}

TEST_F(ReelsTest, TheCellsOfAColumnSpinDifferentSymbols) {
    machine.Load(R"({"individual_reels": "Enabled"})", R"({"free": {"type": "slot", "game_definition": {
        "display_reelstrips": ["XY", "XY", "XY", "XY", "XY"],
        "paytable": {"symbol_list": {"X": {"path": "a"}, "Y": {"path": "b"}}}}}})");
    // Names are compared as text: the letters A to H that this file's results use sort before X,
    // so a cell filled from the strips of main would fail here.
    for (auto& cell : machine.grid->GetFrameData("free")->individualReels)
        EXPECT_GE(cell->GetVisibleSymbols()[0]->Name(), "X") << "of their own mode";
    machine.hub.Dispatch<Slot::PrepareReelsForSpinningSignal>("main", 0, true); // a respin keeps the strips
    machine.hub.Dispatch<Slot::SpinAllReelsSignal>();
    Advance(1);
    std::set<std::string> column;
    // The first three entries are the cells of one column. If they ran through the strip in step
    // from the same place, the set would hold fewer than three names.
    for (std::size_t row = 0; row < 3; ++row)
        column.insert(machine.grid->GetFrameData("main")->individualReels[row]->GetVisibleSymbols()[0]->Name());
    EXPECT_EQ(column.size(), 3u);
}

TEST_F(ReelsTest, GlowInEveryModeThatAnticipates) {
    // Added to the bundle of main alone, yet the second mode below is expected to glow as well.
    machine.bundles.Add("bare/templates/Bare/main/Anticipation/Glow.json", "{}");
    machine.Load("{}", R"({"free": {"type": "slot", "game_definition": {}}})");
    for (std::string mode : {"main", "free"}) {
        machine.hub.Dispatch<Project::SpinModeManager::ManageSpinModeSignal>(mode);
        machine.Spin(mode);
        machine.Answer(LandOn(Windows, R"("anticipation_reels": "....A")"));
        int frames = 0;
        // Counts the frames in which the effect exists while the spin is held. More than five
        // means that it stays for a while and does not just flash up.
        for (; machine.IsSpinning(); Frames())
            frames += machine.engine.FindByName("Glow") != nullptr;
        EXPECT_GT(frames, 5) << mode;
    }
}

TEST_F(ReelsTest, CollapseOutAndInAndShowTheResult) {
    int drops = 0, landings = 0;
    SignalHub::Global().AddListener<Audio::CollapseDroppingSoundSignal>(owner, [&] { ++drops; });
    SignalHub::Global().AddListener<Audio::CollapseLandingSoundSignal>(owner, [&] { ++landings; });
    struct Case {
        std::string_view options, more;
        int drops;
    };
    // Five reels of three make 15 symbols. Collapsing before the spin drops the old ones as well,
    // 15 + 15 = 30; otherwise the new ones alone make a sound. Cells that spin by themselves do
    // not change the sum.
    for (auto& [options, more, expectedDrops] :
         {Case{R"("collapse_before_spin": true, "collapse_gravity": 90)", "", 30},
          Case{R"("collapse_before_spin": false)", "", 15},
          Case{R"("collapse_before_spin": true)", R"(, "individual_reels": "Enabled")", 30}}) {
        machine.Load(
            fmt::format(R"({{"spin_experience": "collapsing", "collapse_options": {{{}}}{}}})", options, more));
        for (double frameTime : {FrameTime, 0.4}) {
            // The listeners live through all cases, so the counters start afresh for each spin.
            drops = landings = 0;
            Spin(LandOn(Windows));
            Frames(3);
            Stop(); // changes nothing
            Finish(frameTime);
            EXPECT_EQ(machine.Shown(), Windows) << options << more;
            EXPECT_EQ(drops, expectedDrops) << options << more;
            // Landing is heard for the symbols that come in, never for those that fall out, so it
            // is 15 in all cases.
            EXPECT_EQ(landings, 15) << options << more;
            auto symbols = machine.ReelAt(4).GetVisibleSymbols();
            // The middle symbol rests at the centre and the top one a cell above it, also when a
            // frame of 0.4 s would have carried them past.
            EXPECT_NEAR(symbols[1]->Position().y, 0, 0.001);
            EXPECT_NEAR(symbols[0]->Position().y, machine.ReelAt(4).Cell().y, 0.001);
        }
    }
}

TEST_F(ReelsTest, ThatCollapseWaitForTheServerAndFillWithoutIt) {
    machine.Load(R"({"spin_experience": "collapsing"})");
    machine.Spin();
    Advance(5);
    // The old symbols are gone and no new ones may fall before there is a result, so the windows
    // are empty.
    EXPECT_EQ(machine.Shown(), "");
    machine.hub.Dispatch<Slot::TerminateAllReelsSignal>();
    Finish();
    // Without a result the symbols are not known in advance. The length alone shows that all 15
    // places are filled.
    EXPECT_EQ(machine.Shown().size(), std::string_view(Windows).size());
    Spin(LandOn("BCD EFG HAB CDE F")); // too short
    Finish();
    EXPECT_EQ(heard, "0 1 2 3 4");
    // The last reel got one letter instead of three. What was given has to appear, and the rest is
    // open.
    EXPECT_TRUE(machine.Shown().starts_with("BCD EFG HAB CDE F")) << machine.Shown();
}

TEST_F(ReelsTest, AreRefusedWhereTheirDefinitionCouldNotBePlayed) {
    Log::Capture log;
    machine.Load();
    struct Case {
        std::string_view game, key;
    };
    // The log gathers messages over all cases, so every case needs a text that no earlier one has
    // produced.
    for (auto& [game, key] :
         {Case{R"({"number_of_reels": 0})", "number_of_reels: 0"},
          Case{R"({"number_of_reels": 7})", "number_of_reels is 7"},
          Case{R"({"reel_symbol_heights": null})", "reel_symbol_heights: 0 heights"},
          Case{R"({"reel_symbol_heights": [3]})", "reel_symbol_heights: 1 heights"},
          Case{R"({"reel_symbol_heights": [0, 0, 0, 0, 0]})", "reel_symbol_heights: 0 is"},
          Case{R"({"reel_spin_speeds": [0]})", "reel_spin_speeds: 0"},
          Case{R"({"turbo_options": [-1]})", "turbo_options"},
          Case{R"({"individual_reel_options": {"reel_slam_speeds": [-5]}})", "reel_slam_speeds"},
          Case{R"({"reel_start_rollback_info": {"rollup_duration": 2147483647}})", "rollup_duration"},
          Case{R"({"reel_endbounce_info": {"bounce_distance_above": 1e30}})", "bounce_distance_above"},
          Case{R"({"reel_endbounce_info": {"bounce_cycles": 2147483647}})", "bounce_cycles"},
          Case{R"({"collapse_options": {"collapse_gravity": -1}})", "collapse_gravity"}}) {
        // A bad definition is refused while loading, and the log names the key, so its author can
        // find it.
        EXPECT_THROW(machine.Load(game), std::runtime_error) << game;
        EXPECT_TRUE(log.Has(key)) << game;
    }
}

TEST_F(ReelsTest, LandAtTheLimitsOfWhatADefinitionMaySay) {
    // The slowest speed with the longest times, the fastest with no times or distances, and a slow
    // one with high turbo that travels ten cells in no time. The first tuple sets the type for the
    // other two.
    for (auto [speed, turbo, time, cells] :
         {std::tuple{1000, 0.1, 10000, 10}, {1000000, 100, 0, 0}, {1000, 100, 0, 10}})
        for (std::string_view kind : {"classic", "collapsing"}) {
            // The time also serves as the gravity, so two of the three rounds collapse with a
            // gravity of 0 and must land all the same.
            machine.Load(fmt::format(R"({{"spin_experience": "{0}", "reel_spin_speeds": [{1}], "turbo_options": [{2}],
                "collapse_options": {{"collapse_spacing_delay": {3}, "collapse_gravity": {3}}},
                "reel_start_rollback_info": {{"rollup_distance": {4}, "rollup_duration": {3}, "duration_of_acceleration": {3}}},
                "reel_endbounce_info": {{"deceleration_starting_displacement": {4}, "bounce_cycles": {4},
                    "bounce_distance_below": {4}, "bounce_distance_above": {4}, "bounce_duration_below": {3}}}}})",
                                     kind, speed, turbo, time, cells));
            Spin(LandOn(Windows));
            // A loop of its own, because Finish gives up after 20 s and the longest times take
            // more. 8000 frames of 2 s are the limit here.
            for (int frame = 0; frame < 8000 && machine.IsSpinning(); ++frame)
                Frames(1, 2);
            EXPECT_FALSE(machine.IsSpinning()) << kind << speed;
            EXPECT_EQ(machine.Shown(), Windows) << kind << speed;
        }
}

TEST_F(ReelsTest, SpinAgainWhenTheirMachineWasLoadedAnewMeanwhile) {
    machine.Load();
    // The machine is loaded anew in the middle of a spin, first while that still waits for the
    // server, then with its result already there.
    for (bool hasResult : {false, true}) {
        if (hasResult)
            machine.PlayRound(LandOn("AAA BBB CCC DDD EEE"));
        else
            machine.manager.OnSpinPressedAPI(nullptr);
        Advance(0.5);
        machine.Load();
        // Nothing of the interrupted spin may stay behind: a state other than idle, or a task
        // still held, would block the round that follows.
        EXPECT_EQ(machine.manager.State(), SignalManagerState::IDLE);
        EXPECT_FALSE(machine.IsSpinning()) << machine.manager.Barrier().Describe();
        machine.PlayRound(LandOn(Windows));
        Advance(5);
        EXPECT_EQ(machine.Shown(), Windows);
    }
}

// The sanitizers are the judge.
TEST_F(ReelsTest, SurviveTheMostExtremeNumbers) {
    Log::Capture log;
    machine.Load(
        R"({"paylines": [[{"reel_index": 1, "offset": 1}]], "win_celebration_options": {"show_animations": true,
        "show_paylines": true, "win_celebration_order": ["parallel"]}})");
    // The limits of 32 and 64 bits, kept as text so that they enter the JSON unchanged. The first
    // fills indices, coordinates, scales and counts, the second the amounts of coins.
    for (auto [number, coins] :
         {std::pair{"-2147483648", "-9223372036854775808"}, {"2147483647", "9223372036854775807"}}) {
        auto game = LandOn(Windows, fmt::format(R"("coins_won": {1}, "winning_paylines": [{0}], "is_free_spin": true,
            "winning_symbols": ["L.."], "win_results": [{{"starting_coins": -5, "coins_won": {1}, "winning_paylines": [{0}]}}],
            "expansions": [{{"reel": {0}, "fill_with_symbols": true, "symbol_replacements": [{{"y": {0}}}]}}],
            "explosions": [{{"x": {0}, "y": {0}, "symbol_replacements": [{{"x": {0}}}]}}],
            "randoms": [{{"x": {0}, "bounding_region": [{0}, {0}, 1, 1], "symbol_replacements": [{{"x": {0}}}]}}],
            "symbol_animations": [{{"reel_index": 2, "offset": {0}, "x_scale": {0}, "y_scale": 2}}],
            "roaming_symbols": [{{"old_x": {0}, "old_y": {0}, "new_x": 1, "new_y": {0}}}],
            "flags_enabled": [{{"flag_name": "hot", "rounds": {0}}}])",
                                                number, coins));
        // The extreme game comes twice, so the second meets whatever the first left behind. The
        // plain one at the end shows that the round got through both.
        machine.PlayRound(game + ", " + game + ", " + LandOn("AAA BBB CCC DDD EEE"));
        Advance(60, 0.1);
        EXPECT_EQ(machine.Shown(), "AAA BBB CCC DDD EEE");
    }
}
