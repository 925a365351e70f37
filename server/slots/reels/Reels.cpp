// How the reels turn: as columns or cell by cell, when they stop, and which ones make the player wait.
#include "server/slots/Mechanics.h"

#include <algorithm>

namespace Server::Slots {

namespace {

struct Hope {
    char symbol;
    int threshold; // so many on the reels before
    std::vector<int64_t> extraTimes;
};

// Marks each reel that can still bring a hoped-for symbol once enough of them have landed to its
// left, then delays the stops. Where two hopes mark the same reel, the later one in the list wins.
void Anticipate(Spin& spin, const std::vector<Hope>& hopes) {
    std::string reels(spin.landed.size(), Unmarked);
    std::vector<int64_t> extraTimes(reels.size());
    for (const Hope& hope : hopes) {
        int64_t seen = 0;
        for (std::size_t reel = 0; reel < reels.size(); ++reel) {
            // The reel's own symbols are counted only after this test. With a threshold of 2 and
            // counts of 1, 1, 0, 1, 0, the third, fourth and fifth reels are marked, if their
            // strips hold the symbol.
            if (seen >= hope.threshold && spin.Strips()[reel].find(hope.symbol) != std::string::npos) {
                reels[reel] = hope.symbol;
                extraTimes[reel] = hope.extraTimes[reel];
            }
            seen += std::ranges::count(spin.landed[reel], hope.symbol);
        }
    }
    if (reels.find_first_not_of(Unmarked) == std::string::npos) return;
    // Delays add up from left to right: extra times of 0, 0, 500, 500 put the stops off by 0, 0,
    // 500 and 1000.
    int64_t later = 0;
    for (std::size_t reel = 0; reel < reels.size(); ++reel)
        spin.game.reel_stop_times[reel] += later += extraTimes[reel];
    spin.game.anticipation_reels = reels;
    spin.Note("anticipation");
}

std::vector<int64_t> TimesOfReels(const Mode& mode, JsonView list) {
    auto times = list.IsArray() ? FromJson<std::vector<int64_t>>(list) : std::vector<int64_t>();
    // A short list is filled up with its first time, a long one is cut, and without a list all
    // times are 0.
    times.resize(mode.heights.size(), times.empty() ? 0 : times.front());
    return times;
}

}

void AddReels(Mode& mode) {
    const bool isCellByCell = mode.keys["individual_reels"].Text() == "Enabled";
    // This has to be done in Prepare, because Land reads `individual_reels` to decide whether each
    // cell is drawn by itself.
    mode.Add(Stage::Prepare, [isCellByCell, times = TimesOfReels(mode, mode.keys["reel_stop_times"])](Spin& spin) {
        spin.game.individual_reels = isCellByCell;
        spin.game.reel_stop_times = times;
    });
}

void AddAnticipation(Mode& mode) {
    if (mode.keys["individual_reels"].Text() == "Enabled") return;
    std::vector<Hope> hopes;
    for (auto& [key, effect] : mode.keys["anticipation_effects"].Entries())
        if (const char symbol = mode.Symbol(effect, "symbol"); mode.IsOnReels(symbol))
            hopes.push_back(
                {symbol, mode.Number(effect, "threshold", 1, 100), TimesOfReels(mode, effect["extra_durations"])});
    if (hopes.empty()) return;
    mode.Offer("anticipation", Favour(hopes.front().symbol));
    // By Keep the stop times from Prepare are in place to be added to, and a void spin has been
    // dropped.
    mode.Add(Stage::Keep, [hopes](Spin& spin) { Anticipate(spin, hopes); });
}

}
