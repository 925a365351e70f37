/*
 * Plays spins against made-up server results and checks which symbols stay on the grid, where they
 * move and what is left of them afterwards. Load describes the game, Start, Play or PlayRound feed
 * in results, and the tests then step frames and compare the grid as text: a word for each of the
 * five reels, a letter for each row from the top. Stuck symbols carry over from one spin to the
 * next, so the order of the rounds within a test matters.
 */
#include "engine/core/api/Engine.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/UI.h"
#include "engine/reels/mechanics/StuckSymbol.h"
#include "engine/reels/mechanics/SymbolRoaming.h"
#include "engine/reels/stage/GameCamera.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/text/Text.h"
#include "tests/engine/reels/ReelMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

// Plain holds no W and no V, so one that Stuck() reports after this window was not put there by
// the window itself.
constexpr auto Plain = "AAA BBB CCC DDD EEE", Nothing = "... ... ... ... ...";
// An empty list is not the same as no list: with it the stuck symbols stay, while a result without
// the key releases them, unless the game has permanent_wilds.
constexpr auto Keep = R"("newly_stuck_symbols": [])";

class StickyTest : public WorldTest {
protected:
    StickyTest() {
        machine.AddSquares();
        machine.AddAnimated("wild", "symbol/wild", "Sticky");
        machine.AddAnimated("coin", "coin", "Valued");
    }
    // The text in wild goes inside the entry of W, and more goes behind the paytable at the top
    // level. Both follow a finished value, so each must be empty or begin with a comma.
    void Load(std::string_view more = "", std::string_view wild = "") {
        machine.Load(fmt::format(R"({{"paytable": {{"symbol_list": {{"W": {{"path": "wild"{}}},
                                     "V": {{"path": "coin", "value": [{{"coin_pay": 1}}]}}}}}}{}}})",
                                 wild, more),
                     R"({"free": {"type": "slot", "game_definition": {}}})");
    }
    // Returns while the reels are still turning, for tests that watch what happens before the spin
    // is over.
    void Start(std::string_view windows, std::string_view more) {
        machine.Spin();
        machine.Answer(LandOn(windows, more));
    }
    // Runs a spin to its end and sends the pre-win stage by hand before it reads the grid.
    std::string Play(std::string_view windows, std::string_view more = "") {
        Start(windows, more);
        machine.Finish();
        machine.hub.Dispatch<Slot::DisplayPreWinsStage2Signal>();
        return machine.Stuck();
    }
    // Counts reels and rows from 0, whereas the server's roaming moves count from 1. The cell must
    // hold a stuck symbol, because the pointer from the table is dereferenced unchecked.
    StuckSymbol& StuckAt(std::size_t reel, int row) {
        StickySymbolController::Table table;
        machine.hub.Dispatch<Slot::GetStickySymbolsSignal>("main", table);
        return *table.at(reel).at(row);
    }
    bool IsBetLocked() const { return machine.manager.IsBetLockedBySpecialFeature(); }
    // A wild in the middle of the second reel.
    SceneObject& StickWild() {
        Play("AAA BWB CCC DDD EEE", R"("newly_stuck_symbols": ["...", ".W."])");
        return StuckAt(1, 1).Object();
    }
    // The first move takes the wild of StickWild, at 2, 2 when counted from 1, to the given cell:
    // Move(4, 3) ends as "... ... ... ..W ...". The second starts from a cell where nothing is
    // stuck and must do no harm. Keep comes first so that the wild is not released.
    static std::string Move(int x, int y) {
        return fmt::format(R"({}, "roaming_symbols": [{{"old_x": 2, "old_y": 2, "new_x": {}, "new_y": {}}},
                                                      {{"old_x": 4, "old_y": 1, "new_x": 1, "new_y": 1}}])",
                           Keep, x, y);
    }

    Owner owner;
    ReelMachine machine{*this};
};

}

