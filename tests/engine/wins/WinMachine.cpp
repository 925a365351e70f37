/*
 * Writes a slot machine and its results as JSON text and feeds them to the game through its own
 * signals. The constructor joins the pay lines with a test's extra members and hands them to
 * ReelMachine. A test then has LineWins write a result, and Land puts the symbols in place before
 * it announces the reels and that result.
 */
#include "tests/engine/wins/WinMachine.h"

#include "runtime/data/JsonFields.h"

#include <sstream>

namespace Tests {

namespace {

constexpr std::string_view Paylines = R"("paylines": [
    [{"reel_index": 1, "offset": 2}, {"reel_index": 2, "offset": 2}, {"reel_index": 3, "offset": 2},
     {"reel_index": 4, "offset": 2}, {"reel_index": 5, "offset": 2}],
    [{"reel_index": 1, "offset": 1}, {"reel_index": 2, "offset": 1}, {"reel_index": 3, "offset": 1},
     {"reel_index": 4, "offset": 1}, {"reel_index": 5, "offset": 1}],
    [{"reel_index": 1, "offset": 3}, {"reel_index": 2, "offset": 3}, {"reel_index": 3, "offset": 3},
     {"reel_index": 4, "offset": 3}, {"reel_index": 5, "offset": 3}],
    [{"reel_index": 1, "offset": 1}, {"reel_index": 2, "offset": 2}, {"reel_index": 3, "offset": 3},
     {"reel_index": 4, "offset": 2}, {"reel_index": 5, "offset": 1}],
    [{"reel_index": 1, "offset": 3}, {"reel_index": 2, "offset": 2}, {"reel_index": 3, "offset": 1},
     {"reel_index": 4, "offset": 2}, {"reel_index": 5, "offset": 3}]])";

// A comma is written just for a part that is not empty, as JSON allows none before a closing
// brace. Doubled braces come out of the format as single ones.
std::string Definition(std::string_view options, std::string_view game) {
    return fmt::format(
        R"({{{}{}{}, "win_celebration_options": {{"show_paylines": true, "show_animations": true{}{}}}}})", Paylines,
        game.empty() ? "" : ", ", game, options.empty() ? "" : ", ", options);
}

}

WinMachine::WinMachine(WorldTest& test, std::string_view options, std::string_view game, std::string_view modes)
    : ReelMachine(test, Definition(options, game), modes) {}

void WinMachine::Land(std::string_view windows, const std::string& result, const std::string& mode) {
    using namespace Client::Project;
    auto& reels = grid->GetFrameData(mode)->reels;
    std::istringstream all{std::string(windows)};
    for (auto& reel : reels) {
        std::string window;
        // Takes one word for each reel: "ABC DEF" makes the first reel AABC and the second ADEF.
        all >> window;
        reel->ChangeDisplayedSymbols("A" + window); // the first lies above the window
    }
    hub.Dispatch<Slot::SetReelDataSignal>(reels);
    hub.Dispatch<Slot::GameResultSignal>(
        std::make_shared<Client::SDF::GameResult>(FromJson<Client::SDF::GameResult>(JsonDocument(result))));
}

std::string LineWins(const std::vector<WinningLine>& lines, std::string_view more) {
    std::string numbers, masks, amounts;
    int64_t coins = 0;
    for (auto& [number, mask, won] : lines) {
        // Taken before `numbers` grows, so one test for the first line serves the three lists.
        auto comma = numbers.empty() ? "" : ", ";
        numbers += fmt::format("{}{}", comma, number);
        masks += fmt::format(R"({}"{}": "{}")", comma, number, mask);
        amounts += fmt::format(R"({}"{}": {})", comma, number, won);
        coins += won;
    }
    auto marks = lines.empty() ? "[]" : R"(["...", "...", "...", "...", "..."])";
    // The numbered arguments put the same coins, lines and marks into the game result and into its
    // single win result, while `more` goes into the game result alone.
    return fmt::format(R"({{"type": "slot", "game_mode_name": "main", "coins_won": {0}, "winning_paylines": [{1}],
        "payline_winning_symbols": {{{2}}}, "payline_win_amounts": {{{3}}}, "winning_symbols": {4},
        "win_results": [{{"coins_won": {0}, "winning_paylines": [{1}], "winning_symbols": {4}}}]{5}{6}}})",
                       coins, numbers, masks, amounts, marks, more.empty() ? "" : ", ", more);
}

}
