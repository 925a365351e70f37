/*
 * Keeps the current and previous standings and brings the results of an ended board to the screen.
 * An answer with boards shifts the current ones to previous before it replaces them. A result is
 * noted in _results, waits for its turn, is shown on one or two screens and is forgotten when both
 * are gone. While it is noted, the same result told again is ignored.
 */
#include "app/features/leaderboards/LeaderboardsManager.h"

#include "app/core/start/Services.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/screens/ScreenBase.h"
#include "app/ui/stage/Turns.h"

namespace App {

REGISTER_SERVICE(App, LeaderboardsManager)

namespace {

constexpr std::string_view SummaryScreen = "LeaderboardsSummaryScreen",
                           CollectionScreen = "LeaderboardsCollectionScreen";

// The predicate keeps a reference to the summary, so it must not outlive it. Entries are compared
// whole, with rank and score.
auto IsSameAs(const GetLeaderboardSummaryResponse& summary) {
    return [&](auto& other) {
        return other.LeaderboardType == summary.LeaderboardType && other.Entries == summary.Entries;
    };
}

}

// Defined here, where the classes that the header merely declares are complete.
LeaderboardsManager::LeaderboardsManager() = default;
LeaderboardsManager::~LeaderboardsManager() = default;

void LeaderboardsManager::Initialize() {
    _dataResponses->OnReceived().Subscribe(*this, &LeaderboardsManager::OnLeaderboardReceived);
    _summaryResponses->OnReceived().Subscribe(*this, &LeaderboardsManager::OnLeaderboardSummaryReceived);
    _changeResponses->OnReceived().Subscribe(*this, [this](const LeaderboardsNotifyChangeResponse& change) {
        HasNewContent(change.LeaderboardType).Set(true);
    });
}

bool LeaderboardsManager::HasPrize(const GetLeaderboardSummaryResponse& summary) {
    // The entry has to be checked too: an absent player has position 0, which would pass as at
    // most 10.
    return summary.OwnEntry() && summary.OwnPosition() <= MaxPrizedPosition;
}

void LeaderboardsManager::SwitchBoardType(LeaderboardType type) {
    // Set before the type, so whoever listens to ActiveType finds the matching board in place.
    CurrentActiveBoard.Set(CurrentBoard(type).Value());
    ActiveType.Set(type);
}

void LeaderboardsManager::OnLeaderboardReceived(const GetLeaderboardsDataResponse& boards) {
    if (boards.Error) return;
    // Both must be saved before the current boards are overwritten, or previous and current would
    // be the same. The active pair is picked last, from the values just set.
    PreviousWeeklyBoard.Set(CurrentWeeklyBoard.Value());
    PreviousDailyBoard.Set(CurrentDailyBoard.Value());
    CurrentWeeklyBoard.Set(boards.WeeklyBoard);
    CurrentDailyBoard.Set(boards.DailyBoard);
    CurrentActiveBoard.Set(CurrentBoard(ActiveType.Value()).Value());
    PreviousActiveBoard.Set(PreviousBoard(ActiveType.Value()).Value());
}

// The server tells a result again after every login, until it is taken.
void LeaderboardsManager::OnLeaderboardSummaryReceived(const GetLeaderboardSummaryResponse& summary) {
    if (summary.Error || std::any_of(_results.begin(), _results.end(), IsSameAs(summary))) return;
    StartRoutine(*this, ShowResults(summary));
}

// Takes the summary by value, since the routine goes on long after the caller's reference has
// ended.
Routine LeaderboardsManager::ShowResults(GetLeaderboardSummaryResponse summary) {
    _results.push_back(summary);
    // A prize brings the second screen, hence two views.
    co_await _turns->Wait({.name = std::string(SummaryScreen), .views = HasPrize(summary) ? 2 : 1, .isForLobby = true});

    // Holds its own copy of the summary. The cast throws if the screen takes another kind of
    // parameter.
    const auto prepare = [summary](ScreenBase& screen) {
        dynamic_cast<ScreenWith<GetLeaderboardSummaryResponse>&>(screen).ScreenParameter = summary;
    };
    _screenManager->DisplayScreen(SummaryScreen, {}, prepare);
    if (HasPrize(summary)) _screenManager->DisplayScreen(CollectionScreen, {}, prepare);

    // Both screens have to be gone, because the result must stay noted while either still shows
    // it.
    co_await Until([this] {
        return !_screenManager->IsProcessingScreen(SummaryScreen) &&
               !_screenManager->IsProcessingScreen(CollectionScreen);
    });
    ForgetResult(summary);
}

// One whose prize is still to be asked for is told once more by the login that brings it.
void LeaderboardsManager::ForgetResult(const GetLeaderboardSummaryResponse& summary) {
    if (_requestService->IsUnheard(ServerCommands::ClaimLeaderboardPrize, "type")) return;
    std::erase_if(_results, IsSameAs(summary));
}

}
