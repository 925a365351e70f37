// The gold rush: collected missions bring dynamite, that drives the miner along a board, and a board's end pays. It
// keeps the board's time also while nobody looks at it.
#pragma once

#include "app/features/goldrush/IGoldRushView.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/coins/PendingCoins.h"
#include "runtime/streams/Container.h"

namespace App {

class Covers;
class FloatingBalanceManager;
class IAddressablesManager;
class IBalanceManager;
class IPopupManager;
class IRequestService;
class IToastManager;
struct IDailyRushDataManager;

class IGoldRushController {
public:
    virtual ~IGoldRushController() = default;
    virtual IGoldRushView* View() const = 0;
    virtual void SetView(IGoldRushView& view) = 0; // until that is destroyed
    virtual bool IsCollecting() const = 0;         // it tells the view's popup when it has finished
};

class GoldRushController : public IGoldRushController, public IInitializable, public IDisposable, public Owner {
public:
    GoldRushController();
    ~GoldRushController() override;
    void Initialize() override;
    void Dispose() override;

    IGoldRushView* View() const override { return _view.Get(); }
    void SetView(IGoldRushView& view) override;
    bool IsCollecting() const override { return _collecting; }

private:
    void HandleData(const std::shared_ptr<DailyAndGoldRushData>& data);
    void ShowData();
    void UpdateCountdown();
    void OnLevelEnded();
    Routine ShowTimeEndedToast();

    void OnMissionCollected(const DailyRushCollectResponse& reply);
    void ShowLevelReward();
    void FinishCollecting();
    void EndCollecting();

    Injected<IRequestService> _requestService;
    Injected<IResponseService<DailyRushCollectResponse>> _collectResponses;
    Injected<IResponseService<ChaserBonusCollectResponse>> _chaserCollectResponses;
    Injected<IDailyRushDataManager> _dailyRushDataManager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IPopupManager> _popupManager;
    Injected<Covers> _covers;
    Injected<IToastManager> _toastManager;
    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IBalanceManager> _balanceManager;

    Ref<IGoldRushView> _view;
    std::shared_ptr<DailyAndGoldRushData> _data;        // the last one with steps; none: the gold rush is not active
    std::shared_ptr<DailyAndGoldRushData> _waitingData; // for the collect's end
    bool _collecting = false;
    Owner _whileCollecting;
    PendingCoins _levelReward;

    TimerHandle _countdown;
    double _retryPause = 0; // once the server has been asked about the passed end
};

}
