// A board of hidden prizes, shuffled beforehand: each pick takes the next one. It ends when the picks are used up, when
// a set is complete, or with everything.
#include "server/slots/Mechanics.h"

#include <algorithm>
#include <numeric>

namespace Server::Slots {

namespace {

// Marks a prize without coins in coin_prizes, so that the list stays in step with the others; Sum
// skips it.
constexpr int64_t NoValue = -1;

// Tiles made from the same entry of the pool share its index.
struct Hidden {
    int index; // in the pool, from 1
    int64_t pays;
    BonusPrize bonus;
    std::vector<std::string> sets;
};

std::string KindOf(const std::string& prizeType) {
    return prizeType == "pickem" ? "pickem_level_two" : "pickem_" + prizeType;
}

// Plays one board and is then spent, as Through moves the result out. A multiplier works in one of
// two ways: on each prize picked after it, or, with "RoundEnd", on everything at once in Sum.
class Picking {
public:
    Picking(Play& play, const Mode& mode, int picks) : _play(play), _mode(mode), _picks(picks) {
        _game = {.type = mode.type, .game_mode_name = mode.name, .initial_picks = picks};
    }

    GameResult Through(std::vector<Hidden> board) {
        std::shuffle(board.begin(), board.end(), _play.dice);
        int picked = 0;
        // Goes on after the last pick, so that the answer also shows what was left. Once a tile is
        // not picked, none after it is, because only Take changes the conditions. The picked ones
        // are therefore the first in each list, which Sum relies on.
        for (const Hidden& hidden : board) {
            const bool isPicked = _winsAll || (picked < _picks && _game.sets_coin_prizes.empty());
            _game.prizes.push_back(hidden.index);
            _game.prizes_pickem.push_back({isPicked, hidden.index});
            // Comes before Take, so a multiplier does not count for its own tile. At a bet of 100,
            // the picks 5 bets, times 2, 5 bets give 500, no value and 1,000.
            _game.coin_prizes.push_back(hidden.pays == 0 ? NoValue : Coins(hidden.pays, isPicked));
            if (!isPicked) continue;
            ++picked;
            Take(hidden);
        }
        _game.total_picks = picked;
        Sum();
        return std::move(_game);
    }

private:
    bool MultipliesAtEnd() const { return _mode.keys["multiplier_usage_mode"].Text() == "RoundEnd"; }
    // Tiles that were not picked are shown at their plain value, without the multiplier.
    int64_t Coins(int64_t bets, bool isPicked = true) const {
        return bets * _play.bet * (isPicked && !MultipliesAtEnd() ? std::max<int64_t>(_multiplier, 1) : 1);
    }

    void Take(const Hidden& hidden) {
        const std::string& type = hidden.bonus.game_type;
        // Raises the limit while the board is being played: 3 picks and a prize of 2 more turn
        // over 5 tiles, this one included.
        if (type == "picks") _picks += hidden.bonus.rounds;
        if (type == "multiplier") Multiply(hidden.bonus.rounds);
        if (type == "win_all") _winsAll = true;
        // Only the first further level found is played.
        if (type == "pickem" && _game.bonus_prizes.empty()) _game.bonus_prizes.push_back(hidden.bonus);
        if (!type.empty()) _game.kinds.push_back(KindOf(type));
        for (const std::string& name : hidden.sets) {
            JsonView set = _mode.keys["set_prize_table"][name];
            // Tests for the exact count, so a set pays once, even if win_all turns over more of
            // it. Its prize then stops the picking, unless everything is won.
            if (++_found[name] != set["count"].Integer()) continue;
            _game.sets_coin_prizes.push_back(Coins(set["coin_pay"].Integer()));
            _game.kinds.push_back("pickem_match");
        }
    }

    void Multiply(int64_t by) {
        const std::string_view way = _mode.keys["multiplier_combine_mode"].Text("Multiply");
        // Multipliers of 2 and then 3 give 5 with "Add", 3 with "Maximum" and otherwise 6.
        // Multiplying starts from 1, since the 0 for none yet would swallow it.
        _multiplier = way == "Add"       ? _multiplier + by
                      : way == "Maximum" ? std::max(_multiplier, by)
                                         : std::max<int64_t>(_multiplier, 1) * by;
    }

    // The client divides what it shows by the final multiplier, until the end.
    void Sum() {
        // Stays 1 when the prizes already contain the multiplier, so that it is not applied twice.
        const int64_t factor = MultipliesAtEnd() ? std::max<int64_t>(_multiplier, 1) : 1;
        for (auto* list : {&_game.coin_prizes, &_game.sets_coin_prizes})
            for (int64_t& coins : *list)
                if (coins != NoValue) coins *= factor;
        _game.final_multiplier = factor;
        _game.coins_won = std::reduce(_game.sets_coin_prizes.begin(), _game.sets_coin_prizes.end());
        for (int64_t coins : std::span(_game.coin_prizes).first(std::size_t(*_game.total_picks)))
            if (coins != NoValue) _game.coins_won += coins;
    }

    Play& _play;
    const Mode& _mode;
    int _picks;
    GameResult _game;
    int64_t _multiplier = 0; // 0: none yet
    bool _winsAll = false;
    std::map<std::string, int> _found; // by set
};

}

void AddPickem(Mode& mode) {
    JsonView pool = mode.keys["prize_pool"];
    // The weights are numbers of tiles here: 3 and 1 put three tiles of index 1 and one of index 2
    // on the board.
    const std::vector<int> copies = mode.Weights(pool);
    std::vector<Hidden> board;
    for (std::size_t i = 0; i < copies.size(); ++i) {
        Hidden hidden{.index = int(i) + 1, .pays = pool[i]["coin_pay"].Integer()};
        if (pool[i]["sets"].IsArray()) ReadJson(hidden.sets, pool[i]["sets"]);
        if (pool[i]["bonus_prize"].IsObject()) ReadJson(hidden.bonus, pool[i]["bonus_prize"]);
        if (!hidden.sets.empty()) mode.Offer("pickem_match");
        if (!hidden.bonus.game_type.empty()) mode.Offer(KindOf(hidden.bonus.game_type));
        if (hidden.bonus.game_type == "pickem") {
            if (hidden.bonus.game_name == mode.name || hidden.bonus.rounds < 1)
                mode.Refuse("prize_pool", "a further level has a mode of its own, and picks");
            // Lets FindWishes walk on to the further level and refuse a missing one. It has no
            // rig, so such a level has to turn up by chance.
            mode.awards.push_back({hidden.bonus.game_name, {}});
        }
        board.insert(board.end(), std::size_t(copies[i]), hidden);
    }
    mode.playBonus = [&mode, board](Play& play, const BonusPrize& prize) {
        // Through takes the board by value, so the shuffle leaves the captured one as it is for
        // later rounds.
        GameResult game = Picking(play, mode, prize.rounds).Through(board);
        // Dropping the next level keeps a long round from growing further.
        if (play.IsTooLong()) game.bonus_prizes.clear();
        // Copied out before the game is moved away. The further levels are played after it is
        // added, so their results follow it.
        const std::vector<BonusPrize> further = game.bonus_prizes;
        play.Add(std::move(game));
        for (const BonusPrize& level : further)
            play.PlayBonus(level);
    };
}

}
