// Turns the lottery's state into running clocks, and shows the results of a draw once its countdown is over.
#pragma once

#include "app/core/shortcuts/Countdown.h"
#include "app/features/lottery/ILotteryController.h"
#include "app/features/lottery/ILotteryDataManager.h"
#include "app/features/lottery/LotteryResultsPopup.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/stage/Turns.h"

namespace App {

class LotteryController : public ILotteryController, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void OnLotteryData(const std::shared_ptr<LotteryData>& lottery);
    void StartCountDown(const LotteryData& lottery);
    void RollUp(int64_t nextReward, double milestone);
    void NextMilestone();
    void LotteryEnded();
    void OnResultReceived(const std::shared_ptr<LotteryResultsData>& results);
    void ShowUnreadPrizes();
    void ShowHeldResults();
    void ShowResults(std::shared_ptr<LotteryResultsPopup::Settings> results);

    Injected<ILotteryDataManager> _lotteryDataManager;
    Injected<IRequestService> _requestService;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<IPopupManager> _popupManager;
    Injected<Turns> _turns;
    Injected<FloatingBalanceManager> _floatingBalanceManager;

    Countdown _countdown;
    TimerHandle _rollUp, _end;
    AnswerWait _asking;
    std::vector<std::shared_ptr<LotteryResultsPopup::Settings>> _heldResults;
    std::vector<LotteryResultsData> _unreadPrizes;    // as the device keeps them
    RoutineHandle _lostDraw;                          // it waits
    std::shared_ptr<LotteryResultsData> _lastResults; // since the last state; they may come twice
};

}
