/*
 * Checks how symbols are animated when they win or land, how winning ways are traced through the
 * grid, and how symbols are covered and faded. The fixture gives A a skeleton, lands a fixed grid
 * and notes the path of each symbol sound and the end of each win. Win sends the style and then
 * the winning lines, while other tests call the components on the grid directly. The notes are
 * emptied when read, so each check covers only what happened since the last.
 */
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "engine/wins/SymbolFadeAnimation.h"
#include "engine/wins/SymbolSpineAnimation.h"
#include "engine/wins/WaysWins.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/draw/SpriteRenderer.h"
#include "tests/engine/wins/WinMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;
namespace SDF = KVR::SlotEngine::Client::SDF;

namespace {

// A is a skeleton and H a wild; the others are pictures.
class SymbolAnimationTest : public WorldTest {
protected:
    SymbolAnimationTest() {
        // The lengths differ on purpose for the tests below: idle is the shortest at 0.4 seconds,
        // while winning and landing take 1.
        machine.bundles.Add("bare/skeletons/bare.json", R"({"bones": {"body": {}}, "animations": {
            "idle": {"length": 0.4, "move": {"body": {"scale": 1}}},
            "winning": {"length": 1, "move": {"body": {"scale": 2}}},
            "landing": {"length": 1, "move": {"body": {"scale": 2}}}}})");
        machine.bundles.Add("bare/templates/Bare/main/Symbols_Spine/a.json",
                            R"({"Skeleton": {"data": "bare"}, "SymbolHelper": {}, "SortingData": {}})");
        machine.Load();
        machine.Land("ABA HFG BAB CDE FGH", LineWins({}));
        // The grid is read after landing, since these are the objects that the signals are about;
        // a test that lands other windows has to read it again.
        for (int reel = 0; reel < 5; ++reel)
            symbols.push_back(machine.ReelAt(reel).GetVisibleSymbols());
        machine.Listen<Slot::AnimateSymbolCompleteSignal>(machine.hub, "over");
        SignalHub::Global().AddListener<Audio::SymbolSoundsSignal>(
            machine.Listener(), [this](const std::vector<SymbolSoundPlayData>& sounds, float) {
                for (auto& sound : sounds)
                    machine.Note(sound.Path);
            });
    }
    SymbolSpineAnimation& Skeletons() { return *machine.grid->Get<SymbolSpineAnimation>(); }
    SymbolPoolManager& Pool() { return *machine.grid->Get<SymbolPoolManager>(); }
    // A skeleton at rest is switched off, so an empty name means that nothing plays.
    static std::string Plays(SceneObject& symbol) {
        auto& skeleton = *symbol.Get<Skeleton>();
        return skeleton.IsEnabled() ? skeleton.Current(0)->Name() : "";
    }
    // Each line wins on its first two reels. The style is sent before the win, which does not
    // carry it. With no lines the win is empty, which still has to report its end.
    void Win(SymbolAnimationDisplayStyle style, std::vector<int> lines, std::vector<std::string> marks = {"..."}) {
        Params::WinningAnimationParams win;
        win.SymbolObjects = symbols;
        win.WinningSymbolLists = marks;
        win.WinningLines = lines;
        for (int line : lines)
            win.PaylineWinningSymbols[line] = "**...";
        win.PlaySymbolSounds = true;
        win.SpinMode = "main";
        machine.hub.Dispatch<Slot::SetSymbolAnimationStyleSignal>(style, "main");
        machine.hub.Dispatch<Slot::WinningAnimationSignal>(win);
    }

    // Skeletons show for 1.5 seconds, longer than the pictures need to grow and shrink once, so
    // that a test can tell which of the two a win is waiting for.
    WinMachine machine{*this, R"("spine_animation_duration": 1500, "scale_animation_loop_cycles": 1,
        "scale_animation_big_scale_duration": 500, "scale_animation_small_scale_duration": 300)",
                       R"("paytable": {"symbol_list": {"A": {"path": "a"}, "B": {"path": "b"}, "C": {"path": "c"},
            "D": {"path": "d"}, "E": {"path": "e"}, "F": {"path": "f"}, "G": {"path": "g"},
            "H": {"path": "wild", "substitutes_for": "ABCDEFG"}}})"};
    SymbolGrid symbols;
};

}

