/*
 * Checks how symbols are lent by the pool, what they look like and how they are drawn. Some tests
 * ask the pool for symbols directly, others let the machine land a window and look at the reels.
 * Each test loads its own game first, because the paytable and the highlight options decide what
 * the pool hands out.
 */
#include "engine/core/signals/DeviceManager.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/animation/Skeleton.h"
#include "tests/engine/reels/ReelMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

class SymbolsTest : public WorldTest {
protected:
    SymbolsTest() { machine.AddSquares(); }
    SymbolPoolManager& Pool() { return *machine.grid->Get<SymbolPoolManager>(); }

    ReelMachine machine{*this};
};

}

TEST_F(SymbolsTest, AreLentAndComeBack) {
    machine.Load();
    // Symbols that went back to the pool have to be counted too, otherwise the comparisons below
    // could not show that objects are used again.
    auto count = [this] { return machine.engine.GetAllInChildren<SymbolHelper>(true).size(); };
    auto before = count();
    for (int spin = 0; spin < 10; ++spin) {
        machine.Spin();
        machine.Answer(LandOn("AAA BBB CCC DDD EEE"));
        // Odd spins are told to stop in every frame and even ones run out, as both ways must
        // return their symbols.
        for (; machine.IsSpinning(); Frames(1, 0.1))
            if (spin % 2) machine.hub.Dispatch<Slot::StopAllReelsSignal>();
    }
    EXPECT_EQ(count(), before);
    std::vector<SceneObject*> lent;
    for (int i = 0; i < 40; ++i)
        lent.push_back(Pool().GetSymbolObject("main", "A"));
    auto most = count();
    EXPECT_GT(most, before);
    for (auto* symbol : lent)
        Pool().ReturnSymbolObject(*symbol);
    // Forty symbols of another id must not raise the total, so the objects that came back as A
    // have to serve again.
    for (int i = 0; i < 40; ++i)
        Pool().GetSymbolObject("main", "B");
    EXPECT_EQ(count(), most);
    // An id the game does not know gives null, not a substitute.
    EXPECT_EQ(Pool().GetSymbolObject("main", "?"), nullptr);
}

TEST_F(SymbolsTest, AreDimmedOrReplacedWhereOthersAreHighlighted) {
    machine.Load(R"({"highlight_options": {"highlighted_symbols": "AB", "dimming_percentage": 40,
                                           "replacement_symbol": "C", "reel_list": [2]}})");
    struct Case {
        std::string id;
        bool reelCanDim;
        std::string_view shown;
        float dark;
    };
    // The percentage is the brightness that remains: 40 gives a dark layer of 1 - 0.4 = 0.6. A
    // symbol that is not highlighted is left alone when its reel cannot dim.
    for (auto& [id, reelCanDim, shown, dark] :
         {Case{"A", true, "A", 0}, Case{"D", false, "D", 0}, Case{"D", true, "C", 0.6f}}) {
        auto& symbol = *Pool().GetSymbolObject("main", id, reelCanDim);
        auto& helper = *symbol.Get<SymbolHelper>();
        EXPECT_EQ(symbol.Name(), shown);
        // A replaced symbol only looks different: the D shown as C still carries the data of D.
        EXPECT_EQ(helper.symbolData->path, std::string(1, char(std::tolower(id[0]))));
        auto* layer = helper.DimmingRenderer();
        // No layer and an inactive layer both count as no darkness.
        EXPECT_FLOAT_EQ(layer && layer->Object().IsActive() ? layer->Alpha() : 0, dark);
        Pool().ReturnSymbolObject(symbol);
    }
    machine.Spin();
    machine.Answer(LandOn("ADD ADD ADD ADD ADD"));
    Advance(5);
    // The reel list counts from 1, so the second reel alone changes, and its highlighted A stays.
    EXPECT_EQ(machine.Shown(), "ADD ACC ADD ADD ADD");
}

