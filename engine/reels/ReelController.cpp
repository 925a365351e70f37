/*
 * Holds what classic and collapsing reels share during a spin: the timing lists, the state, the
 * count of landed reels and the symbols to land on. SpinAllReels starts one routine a reel,
 * OnGameResult fills in the symbols and raises resultPacketReceived, and the last ReelStopped
 * brings the state back to IDLE, without which the next spin is refused. The derived controllers
 * supply the routines that move and stop the reels. With individual reels each cell is a reel,
 * numbered down one column after the other, and data given by column is translated to that.
 */
#include "engine/reels/ReelController.h"

#include "engine/core/spin/ReelControllerManager.h"
#include "engine/reels/ClassicReelController.h"
#include "engine/reels/CollapsingReelController.h"
#include "runtime/core/Log.h"

#include <charconv>

namespace KVR::SlotEngine::Client {

std::function<std::unique_ptr<ReelController>(const SDF::SlotGameDefinition&)> ReelController::Make =
    [](const SDF::SlotGameDefinition& definition) -> std::unique_ptr<ReelController> {
    if (definition.spin_experience == SDF::SpinExperience::COLLAPSING)
        return std::make_unique<CollapsingReelController>();
    if (definition.spin_experience != SDF::SpinExperience::CLASSIC)
        Log::Warning("There are no reels for the spin experience '{}': they scroll",
                     EnumName(definition.spin_experience));
    return std::make_unique<ClassicReelController>();
};

void ReelController::Initialize(const std::string& mode, const SDF::SlotGameDefinition& definition) {
    spinMode = mode;
    reelStartTimes = reelStartTimesDefault = reelStartTimesAS = definition.reel_start_times;
    reelStopTimes = reelStopTimesAS = definition.reel_stop_times;
    reelForceStopTimes = reelForceStopTimesDefault = definition.reel_force_stop_times;
    reelSymbolHeights = definition.reel_symbol_heights;
    individualReelsOptions = definition.individual_reel_options.value_or(SDF::IndividualReelsOptions());
    // Each autospin list replaces the normal one only if it is there: with stop times alone,
    // autospins start like other spins but stop by their own list.
    if (auto& autoSpin = definition.autospin_experience) {
        reelStartTimesAS = autoSpin->reel_start_times.value_or(definition.reel_start_times);
        reelStopTimesAS = autoSpin->reel_stop_times.value_or(definition.reel_stop_times);
    }
}

// Routines end before the reels are let go, since each was started with an index into the list
// that is emptied here.
void ReelController::CleanUp() {
    reelRoutines.clear();
    work.EndOwned();
    for (auto& reel : reels)
        if (reel) reel->CleanUp();
    reels.clear();
    controllerState = IDLE;
}

void ReelController::StopReelRoutines() {
    for (auto& routine : std::exchange(reelRoutines, {}))
        routine.Stop();
}

float ReelController::TimeOf(const std::vector<int>& milliseconds, int reel) const {
    // The cast comes before the division, so 250 gives 0.25 seconds and not 0.
    return IsShorterThan(reel, milliseconds) ? 0 : turboSpeed.Seconds(float(milliseconds[std::size_t(reel)]) / 1000);
}

// --- a spin

void ReelController::SetAutoSpinning(bool autoSpinning) {
    isAutoSpinning = autoSpinning;
    for (auto& reel : reels)
        reel->SetAutoSpinning(autoSpinning);
}

void ReelController::SpinAllReels(ReelControllerManager& manager) {
    reelControllerManager = &manager;
    if (controllerState != IDLE) {
        Log::Error("ReelController::OnSpinAllReels was called when the reels are still spinning");
        return;
    }
    // Individual reels use their own three lists, autospin or not. For column reels the stop times
    // are not set here but in OnGameResult.
    if (individualReels) {
        reelStartTimes = individualReelsOptions.reel_start_times;
        reelStopTimes = individualReelsOptions.reel_stop_times;
        reelForceStopTimes = individualReelsOptions.reel_force_stop_times;
    } else {
        reelStartTimes = isAutoSpinning ? reelStartTimesAS : reelStartTimesDefault;
        reelForceStopTimes = reelForceStopTimesDefault;
    }
    resultPacketReceived = false;
    controllerState = SPINNING;
    reelsStopped = 0;
    reelRoutines.clear();
    work.EndOwned(); // a stop that came late may still wait to land reels of the last spin
    for (int i = 0; i < ReelCount(); ++i) {
        int startTime = IsShorterThan(i, reelStartTimes) ? 0 : reelStartTimes[std::size_t(i)];
        auto routine = StartRoutine(work, SpinReel(i, startTime));
        // A disabled reel spins too, but its handle is not kept, so StopReelRoutines leaves its
        // routine running.
        if (!reels[std::size_t(i)]->IsDisabled()) reelRoutines.push_back(routine);
    }
}

namespace {

// What the reels land on, from the symbol above the window down.
struct Landing {
    // One string a reel with one character a symbol. Position 0 is above the window, so the value
    // for position 1 is at index 0 of the reel's values.
    std::vector<std::string> symbols, finalSymbols;
    std::vector<std::vector<std::string>> values; // of the visible cells
};

Landing LandingOfColumns(const SDF::GameResult& result) {
    return {result.reel_symbols, result.final_reel_symbols, result.prize_values};
}

// Where each cell is a reel it lands on the symbol above it, its own, and some below.
Landing LandingOfCells(const SDF::GameResult& result, const std::vector<int>& heights) {
    if (!result.individual_reel_symbols.empty())
        return {result.individual_reel_symbols, result.final_individual_reel_symbols, result.individual_prize_values};
    Landing landing;
    // With height 3 and a column ABCDE the count is 4: row 0 gets ABCD, row 1 BCDE and row 2 CDE,
    // so each cell's own symbol is at position 1. The start is checked because substr throws when
    // it lies past the end.
    auto cut = [](const std::vector<std::string>& columns, std::size_t column, std::size_t from, std::size_t count) {
        bool isThere = column < columns.size() && from < columns[column].size();
        return isThere ? columns[column].substr(from, count) : std::string();
    };
    for (std::size_t column = 0; column < heights.size(); ++column)
        for (std::size_t row = 0; row < std::size_t(heights[column]); ++row) {
            std::size_t count = std::size_t(heights[column]) + 1;
            landing.symbols.push_back(cut(result.reel_symbols, column, row, count));
            landing.finalSymbols.push_back(cut(result.final_reel_symbols, column, row, count));
            auto& values = landing.values.emplace_back();
            if (column < result.prize_values.size() && row < result.prize_values[column].size())
                values.push_back(result.prize_values[column][row]);
        }
    return landing;
}

}

void ReelController::OnGameResult(const SDF::GameResult& result) {
    auto landing = individualReels ? LandingOfCells(result, reelSymbolHeights) : LandingOfColumns(result);
    reelSymbolSets.assign(reels.size(), {});
    for (std::size_t reel = 0; reel < std::min(reels.size(), landing.symbols.size()); ++reel) {
        auto& symbols = landing.symbols[reel];
        // If the symbols are ABC and the final ones ABX, B keeps its value and C gets an empty
        // one. Without final symbols no value is passed on.
        auto valueAt = [&](std::size_t position) -> std::string {
            if (position == 0 || reel >= landing.values.size() || position > landing.values[reel].size()) return {};
            // A symbol that is still to be replaced has none.
            bool stays = reel < landing.finalSymbols.size() && position < landing.finalSymbols[reel].size() &&
                         landing.finalSymbols[reel][position] == symbols[position];
            return stays ? landing.values[reel][position - 1] : std::string();
        };
        // Runs backwards, so ABC is stored as C, B, A, from the bottom up.
        for (std::size_t i = symbols.size(); i-- > 0;)
            reelSymbolSets[reel].push_back({std::string(1, symbols[i]), valueAt(i)});
    }
    if (!individualReels) reelStopTimes = isAutoSpinning ? reelStopTimesAS : result.reel_stop_times;
    SetPreSpinChanges(result.pre_spin_changes);
    // Raised last, so that whoever waits for it finds symbols and stop times complete.
    resultPacketReceived = true;
}

void ReelController::SetPreSpinChanges(const OrderedMap<std::string, OrderedMap<std::string, std::string>>& changes) {
    for (auto& [key, newIds] : changes) {
        if (key == "all_reels") {
            for (auto& reel : reels)
                reel->ChangeDisplaySymbols(newIds);
            continue;
        }
        // The digits at the end are a reel number counted from 1: for reel_12 parsing starts at
        // index 5 and reels[11] is changed. Without digits, or with a number too large for int,
        // number stays 0 and the key is ignored.
        auto digits = key.find_last_not_of("0123456789") + 1; // none: 0
        int number = 0;
        std::from_chars(key.data() + digits, key.data() + key.size(), number);
        if (number >= 1 && number <= ReelCount()) reels[std::size_t(number - 1)]->ChangeDisplaySymbols(newIds);
    }
}

bool ReelController::ReelStopped() {
    // The reels, disabled ones included, must each report once a spin, since the count has to meet
    // ReelCount exactly.
    if (++reelsStopped != ReelCount()) return false;
    controllerState = IDLE;
    for (auto& reel : reels)
        reel->CleanUp();
    return true;
}

namespace {

// Called however the routine that has it ends.
struct AtEnd {
    std::function<void()> action;
    ~AtEnd() { action(); }
};

}

// The callback sits in a local of the coroutine, so it also runs when the steps throw or the
// routine is ended while it waits. It must not be empty: calling an empty std::function throws,
// and from a destructor that ends the program.
Routine ReelController::Finish(Routine steps, std::function<void()> whenStopped) {
    AtEnd end{std::move(whenStopped)};
    co_await std::move(steps);
}

void ReelController::StopAllReels(std::function<void()> whenStopped) {
    // When the reels are idle the callback is not called, so a caller that depends on it has to
    // check CanReelBeStopped first.
    if (CanReelBeStopped()) StartRoutine(work, Finish(StoppingAllReels(), std::move(whenStopped)));
}

void ReelController::TerminateAllReels(std::function<void()> whenStopped) {
    StartRoutine(work, Finish(TerminatingAllReels(), std::move(whenStopped)));
}

// --- what the reels show

void ReelController::SetDisplayReelStrips(const std::vector<std::string>& strips, int stripSet, bool isRespins) {
    if (stripSet == reelStripSet && isRespins) {
        for (auto& reel : reels)
            reel->UpdateReelForRespin();
        return;
    }
    reelStripSet = stripSet;
    // StripOf takes the index modulo the number of strips, which must not be 0.
    if (strips.empty()) return;
    for (int i = 0; i < ReelCount(); ++i)
        reels[std::size_t(i)]->SetDisplayReelStrips(DisplayStrip::Shuffled(StripOf(strips, i)), isRespins);
}

std::string_view ReelController::StripOf(const std::vector<std::string>& strips, int reel) const {
    // With 15 cells in columns of 3 and 5 strips, cell 7 uses strip 2, that of its column. With 5
    // column reels and 2 strips, reel 4 uses 4 % 2 = 0. The view is valid only as long as strips
    // is.
    bool isColumns = individualReels && strips.size() < reels.size();
    return strips[std::size_t(isColumns ? ColumnOf(reel) : reel) % strips.size()];
}

void ReelController::SetReelsActive(bool active) {
    for (auto& reel : reels)
        if (reel) reel->Object().Parent()->SetActive(active);
}

// With heights 3, 4, 3 the columns end before cells 3, 7 and 10, so cell 5 is in column 1. A cell
// past the last gives the number of columns, which is no valid index.
int ReelController::ColumnOf(int cell) const {
    int column = 0;
    for (int end = 0; column < int(reelSymbolHeights.size()); ++column)
        if ((end += reelSymbolHeights[std::size_t(column)]) > cell) break;
    return column;
}

SymbolGrid ReelController::GetVisibleSymbols() const {
    SymbolGrid columns;
    if (individualReels) columns.resize(reelSymbolHeights.size());
    for (int i = 0; i < ReelCount(); ++i) {
        auto symbols = reels[std::size_t(i)]->GetVisibleSymbols();
        if (!individualReels)
            columns.push_back(std::move(symbols));
        else if (!symbols.empty())
            columns.at(std::size_t(ColumnOf(i))).push_back(symbols.front());
    }
    return columns;
}

ReelController::Cell ReelController::GetVisibleSymbolAndIndex(int reelId) const {
    if (!individualReels) {
        Log::Error("GetVisibleSymbolAndIndex cannot be used with default reels, they must be individual");
        return {};
    }
    // The row starts as the reel's number and loses the heights of the columns before it: with
    // heights 3, 4, 3 reel 5 is in column 1, row 5 - 3 = 2.
    Cell cell{ColumnOf(reelId), {}, reelId};
    for (int column = 0; column < cell.column; ++column)
        cell.row -= reelSymbolHeights[std::size_t(column)];
    auto symbols = reels.at(std::size_t(reelId))->GetVisibleSymbols();
    if (!symbols.empty()) cell.symbol = symbols.front();
    return cell;
}

}