TEST_F(SymbolAnimationTest, AWinIsOverWhenPicturesAndSkeletonsAre) {
    Win(SymbolAnimationDisplayStyle::PARALLEL, {2}); // a skeleton and a wild
    EXPECT_EQ(machine.Heard(), "a");
    EXPECT_EQ(Plays(*symbols[0][0]), "winning");
    Advance(0.2);
    // The symbol below is not part of the line, so its size serves as the measure of a picture at
    // rest.
    EXPECT_GT(symbols[1][0]->LocalScale().x, symbols[1][1]->LocalScale().x);
    Advance(1.2);
    EXPECT_EQ(machine.Heard(), "") << "the pictures are done, the skeletons are not";
    EXPECT_EQ(symbols[1][0]->LocalScale().x, symbols[1][1]->LocalScale().x);
    Advance(0.2);
    EXPECT_EQ(machine.Heard(), "over");

    Win(SymbolAnimationDisplayStyle::SERIAL, {2, 1});
    EXPECT_EQ(machine.Heard(), "a, b");
    Advance(1.6);
    EXPECT_EQ(Plays(*symbols[0][0]), "") << "at rest while the next line shows";
    Advance(1.6);
    EXPECT_EQ(machine.Heard(), "over");

    // Stopping reports the end at once, and it must not be reported again when the animations
    // would have run out.
    Win(SymbolAnimationDisplayStyle::PARALLEL, {1, 2});
    machine.hub.Dispatch<Slot::StopAnimationSignal>();
    EXPECT_EQ(machine.Heard(), "over") << "sounds of several lines at once are left out";
    Advance(3);
    EXPECT_EQ(machine.Heard(), "");
    for (auto style : {SymbolAnimationDisplayStyle::DISABLED, SymbolAnimationDisplayStyle::SERIAL}) {
        Win(style, {});
        EXPECT_EQ(machine.Heard(), "over") << "nothing to animate";
    }
}

TEST_F(SymbolAnimationTest, OneRoundHoldsTheSpinUntilItEndsOrIsStopped) {
    auto& lion = *symbols[0][0];
    auto play = [&](const char* name) {
        machine.hub.Dispatch<Slot::PlayAnimationOneShotSignal>(symbols[0], std::vector<std::string>{name}, true, false);
    };
    auto isHeld = [&] { return machine.manager.Barrier().IsOutstanding<Slot::PlayAnimationOneShotSignal>(); };
    // An animation that the skeleton lacks must not hold the spin, as no end would ever come to
    // release it.
    play("unknown");
    EXPECT_FALSE(isHeld());
    // The round lasts as long as idle, 0.4 seconds, and not the full second of landing, so it is
    // over by 0.5.
    play("landing");
    EXPECT_EQ(Plays(lion), "landing");
    EXPECT_TRUE(isHeld());
    Advance(0.5); // as long as the first animation
    EXPECT_FALSE(isHeld());
    EXPECT_EQ(Plays(lion), "");

    play("landing");
    // At a turbo of zero the round never runs out, so the spin stays held. Stopping has to release
    // it all the same.
    SignalHub::Global().Dispatch<UI::SetTurboSpeedSignal>(0);
    Advance(5);
    EXPECT_TRUE(isHeld());
    machine.hub.Dispatch<Slot::StopAnimationSignal>();
    EXPECT_FALSE(isHeld());
    EXPECT_EQ(Plays(lion), "");
}

TEST_F(SymbolAnimationTest, LoopsOfAReelAreInStep) {
    auto &first = *symbols[0][0], &second = *symbols[0][2];
    auto& skeletons = Skeletons();
    // Adding to a reel that is not being synchronized is an error, as the end of this test shows,
    // so this has to come first.
    skeletons.StartSyncingAnimations(0);
    skeletons.AddSyncAnimation(0, first, {"landing"}, true, false);
    Advance(0.4);
    // The second symbol joins 0.4 seconds late and has to take over the time of the first instead
    // of starting from zero.
    skeletons.AddSyncAnimation(0, second, {"landing"}, true, false);
    auto time = [](SceneObject& symbol) { return symbol.Get<Skeleton>()->Current(0)->TimeInRound(); };
    EXPECT_NEAR(time(second), 0.4, 0.02);
    // The new speed applies to loops already running: 0.4 + 0.2 * 2 = 0.8, still within the round
    // of one second.
    skeletons.SetSyncAnimationSpeed(0, 2);
    Advance(0.2);
    EXPECT_NEAR(time(first), 0.8, 0.03);
    EXPECT_NEAR(time(second), time(first), 0.02);
    skeletons.RemoveSyncAnimation(0, first);
    EXPECT_EQ(Plays(first), "");
    skeletons.RemoveSyncAnimation(0, second);
    Log::Capture log;
    // Symbols are taken out before the reel stops, and this order logs no error. Adding one
    // afterwards does log one.
    skeletons.StopSyncingAnimations(0);
    EXPECT_EQ(log.Count(Log::Level::Error), 0);
    skeletons.AddSyncAnimation(0, first, {"landing"}, true, false);
    EXPECT_EQ(log.Count(Log::Level::Error), 1);
}