TEST_F(StickyTest, SymbolsStayUntilTheServerReleasesThem) {
    Load();
    std::vector<Box> places;
    SignalHub::Global().AddListener<API::StuckSymbolsSignal>(owner,
                                                             [&](const std::vector<Box>& news) { places = news; });
    auto& wild = StickWild();
    ASSERT_EQ(places.size(), 1u);
    EXPECT_EQ(places[0].Center(), wild.Position().XY());
    EXPECT_EQ(wild.Get<Skeleton>()->Current(0)->Name(), "stuck") << "the spin has waited for it to stick";
    EXPECT_TRUE(wild.Find("StuckPlate")->IsActive());
    EXPECT_TRUE(IsBetLocked());

    EXPECT_EQ(Play(Plain, Keep), "... .W. ... ... ...");
    Log::Capture log;
    // The W names a cell where the window shows an A, and the .A. names the cell that is stuck
    // already. Both are logged, yet the W sticks and the old wild stays.
    EXPECT_EQ(Play(Plain, R"("newly_stuck_symbols": ["W", ".A."], "remove_stuck_symbols": true)"),
              "W.. .W. ... ... ...");
    EXPECT_TRUE(log.Has("Possible mismatch") && log.Has("we already had"));
    EXPECT_FALSE(IsBetLocked());
    // The release takes effect with the next spin: until then the symbols are still stuck,
    // although the bet is free again. The wild then goes back to being an ordinary symbol of its
    // reel, masked and without its plate.
    machine.Spin();
    EXPECT_EQ(machine.Stuck(), Nothing);
    EXPECT_EQ(wild.Get<Skeleton>()->GetMaskMode(), MaskMode::Inside);
    EXPECT_FALSE(wild.Find("StuckPlate")->IsActive());
    // The open spin has to be finished before StickWild can start another.
    machine.Answer(LandOn(Plain));
    machine.Finish();

    StickWild();
    EXPECT_EQ(Play(Plain), Nothing) << "the result says nothing of them";
    EXPECT_FALSE(IsBetLocked());
}

TEST_F(StickyTest, LastingWildsComeWithTheNextSpinAndOutliveOtherModes) {
    Load(R"(, "permanent_wilds": {})");
    // Delayed symbols are not on the grid in their own round, but they lock the bet at once.
    EXPECT_EQ(Play(Plain, R"("delayed_stuck_symbols": ["", "", "W.W"])"), Nothing);
    EXPECT_TRUE(IsBetLocked());
    EXPECT_EQ(Play(Plain), "... ... W.W ... ...");
    machine.hub.Dispatch<Project::SpinModeManager::ManageSpinModeSignal>("free");
    EXPECT_EQ(machine.Stuck(), Nothing);
    // Loaded while the other mode is shown, so nothing appears yet. Back in main the list stands
    // in place of the old W.W and is not added to it.
    SignalHub::Global().Dispatch<UI::LoadStickySymbolsSignal>(std::vector<std::string>{"W"});
    EXPECT_EQ(machine.Stuck(), Nothing);
    machine.hub.Dispatch<Project::SpinModeManager::ManageSpinModeSignal>("main");
    GameCamera::GetCamera()->SetSize(2 * Camera::DefaultSize);
    Frames(2);
    EXPECT_EQ(machine.Stuck(), "W.. ... ... ... ...") << "also on a grid that has moved";
}

