#include "app/features/leaderboards/LeaderboardsManager.h"

#include "app/core/start/Services.h"
#include "app/core/waits/Waits.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/state/IStateManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/ScreenBase.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/Turns.h"

namespace App {

REGISTER_SERVICE(App, LeaderboardsManager)

namespace {

constexpr std::string_view SummaryScreen = "LeaderboardsSummaryScreen",
                           CollectionScreen = "LeaderboardsCollectionScreen";

auto IsSameAs(const GetLeaderboardSummaryResponse& summary) {
    return [&](auto& other) {
        return other.LeaderboardType == summary.LeaderboardType && other.Entries == summary.Entries;
    };
}

}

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
    return summary.OwnEntry() && summary.OwnPosition() <= MaxPrizedPosition;
}

void LeaderboardsManager::SwitchBoardType(LeaderboardType type) {
    CurrentActiveBoard.Set(CurrentBoard(type).Value());
    ActiveType.Set(type);
}

void LeaderboardsManager::OnLeaderboardReceived(const GetLeaderboardsDataResponse& boards) {
    if (boards.Error) return;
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

Routine LeaderboardsManager::ShowResults(GetLeaderboardSummaryResponse summary) {
    _results.push_back(summary);
    const int screens = HasPrize(summary) ? 2 : 1;
    co_await UntilFree(std::string(SummaryScreen), [this, screens] { return Obstacle(screens); });
    _turns->Take(screens);

    const auto prepare = [summary](ScreenBase& screen) {
        dynamic_cast<ScreenWith<GetLeaderboardSummaryResponse>&>(screen).ScreenParameter = summary;
    };
    _screenManager->DisplayScreen(SummaryScreen, {}, prepare);
    if (HasPrize(summary)) _screenManager->DisplayScreen(CollectionScreen, {}, prepare);

    co_await Until([this] {
        return !_screenManager->IsProcessingScreen(SummaryScreen) &&
               !_screenManager->IsProcessingScreen(CollectionScreen);
    });
    ForgetResult(summary);
}

void LeaderboardsManager::ForgetResult(const GetLeaderboardSummaryResponse& summary) {
    std::erase_if(_results, IsSameAs(summary));
}

// Other screens come one after the other by themselves. After a reconnection its popup is still on its way out, and
// would close the screens again.
std::string_view LeaderboardsManager::Obstacle(int screens) const {
    const bool isInLobby = _lobbyManager->IsLobbyScene.Value() && !_slotMachineManager->IsInMachine().Value() &&
                           _stateManager->GameCurrentState().Value() != GameState::ProviderMachine;
    if (!isInLobby) return "the lobby";
    if (_popupManager->IsProcessingPopup("ReconnectionPopup")) return "the connection";
    if (const std::string_view cover = _covers->Topmost({CoverKind::Screen}); !cover.empty()) return cover;
    return _turns->Obstacle(screens);
}

}
