/*
 * Turns the definition of a game mode into checked values that spins can use without checking
 * again. The constructor reads the bet units, the multiplier, what each wild stands for and,
 * through ReadReels, the strips. The reading methods are shared with the mechanics, which call
 * them while they add their steps, so a bad definition throws through Refuse before a spin is
 * played. PayTable is built from a finished mode and answers what a number of symbols pays by a
 * plain lookup. Symbols are single characters throughout and serve as indexes into the tables.
 */
#include "server/slots/round/Mode.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>

namespace Server::Slots {

namespace {

// With weights of at most a million, an int can hold the sum of more than 2,000 of them.
constexpr int MostCells = 100, MostWeight = 1'000'000;

}

// `math` is a view into the member `keys`, which therefore has to be declared before it in the
// class.
Mode::Mode(std::string name, std::string type, Json given, JsonView global)
    : name(std::move(name)), type(std::move(type)), keys(std::move(given)), math(keys["math"]), global(global) {
    const int64_t lines = int64_t(keys["paylines"].Count());
    // Never below 1, since bets are divided by it. With 20 paylines and no "bet_units", a bet of
    // 100 makes a line bet of 5.
    betUnits = math["bet_units"].Exists() ? Number(math, "bet_units", 1, MostWeight) : std::max<int64_t>(lines, 1);
    // Other types have no reels to read, so their heights and strips stay empty. The parameter
    // `type` has been moved from, hence `this->`.
    if (this->type != "slot") return;
    if (math["multiplier"].IsNumber()) multiplier = Number(math, "multiplier", 1, 1000);
    for (auto& [id, symbol] : keys["paytable"]["symbol_list"].Entries()) {
        // An id has to fit in one char, and "." already means an unmarked cell.
        if (id.size() != 1 || id == "." || id == "S" || id == "L")
            Refuse("symbol_list", fmt::format("\"{}\" cannot be a symbol's id", id));
        if (symbol["substitutes_for"].Text().empty()) continue;
        // A symbol W that substitutes for "AB" gets the bits A and B in its row; one bit in the
        // row is enough for IsWild.
        for (char other : Symbols(symbol, "substitutes_for"))
            _standsFor[std::size_t(id[0])].set(std::size_t(other));
    }
    ReadReels();
}

void Mode::ReadReels() {
    heights = FromJson<std::vector<int>>(keys["reel_symbol_heights"]);
    // The mode's own strips have to come first: Spin::Strips takes index 0 when a game names no
    // set, and the sets follow from 1.
    strips.push_back(FromJson<Grid>(keys["math_reelstrips"]));
    for (auto& [key, set] : keys["reelstrip_sets"].Entries())
        strips.push_back(FromJson<Grid>(set["math_reelstrips"]));
    for (const Grid& reels : strips) {
        if (reels.empty() || reels.size() != heights.size()) Refuse("math_reelstrips", "not one for each height");
        for (std::size_t reel = 0; reel < reels.size(); ++reel) {
            // A window of 3 needs a strip of at least 4, as a stop shows one more symbol above the
            // window.
            if (heights[reel] <= 0 || int(reels[reel].size()) <= heights[reel])
                Refuse("math_reelstrips", "a reel is too short for its window");
            for (char symbol : reels[reel])
                if (!SymbolKeys(symbol).Exists()) Refuse("math_reelstrips", fmt::format("{} is no symbol", symbol));
        }
    }
}

bool Mode::IsOnReels(char symbol) const {
    // Looks at the mode's own strips only, not at those of its sets.
    return std::ranges::any_of(strips[0], [&](auto& strip) { return strip.find(symbol) != std::string::npos; });
}

std::vector<Prize> Mode::Prizes(std::string_view winType) const {
    std::vector<Prize> prizes;
    for (auto& [key, prize] : keys["paytable"]["prize_list"].Entries())
        if (prize["win_type"].Text() == winType)
            prizes.push_back(
                {Symbol(prize, "symbol"), Number(prize, "number", 1, MostCells), prize["pays"].Integer(), prize});
    // Stable, so that prizes for the same number keep the order of the definition.
    std::stable_sort(prizes.begin(), prizes.end(), [](auto& one, auto& other) { return one.number > other.number; });
    return prizes;
}

std::string Mode::Symbols(JsonView object, std::string_view key) const {
    const std::string symbols(object[key].Text());
    if (symbols.empty() || !std::ranges::all_of(symbols, [&](char symbol) { return SymbolKeys(symbol).Exists(); }))
        Refuse(key, "names no symbols of the paytable");
    return symbols;
}

char Mode::Symbol(JsonView object, std::string_view key) const {
    const std::string symbols = Symbols(object, key);
    if (symbols.size() != 1) Refuse(key, "is one symbol");
    return symbols[0];
}

int Mode::Number(JsonView object, std::string_view key, int least, int most) const {
    const auto number = object[key].TryInteger();
    if (!number || *number < least || *number > most) Refuse(key, fmt::format("is from {} to {}", least, most));
    return int(*number);
}

std::vector<int> Mode::Weights(JsonView list, std::string_view key) const {
    std::vector<int> weights;
    for (auto& [name, entry] : list.Entries())
        weights.push_back(Number(entry, key, 0, MostWeight));
    // Single weights may be 0, but Play::Draw takes a remainder by their sum.
    if (std::reduce(weights.begin(), weights.end()) == 0) Refuse(key, "nothing can be drawn");
    return weights;
}

void Mode::Refuse(std::string_view key, std::string_view why) const {
    throw std::runtime_error(fmt::format("{}, {}: {}", name, key, why));
}

PayTable::PayTable(const Mode& mode, std::string_view winType) {
    // Prizes come with the highest number first, and each fills the places from its own number up
    // to the next one taken. With five reels, 100 for five and 10 for three, four symbols pay 10
    // as well. A prize for more symbols than there are reels fills nothing.
    for (const Prize& prize : mode.Prizes(winType)) {
        auto& pays = _pays[std::size_t(prize.symbol)];
        if (pays.empty()) _symbols += prize.symbol;
        pays.resize(mode.heights.size() + 1);
        for (auto number = std::size_t(prize.number); number < pays.size() && pays[number] == 0; ++number)
            pays[number] = prize.pays;
    }
    if (_symbols.empty()) mode.Refuse("prize_list", fmt::format("has no prize of the type {}", winType));
}

int64_t PayTable::Pays(char symbol, std::size_t number) const {
    auto& pays = _pays[std::size_t(symbol)];
    // A symbol without prizes has an empty list and so pays 0 for any number.
    return number < pays.size() ? pays[number] : 0;
}

}
