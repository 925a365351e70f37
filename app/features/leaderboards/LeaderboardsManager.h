// The daily and the weekly standings as they are and as they were, and the results of a board that has ended.
#pragma once

#include "app/features/leaderboards/LeaderboardResponses.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

namespace App {

class IRequestService;
class IScreenManager;
class Turns;

class LeaderboardsManager : public IInitializable, public Owner {
public:
    static constexpr int64_t MaxPrizedPosition = 10;
    static bool HasPrize(const GetLeaderboardSummaryResponse& summary);

    LeaderboardsManager();
    ~LeaderboardsManager() override;
    void Initialize() override;
    void SwitchBoardType(LeaderboardType type);
    void ForgetResult(const GetLeaderboardSummaryResponse& summary); // it is shown anew if the server tells it again

    Property<SharedLeaderboard>& CurrentBoard(LeaderboardType type) {
        return type == LeaderboardType::Weekly ? CurrentWeeklyBoard : CurrentDailyBoard;
    }
    Property<SharedLeaderboard>& PreviousBoard(LeaderboardType type) {
        return type == LeaderboardType::Weekly ? PreviousWeeklyBoard : PreviousDailyBoard;
    }
    Property<bool>& HasNewContent(LeaderboardType type) {
        return type == LeaderboardType::Weekly ? HasNewContentWeekly : HasNewContentDaily;
    }

    // None until the player has opened the leaderboards. Previous: of the answer before.
    Property<SharedLeaderboard> CurrentDailyBoard, CurrentWeeklyBoard, PreviousDailyBoard, PreviousWeeklyBoard;
    Property<LeaderboardType> ActiveType; // that the player looks at
    Property<SharedLeaderboard> CurrentActiveBoard, PreviousActiveBoard;
    Property<bool> HasNewContentDaily, HasNewContentWeekly;

private:
    void OnLeaderboardReceived(const GetLeaderboardsDataResponse& boards);
    void OnLeaderboardSummaryReceived(const GetLeaderboardSummaryResponse& summary);
    Routine ShowResults(GetLeaderboardSummaryResponse summary);

    Injected<IResponseService<GetLeaderboardsDataResponse>> _dataResponses;
    Injected<IResponseService<GetLeaderboardSummaryResponse>> _summaryResponses;
    Injected<IResponseService<LeaderboardsNotifyChangeResponse>> _changeResponses;
    Injected<IRequestService> _requestService;
    Injected<IScreenManager> _screenManager;
    Injected<Turns> _turns;

    std::vector<GetLeaderboardSummaryResponse> _results; // that wait or are shown
};

}