TEST_F(SymbolAnimationTest, WaysAreTracedFromTheFirstReel) {
    struct Case {
        const char *what, *windows;
        std::vector<std::string> marks;
        std::string ways; // the symbol that each pays for, and its length
    };
    // Only W marks count, and a way breaks off at the first reel that has none. With one, two and
    // one marks there are 1 * 2 * 1 = 2 ways. In the wild case the third reel marks B and C, but
    // the C on the second reel has already settled what the wild stands for, so only c3 remains. A
    // list of marks that is too short counts as unmarked from there on.
    for (auto& [what, windows, marks, expected] :
         {Case{"one way", "BCD BFG BAC CDE FGH", {"W..", "W..", "W..", "...", "..."}, "b3"},
          Case{"two on the second reel", "BCD BBG BAC CDE FGH", {"W..", "WW.", "W..", "...", "..."}, "b3 b3"},
          Case{"a wild stands for what follows", "HCD CFG BCA CDE FGH", {"W..", "W..", "WW.", "...", "..."}, "c3"},
          Case{"wilds alone", "HCD HFG BCA CDE FGH", {"W..", "W..", "...", "...", "..."}, "wild2"},
          Case{"nothing on the second reel", "BCD CFG BCA CDE FGH", {"W..", "...", "W..", "...", "..."}, "b1"},
          Case{"scatters", "BCD BFG BCA CDE FGH", {"S..", "S..", "S..", "...", "..."}, ""},
          Case{"too few marks", "BCD BFG BCA CDE FGH", {"W"}, "b1"}}) {
        machine.Land(windows, LineWins({}));
        SymbolGrid grid;
        for (int reel = 0; reel < 5; ++reel)
            grid.push_back(machine.ReelAt(reel).GetVisibleSymbols());
        std::string ways;
        // Each way is written as the path of the symbol it pays for and the number of reels it
        // spans. A way of wilds alone pays as the wild itself.
        for (auto& way : TraceWays(grid, marks, Pool(), "main"))
            ways += fmt::format("{}{}{}", ways.empty() ? "" : " ",
                                Pool().GetPath("main", PayingSymbol(way, Pool(), "main")->Name()), way.size());
        EXPECT_EQ(ways, expected) << what;
    }
}

TEST_F(SymbolAnimationTest, OneSymbolCoversSeveralCells) {
    auto& topLeft = *symbols[1][0];
    // Positions count from 1: the first entry starts at reel 2, row 1, and covers 2 reels by 3
    // rows, up to symbols[2][2]. The second starts at reel 5 and would need a sixth, so it hides
    // nothing.
    machine.hub.Dispatch<Slot::BigSymbolAnimationSignal>(
        symbols, std::vector<SDF::SymbolAnimation>{{2, 1, 2, 3}, {5, 3, 2, 2}}, "main");
    EXPECT_FALSE(topLeft.IsActive());
    EXPECT_FALSE(symbols[2][2]->IsActive());
    EXPECT_TRUE(symbols[4][2]->IsActive()) << "one that reaches beyond the grid is left out";
    // The covered symbols are only switched off, so the clean-up has to switch them on again
    // before the reels are used further.
    SignalHub::Global().Dispatch<UI::ReelCleanUpSignal>();
    EXPECT_TRUE(topLeft.IsActive());
    EXPECT_TRUE(symbols[2][2]->IsActive());
}

TEST_F(SymbolAnimationTest, SymbolsFade) {
    auto& fades = SceneObject::Create("Fades").Add<SymbolFadeAnimation>();
    auto& symbol = *symbols[1][1];
    auto alpha = [&] { return symbol.Get<SpriteRenderer>()->Alpha(); };
    int finished = 0;
    // The symbol is made invisible ahead of time, so that it does not flash up before its fade
    // begins.
    fades.PrepareFadeInAnimation(symbol);
    EXPECT_EQ(alpha(), 0);
    fades.StartFadeInAnimation(symbol, [&] { ++finished; });
    Advance(1.1);
    EXPECT_EQ(alpha(), 1);
    EXPECT_EQ(finished, 1);
    fades.StartFadeOutAnimation(symbol, [&] { ++finished; });
    Advance(0.5);
    // Stopping freezes the fade where it is and drops its callback, so finished stays at 1. The
    // symbol remains half faded until it is reset.
    fades.StopFadeAnimation();
    float stopped = alpha();
    Advance(1);
    EXPECT_EQ(alpha(), stopped);
    EXPECT_EQ(finished, 1);
    fades.ResetAnimation(symbol);
    EXPECT_EQ(alpha(), 1);
}
