// Every feature of every machine, played by the server's mechanics on the engine's reels, with squares for symbols.
#include "engine/reels/symbols/SymbolHelper.h"
#include "server/slots/SlotMachine.h"
#include "tests/engine/reels/ReelMachine.h"
#include "tests/server/MachineFiles.h"

namespace Tests {
namespace {

namespace Slots = Server::Slots;
namespace SDF = Client::SDF;

// Connects the server's slot code to the engine without a network: Play queues the answers of a
// round, the engine's callbacks fetch them one by one, and each finished game is compared with the
// reels. A round is over when all queued games have been counted down and the total has been
// reported.
class MachineInEngine : public WorldTest, public testing::WithParamInterface<std::string> {
protected:
    MachineInEngine() {
        JsonView main = definition["game_modes"]["main"]["game_definition"];
        // A plain square under each symbol's path lets the engine load its pictures without the
        // real ones.
        for (auto& [id, symbol] : main["paytable"]["symbol_list"].Entries())
            machine.AddPicture(std::string(symbol["path"].Text()) + ".svg", TestBundles::Square(16));
        machine.AddSquares();
        machine.Load(main.Write(), definition["game_modes"].Write());

        api.InitSdf([this](const SDF::SpinRequestData&) { Answer(); }, std::make_shared<SDF::SpinRequestData>());
        // Choices are made at once, with the option that Play was prepared for.
        api.requestBonusChoiceCallback = [this](int game, auto&&) { api.SelectBonusChoice(game, int(option)); };
        api.gameCompleteCallback = [this](int, int, const auto& game) { ExpectOnReels(*game); };
        api.allGamesCompleteCallback = [this](const auto& result, auto&&) { won = result->total_coins_won; };
    }

    void Play(Slots::Round round) {
        _left = {round.first};
        // Of a choice, only the branch taken is queued: with option 1 these are the first answer
        // and later[1]. Other rounds need all their later answers in order.
        for (std::size_t i = 0; i < round.later.size(); ++i)
            if (!round.isChoice || i == option) _left.push_back(round.later[i]);
        _games = 0;
        for (auto& answer : _left)
            _games += answer.game_results.size();
        // Marks the total as not yet reported, since 0 is a proper result for a lost round.
        won = -1;
        const double patience = Time::Now() + 120.0 * double(_games); // lines are shown one by one
        machine.manager.OnSpinPressedAPI(nullptr);
        // The queue is still full if pressing the button has not asked for an answer, so the first
        // is handed over here. Otherwise the callback has already taken it, and a second would
        // come too early.
        if (_left.size() == 1 + (round.isChoice ? 1 : round.later.size())) Answer();
        while ((_games > 0 || won < 0) && Time::Now() < patience)
            Frames(1, 0.1);
        Frames(2, 0.1);
        ASSERT_EQ(_games, 0u) << "waits for " << machine.manager.Barrier().Describe();
        EXPECT_EQ(won, round.Coins(option));
    }

    Log::Capture log;
    const Json definition = ReadMachine(GetParam());
    ReelMachine machine{*this};
    // Refers into the machine and therefore has to be declared after it.
    Client::SlotEngineAPI& api = *machine.engine.Get<Client::SlotEngineAPI>();
    std::size_t option = 0;
    int64_t won = 0;

private:
    void Answer() {
        ASSERT_FALSE(_left.empty());
        // Delivered with the next step and not from within the engine's own request. The text is
        // written now, as the answer leaves the queue right after.
        NextStep([this, text = ToJson(_left.front()).View().Write()] {
            api.SetSpinResult(0, SDF::SpinResult::Read(text), {});
        });
        _left.pop_front();
    }

    // What the player sees in each cell: the stuck symbol, else the tag, else the reel's own.
    void ExpectOnReels(const SDF::GameResult& game) {
        // Counts before the type is looked at, because wheels and pick games also have to be
        // finished, though they have no reels to compare.
        --_games;
        if (game.type != SDF::GameType::SLOT) return;
        std::string seen, told;
        const std::string stuck = Without(' ', machine.Stuck(game.game_mode_name));
        for (auto& reel : machine.grid->GetFrameData(game.game_mode_name)->reels)
            for (auto& symbol : reel->GetVisibleSymbols()) {
                auto& tag = symbol->Get<Client::SymbolHelper>()->taggedSymbol;
                // The stuck symbols, without their spaces, are one letter for each cell in the
                // order of this loop, so the length of what was seen so far is the index of the
                // current cell. A dot there means that nothing is stuck.
                seen += stuck[seen.size()] != '.' ? stuck[seen.size()] : (tag ? tag->Name() : symbol->Name())[0];
            }
        JsonView heights = definition["game_modes"]["main"]["game_definition"]["reel_symbol_heights"];
        for (std::size_t reel = 0; reel < heights.Count(); ++reel)
            told += game.final_reel_symbols[reel].substr(1, std::size_t(heights[reel].Integer()));
        EXPECT_EQ(seen, told) << game.game_mode_name << ", game " << game.resultIndex;
    }
    static std::string Without(char unwanted, std::string text) {
        std::erase(text, unwanted);
        return text;
    }

    std::deque<Slots::SpinResult> _left;
    std::size_t _games = 0;
};

TEST_P(MachineInEngine, EveryFeatureEndsOnTheServersSymbols) {
    constexpr int64_t Bet = 1000;
    const Slots::SlotMachine server(definition);
    // The fixed seed makes each run the same. Dice and state are carried from kind to kind, so a
    // change to one round can alter those after it.
    Slots::Dice dice(3);
    Slots::MachineState state;
    for (const std::string& kind : server.Kinds()) {
        SCOPED_TRACE(kind);
        option = OptionWith(kind);
        Play(server.PlayKind(kind, Bet, dice, state).value());
        // A locked bet means that symbols are still held for further spins; they are played out so
        // that the next kind starts on free reels.
        while (state.told.locked_bet && !HasFailure())
            Play(server.Play(Bet, dice, state));
        if (HasFailure()) break;
    }
    // The engine only logs these complaints, so a test that did not look here would pass in spite
    // of them.
    for (auto complaint : {"server bug", "ismatch on sticky", "SDF is probably missing"})
        EXPECT_EQ(log.Text().find(complaint), std::string::npos) << complaint;
}

INSTANTIATE_TEST_SUITE_P(Server, MachineInEngine, testing::ValuesIn(MachineNames()),
                         [](auto& info) { return info.param; });

}
}