TEST_F(SymbolsTest, TellWhatTheyPayAtTheBet) {
    machine.AddAnimated("coin", "coin", "Valued");
    machine.Load(R"({"paytable": {"symbol_list": {"V": {"path": "coin", "value": [{"coin_pay": 10}]}}}})");
    Pool().SetCurrentBet(100);
    auto& coin = *Pool().GetSymbolObject("main", "V")->Get<SymbolHelper>();
    // 10 times the bet of 100. The coin is already lent when the bet changes below, and it must
    // follow: 2000 gives 20000, shown as 20K, and the lowest possible bet gives an empty text
    // instead of an overflowed number.
    EXPECT_EQ(coin.ValueText(), "1000");
    for (auto& [bet, shown] : {std::pair<int64_t, std::string_view>{2000, "20K"}, {INT64_MIN, ""}}) {
        Pool().SetCurrentBet(bet);
        EXPECT_EQ(coin.ValueText(), shown);
    }
}

TEST_F(SymbolsTest, StandForOthersInAWin) {
    machine.Load(R"({"paytable": {"symbol_list": {"A": {"path": "a"}, "B": {"path": "b"},
        "W": {"path": "wild", "substitutes_for": "AB"}}}})");
    // The wilds come first in the list but are passed over, since the B is what they stand for.
    EXPECT_EQ(Pool().GetWinningSymbol("main", {"..W", "W..", ".B."}), "B");
    EXPECT_EQ(Pool().GetWinningSymbol("main", {"..W", "W..", ".W."}), "W") << "there is nothing else";
}

TEST_F(SymbolsTest, LieOverTheirNeighboursInOrder) {
    machine.Load(
        R"({"paytable": {"symbol_list": {"B": {"path": "b", "is_oversized_symbol": true}, "A": {"path": "a"}}}})");
    machine.Spin();
    machine.Answer(LandOn("BAA AAA AAA AAA AAA")); // below an A, and above symbols of the strip
    Advance(5);
    auto& reel = machine.ReelAt(0).Object();
    auto orders = [&] {
        std::string text;
        for (int i = 0; i < 4; ++i)
            text += fmt::format("{} ", reel.Child(i).Get<SymbolHelper>()->SymbolRenderer()->Order());
        return text;
    };
    EXPECT_EQ(orders(), "1 2 1 2 ");
    // Only the third child is given a preference. After the signal and one frame it goes from 1 to
    // 601, while its neighbours keep their orders.
    SortingOrderManager::SetPreferentialSortingOrder(reel.Child(2), SortingOrderManager::ANIMATING_SYMBOL);
    machine.hub.Dispatch<Slot::ZOrderReel>();
    Frames();
    EXPECT_EQ(orders(), "1 2 601 2 ");
}

TEST_F(SymbolsTest, KeepTheirSizeWhenTheScreenChangesDuringAWin) {
    machine.AddAnimated("a", "symbol/lion");
    // With nothing but A on the strips, the first visible symbol is sure to be the animated one.
    machine.Load(R"({"display_reelstrips": ["A", "A", "A", "A", "A"]})");
    auto symbol = machine.ReelAt(0).GetVisibleSymbols()[0];
    // Taken before the animation starts, so that neither the animation nor the new screen scale
    // may leave a trace in it.
    float scale = symbol->LocalScale().x;
    symbol->Get<Skeleton>()->Play(0, "animation", true);
    Advance(0.5);
    SignalHub::Global().Dispatch<DeviceManager::UpdatedScaleSignal>();
    EXPECT_NEAR(symbol->LocalScale().x, scale, 0.001);
}

TEST_F(SymbolsTest, WinToTheEndAlthoughTheyHaveJustLanded) {
    machine.AddAnimated("a", "symbol/lion");
    machine.Load(R"({"spin_experience": "collapsing", "paylines": [[{"reel_index": 1, "offset": 1}]],
        "win_celebration_options": {"show_animations": true, "win_celebration_order": ["parallel"], "spine_animation_duration": 3000}})");
    machine.PlayRound(LandOn("ABC BBB CCC DDD EEE", R"("coins_won": 5, "winning_paylines": [1],
        "payline_winning_symbols": {"1": "*"}, "winning_symbols": ["L.."],
        "win_results": [{"coins_won": 5, "winning_paylines": [1], "winning_symbols": ["L.."]}])"));
    while (!machine.manager.IsDiplayingWins())
        Frames();
    // The animation is set to last 3000 ms, so after 2.5 seconds it must still be running, even
    // though the symbol landed just before the win.
    Advance(2.5);
    EXPECT_TRUE(machine.ReelAt(0).GetVisibleSymbols()[0]->Get<Skeleton>()->IsEnabled());
}
