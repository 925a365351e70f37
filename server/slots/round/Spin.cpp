/*
 * Plays a round: PlayRun plays the games of a run one by one, and PlaySpin makes a fresh Spin for
 * each and takes it through the stages of its mode. The steps work on `landed` and `grid`, book
 * wins in `game` and may leave one follow-up in `then`. Finish packs the spin into a GameResult,
 * Add files it in the current answer, and only then does the follow-up run. Play::Finish comes
 * last and fills in what all answers share. All chance comes from the one Dice.
 */
#include "server/slots/round/Spin.h"

#include <algorithm>
#include <numeric>

namespace Server::Slots {

namespace {

constexpr int MostGames = 300; // after so many, a round wins no further ones
// A bound for definitions whose spins nearly all come out void; past it PlaySpin throws.
constexpr int MostVoidSpins = 10'000;

// Stops reels anew until they show a wanted symbol. A reel that shows one already stays, and the
// tries are limited to the strip's length, so a strip without the symbol cannot hang the loop.
template <class Test>
void StopWhere(Spin& spin, Test isWanted) {
    // Between 2 and 11: at 2 about half the reels are left alone, at 11 about one in eleven.
    const std::size_t misses = 2 + spin.play.Below(10); // so that near misses come about too
    for (std::size_t reel = 0; reel < spin.grid.size(); ++reel) {
        if (spin.play.Below(misses) == 0) continue;
        const std::size_t length = spin.Strips()[reel].size();
        for (std::size_t tries = 0; tries < length && !std::ranges::any_of(spin.grid[reel], isWanted); ++tries)
            spin.StopAt(reel, spin.play.Below(length));
    }
}

}

Cells Find(const Grid& grid, char symbol) {
    return Where(grid, [symbol](char shown) { return shown == symbol; });
}

Cells Marked(const Grid& marks) {
    return Where(marks, [](char mark) { return mark != Unmarked; });
}

Step Favour(char symbol) {
    return [symbol](Spin& spin) { StopWhere(spin, [symbol](char shown) { return shown == symbol; }); };
}

void FavourAny(Spin& spin) {
    const std::string& strip = spin.Strips().front();
    // Symbols that are frequent on the first strip are drawn more often.
    const char symbol = strip[spin.play.Below(strip.size())];
    StopWhere(spin, [&](char shown) { return spin.mode.Matches(shown, symbol); });
}

// --- the round

Play::Play(const Modes& modes, int64_t bet, Dice& dice, MachineState& state, const Wish* wish)
    : modes(modes), bet(bet), dice(dice), state(state), _wish(wish) {}

GameResult Play::PlaySpin(const Mode& mode, Run& run, std::function<void()>& then) {
    // Each try starts with a new Spin, so nothing of a void one remains in it. What lasts beyond
    // the spin may be touched only in Keep, as the earlier stages can run many times for one game.
    for (int tries = 0; tries < MostVoidSpins; ++tries) {
        Spin spin(*this, mode, run);
        auto take = [&](Stage stage) {
            for (const Step& step : mode.steps[std::size_t(stage)])
                step(spin);
        };
        take(Stage::Prepare);
        spin.Land();
        // The rig works before Cover, because StopAt overwrites whole reels and would wipe out
        // covered cells. It rests once the wish is granted.
        if (_wish && !_isGranted)
            if (auto rig = _wish->rigs.find(mode.name); rig != _wish->rigs.end() && rig->second) rig->second(spin);
        for (Stage stage : {Stage::Cover, Stage::Change, Stage::Pay})
            take(stage);
        if (spin.isVoid) continue;
        take(Stage::Keep);
        then = std::move(spin.then);
        return spin.Finish();
    }
    mode.Refuse("math_reelstrips", "no spin on them counts");
}

void Play::PlayRun(const Mode& mode, Run& run) {
    // `count` is read again before every game, so a step that raises it lengthens the run.
    for (; run.played < run.count; ++run.played) {
        std::function<void()> then;
        Add(PlaySpin(mode, run, then));
        // After Add, so that the games it leads to stand behind the one that won them.
        if (then) then();
    }
}

void Play::PlayBonus(const BonusPrize& prize) {
    modes.at(prize.game_name).playBonus(*this, prize);
}

void Play::Add(GameResult game) {
    // From here on Wants is false and the rigs are idle, so the rest of the round is left to
    // chance.
    if (_wish && std::ranges::count(game.kinds, _wish->kind) > 0) _isGranted = true;
    SpinResult& answer = round.later.empty() ? round.first : round.later.back();
    answer.total_coins_won += game.coins_won;
    answer.game_results.push_back(std::move(game));
    ++_games;
}

SpinResult& Play::BeginAnswer() {
    // The reference holds only until the next answer is begun.
    return round.later.emplace_back();
}

bool Play::IsTooLong() const {
    return _games >= MostGames;
}

Round Play::Finish() {
    auto complete = [this](SpinResult& answer) {
        // Copied at the end, so every answer carries the state as the whole round has left it.
        answer.game_state = state.told;
        answer.total_bet = bet;
        answer.line_bet = bet / modes.at("main").betUnits;
    };
    complete(round.first);
    std::ranges::for_each(round.later, complete);
    // Moves the round out, so this can be called only once.
    return std::move(round);
}

std::size_t Play::Draw(std::span<const int> weights) {
    // Weights 5, 3 and 2 give a roll from 0 to 9. For 6, taking off 5 leaves 1 and taking off 3
    // leaves -2, so index 1 is drawn. A weight of 0 never turns the rest negative and is passed
    // over.
    auto left = int(Below(std::size_t(std::reduce(weights.begin(), weights.end()))));
    std::size_t index = 0;
    while ((left -= weights[index]) >= 0)
        ++index;
    return index;
}

Cells Play::Some(Cells cells, int count) {
    std::shuffle(cells.begin(), cells.end(), dice);
    cells.resize(std::min(cells.size(), std::size_t(count)));
    return cells;
}

// --- one spin

Spin::Spin(Play& play, const Mode& mode, Run& run) : play(play), mode(mode), run(run) {
    game.type = mode.type;
    game.game_mode_name = mode.name;
}

void Spin::Land() {
    const std::size_t reels = mode.heights.size();
    landed.resize(reels);
    grid.resize(reels);
    above.resize(reels);
    for (std::size_t reel = 0; reel < reels; ++reel) {
        const std::string& strip = Strips()[reel];
        // Needed for single cells too: it sets `above` and gives the reel its height before they
        // are covered.
        StopAt(reel, play.Below(strip.size()));
        if (!game.individual_reels) continue;
        for (std::size_t row = 0; row < grid[reel].size(); ++row)
            Cover({reel, row}, strip[play.Below(strip.size())]);
    }
}

void Spin::StopAt(std::size_t reel, std::size_t stop) {
    // `stop` is the place just above the window, and the strip is a ring. On "ABCDE" with a height
    // of 3, stop 3 puts D above and shows E, A, B.
    const std::string& strip = Strips()[reel];
    above[reel] = strip[stop];
    landed[reel].resize(std::size_t(mode.heights[reel]));
    for (char& symbol : landed[reel])
        symbol = strip[++stop % strip.size()];
    grid[reel] = landed[reel];
}

void Spin::Cover(const Grid& held) {
    for (Cell cell : Marked(held))
        Cover(cell, At(held, cell));
}

void Spin::Stick(const Cells& cells) {
    // An empty grid is not the same as none: without one the client lets go of what is stuck.
    game.newly_stuck_symbols = cells.empty() ? Grid() : Marks(cells);
}

SymbolReplacement Spin::Replace(Cell cell, char symbol, bool asTag) {
    // `landed` stays as it was, so the change shows only in the final reels.
    At(grid, cell) = symbol;
    return {cell.X(), cell.Y(), {symbol}, asTag};
}

Grid Spin::Marks(const Cells& cells, char mark) const {
    Grid marks;
    marks.reserve(mode.heights.size());
    for (int height : mode.heights)
        marks.emplace_back(std::size_t(height), Unmarked);
    // With mark 0 the symbols are those in `grid` at this moment, so changes to it have to come
    // first.
    for (Cell cell : cells)
        At(marks, cell) = mark ? mark : At(grid, cell);
    return marks;
}

WinResult& Spin::Win(int64_t coins, const Cells& cells) {
    WinResult& win = game.win_results.emplace_back();
    // The coins before this win. At a multiplier of 2, wins of 10 and 5 start at 0 and 20 and
    // bring the game to 30.
    win.starting_coins = game.coins_won;
    win.coins_won = coins * mode.multiplier;
    win.winning_symbols = Marks(cells);
    game.coins_won += win.coins_won;
    if (game.winning_symbols.empty()) game.winning_symbols = Marks();
    for (Cell cell : cells)
        At(game.winning_symbols, cell) = At(grid, cell);
    return win;
}

void Spin::LeadTo(std::function<void()> next) {
    // PlaySpin looks at this between Pay and Keep.
    if (then) isVoid = true;
    then = std::move(next);
}

void Spin::Note(std::string kind) {
    if (std::ranges::count(game.kinds, kind) == 0) game.kinds.push_back(std::move(kind));
}

GameResult Spin::Finish() {
    // Puts the symbol above in front, so a window of 3 becomes a text of 4. Rows no longer fit
    // Cell afterwards, and both grids are moved away, so nothing may work on the spin after this.
    for (std::size_t reel = 0; reel < grid.size(); ++reel) {
        // Each cell that is a reel takes a column's length from its own place on.
        const std::string below = game.individual_reels ? Strips()[reel].substr(0, grid[reel].size() - 1) : "";
        landed[reel] = above[reel] + landed[reel] + below;
        grid[reel] = above[reel] + grid[reel] + below;
    }
    game.reel_symbols = std::move(landed);
    game.final_reel_symbols = std::move(grid);
    if (game.winning_symbols.empty()) game.winning_symbols = Marks();
    // An award is an entry of its own, so that the client counts the coins of its symbols once; a loss is a win of
    // nothing.
    if (!game.bonus_prizes.empty()) game.win_results.insert(game.win_results.begin(), {.is_bonus_prize = true});
    // Also makes sure that there is a first entry to take the big win animation.
    if (game.win_results.empty()) game.win_results.emplace_back();
    game.win_results.front().bigwin_animation = game.bigwin_animation;
    return std::move(game);
}

}
