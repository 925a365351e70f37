/*
 * Builds a Root from a JSON document, and fills up the lists that hold a value for each reel or
 * cell. ReadDefinition completes the main mode with the settings and then each other mode with
 * that result, before ReadMode turns the JSON into the struct for the mode's type.
 * CompleteReelLists is a separate step on a slot definition that has been read; it relies on the
 * limits that Check has put on reels and rows.
 */
#include "engine/core/definition/DefinitionReader.h"

#include "engine/core/definition/BonusGameDefinitions.h"
#include "runtime/data/JsonFields.h"

#include <numeric>

namespace KVR::SlotEngine::Client::SDF {

namespace {

constexpr std::string_view MainMode = "main", Definition = "game_definition";
// Far beyond any machine: a broken file must not fill the memory.
constexpr int MostReels = 100, MostRows = 100;

// The lambda's return type turns each concrete pointer into one to the base, so that the cases can
// share it. UNDEFINED, and a value outside the enum, leave the switch and reach the throw.
std::shared_ptr<GameDefinition> CreateGameDefinition(GameType type, JsonView json) {
    auto read = [&](auto definition) -> std::shared_ptr<GameDefinition> {
        ReadJson(*definition, json);
        return definition;
    };
    switch (type) {
    case GameType::SLOT:
        return read(std::make_shared<SlotGameDefinition>());
    case GameType::WHEEL:
        return read(std::make_shared<WheelGameDefinition>());
    case GameType::PICKEM:
    case GameType::MATCH:
        return read(std::make_shared<MatchPickemGameDefinition>());
    case GameType::UNDEFINED:
        break;
    }
    throw JsonError("Unknown type of GameDefinition");
}

// Must pass before CompleteReelLists runs: it casts number_of_reels to an unsigned size, where -1
// would become a huge count. With at most 100 reels of 100 rows the sum of the heights stays
// within 10,000 cells. Zero passes here.
void Check(const SlotGameDefinition& definition) {
    auto isBetween = [](int number, int most) { return number >= 0 && number <= most; };
    if (!isBetween(definition.number_of_reels, MostReels) || definition.reel_symbol_heights.size() > MostReels)
        throw JsonError("number_of_reels: no machine has so many");
    for (int height : definition.reel_symbol_heights)
        if (!isBetween(height, MostRows)) throw JsonError("reel_symbol_heights: no machine has such reels");
}

// The mode's own fields come from `json`, its game definition from `definition`, which the caller
// has already merged.
GameMode ReadMode(JsonView json, JsonView definition) {
    auto mode = FromJson<GameMode>(json);
    mode.game_definition = CreateGameDefinition(mode.type, definition);
    if (auto slot = std::dynamic_pointer_cast<SlotGameDefinition>(mode.game_definition)) Check(*slot);
    return mode;
}

}

std::shared_ptr<Root> ReadDefinition(JsonView document, const std::vector<Json>& settings) {
    auto root = std::make_shared<Root>();
    ReadJson(*root, document);
    JsonView modes = document["game_modes"];
    if (!modes[MainMode][Definition].IsObject()) throw JsonError("game_modes.main.game_definition: missing");

    // Merging only adds what is absent, so whoever comes first wins; hence the settings are walked
    // backwards. With settings {x: 1} and {x: 2}, the second is merged first, x becomes 2, and the
    // first can no longer change it.
    Json main(modes[MainMode][Definition]);
    for (auto shared = settings.rbegin(); shared != settings.rend(); ++shared)
        main.MergeMissing(*shared);
    for (std::size_t i = 0; i < modes.Count(); ++i) {
        std::string name(modes.KeyAt(i));
        if (name == MainMode) {
            root->game_modes[name] = ReadMode(modes[i], main);
        } else {
            if (!modes[i][Definition].IsObject()) throw JsonError(name + ".game_definition: missing");
            Json definition(modes[i][Definition]);
            // `main` already contains the settings, so they reach this mode too. It was completed
            // before the loop, so the place of "main" among the modes does not matter.
            definition.MergeMissing(main);
            root->game_modes[name] = ReadMode(modes[i], definition);
        }
    }
    return root;
}

// --- lists with a value for each reel

namespace {

// With the first one, or with 0.
template <class T>
void Fill(std::vector<T>& list, std::size_t count) {
    // A list that is long enough keeps its length and values. {5, 7} filled to 3 becomes {5, 7,
    // 5}: the first value is repeated, not the last.
    if (list.size() < count) list.resize(count, list.empty() ? T() : T(list.front()));
}

// When its reel's time is reached, and how far the cells of a reel are apart.
struct CellTimes {
    int64_t first, step;
};

// Spreads times that stand for whole reels over their cells. `timesOf` is given the reels' times and an index.
template <class F>
void Spread(std::vector<int>& cells, const std::vector<int>& reels, const std::vector<int>& heights, std::size_t count,
            F timesOf) {
    // One value holds for each cell, and a list with enough values stays as it is. Any other short
    // list is read as times by reel; an empty one gives way to the mode's own reel times.
    if (cells.size() == 1) Fill(cells, count);
    if (cells.size() >= count) return;
    // A copy, since `cells` may itself be the source and is cleared next.
    const auto source = cells.empty() ? reels : cells;
    cells.clear();
    for (std::size_t reel = 0; reel < std::min(source.size(), heights.size()); ++reel) {
        auto [first, step] = timesOf(source, reel, heights[reel]);
        for (int row = 0; row < heights[reel]; ++row)
            cells.push_back(int(first + step * row));
    }
    Fill(cells, count);
}

// Takes 64 bits because the difference of two ints may not fit in an int. A reel without rows gets
// step 0 instead of a division by zero.
int64_t StepOf(int64_t difference, int height) {
    return height ? difference / height : 0;
}

// A reel's cells start one after another until the next reel starts.
CellTimes StartTimes(const std::vector<int>& reels, std::size_t reel, int height) {
    // The last reel has no next one and borrows the gap before it; a single reel has no gap, so
    // its cells start together. Start times {0, 300} with 3 rows each give 0, 100, 200 and 300,
    // 400, 500.
    int64_t difference = 0;
    if (reel + 1 < reels.size())
        difference = int64_t(reels[reel + 1]) - reels[reel];
    else if (reel > 0)
        difference = int64_t(reels[reel]) - reels[reel - 1];
    return {reels[reel], StepOf(difference, height)};
}

// A reel's last cell stops when the reel would.
CellTimes StopTimes(const std::vector<int>& reels, std::size_t reel, int height) {
    // The first reel counts from 0. Stop times {300, 600} with 3 rows each give 100, 200, 300 and
    // 400, 500, 600. The step is rounded toward zero: a single reel of 3 rows that stops at 1000
    // has its last cell at 999.
    int64_t previous = reel ? reels[reel - 1] : 0;
    int64_t step = StepOf(reels[reel] - previous, height);
    return {previous + step, step};
}

}

void CompleteReelLists(SlotGameDefinition& definition) {
    auto reels = std::size_t(definition.number_of_reels);
    Fill(definition.reel_anchors, reels);
    // The reels' lists come first, because the cells' times below are derived from them and from
    // the heights.
    for (auto* list : {&definition.reel_symbol_heights, &definition.reel_spin_speeds, &definition.reel_slam_speeds,
                       &definition.reel_start_times, &definition.reel_stop_times, &definition.reel_force_stop_times})
        Fill(*list, reels);
    if (definition.individual_reels == IndividualReelsType::DISABLED) return;

    // The file may turn individual reels on without giving options for them; the lists below need
    // a place to go.
    if (!definition.individual_reel_options) definition.individual_reel_options.emplace();
    auto& options = *definition.individual_reel_options;
    auto& heights = definition.reel_symbol_heights;
    auto cells = std::size_t(std::accumulate(heights.begin(), heights.end(), 0));
    if (options.reel_slam_speeds.empty()) options.reel_slam_speeds = definition.reel_slam_speeds;
    if (options.reel_spin_speeds.empty()) options.reel_spin_speeds = definition.reel_spin_speeds;
    Fill(options.reel_slam_speeds, cells);
    Fill(options.reel_spin_speeds, cells);
    Spread(options.reel_start_times, definition.reel_start_times, heights, cells, StartTimes);
    Spread(options.reel_stop_times, definition.reel_stop_times, heights, cells, StopTimes);
    Spread(options.reel_force_stop_times, definition.reel_force_stop_times, heights, cells, StopTimes);
}

}
