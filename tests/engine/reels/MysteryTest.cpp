/*
 * Checks how mystery symbols turn into what they hide: how long it takes, in which order, and what
 * is seen before, during and after. Reveal() lands a result and starts the stage before the wins,
 * which is where the symbols turn; the test then lets it finish or cuts it short. Shown() gives
 * the names of the symbols on the reels, while Seen() also counts those lying over them, so
 * leftovers are noticed.
 */
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "tests/engine/reels/ReelMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

// Four tiles land and each has a change: "MBM" with "A.H" becomes "ABH" and "MMC" with "GF.A"
// becomes "GFC". The fourth mark of "GF.A" lies beyond the three rows. Empty, dotted and absent
// entries leave their reels as they are.
constexpr auto Landed = "MBM MMC CCC DDD EEE", Revealed = "ABH GFC CCC DDD EEE";
constexpr auto Changes = R"("post_spin_changes": {"changed_symbols": ["A.H", "GF.A", "", "..."]})";

class MysteryTest : public WorldTest {
protected:
    MysteryTest() {
        machine.AddSquares();
        machine.AddAnimated("tile", "symbol/mystery", "Animated", "Mystery");
        machine.AddAnimated("coin", "coin", "Valued");
    }
    // The path decides whether M is a plain square ("a") or the animated tile. Further members
    // follow the paytable directly, so that text has to begin with a comma.
    void Load(std::string_view options, std::string_view path = "a", std::string_view more = "") {
        machine.Load(fmt::format(R"({{"transformation_options": {{{}}}, "paytable": {{"symbol_list": {{
            "M": {{"path": "{}", "is_random_wild": true}}, "V": {{"path": "coin"}}}}}}{}}})",
                                 options, path, more));
    }
    // Returns while the symbols are still turning. Finish() here waits only for the reels; callers
    // need another one to see the end of the reveal.
    void Reveal(const std::string& result) {
        machine.Spin();
        machine.Answer(result);
        machine.Finish();
        machine.hub.Dispatch<Slot::DisplayPreWinsStage1Signal>();
    }
    // Symbols that can be seen, those beside and over the reels too.
    int Seen() const {
        auto all = machine.engine.GetAllInChildren<SymbolHelper>();
        return int(std::ranges::count_if(all, [](auto* symbol) { return symbol->SymbolRenderer()->Alpha() > 0.99f; }));
    }

    ReelMachine machine{*this};
};

}

TEST_F(MysteryTest, SymbolsTurnAtOnceOrInTurn) {
    struct Case {
        std::string_view options, path, more;
        double seconds;
        std::string_view order; // of the cells that were reported, as reel and row
    };
    Owner owner;
    std::string heard;
    SignalHub::Global().AddListener<API::RandomWildDisplayedSignal>(owner, [&](const Vec3& place) {
        // The origin is the middle cell of 5 reels by 3 rows, and y grows upwards. A place two
        // cells to the left and one up gives reel -2 + 2 = 0 and row 1 - 1 = 0, written "00".
        Vec2 cell = machine.ReelAt(0).Cell();
        heard += fmt::format("{}{} ", std::lround(place.x / cell.x) + 2, 1 - std::lround(place.y / cell.y));
    });
    // In turn, four squares of 200 ms take 0.8 seconds. Animated tiles keep their own 0.55 seconds
    // whatever reveal_duration says, so four of them take 2.2. The order runs down each reel, or
    // along the rows with horizontal_reveal.
    for (auto& [options, path, more, seconds, order] :
         {Case{"", "a", "", 1, ""}, Case{R"("reveal_duration": 5000)", "tile", "", 0.55, ""},
          Case{R"("sequential_reveal": true, "reveal_duration": 200, "delayed_reveal": true)", "a", "", 0.8,
               "00 02 10 11 "},
          Case{R"("sequential_reveal": true, "horizontal_reveal": true)", "tile", "", 2.2, "00 10 11 02 "},
          Case{"", "tile", R"(, "spin_experience": "collapsing")", 0.55, ""}}) {
        Load(options, path, more);
        int atRest = Seen();
        heard.clear();
        Reveal(LandOn(Landed, Changes));
        // The four hidden symbols are normally visible together with the tiles from the start.
        // With delayed_reveal they aren't there yet, so nothing is added.
        EXPECT_EQ(Seen(), atRest + (options.find("delayed") == options.npos ? 4 : 0)) << options;
        EXPECT_NEAR(machine.Finish(), seconds, 0.08) << options;
        EXPECT_EQ(machine.Shown(), Revealed) << options;
        EXPECT_EQ(heard, order) << options;

        Reveal(LandOn(Landed, Changes));
        Advance(0.3);
        // Breaking off has to finish the reveal at once: no frame passes before the checks, and
        // the result is the same as after waiting.
        machine.hub.Dispatch<Slot::StopDisplayingPreWinsSignal>();
        EXPECT_FALSE(machine.IsSpinning()) << options;
        EXPECT_EQ(machine.Shown(), Revealed) << options;
        Reveal(LandOn(Landed)); // the same objects again, none of them faded or hidden
        EXPECT_FALSE(machine.IsSpinning());
        EXPECT_EQ(Seen(), atRest) << options;
    }
}

TEST_F(MysteryTest, ATagFadesInAndBringsItsValue) {
    Log::Capture log;
    Load(R"("reveal_sound": "poof")");
    Owner owner;
    std::string sound;
    SignalHub::Global().AddListener<Audio::SymbolTransformationSoundSignal>(
        owner, [&](const std::string& name) { sound += name; });
    // Written out instead of using LandOn(), because the final symbols differ from those that
    // land. The tagged first cell keeps its M and gets the V with its value laid over it, while
    // the unknown "?" must only be logged.
    Reveal(R"({"reel_symbols": ["AMBM", "AAAA", "AAAA", "AAAA", "AAAA"], "final_reel_symbols": ["AVB?"],
        "prize_values": [["500"]], "post_spin_changes": {"changed_symbols": ["V.?"], "tagged_symbols": ["T"]}})");
    auto& tag = *machine.ReelAt(0).GetVisibleSymbols()[0]->Get<SymbolHelper>()->taggedSymbol->Get<SymbolHelper>();
    EXPECT_EQ(tag.SymbolRenderer()->Alpha(), 0);
    machine.Finish();
    EXPECT_EQ(tag.SymbolRenderer()->Alpha(), 1);
    EXPECT_EQ(tag.ValueText(), "500");
    EXPECT_TRUE(machine.Shown().starts_with("MB"));
    EXPECT_EQ(sound, "poof");
    EXPECT_TRUE(log.Has("ERROR: Mystery Symbol: ?"));
}

TEST_F(MysteryTest, WildsComeOverWhatWasRevealed) {
    Load("");
    // Reel 1, row 1 is changed twice: the tile turns into A, then the replacement puts D over it.
    // "DBH" instead of "ABH" shows that the replacement comes last.
    machine.PlayRound(LandOn(
        Landed, Changes + std::string(R"(, "randoms": [{"symbol_replacements": [{"x": 1, "y": 1, "symbol": "D"}]}])")));
    Advance(6);
    EXPECT_EQ(machine.Shown(), "DBH GFC CCC DDD EEE");
}
