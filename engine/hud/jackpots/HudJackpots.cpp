/*
 * Turns the jackpot and collection events of a spin into texts at the locations that their event
 * names give. When the reels stop, the current game of each result starts a routine for each
 * placed jackpot and then hands its meters to the app. With showJackpotPrizeAndProgress the two
 * are tied together: the routines hold their amounts back while waitingForCollection is set, and
 * the app's callback clears it. countingJackpotData keeps the amount last shown at each location,
 * from which the next count starts.
 */
#include "engine/core/signals/API.h"
#include "engine/core/signals/TextManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/hud/HudManager.h"

namespace KVR::SlotEngine::Client {

namespace {

constexpr double LeftToWinSeconds = 2;
constexpr const char *Amount = "COIN_BALANCE_AMOUNT", *Progress = "COLLECTION_K_OF_X", *Winner = "WINNER";

// A won meter reads as full whatever its first value says: won with 0 and 10 gives 10, not won
// with 7 and 10 gives 7.
int Collected(const SDF::CollectionEvent& meter) {
    return meter.won_collection ? meter.collection_val2 : meter.collection_val1;
}

// The first meter with the jackpot's event name decides: 7 of 10 leaves 3. No result means that
// there is no such meter, which is not the same as 0 left.
std::optional<int64_t> LeftToWin(const SDF::JackpotEvent& jackpot, const std::vector<SDF::CollectionEvent>& meters) {
    for (auto& meter : meters)
        if (meter.event_name == jackpot.event_name) return int64_t(meter.collection_val2) - meter.collection_val1;
    return {};
}

// Each mark string stands for a reel and each character for a row, and a dot means nothing was
// collected there. So "..x" for reel 0 gives only cells[0][2]. Reels or rows that only one of the
// two tables has are ignored.
std::vector<Vec3> PlacesOf(const std::vector<std::string>& marks, const std::vector<std::vector<Vec3>>& cells) {
    std::vector<Vec3> places;
    for (std::size_t reel = 0; reel < std::min(marks.size(), cells.size()); ++reel)
        for (std::size_t row = 0; row < std::min(marks[reel].size(), cells[reel].size()); ++row)
            if (marks[reel][row] != '.') places.push_back(cells[reel][row]);
    return places;
}

// Calls action(location, event). Events that name no place are left out.
template <class Event, class F>
void AtTheirPlaces(const std::vector<Event>& events, F action) {
    for (auto& event : events)
        if (auto location = TextManager::FindLocation(event.event_name)) action(*location, event);
}

}

void HudManager::ListenToJackpots() {
    using namespace Project::UI;
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::TextManager::SetGameResultsIndexSignal>(*this,
                                                                     [this](int index) { gameResultsIndex = index; });
    hub.AddListener<DisplayPreWinsSignal>(*this, &HudManager::OnReelsStopped);
    hub.AddListener<JackpotWonTextSignal>(*this, [this](const Jackpots& won) {
        // A newer win replaces the routine of an earlier one that may still be waiting for the
        // meters.
        _winnerTexts.Stop();
        _winnerTexts = StartRoutine(JackpotWonText(won));
    });
    hub.AddListener<SetJackpotTextSignal>(*this, &HudManager::SetJackpotText);
    hub.AddListener<CollectionWonTextSignal>(*this, &HudManager::CollectionWonText);
    hub.AddListener<SetCollectionTextSignal>(*this, &HudManager::SetCollectionText);
    hub.AddListener<InitializeCollectionTextAndDataSignal>(*this, [this](const Meters& meters) {
        _meters = meters;
        ShowMetersOfTheBet();
    });
}

void HudManager::StopJackpots() {
    for (auto& [location, data] : countingJackpotData)
        data.jackpotCoroutine.Stop();
    _winnerTexts.Stop();
    // Cleared along with the routines, so that later ones do not wait for a landing that belongs
    // to what was stopped.
    waitingForCollection = false;
    _meters.clear();
}

void HudManager::OnReelsStopped() {
    for (auto& [gameId, result] : gameIdToSpinResults) {
        // A negative index becomes a huge unsigned one here and is skipped like one past the end.
        if (!result || std::size_t(gameResultsIndex) >= result->game_results.size()) continue;
        auto game = result->game_results[std::size_t(gameResultsIndex)];
        OnProcessJackpotEvent(*game);
        // A game without collection events leaves _meters alone, so the last known ones can still
        // be shown when ShowMetersOfTheBet runs.
        if (game->collection_events.empty()) continue;
        _meters = game->collection_events;
        ProcessCollectionDataAPI(gameId, _meters, false);
    }
}

// --- jackpots

double HudManager::BonusPercentageOf(const SDF::JackpotEvent& jackpot) const {
    auto found = jackpotConfigDict.find(jackpot.jackpot_id);
    return found == jackpotConfigDict.end() ? 0 : found->second.win_bonus_percentage.value_or(0);
}

// Adds the bet's share to the jackpot. With a value of 1000, 50 percent and a bet of 25 the share
// is 12.5, which becomes 12 and gives 1012; a bet of 27 has 13.5, which becomes 14. If the sum
// does not fit, the plain value is used.
int64_t HudManager::CalculateDisplayedJackpotValue(const SDF::JackpotEvent& jackpot) const {
    int64_t value;
    auto contribution = std::llrint(BonusPercentageOf(jackpot) / 100 * double(CurrentBet())); // halves go to even
    return __builtin_add_overflow(jackpot.jackpot_value, contribution, &value) ? jackpot.jackpot_value : value;
}

// Makes the event the current one of its location, with an entry created on first use. The shown
// amount stays untouched, so that the caller can either count up from it or replace it at once.
HudManager::JackpotData& HudManager::TakeJackpot(TextLocationId location, const SDF::JackpotEvent& jackpot) {
    auto& data = countingJackpotData[location];
    // A running count reads finalValue anew in each frame and would otherwise run on towards the
    // new one.
    data.jackpotCoroutine.Stop();
    data.jackpotEvent = jackpot;
    data.finalValue = CalculateDisplayedJackpotValue(jackpot);
    return data;
}

void HudManager::ShowJackpot(TextLocationId location, int64_t value) {
    countingJackpotData[location].curjackpotValue = value;
    Enqueue(location, Amount, value);
}

void HudManager::OnProcessJackpotEvent(const SDF::GameResult& game) {
    AtTheirPlaces(game.jackpot_events, [&](TextLocationId location, const SDF::JackpotEvent& jackpot) {
        auto& data = TakeJackpot(location, jackpot);
        data.jackpotCoroutine = StartRoutine(JackpotCoroutine(location, LeftToWin(jackpot, game.collection_events)));
    });
}

// Waits for the meters if they share the place, may show for a while how many are left to win,
// then counts from the amount shown at its start to finalValue.
Routine HudManager::JackpotCoroutine(TextLocationId location, std::optional<int64_t> leftToWin) {
    auto& data = countingJackpotData[location];
    int64_t start = data.curjackpotValue;
    if (showJackpotPrizeAndProgress) co_await Until([this] { return !waitingForCollection; });
    // There is no counting down: a jackpot that falls from 5000 to 1000 shows 1000 at once.
    if (data.finalValue < start) {
        ShowJackpot(location, data.finalValue);
        co_return;
    }
    // The exchange remembers the new number and compares it with the last, so the text appears
    // only on a change: 3 before and 2 now shows it, 2 again does not.
    if (showJackpotPrizeAndProgress && leftToWin && std::exchange(data.leftToWin, *leftToWin) != *leftToWin) {
        Enqueue(location, "JACKPOT_LEFT_TO_WIN", *leftToWin);
        co_await Seconds(LeftToWinSeconds);
        ShowJackpot(location, start); // one that does not grow comes back too
    }
    // The event gives milliseconds. The span is taken in doubles, since the difference of two
    // 64-bit amounts could overflow.
    double duration = double(data.jackpotEvent.countup_time) / 1000, span = double(data.finalValue) - double(start);
    for (double elapsed = 0; data.curjackpotValue != data.finalValue;) {
        elapsed += Time::Delta();
        // From 1000 to 2000 in 2 seconds shows 1250 after half a second. The last step uses
        // finalValue itself, so rounding cannot keep the loop from ending, and a duration of 0
        // gets there in the first pass without dividing by it.
        ShowJackpot(location,
                    elapsed >= duration ? data.finalValue : int64_t(double(start) + elapsed / duration * span));
        co_await NextFrame();
    }
}

void HudManager::RefreshDisplayedJackpots() {
    for (auto& [location, data] : countingJackpotData) {
        // A copy, because TakeJackpot writes to the very entry that this event comes from.
        auto jackpot = data.jackpotEvent;
        // Without a bonus percentage the amount does not depend on the bet, so such a jackpot goes
        // on counting undisturbed. One whose amount changes drops its count and shows the new
        // amount at once.
        if (BonusPercentageOf(jackpot) > 0 && CalculateDisplayedJackpotValue(jackpot) != data.finalValue)
            ShowJackpot(location, TakeJackpot(location, jackpot).finalValue);
    }
}

void HudManager::SetJackpotText(const Jackpots& jackpots, const Meters& meters) {
    _winnerTexts.Stop(); // it is too late for them
    AtTheirPlaces(jackpots, [&](TextLocationId location, const SDF::JackpotEvent& jackpot) {
        auto& data = TakeJackpot(location, jackpot);
        // Remembered without being shown, so that the next spin announces the number only if it
        // has changed. Without a matching meter the old number stays.
        data.leftToWin = LeftToWin(jackpot, meters).value_or(data.leftToWin);
        ShowJackpot(location, data.finalValue);
    });
}

// Takes the jackpots by value, since it may still be waiting when the signal that brought them is
// over.
Routine HudManager::JackpotWonText(Jackpots won) {
    while (showJackpotPrizeAndProgress && waitingForCollection)
        co_await NextFrame();
    AtTheirPlaces(won, [this](TextLocationId location, const SDF::JackpotEvent& jackpot) {
        auto& data = TakeJackpot(location, jackpot);
        // Counts as shown although the winner text stands there, so the next event starts from
        // this amount: a lower one replaces the text at once.
        data.curjackpotValue = data.finalValue;
        Enqueue(location, Winner);
    });
}

// --- meters

// The app lets the collected symbols fly to their meters; the texts change when it says that they have landed.
void HudManager::ProcessCollectionDataAPI(int gameId, const Meters& meters, bool updateState) {
    if (meters.empty()) return;
    auto cells = SignalManager::Get().GetSymbolPositions(gameId);
    OrderedMap<TextLocationId, CollectionData> collections;
    AtTheirPlaces(meters, [&](TextLocationId location, const SDF::CollectionEvent& meter) {
        std::optional<CollectionData> data;
        // The first shown overlay that knows the location supplies the data; a meter that none of
        // them knows is left out of the table.
        for (auto& overlay : ShownOverlays())
            if (overlay && !data) data = overlay->GetCollectionLocation(location);
        if (!data) return;
        // A mere change of state has no symbols to fly, so their places are filled in only after a
        // spin.
        if (!updateState) data->symbolLocations = PlacesOf(meter.collected_symbols, cells);
        data->totalCollected = Collected(meter);
        data->targetCollecton = meter.collection_val2;
        collections[location] = *data;
    });
    if (collections.empty()) return;

    // Set before the dispatch: if the callback came during it, setting the flag afterwards would
    // leave the jackpots waiting.
    waitingForCollection = true;
    // Each call takes the next number, and its landing writes texts only while that number is
    // still the latest. After calls 4 and 5, the landing of 4 cannot overwrite the texts with
    // older counts.
    auto whenLanded = [this, meters, updateState, change = ++_meterChanges] {
        bool isLatest = change == _meterChanges;
        if (isLatest && (updateState || !showJackpotPrizeAndProgress))
            AtTheirPlaces(meters, [this](TextLocationId location, const SDF::CollectionEvent& meter) {
                if (!showJackpotPrizeAndProgress || !countingJackpotData.contains(location)) // its amount stays
                    Enqueue(location, Progress, Collected(meter), meter.collection_val2);
            });
        waitingForCollection = false;
    };
    SignalHub::Global().Dispatch<Project::API::CollectionDataSignal>(gameId, collections, Bound(*this, whenLanded));
}

void HudManager::ShowMetersOfTheBet() {
    _metersBet = CurrentBet();
    for (auto& meter : _meters) {
        // Otherwise a meter won in the last spin would still read as full instead of showing the
        // count of this bet.
        meter.won_collection = false;
        if (!meter.collected_by_bet) continue;
        // With 4 collected at bet 100 and 7 at bet 200, a bet of 200 shows 7 and a bet of 500,
        // which has no entry, shows 0. Meters without such a table keep their count.
        auto own = meter.collected_by_bet->find(_metersBet);
        meter.collection_val1 = own == meter.collected_by_bet->end() ? 0 : own->second;
    }
    ProcessCollectionDataAPI(0, _meters, true);
}

void HudManager::SetCollectionText(const Meters& meters) {
    // In this display the location belongs to the jackpot's amount, which a progress text would
    // replace.
    if (showJackpotPrizeAndProgress) return;
    AtTheirPlaces(meters, [this](TextLocationId location, const SDF::CollectionEvent& meter) {
        Enqueue(location, Progress, meter.collection_val1, meter.collection_val2);
    });
}

void HudManager::CollectionWonText(const Meters& meters) {
    if (!showWinnerTextForCollections) return;
    AtTheirPlaces(meters, [this](TextLocationId location, const SDF::CollectionEvent&) { Enqueue(location, Winner); });
}

}