TEST_F(StickyTest, AfterItsWinAStuckSymbolLoopsAgain) {
    Load(
        R"(, "paylines": [[{"reel_index": 2, "offset": 2}]], "win_celebration_options": {"show_animations": true, "win_celebration_order": ["parallel"]})");
    // The same skeleton is watched through both rounds, so the stuck symbol must remain the same
    // object.
    auto& skeleton = *StickWild().Get<Skeleton>();
    machine.PlayRound(LandOn(Plain, Keep + std::string(R"(, "coins_won": 5, "winning_paylines": [1],
        "payline_winning_symbols": {"1": "*"}, "winning_symbols": ["...", ".L."],
        "win_results": [{"coins_won": 5, "winning_paylines": [1], "winning_symbols": ["...", ".L."]}])")));
    while (!machine.manager.IsDiplayingWins())
        Frames();
    Advance(0.5);
    EXPECT_EQ(skeleton.Current(0)->Name(), "animation");
    // A round without a win has to bring back the stuck loop. The mask stays off because the
    // symbol is still held; a released one is masked again.
    machine.PlayRound(LandOn(Plain, Keep));
    Advance(0.5);
    EXPECT_EQ(skeleton.Current(0)->Name(), "stuck");
    EXPECT_TRUE(skeleton.IsEnabled());
    EXPECT_EQ(skeleton.GetMaskMode(), MaskMode::None);
}

TEST_F(StickyTest, RespinsHoldTheirCoinsWithTheirValues) {
    // There are fifteen stop times, one for each cell of five reels by three rows, as each cell
    // spins by itself in the respins.
    Load(R"(, "individual_reels": "Conditional", "individual_reel_options": {"reel_stop_times":
        [900, 900, 900, 900, 900, 900, 900, 900, 900, 900, 900, 900, 900, 900, 900]})");
    constexpr auto highlight = R"("highlight_options": {"highlighted_symbols": "V", "replacement_symbol": "H"})";
    // One round of three results: the first holds two coins, the first respin adds the one in the
    // middle of the second reel, and the last respin adds none.
    machine.PlayRound(
        LandOn("VAA BBB CCC DDD EEV", R"("respins_awarded": 2, "respin_count": 2,
                          "newly_stuck_symbols": ["V..", "", "", "", "..V"], "prize_values": [["100"], [], [], [], ["", "", "MINI"]])") +
        "," +
        LandOn("VAA BVB CCC DDD EEV", fmt::format(R"("respin_index": 1, "respin_count": 2, "individual_reels": true,
                          "newly_stuck_symbols": ["...", ".V."], "prize_values": [["100"], ["", "700"]], {})",
                                                  highlight)) +
        "," +
        LandOn("VAA BVB CCC DDD EEV",
               fmt::format(R"("respin_index": 2, "respin_count": 2, "individual_reels": true, {})", Keep)));
    // If the state were not SPINNING after these frames, the loop below would end at once and
    // check nothing.
    Frames(2);
    while (machine.manager.State() == SignalManagerState::SPINNING) {
        EXPECT_EQ(machine.Stuck(), Nothing) << "all at once, after the reels";
        Frames();
    }
    int respin = 0, sounds = 0;
    // The count starts anew with each respin, so what is checked at the end belongs to the last
    // one alone.
    SignalHub::Global().AddListener<API::RespinStartSignal>(owner, [&](int index, int) { respin = index, sounds = 0; });
    SignalHub::Global().AddListener<Audio::ReelEndSoundSignal>(owner, [&] { ++sounds; });
    // The limit of 1000 frames turns a respin that does not come into a failed check instead of an
    // endless loop.
    for (int i = 0; i < 1000 && respin < 2; ++i)
        Frames();
    EXPECT_EQ(machine.Stuck(), "V.. .V. ... ... ..V");
    Advance(0.3);
    // Cells are numbered down each reel, so 4 is 1 * 3 + 1, the middle of the second reel, where a
    // coin is held.
    EXPECT_EQ(machine.grid->GetFrameData("main")->individualReels[4]->GetReelState(), Reel::LOCKED);
    machine.manager.OnStopPressed();
    Advance(5);
    EXPECT_EQ(sounds, 1) << "although the last cell does not spin";
    auto valueAt = [this](std::size_t reel, int row) { return StuckAt(reel, row).Get<SymbolHelper>()->ValueText(); };
    // The prizes of the server replace what the paytable's coin_pay would give, and they may be
    // words as well as numbers.
    EXPECT_EQ(valueAt(0, 0) + valueAt(1, 1) + valueAt(4, 2), "100700MINI");
    // Kept as a reference past the release, to see that the label gets its usual font back.
    auto& label = *StuckAt(0, 0).Get<SymbolHelper>()->ValueLabel();
    EXPECT_EQ(label.FontName(), "Prefabs/StuckSymbolFont");
    EXPECT_FALSE(IsBetLocked());

    machine.PlayRound(LandOn(Plain));
    EXPECT_EQ(machine.Shown(), "VHH HVH HHH HHH HHV") << "what lay below them";
    EXPECT_EQ(label.FontName(), "display");
    Advance(5);
    EXPECT_EQ(machine.Shown(), Plain) << "the highlight is over";
    EXPECT_EQ(machine.Stuck(), Nothing);
    EXPECT_EQ(machine.engine.GetAllInChildren<SymbolHelper>().size(), 30u) << "none is hidden, none left over";
}

