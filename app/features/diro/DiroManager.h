// The pot game: sends the player's picks, keeps what the server makes of them, and opens the screen when a game comes.
// Whenever an answer is lost or refused, it asks for the whole game again.
#pragma once

#include "app/features/diro/DiroModel.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/coins/PendingCoins.h"
#include "app/ui/stage/Turns.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

#include <deque>

namespace App {

class FloatingBalanceManager;
class IBalanceManager;
class IRequestService;
class IScreenManager;
class PurchaseEvents;
struct SmartfoxConnectionState;

class DiroManager : public IInitializable, public Owner {
public:
    DiroManager();
    ~DiroManager() override;
    void Initialize() override;

    void OpenDiro(std::string_view gameId); // its screen opens when the server has answered
    void ReportPotClicked(int32_t position, DiroPotDesignType design);
    void ReportCashOut();
    FloatingBalanceBuilder FlyPrize(Vec3 origin); // of the game that has ended

    DiroModel Model;
    Property<bool> ReadyToCollect;                         // a pot may be broken, or the game cashed out
    Vec3 MultiplierAnimationTarget, StrikeAnimationTarget; // world: the rung in force, and the latest strike's mark
    Command<DiroModel> OnGetResponse, OnCollectedResponse;
    Command<DiroPotDesignType> OnPotClicked;
    Command<> OnOfferReceived, OnGameEnded;

private:
    void OnGame(const DiroGetResponse& game);
    void OnGameRefused(const DiroGetResponse& refusal);
    void OnPot(const DiroCollectResponse& pot);
    void OnCashOut(const DiroCashOutResponse& cashOut);
    void OnStrikeUndone(); // the offer is bought
    void OnScreenClosed();
    void OpenNextGame();

    bool IsOnScreen() const;
    void TakeScore(const DiroScoreResponse& score);
    void ReportStates();
    void CheckStates();
    void EndGame();
    void AwaitAnswer();
    void FetchAgain();
    void LeaveGame(); // it waits at the server

    Injected<IResponseService<DiroGetResponse>> _getResponses;
    Injected<IResponseService<DiroCollectResponse>> _collectResponses;
    Injected<IResponseService<DiroCashOutResponse>> _cashOutResponses;
    Injected<IScreenManager> _screenManager;
    Injected<Turns> _turns;
    Injected<IRequestService> _requestService;
    Injected<IBalanceManager> _balanceManager;
    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<PurchaseEvents> _purchaseEvents;

    bool _isCashingOut = false;
    int _silences = 0;                  // waits in a row that no answer has ended
    std::deque<std::string> _nextGames; // that came while another waited for its turn, or was on the screen
    PendingCoins _prize;
    TimerHandle _readyTimer;
    AnswerWait _answer;
    SerialSubscription _opening;
    RoutineHandle _turn;
};

}
