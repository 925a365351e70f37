// Lines pay from the left, and on some machines from the right too.
#include "server/slots/Mechanics.h"

#include <algorithm>

namespace Server::Slots {

namespace {

// One side's result: how many cells from that end of the line pay, and how much. Both stay zero
// when nothing pays, so PayLine can add the two sides without asking whether there was a win.
struct Streak {
    std::size_t length = 0;
    int64_t pays = 0;
};

// Of the first symbol that is no wild, or of the wilds before it if they pay more.
Streak BestStreak(const Mode& mode, const PayTable& table, const std::string& shown) {
    Streak best;
    const auto plain = std::ranges::find_if(shown, [&](char symbol) { return !mode.IsWild(symbol); });
    // Two symbols are tried: the one at the front, and the first that is no wild. On a line of
    // wilds alone, or one that starts with a plain symbol, both are the same, and the second try
    // changes nothing.
    for (char symbol : {shown.front(), plain == shown.end() ? shown.front() : *plain}) {
        const auto end = std::ranges::find_if(shown, [&](char other) { return !mode.Matches(other, symbol); });
        const auto length = std::size_t(end - shown.begin());
        // Only a better pay replaces the best, so on a tie the front symbol keeps its streak. A
        // streak too short to pay leaves the length at 0, and none of its cells are marked.
        if (const int64_t pays = table.Pays(symbol, length); pays > best.pays) best = {length, pays};
    }
    return best;
}

void PayLine(Spin& spin, const PayTable& table, const Cells& line, int number, bool paysBothWays) {
    std::string shown;
    for (Cell cell : line)
        shown += At(spin.grid, cell);
    const Streak left = BestStreak(spin.mode, table, shown);
    std::ranges::reverse(shown);
    // The text is reversed by now, so this length counts from the right end. A left streak over
    // the whole line rules out the right one, or the same cells would be paid twice.
    const Streak right = paysBothWays && left.length < line.size() ? BestStreak(spin.mode, table, shown) : Streak();
    if (left.pays + right.pays == 0) return;

    Cells cells;
    std::string mask(line.size(), Unmarked);
    for (std::size_t i = 0; i < line.size(); ++i) {
        // Skips the gap between the two streaks. With five cells, left 3 and right 0, cells 3 and
        // 4 are skipped; with left 3 and right 3 there is no gap, and the shared middle cell is
        // still added just once.
        if (i >= left.length && i < line.size() - right.length) continue;
        cells.push_back(line[i]);
        mask[i] = '*';
    }
    // Both sides make one win with their pays added up, so a line has one entry in each of the
    // game's lists.
    WinResult& win = spin.Win(spin.LineBets(left.pays + right.pays), cells);
    win.winning_paylines = {number};
    NoteLength(spin, win, std::max(left.length, right.length));
    spin.game.winning_paylines.push_back(number);
    spin.game.payline_winning_symbols[number] = mask;
    spin.game.payline_win_amounts[number] = win.coins_won;
    if (right.pays > 0) spin.Note("from_the_right");
}

std::vector<Cells> ReadLines(const Mode& mode) {
    std::vector<Cells> lines;
    for (auto& [key, nodes] : mode.keys["paylines"].Entries()) {
        Cells& line = lines.emplace_back();
        for (auto& [name, node] : nodes.Entries()) {
            // The configuration counts reels and rows from 1, cells count from 0. The reel has to
            // be read first, because its height limits the offset.
            const auto reel = std::size_t(mode.Number(node, "reel_index", 1, int(mode.heights.size())) - 1);
            line.push_back({reel, std::size_t(mode.Number(node, "offset", 1, mode.heights[reel]) - 1)});
        }
        // BestStreak reads the front of the line's symbols, so a line needs at least one cell.
        if (line.empty()) mode.Refuse("paylines", "a line has no cells");
    }
    if (lines.empty()) mode.Refuse("paylines", "there are none");
    return lines;
}

}

void AddLines(Mode& mode) {
    if (mode.keys["slot_type"].Text("paylines") != "paylines") return;
    const bool paysBothWays = mode.keys["pays_both_ways"].Bool();
    OfferLengths(mode);
    if (paysBothWays) mode.Offer("from_the_right");
    // Lines and pay table are read once, here, and belong to the lambda; a spin does not go back
    // to the configuration for them.
    mode.Add(Stage::Pay, [paysBothWays, lines = ReadLines(mode), table = PayTable(mode, "line")](Spin& spin) {
        for (std::size_t i = 0; i < lines.size(); ++i)
            PayLine(spin, table, lines[i], int(i) + 1, paysBothWays);
    });
}

void OfferLengths(Mode& mode) {
    if (mode.heights.size() >= 5) mode.Offer("five_of_a_kind", FavourAny);
    if (mode.heights.size() >= 6) mode.Offer("six_of_a_kind", FavourAny);
}

void NoteLength(Spin& spin, WinResult& win, std::size_t reels) {
    // The assignment inside the condition is meant: it sets the flag on the win and tests it. The
    // length has to be exact, so six reels are noted as six of a kind and not also as five.
    if ((win.is_five_kind_won = reels == 5)) spin.Note("five_of_a_kind");
    if ((win.is_six_kind_won = reels == 6)) spin.Note("six_of_a_kind");
}

}