// --- roaming

TEST_F(StickyTest, AWildRoamsWhereItMayAndEndsWhereTheServerSays) {
    struct Case {
        std::string_view wild;
        Box area; // in cells from where it starts
    };
    // The wild starts on the second reel in the middle row, so horizontally it can go one cell
    // left and three right. In the last case the expected area leaves out the first reel with 0.5,
    // the fourth with 0, the fifth, which has no weight, and the bottom row with 0.
    for (auto& [wild, area] :
         {Case{R"(, "roaming_type": "horizontal")", {{-1, 0}, {3, 0}}},
          Case{R"(, "roaming_type": "vertical")", {{0, -1}, {0, 1}}},
          Case{R"(, "roaming_type": "orthogonal", "roaming_destination_reel_weights": [0.5, 1, 1, 0],
                    "roaming_destination_row_weights": [1, 1, 0], "roam_speed": 30000)",
               {{0, 0}, {1, 1}}}}) {
        Load("", wild);
        auto& symbol = StickWild();
        Vec2 start = symbol.Position().XY(), cell = machine.ReelAt(0).Cell();
        Box seen;
        // No answer is given yet, so the wild roams freely while the reels wait for the server.
        machine.Spin();
        for (int frame = 0; frame < 300; ++frame, Frames())
            seen.Include(Vec2{(symbol.Position().x - start.x) / cell.x, (symbol.Position().y - start.y) / cell.y});
        // The limits must be reached as well as kept, hence a check for nearness on all four
        // sides.
        for (float off :
             {seen.min.x - area.min.x, seen.min.y - area.min.y, seen.max.x - area.max.x, seen.max.y - area.max.y})
            EXPECT_NEAR(off, 0, 0.1) << wild;
        // The server's cell counts even where the wild could not have roamed by itself: the
        // horizontal one changes its row here and the vertical one its reel.
        machine.Answer(LandOn(Plain, Move(4, 3)));
        machine.Finish();
        EXPECT_EQ(machine.Stuck(), "... ... ... ..W ...") << wild;
        EXPECT_EQ(&StuckAt(3, 2).Object(), &symbol);
    }
}

TEST_F(StickyTest, ARoamingWildTakesItsTimeUnlessThePlayerIsInAHurry) {
    // Returns the seconds from the landing of the fifth reel, where the wild is headed, to the
    // wild's arrival.
    auto afterItsReel = [this](std::string_view state, double stopAfter) {
        Load("", fmt::format(R"(, "roaming_type": "orthogonal", "roaming_wilds_stop_time": 2000,
                                  "roaming_wilds_stop_state": "{}")",
                             state));
        auto& roaming = StickWild().GetOrAdd<SymbolRoaming>();
        // The flag belongs to the one engine and would otherwise carry over from an earlier call.
        Engine::Get().IsStopPressedForTheTurn = false;
        Start(Plain, Move(5, 1));
        while (machine.ReelAt(4).GetReelState() != Reel::IDLE)
            Frames();
        double landed = Time::Now();
        for (; roaming.IsOnItsWay(); Frames()) {
            EXPECT_EQ(machine.IsSpinning(), state == "after_spin_ends");
            if (Time::Now() - landed > stopAfter) Engine::Get().StopPressed();
        }
        EXPECT_FALSE(machine.IsSpinning());
        EXPECT_EQ(machine.Stuck(), "... ... ... ... W..");
        return Time::Now() - landed;
    };
    // The stop time of 2000 ms counts in the second call only. In the first the wild arrives with
    // the reels, and in the third the player's stop after 0.5 seconds ends the wait.
    EXPECT_LT(afterItsReel("simultaneously_with_spin_ending", 9), 0.2);
    EXPECT_NEAR(afterItsReel("after_spin_ends", 9), 2, 0.2);
    EXPECT_NEAR(afterItsReel("after_spin_ends", 0.5), 0.5, 0.1);
}

