/*
 * Lets expanding, exploding and random wilds change a landed window and checks how long the spin
 * is held up, what the grid shows in the end and what the app is told. Play first waits for the
 * reels and then sends the pre-win signal that starts the wilds. The machine counts as spinning
 * again until they are done, and that time is the result. Every test uses the same set of wilds,
 * played to the end or stopped early.
 */
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "tests/engine/reels/ReelMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

class WildsTest : public WorldTest {
protected:
    WildsTest() { machine.AddSquares(); }

    // Seconds until the spin may go on.
    double Play(std::string_view wilds, double stopAfter = 1000) {
        machine.Spin();
        machine.Answer(LandOn("AAA BBB CCC DDD EEE", wilds));
        // The reels' own time must not be counted, so the clock starts after they have stopped.
        while (machine.IsSpinning())
            Frames();
        double start = Time::Now();
        machine.hub.Dispatch<Slot::DisplayPreWinsStage2Signal>();
        // The stop is sent in each frame once the time is over. With 0 that is from the second
        // frame on, as no time has passed in the first; the default is far longer than any of
        // these wilds take.
        for (; machine.IsSpinning(); Frames())
            if (Time::Now() - start > stopAfter) machine.hub.Dispatch<Slot::StopDisplayingPreWins2Signal>();
        return Time::Now() - start;
    }

    ReelMachine machine{*this};
};

// Positions count from 1. Reel 3 is filled with H, while the expansion on reel 1 names no
// replacements and changes nothing there. The G at row 9 lies below the grid and is ignored, and
// the F with a tag is laid over the first A instead of replacing it.
constexpr auto All = R"(
    "expansions": [{"reel": 3, "fill_with_symbols": true, "added_symbol": "H", "symbol_replacements":
                        [{"y": 1, "symbol": "H"}, {"y": 2, "symbol": "H"}, {"y": 3, "symbol": "H"}]},
                   {"reel": 1, "added_symbol": "H"}],
    "explosions": [{"x": 5, "y": 2, "symbol_replacements": [{"x": 5, "y": 1, "symbol": "G"}, {"x": 4, "y": 9, "symbol": "G"}]}],
    "randoms": [{"symbol_replacements": [{"x": 2, "y": 3, "symbol": "F"}, {"x": 1, "y": 1, "symbol": "F", "tag": true}]}])";

}

TEST_F(WildsTest, ComeOneAfterTheOtherOrAtOnce) {
    struct Case {
        std::string_view what, game, wilds;
        double seconds;
        std::string_view shown;
    };
    // At once, the wait is that of the longest intro, 300 ms against 200, and wilds_duration adds
    // nothing to it.
    for (auto& [what, game, wilds, seconds, shown] :
         {Case{"none", "{}", "", 0, "AAA BBB CCC DDD EEE"},
          Case{"in turn",
               R"({"wilds_duration": 500, "expanding_wilds_intro_length": 300, "exploding_wilds_intro_length": 200,
                   "random_wilds_animation_style": {"animation_style": "serial", "reveal_delay": 100,
                                                    "delay_between_reveals": 200}})",
               All, 2.0, "FAA BBF HHH DDD GEE"},
          Case{"together",
               R"({"sequential_wilds": false, "wilds_duration": 500, "expanding_wilds_intro_length": 300,
                   "exploding_wilds_intro_length": 200})",
               All, 0.3, "FAA BBF HHH DDD GEE"}}) {
        machine.Load(game);
        EXPECT_NEAR(Play(wilds), seconds, 0.05) << what;
        // A symbol that is laid over another one leaves it in its place.
        auto& first = *machine.ReelAt(0).GetVisibleSymbols()[0];
        bool hasTag = !wilds.empty();
        EXPECT_EQ(first.Find("F") != nullptr, hasTag) << what;
        auto orderOf = [](SceneObject& symbol) { return symbol.Get<SymbolHelper>()->SymbolRenderer()->Order(); };
        Frames();
        // The symbol on top has to be drawn later than the one it covers, or it could not be seen.
        if (hasTag) EXPECT_GT(orderOf(*first.Find("F")), orderOf(first)) << what;
        std::string expected(shown);
        // Shown() reads the symbol of the reel and not the one laid over it, so the first F of the
        // table counts as an A.
        if (hasTag) expected[0] = 'A';
        EXPECT_EQ(machine.Shown(), expected) << what;
        // Stopping may shorten the show but not change its outcome, so the same grid is expected
        // after almost no time.
        EXPECT_LT(Play(wilds, 0), 0.05) << what << ", stopped";
        EXPECT_EQ(machine.Shown(), expected) << what << ", stopped";
    }
}

TEST_F(WildsTest, TellTheAppWhatIsToCome) {
    machine.Load(R"({"random_wilds_animation_style": {"reveal_delay": 500, "delay_between_reveals": 200}})");
    Owner owner;
    std::string heard;
    SignalHub::Global().AddListener<API::RandomWildGroupSignal>(
        owner, [&](int group, const Box&, const Box&, const std::vector<Box>& cells,
                   const KVR::SlotEngine::Client::SDF::RandomWildsAnimationStyle*,
                   bool) { heard += fmt::format("group {} of {}", group, cells.size()); });
    SignalHub::Global().AddListener<API::RandomWildSymbolSignal>(
        owner, [&](int, const Box& cell, float seconds, bool fast) {
            EXPECT_GT(cell.Width(), 0);
            heard += fmt::format(", {:.1f}{}", seconds, fast ? "!" : "");
        });
    Play(All);
    // The first symbol comes after the reveal delay of 500 ms and the next 200 ms later. Both
    // belong to one group of two cells, which is announced before them.
    EXPECT_EQ(heard, "group 1 of 2, 0.5, 0.2");
    heard.clear();
    Play(All, 0.1);
    // After an early stop the second symbol alone is marked as fast, and the seconds it is given
    // remain the same.
    EXPECT_EQ(heard, "group 1 of 2, 0.5, 0.2!");
}
