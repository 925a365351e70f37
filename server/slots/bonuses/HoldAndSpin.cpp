// Coins that show a value. Enough of them stay while the other cells spin again; each new one renews the respins, and
// at the end all of them pay. A full grid wins a jackpot.
#include "server/slots/Mechanics.h"

#include <fmt/format.h>
#include <numeric>

namespace Server::Slots {

namespace {

// The name, if there is one, is shown instead of the coins. An empty jackpot means that the coin
// wins none.
struct Value {
    int64_t pays; // bets
    std::string name, jackpot;
};
using Values = std::vector<std::vector<const Value*>>; // by reel and row

// As the client writes the values of the coins that fly by.
std::string Shortened(int64_t coins) {
    // From 10,000 on, the largest unit that fits is used: 25,000 becomes 25K and 2,500,000 becomes
    // 2.5M. The format keeps six significant digits.
    if (coins < 10'000) return std::to_string(coins);
    for (auto [unit, letter] : {std::pair{1e9, 'B'}, {1e6, 'M'}})
        if (double(coins) >= unit) return fmt::format("{:g}{}", double(coins) / unit, letter);
    return fmt::format("{:g}K", double(coins) / 1e3);
}

// Lives in the main mode's Pay step. OnSpin gives each coin a value and, with enough coins, starts
// the respins, which PlayRespins plays to the end. Between respins, a grid of marks tells which
// cells are held, and a second grid of the same shape points to their values in _values.
class HoldAndSpin {
public:
    // The respins' strip set must be 1 or higher, so set 0 is not accepted for them.
    HoldAndSpin(Mode& mode, JsonView keys)
        : _mode(mode), _coin(mode.Symbol(keys, "symbol")), _needed(mode.Number(keys, "number", 1, 100)),
          _respins(mode.Number(keys, "respins", 1, 100)),
          _stripSet(mode.Number(keys, "reelstrip_set", 1, int(mode.strips.size()) - 1)),
          _fullJackpot(keys["full_jackpot"].Text()), _fullKind(JackpotKind(mode, _fullJackpot)),
          _weights(mode.Weights(mode.SymbolKeys(_coin)["value"])) {
        mode.OfferBonus("respins", Favour(_coin));
        mode.OfferBonus(_fullKind, Favour(_coin));
        for (auto& [key, value] : mode.SymbolKeys(_coin)["value"].Entries()) {
            // Keeps the order of the definition, because DrawValues uses an index drawn from
            // _weights to pick from this list.
            _values.push_back(
                {value["coin_pay"].Integer(), std::string(value["name"].Text()), std::string(value["jackpot"].Text())});
            if (!_values.back().jackpot.empty())
                mode.OfferBonus(JackpotKind(mode, _values.back().jackpot), Favour(_coin));
        }
    }

    void OnSpin(Spin& spin) const {
        const Cells coins = Find(spin.grid, _coin);
        if (coins.empty()) return;
        Values values;
        for (int height : _mode.heights)
            values.emplace_back(std::size_t(height));
        // Too few coins to hold still show their values, so this comes before the count is
        // checked.
        DrawValues(spin, coins, values);
        if (int(coins.size()) < _needed) return;
        // When a coin's jackpot is wished for, the last coin gets it outright. This must precede
        // Hold, which writes the labels again.
        for (const Value& value : _values)
            if (spin.play.Wants("jackpot_" + value.jackpot)) values[coins.back().reel][coins.back().row] = &value;
        Hold(spin, coins, values);
        spin.game.respin_count = spin.game.respins_awarded = _respins;
        spin.game.bonus_prizes.push_back({.game_type = "respins", .rounds = _respins});
        spin.Note("respins");
        // The values and marks are captured by copy, so they outlast this call.
        spin.LeadTo([this, &play = spin.play, values, held = spin.Marks(coins)] { PlayRespins(play, held, values); });
    }

private:
    // Touches only the given cells, so coins held from earlier spins keep the values they have.
    void DrawValues(Spin& spin, const Cells& coins, Values& values) const {
        for (Cell cell : coins)
            values[cell.reel][cell.row] = &_values[spin.play.Draw(_weights)];
        Label(spin, values);
    }

    static void Label(Spin& spin, const Values& values) {
        // A spin is labelled twice, in DrawValues and in Hold, so the first labels have to go.
        spin.game.prize_values.clear();
        for (auto& reel : values) {
            auto& labels = spin.game.prize_values.emplace_back();
            // At a bet of 500, an unnamed coin that pays 5 bets reads 2500, and one that pays 50
            // bets reads 25K.
            for (const Value* value : reel)
                labels.push_back(!value                ? ""
                                 : value->name.empty() ? Shortened(value->pays * spin.play.bet)
                                                       : value->name);
        }
    }

    // The meter of the full grid's jackpot counts the coins.
    void Hold(Spin& spin, const Cells& fresh, const Values& values) const {
        Label(spin, values);
        spin.Stick(fresh);
        // Counts all coins on the grid, while the marks below show only the fresh ones. If two
        // land beside six held on 15 cells, the event tells 8 of 15 and marks two.
        const int held = int(Find(spin.grid, _coin).size()),
                  cells = std::reduce(_mode.heights.begin(), _mode.heights.end());
        spin.game.collection_events.push_back(
            {std::string(_mode.global["jackpot_list"][_fullJackpot]["event_name"].Text()), held, cells, false,
             fresh.empty() ? Grid() : spin.Marks(fresh)});
    }

    void PlayRespins(Play& play, Grid held, Values values) const {
        for (Run run{.count = _respins}; run.played < run.count; ++run.played) {
            Spin spin(play, _mode, run);
            spin.game.individual_reels = true;
            spin.game.reelstrip_set = _stripSet;
            spin.Land();
            // For a wished full grid, two open cells are made coins in each respin. As new coins
            // renew the respins, they go on until the grid is full.
            if (play.Wants(_fullKind))
                for (Cell cell : play.Some(Find(held, Unmarked), 2))
                    spin.Cover(cell, _coin);
            Cells fresh = Find(spin.grid, _coin);
            // A coin that lands on a held cell is not new. Counted as one, it would draw another
            // value and renew the respins.
            std::erase_if(fresh, [&](Cell cell) { return At(held, cell) != Unmarked; });
            // Puts the held coins back over whatever landed there; the next line then adds the
            // fresh ones to them.
            spin.Cover(held);
            held = spin.Marks(Find(spin.grid, _coin));
            DrawValues(spin, fresh, values);
            Hold(spin, fresh, values);

            const bool isFull = Find(held, Unmarked).empty();
            // With 3 respins, a new coin in respin 2 makes the count 2 + 3 = 5, which awards 2
            // more. Without a new coin, or with a full grid, the count stays as it is.
            const int number = run.played + 1, count = fresh.empty() || isFull ? run.count : number + _respins;
            spin.game.respin_index = number;
            spin.game.respins_awarded = count - run.count;
            spin.game.respin_count = count;
            spin.game.respins_early_end = isFull && number < count;
            // A full grid in respin 4 of 5 cuts the count to 4, so that this respin is the last
            // and pays.
            run.count = isFull ? number : count;
            if (run.IsLast()) Pay(spin, values, isFull);
            // Follows Pay, so that a jackpot won there can be told with this same spin.
            TellJackpots(_mode.global, play.state, spin.game.jackpot_events);
            play.Add(spin.Finish());
        }
    }

    // Adds up bets before turning them into coins: 3, 5 and 2 at a bet of 100 pay 1,000. Each coin
    // here has had a value drawn when it landed, so no pointer is null. Jackpots of single coins
    // and of the full grid are won besides.
    void Pay(Spin& spin, const Values& values, bool isFull) const {
        const Cells coins = Find(spin.grid, _coin);
        int64_t bets = 0;
        for (Cell cell : coins)
            bets += values[cell.reel][cell.row]->pays;
        WinResult& win = spin.Win(bets * spin.play.bet, coins);
        win.is_scatter = true;
        win.winning_scatter_groups = {spin.Marks(coins, 'S')};
        for (Cell cell : coins)
            if (const std::string& jackpot = values[cell.reel][cell.row]->jackpot; !jackpot.empty())
                WinJackpot(spin, jackpot);
        if (isFull) WinJackpot(spin, _fullJackpot);
    }

    const Mode& _mode;
    const char _coin;
    const int _needed, _respins, _stripSet;
    // _fullKind is initialised from _fullJackpot, and _weights needs _coin, so the order of these
    // members matters.
    const std::string _fullJackpot, _fullKind;
    const std::vector<int> _weights;
    // The grids of values point into this list, so it must not change once spins are played.
    std::vector<Value> _values;
};

}

void AddHoldAndSpin(Mode& mode) {
    if (!mode.math["hold_and_spin"].IsObject() || mode.name != "main") return;
    mode.Add(Stage::Pay, [game = HoldAndSpin(mode, mode.math["hold_and_spin"])](Spin& spin) { game.OnSpin(spin); });
}

}