TEST_F(StickyTest, NoMoveLeavesAWildRoaming) {
    Log::Capture log;
    struct Case {
        std::string_view what, game;
        std::string result;
        long wilds;
    };
    // A move to 0, 0 takes the wild away, while a cell past the last row or reel leaves it on the
    // grid. An empty result has no list of stuck symbols and so releases it.
    for (auto& [what, game, result, wilds] :
         {Case{"off the grid", "", Move(0, 0), 0}, Case{"below the grid", "", Move(2, 9), 1},
          Case{"beside the grid", "", Move(9, 1), 1}, Case{"not named", "", Keep, 1}, Case{"released", "", "", 0},
          Case{"on reels that collapse", R"(, "spin_experience": "collapsing")", Move(3, 1), 1}}) {
        Load(game, R"(, "roaming_type": "horizontal")");
        StickWild();
        Play(Plain, result);
        Advance(1.1);
        EXPECT_EQ(std::ranges::count(machine.Stuck(), 'W'), wilds) << what;
        EXPECT_EQ(long(machine.engine.GetAllInChildren<StuckSymbol>().size()), wilds) << what;
    }
}

// Sticking, roaming and a reveal in one round: the player stops it, spins into it, or leaves, at any moment.
TEST_F(StickyTest, NothingIsLeftOverWheneverARoundIsCutShort) {
    Log::Capture log;
    constexpr auto roams = R"(, "roaming_type": "orthogonal")";
    Load("", roams);
    // The second result moves the wild, releases it and changes two symbols of the first reel, so
    // that a cut can fall into any of these.
    auto round =
        LandOn("AAA BWB CCC DDD EEE", R"("newly_stuck_symbols": ["", ".W."])") + "," +
        LandOn(Plain,
               Move(4, 3) + R"(, "remove_stuck_symbols": true, "post_spin_changes": {"changed_symbols": ["HH."]})");
    auto isOver = [this] { return machine.manager.State() == SignalManagerState::IDLE; };
    // The cuts run from 2.5 to about 8.1 seconds into the round and take turns between stopping,
    // leaving the level and loading the game afresh.
    for (int cut = 0; cut < 18; ++cut) {
        machine.PlayRound(round);
        Advance(2.5 + 0.33 * cut, 0.05);
        if (cut % 3 == 0) {
            for (int frame = 0; frame < 400 && !isOver(); ++frame, Frames(1, 0.05))
                machine.manager.OnStopPressed();
            // Two grids in one string without a space between them. The wild is still stuck, since
            // its release waits for the next spin.
            EXPECT_EQ(machine.Shown() + machine.Stuck(), "HHA BBB CCC DDD EEE... ... ... ..W ...") << cut;
        } else {
            if (cut % 3 == 1) SignalHub::Global().Dispatch<UI::LevelExitedSignal>();
            Load("", roams);
        }
        machine.PlayRound(LandOn(Plain));
        Advance(4, 0.05);
        EXPECT_TRUE(isOver()) << cut << machine.manager.Barrier().Describe();
        EXPECT_EQ(machine.Shown(), Plain) << cut;
        EXPECT_EQ(machine.engine.GetAllInChildren<SymbolHelper>().size(), 30u) << cut;
    }
}

TEST(RoamingGrid, LinksReelsOfDifferentHeights) {
    // Three columns of two, three and two cells, given as x and y with y upwards; At counts
    // columns and rows from 1.
    CellPositions diamond{{{0, 0.5f}, {0, -0.5f}}, {{1, 1}, {1, 0}, {1, -1}}, {{2, 0.5f}, {2, -0.5f}}};
    RoamingGrid grid(diamond, {});
    // From 0, -0.5 the cells at heights 0 and -1 are equally near, and the upper is taken. From
    // there 0.5 and -0.5 tie again, which leads to the first cell of the third column.
    EXPECT_EQ(&RoamingGrid::CalculateNextHorizontalLocation(*grid.At(1, 2)), grid.At(3, 1)) << "the upper of two";
    EXPECT_EQ(&RoamingGrid::CalculateNextHorizontalLocation(*grid.At(2, 3)), grid.At(3, 2))
        << "right, when both are as far";
    EXPECT_EQ(RoamingGrid::ShortestPath(*grid.At(1, 1), *grid.At(3, 1)), (std::vector{grid.At(2, 1), grid.At(3, 1)}));
}
