// Four times coins and then a scratch card, an hour apart.
#pragma once

#include "app/features/hourlybonus/HourlyBonusUI.h"
#include "app/net/requests/AnswerWait.h"
#include "runtime/streams/Container.h"

namespace App {

class FloatingBalanceManager;
class IBalanceManager;
class IBIManager;
struct IHourlyBonusDataManager;
class IRequestService;
class ScratchMiniGameManager;
struct SmartfoxConnectionState;

// The values serve as indices into StateNames, so a new state needs its name at the same place
// there.
enum class HourlyBonusState : int { Offline, IdleWithTimer, IdleWithCoinCollect, IdleWithPrizeCollect };

// The component behind the bonus panel: it decides the state, while HourlyBonusUI draws it.
class HourlyBonusController : public Component {
    void Awake() override;
    void SetState(HourlyBonusState state);
    void ShowState(HourlyBonusState state);
    void Evaluate();
    void RequestProfile();
    void OnCollectButtonClicked();
    void Collect();
    void OnScratchCard();
    void OnBonusCollected();

    Injected<IHourlyBonusDataManager> _data;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<ScratchMiniGameManager> _scratchMiniGameManager;
    Injected<IRequestService> _requestService;
    Injected<IBalanceManager> _balanceManager;
    Injected<FloatingBalanceManager> _floatingBalanceManager;
    Injected<IBIManager> _biManager;
    Ref<HourlyBonusUI> _ui;
    Ref<HourlyBonusTimer> _timer;

    // Changed by SetState alone, which also publishes the change.
    HourlyBonusState hourlyBonusState = HourlyBonusState::Offline;
    // True from the card's arrival until its mini game is finished; meanwhile the profile is asked
    // for through the balance manager.
    bool _isScratchCardActive = false;
    // Two separate waits: _collecting also owns the subscriptions to the answer and holds back
    // Evaluate, while _askingForProfile is ended by it.
    AnswerWait _collecting, _askingForProfile;
};

}
