#include "server/slots/SlotMachine.h"

#include <algorithm>
#include <stdexcept>

namespace Server {

namespace {

constexpr std::size_t MostGames = 500; // in a round, however often it wins free spins again
constexpr int MostTries = 2'000'000;   // for a round of some kind

std::vector<std::string> ReadTexts(JsonView list) {
    std::vector<std::string> texts;
    for (std::size_t i = 0; i < list.Count(); ++i)
        texts.emplace_back(list[i].Text());
    return texts;
}

std::vector<int64_t> ReadNumbers(JsonView list) {
    std::vector<int64_t> numbers;
    for (std::size_t i = 0; i < list.Count(); ++i)
        numbers.push_back(list[i].Integer());
    return numbers;
}

template <class List>
Json ToArray(const List& values) {
    Json array = Json::Array();
    for (auto& value : values)
        array.Add(Json::Of(value));
    return array;
}

// A mode has its own values and, for all that it does not name, those of "main".
JsonView OwnOrMain(JsonView modes, std::string_view mode, std::string_view key) {
    JsonView own = modes[mode]["game_definition"][key];
    return own.Exists() ? own : modes["main"]["game_definition"][key];
}

}

int64_t CoinsOf(const SlotRound& round) {
    int64_t coins = 0;
    for (auto& game : round)
        coins += game.coins;
    return coins;
}

SlotMachine::SlotMachine(JsonView definition) {
    JsonView modes = definition["game_modes"];
    JsonView main = modes["main"]["game_definition"];
    JsonView symbols = main["paytable"]["symbol_list"];
    for (std::size_t i = 0; i < symbols.Count(); ++i)
        if (auto others = symbols[i]["substitutes_for"].Text(); !others.empty()) _wilds[symbols.KeyAt(i)[0]] = others;

    JsonView prizes = main["paytable"]["prize_list"];
    for (std::size_t i = 0; i < prizes.Count(); ++i) {
        JsonView prize = prizes[i], bonus = prize["bonus_prize"];
        const char symbol = prize["symbol"].Text(" ")[0];
        const auto reels = std::size_t(prize["number"].Integer());
        if (symbol < 0 || reels > 20) throw std::runtime_error("a prize that no spin can win");
        auto& ofSymbol = _prizes[std::size_t(symbol)];
        ofSymbol.resize(std::max(ofSymbol.size(), reels + 1));
        ofSymbol[reels] = {prize["pays"].Integer(), int(bonus["rounds"].Integer())};
        if (prize["win_type"].Text() == "scatter") _scatter = symbol;
        if (!bonus.Exists()) continue;
        _freeSpinsMode = bonus["game_name"].Text();
        _scattersForFreeSpins = _scattersForFreeSpins ? std::min(_scattersForFreeSpins, int(reels)) : int(reels);
    }

    JsonView lines = main["paylines"];
    for (std::size_t i = 0; i < lines.Count(); ++i) {
        auto& rows = _lines.emplace_back();
        for (std::size_t reel = 0; reel < lines[i].Count(); ++reel)
            rows.push_back(int(lines[i][reel]["offset"].Integer()) - 1);
    }

    const std::string scatter(1, _scatter);
    for (std::size_t i = 0; i < modes.Count(); ++i) {
        const std::string name(modes.KeyAt(i));
        if (modes[name]["type"].Text() != "slot") continue;
        Mode& mode = _modes[name];
        mode.strips = ReadTexts(OwnOrMain(modes, name, "math_reelstrips"));
        mode.heights = ReadNumbers(OwnOrMain(modes, name, "reel_symbol_heights"));
        mode.stopTimes = ReadNumbers(OwnOrMain(modes, name, "reel_stop_times"));
        JsonView effects = OwnOrMain(modes, name, "anticipation_effects");
        for (std::size_t effect = 0; effect < effects.Count(); ++effect)
            if (effects[effect]["symbol"].Text() == scatter)
                mode.anticipationTimes = ReadNumbers(effects[effect]["extra_durations"]);
        mode.stopTimes.resize(mode.strips.size());
        mode.anticipationTimes.resize(mode.strips.size());
        if (mode.strips.empty() || mode.heights.size() != mode.strips.size())
            throw std::runtime_error("the mode " + name + " has no reels to play");
        for (auto& rows : _lines)
            if (rows.size() > mode.strips.size()) throw std::runtime_error("a line leaves the reels");
        for (std::size_t reel = 0; reel < mode.strips.size(); ++reel) {
            if (int64_t(mode.strips[reel].size()) <= mode.heights[reel] || mode.heights[reel] <= 0)
                throw std::runtime_error("a reel is too short for its window");
            for (auto& rows : _lines)
                if (reel < rows.size() && (rows[reel] < 0 || rows[reel] >= mode.heights[reel]))
                    throw std::runtime_error("a line leaves the reels");
        }
    }
    if (_lines.empty() || !_modes.contains("main")) throw std::runtime_error("a machine without lines or reels");
    if (!_freeSpinsMode.empty() && !_modes.contains(_freeSpinsMode))
        throw std::runtime_error("free spins without reels");
}

// --- playing

bool SlotMachine::IsWild(char symbol) const {
    return _wilds.contains(symbol);
}

bool SlotMachine::Matches(char shown, char symbol) const {
    if (shown == symbol) return true;
    auto wild = _wilds.find(shown);
    return wild != _wilds.end() && wild->second.find(symbol) != std::string::npos;
}

const SlotMachine::Prize& SlotMachine::PrizeOf(char symbol, int reels) const {
    static const Prize none;
    auto& prizes = _prizes[std::size_t(symbol)];
    return std::size_t(reels) < prizes.size() ? prizes[std::size_t(reels)] : none;
}

// What a line pays for its first symbol that is no wild, or for the wilds before it if they pay more.
SlotWin SlotMachine::LineWin(const SlotGame& game, int line, int64_t bet) const {
    auto& rows = _lines[std::size_t(line - 1)];
    auto shown = [&](std::size_t reel) { return game.reels[reel][std::size_t(rows[reel]) + 1]; };
    std::size_t wilds = 0;
    while (wilds < rows.size() && IsWild(shown(wilds)))
        ++wilds;
    SlotWin best{line};
    auto consider = [&](char symbol) {
        if (symbol == _scatter) return; // it has its own prizes, wherever it lies
        std::size_t reels = 0;
        while (reels < rows.size() && Matches(shown(reels), symbol))
            ++reels;
        const int64_t coins = PrizeOf(symbol, int(reels)).pays * bet / int64_t(_lines.size());
        if (coins > best.coins) best = {line, symbol, int(reels), coins};
    };
    if (wilds > 0) consider(shown(0));
    if (wilds < rows.size()) consider(shown(wilds));
    return best;
}

SlotGame SlotMachine::PlayGame(const std::string& name, int64_t bet, Dice& dice, char favoured) const {
    const Mode& mode = _modes.at(name);
    SlotGame game{name, {}, {}, 0, 0};
    int scatters = 0;
    for (std::size_t reel = 0; reel < mode.strips.size(); ++reel) {
        const std::string& strip = mode.strips[reel];
        const auto height = std::size_t(mode.heights[reel]);
        std::string& shown = game.reels.emplace_back(height + 1, ' ');
        for (int attempt = 0; attempt < (favoured ? 8 : 1); ++attempt) {
            const std::size_t stop = dice() % strip.size();
            for (std::size_t i = 0; i <= height; ++i)
                shown[i] = strip[(stop + i) % strip.size()];
            if (std::any_of(shown.begin() + 1, shown.end(), [&](char symbol) { return Matches(symbol, favoured); }))
                break;
        }
        scatters += int(std::count(shown.begin() + 1, shown.end(), _scatter));
    }
    const Prize& prize = PrizeOf(_scatter, scatters);
    if (prize.pays > 0 || prize.freeSpins > 0) {
        game.wins.push_back({0, _scatter, scatters, prize.pays * bet});
        game.freeSpins = prize.freeSpins;
    }
    for (int line = 1; line <= int(_lines.size()); ++line)
        if (SlotWin win = LineWin(game, line, bet); win.coins > 0) game.wins.push_back(win);
    for (auto& win : game.wins)
        game.coins += win.coins;
    return game;
}

SlotRound SlotMachine::PlayRound(int64_t bet, Dice& dice, char favoured) const {
    SlotRound round{PlayGame("main", bet, dice, favoured)};
    for (int left = round.front().freeSpins; left > 0; --left) {
        SlotGame& game = round.emplace_back(PlayGame(_freeSpinsMode, bet, dice));
        if (round.size() + std::size_t(left + game.freeSpins) > MostGames) game.freeSpins = 0;
        left += game.freeSpins;
    }
    return round;
}

SlotRound SlotMachine::Play(int64_t bet, Dice& dice) const {
    return PlayRound(bet, dice, 0);
}

SlotRound SlotMachine::PlayKind(std::string_view kind, int64_t bet, Dice& dice, int64_t least, int64_t most) const {
    // Great wins are rare: reels that tend to show one symbol find them soon.
    const std::string& firstReel = _modes.at("main").strips.front();
    const bool wantsScatters = kind != "lose" && kind != "win";
    for (int i = 0; i < MostTries; ++i) {
        const char any = firstReel[dice() % firstReel.size()];
        SlotRound round = PlayRound(bet, dice, kind == "lose" ? char(0) : wantsScatters ? _scatter : any);
        if (IsOfKind(round, kind, least, most)) return round;
    }
    throw std::runtime_error("no round of this machine is so: " + std::string(kind));
}

bool SlotMachine::IsOfKind(const SlotRound& round, std::string_view kind, int64_t least, int64_t most) const {
    const int64_t coins = CoinsOf(round);
    if (kind == "lose") return coins == 0 && round.size() == 1;
    if (kind == "win") return coins >= least && coins < most && round.size() == 1;
    if (kind == "free_spins") return round.size() > 1;
    if (kind == "retrigger")
        return std::any_of(round.begin() + 1, round.end(), [](auto& game) { return game.freeSpins > 0; });
    if (kind == "anticipation") return round.size() == 1 && !AnticipatingReels(round.front()).empty();
    throw std::runtime_error("there is no such kind of round: " + std::string(kind));
}

// --- telling the client

// One character a reel, "." where nothing is to be hoped for; empty when that is everywhere.
std::string SlotMachine::AnticipatingReels(const SlotGame& game) const {
    if (_scattersForFreeSpins < 2) return {};
    std::string reels;
    int scatters = 0;
    for (auto& reel : game.reels) {
        reels += scatters >= _scattersForFreeSpins - 1 ? _scatter : '.';
        scatters += int(std::count(reel.begin() + 1, reel.end(), _scatter));
    }
    return reels.find(_scatter) == std::string::npos ? "" : reels;
}

bool SlotMachine::Marks(const SlotGame& game, const SlotWin& win, std::size_t reel, std::size_t row) const {
    if (win.line == 0) return game.reels[reel][row + 1] == win.symbol;
    auto& rows = _lines[std::size_t(win.line - 1)];
    return int(reel) < win.reels && rows[reel] == int(row);
}

Json SlotMachine::WinResult(const SlotGame& game, const SlotWin& win, int64_t before) const {
    std::vector<std::string> cells, scatters;
    for (std::size_t reel = 0; reel < game.reels.size(); ++reel) {
        std::string& shown = cells.emplace_back(game.reels[reel].substr(1));
        for (std::size_t row = 0; row < shown.size(); ++row)
            if (!Marks(game, win, reel, row)) shown[row] = '.';
        std::string& marks = scatters.emplace_back(shown);
        std::replace(marks.begin(), marks.end(), win.symbol, 'S');
    }
    Json result = Json::Object();
    result.Set("starting_coins", Json::Of(before));
    result.Set("coins_won", Json::Of(win.coins));
    result.Set("winning_symbols", ToArray(cells));
    if (win.line > 0) {
        result.Set("winning_paylines", ToArray(std::vector{win.line}));
        result.Set("is_five_kind_won", Json::Of(win.reels == 5));
        return result;
    }
    Json groups = Json::Array();
    groups.Add(ToArray(scatters));
    result.Set("is_scatter", Json::Of(true));
    result.Set("scatter_coins_won", Json::Of(win.coins));
    result.Set("winning_scatter_groups", std::move(groups));
    return result;
}

Json SlotMachine::GameResult(const SlotGame& game) const {
    const Mode& mode = _modes.at(game.mode);
    std::vector<std::string> cells;
    for (std::size_t reel = 0; reel < game.reels.size(); ++reel) {
        std::string& shown = cells.emplace_back(game.reels[reel].substr(1));
        for (std::size_t row = 0; row < shown.size(); ++row)
            if (std::none_of(game.wins.begin(), game.wins.end(),
                             [&](auto& win) { return Marks(game, win, reel, row); }))
                shown[row] = '.';
    }

    std::vector<int> lines;
    Json masks = Json::Object(), amounts = Json::Object(), wins = Json::Array();
    int64_t before = 0, scatterCoins = 0;
    if (game.freeSpins > 0) { // an entry of its own, so that the client counts the coins of the scatters once
        Json award = Json::Object();
        award.Set("is_bonus_prize", Json::Of(true));
        wins.Add(std::move(award));
    }
    for (auto& win : game.wins) {
        wins.Add(WinResult(game, win, before));
        before += win.coins;
        if (win.line == 0) {
            scatterCoins += win.coins;
            continue;
        }
        const std::string line = std::to_string(win.line);
        lines.push_back(win.line);
        masks.Set(line, Json::Of(std::string(std::size_t(win.reels), '*') +
                                 std::string(game.reels.size() - std::size_t(win.reels), '.')));
        amounts.Set(line, Json::Of(win.coins));
    }
    if (game.wins.empty()) wins.Add(Json::Object()); // the client shows a loss as a win of nothing

    const std::string anticipation = AnticipatingReels(game);
    std::vector<int64_t> stopTimes = mode.stopTimes;
    int64_t later = 0;
    for (std::size_t reel = 0; reel < stopTimes.size(); ++reel) {
        if (!anticipation.empty() && anticipation[reel] != '.') later += mode.anticipationTimes[reel];
        stopTimes[reel] += later;
    }

    Json result = Json::Object();
    result.Set("type", Json::Of("slot"));
    result.Set("game_mode_name", Json::Of(game.mode));
    result.Set("is_free_spin", Json::Of(game.mode == _freeSpinsMode));
    result.Set("reel_symbols", ToArray(game.reels));
    result.Set("final_reel_symbols", ToArray(game.reels));
    result.Set("reel_stop_times", ToArray(stopTimes));
    result.Set("coins_won", Json::Of(game.coins));
    result.Set("scatter_coins_won", Json::Of(scatterCoins));
    result.Set("winning_symbols", ToArray(cells));
    result.Set("winning_paylines", ToArray(lines));
    result.Set("payline_winning_symbols", std::move(masks));
    result.Set("payline_win_amounts", std::move(amounts));
    result.Set("win_results", std::move(wins));
    if (!anticipation.empty()) result.Set("anticipation_reels", Json::Of(anticipation));
    if (game.freeSpins > 0) {
        Json prize = Json::Object();
        prize.Set("game_type", Json::Of("freespins"));
        prize.Set("game_name", Json::Of(_freeSpinsMode));
        prize.Set("rounds", Json::Of(game.freeSpins));
        Json prizes = Json::Array();
        prizes.Add(std::move(prize));
        result.Set("bonus_prizes", std::move(prizes));
    }
    return result;
}

Json SlotMachine::Result(const SlotRound& round, int64_t bet) const {
    Json games = Json::Array();
    for (auto& game : round)
        games.Add(GameResult(game));
    Json result = Json::Object();
    result.Set("game_state", Json::Object());
    result.Set("game_results", std::move(games));
    result.Set("total_coins_won", Json::Of(CoinsOf(round)));
    result.Set("line_bet", Json::Of(bet / int64_t(_lines.size())));
    result.Set("total_bet", Json::Of(bet));
    return result;
}

}
