// Wins for the shape that symbols make: reels that are full of one, and patterns. They pay so many bets.
#include "server/slots/Mechanics.h"

#include <algorithm>

namespace Server::Slots {

namespace {

// A prize with its shape already moved to every position, so that a spin only compares cells. The
// order of the places counts, as the first one is the origin for animation names.
struct Pattern {
    Prize prize;
    std::vector<Cells> places; // everywhere that it fits
};

Pattern ReadPattern(const Mode& mode, const Prize& prize) {
    // The shape is moved right and down from where it is drawn, never left or up. Drawn from the
    // first reel and two reels wide, it can fit five reels at shifts 0 to 3.
    const Cells shape = Marked(FromJson<Grid>(prize.keys["pattern"]));
    Pattern pattern{.prize = prize};
    for (std::size_t reel = 0; reel < mode.heights.size(); ++reel)
        for (std::size_t row = 0; row < std::size_t(std::ranges::max(mode.heights)); ++row) {
            Cells cells;
            for (Cell cell : shape)
                if (Cell moved{cell.reel + reel, cell.row + row};
                    moved.reel < mode.heights.size() && moved.Y() <= mode.heights[moved.reel])
                    cells.push_back(moved);
            // Cells that fall off the reels were left out above, so a smaller count means that the
            // shape does not fit here. Reels of different heights are covered by the same test.
            if (cells.size() == shape.size()) pattern.places.push_back(std::move(cells));
        }
    // The prize's number has to agree with the cells drawn. At least one place is needed too,
    // since AnimationAt and the offer in AddPatterns both take one without asking.
    if (int(shape.size()) != prize.number || pattern.places.empty())
        mode.Refuse("pattern", "has its number of cells, and fits the reels");
    return pattern;
}

// An animation has a fixed place on the reels, so there is one for each place of its pattern: "Diamond_2_1".
std::string AnimationAt(const Pattern& pattern, const Cells& cells) {
    const std::string_view name = pattern.prize.keys["animation"].Text();
    if (name.empty()) return {};
    // Counted from the pattern's first place, which is 1_1. A place one reel further on in the
    // same row gives 1 + 1 = 2 and 0 + 1 = 1, thus "_2_1".
    const Cell moved = cells.front(), first = pattern.places.front().front();
    return fmt::format("{}_{}_{}", name, moved.reel - first.reel + 1, moved.row - first.row + 1);
}

void PayPattern(Spin& spin, const Pattern& pattern) {
    for (const Cells& cells : pattern.places) {
        // The symbols must be equal, so a wild does not complete a pattern as it may a line. Each
        // place that fits is a win of its own, even where places overlap.
        if (!std::ranges::all_of(cells, [&](Cell cell) { return At(spin.grid, cell) == pattern.prize.symbol; }))
            continue;
        WinResult& win = spin.Win(pattern.prize.pays * spin.play.bet, cells);
        win.winning_grid_pattern_groups = {spin.Marks(cells, 'G')};
        win.winning_grid_pattern_groups_prizes = {win.coins_won};
        // The client pairs names and patterns by their places in the game's lists.
        win.grid_win_animation_names = {AnimationAt(pattern, cells)};
        spin.Note("pattern");
    }
}

void PayFilledReels(Spin& spin, const std::vector<Prize>& prizes) {
    std::string paid;
    for (const Prize& prize : prizes) {
        auto isFull = [&](const std::string& reel) {
            return reel.find_first_not_of(prize.symbol) == std::string::npos;
        };
        // Full reels need not be neighbours. Each symbol is paid once, by the first prize in the
        // list that has enough of them, so the order of the prizes decides.
        if (std::ranges::count_if(spin.grid, isFull) < prize.number || paid.find(prize.symbol) != std::string::npos)
            continue;
        paid += prize.symbol;
        Cells cells = Find(spin.grid, prize.symbol);
        // Find also gives cells on reels that are only partly covered. If a symbol fills reels 0
        // and 2 and shows once on reel 1, that single cell must not be marked.
        std::erase_if(cells, [&](Cell cell) { return !isFull(spin.grid[cell.reel]); });
        WinResult& win = spin.Win(prize.pays * spin.play.bet, cells);
        win.winning_reels_filled_groups = {spin.Marks(cells, 'P')};
        spin.Note("filled_reels");
    }
}

}

void AddFilledReels(Mode& mode) {
    const std::vector<Prize> prizes = mode.Prizes("reels_filled");
    if (prizes.empty()) return;
    // The offer favours the symbol of the last prize, which is why an empty list has to return
    // first.
    mode.Offer("filled_reels", Favour(prizes.back().symbol));
    mode.Add(Stage::Pay, [prizes](Spin& spin) { PayFilledReels(spin, prizes); });
}

void AddPatterns(Mode& mode) {
    std::vector<Pattern> patterns;
    for (const Prize& prize : mode.Prizes("pattern"))
        patterns.push_back(ReadPattern(mode, prize));
    if (patterns.empty()) return;
    // Makes this win happen: it picks a pattern and one of its places at random and covers those
    // cells with the symbol, which is just what PayPattern looks for. Neither list may be empty
    // here.
    mode.Offer("pattern", [patterns](Spin& spin) {
        const Pattern& pattern = patterns[spin.play.Below(patterns.size())];
        for (Cell cell : pattern.places[spin.play.Below(pattern.places.size())])
            spin.Cover(cell, pattern.prize.symbol);
    });
    mode.Add(Stage::Pay, [patterns](Spin& spin) {
        for (const Pattern& pattern : patterns)
            PayPattern(spin, pattern);
    });
}

}
