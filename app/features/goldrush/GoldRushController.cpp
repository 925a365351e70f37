/*
 * Feeds the gold rush's board with server data, counts its time down and plays the collecting of a
 * mission's reward. New data passes through HandleData to the view, but while _collecting is set
 * it is parked in _waitingData until EndCollecting lets it in. A collect reply sets off dynamite,
 * then the progress and, at the end of a level, a reward popup, each leading to the next by a
 * timer or callback. The view may come and go: without one the data and the countdown carry on.
 */
#include "app/features/goldrush/GoldRushController.h"

#include "app/core/start/Services.h"
#include "app/core/waits/Waits.h"
#include "app/features/dailyrush/DailyRushPopup.h"
#include "app/features/dailyrush/IDailyRushDataManager.h"
#include "app/features/goldrush/GoldRushPopups.h"
#include "app/features/goldrush/GoldRushView.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/toasts/ToastManager.h"

namespace App {

REGISTER_SERVICE(Lobby, GoldRushController, IGoldRushController)

namespace {

constexpr double RefreshDelay = 0.5, MinerDelay = 0.2; // seconds
constexpr double FirstRetry = 15, LongestRetry = 600;

}

GoldRushController::GoldRushController() = default;
GoldRushController::~GoldRushController() = default;

void GoldRushController::Initialize() {
    _dailyRushDataManager->DailyRushData.WhereNotNull().Subscribe(*this, &GoldRushController::HandleData);
    _collectResponses->OnReceived().Subscribe(*this, &GoldRushController::OnMissionCollected);
    _chaserCollectResponses->OnReceived().Subscribe(*this, &GoldRushController::OnMissionCollected);
}

void GoldRushController::Dispose() {
    _whileCollecting.EndOwned();
    EndOwned();
}

void GoldRushController::SetView(IGoldRushView& view) {
    _view = &view;
    view.OnDestroyed.Subscribe(*this, [this, &view] {
        // A view that is destroyed after its successor has been set must not clear the new one.
        if (_view && _view != &view) return;
        _view = nullptr;
        if (_collecting) _balanceManager->CatchUp();
        // The refresh that follows the dynamite may not have been asked for yet, so it is
        // requested here unless newer data is already parked.
        if (_collecting && !_waitingData) _requestService->GetDailyAndGoldRush();
        EndCollecting();
    });
    ShowData();
}

// --- the board and its time

void GoldRushController::HandleData(const std::shared_ptr<DailyAndGoldRushData>& data) {
    if (data->GoldenRush.empty()) return;
    if (_collecting) return void(_waitingData = data);
    _data = data;
    _addressablesManager->DownloadBundleByKey(GoldRushView::BackgroundKey(*data), nullptr, nullptr);
    _countdown.Stop();
    _countdown = Every(*this, 1, [this] { UpdateCountdown(); });
    UpdateCountdown();
    ShowData();
}

void GoldRushController::ShowData() {
    if (!_view || !_data) return;
    _view->Init(*_data);
    _view->SetTimerText(_data->GoldenRushTimeLeft());
}

void GoldRushController::UpdateCountdown() {
    const auto left = _data->GoldenRushTimeLeft();
    if (left.count() < 1) return OnLevelEnded();
    _retryPause = 0;
    if (_view) _view->SetTimerText(left);
}

void GoldRushController::OnLevelEnded() {
    _countdown.Stop();
    // Takes the current pause and stores the next one. From 0 the first call asks the server at
    // once and stores 15; if the level still has no time left, the next waits are 15, 30, 60 and
    // so on up to 600 seconds. UpdateCountdown sets it back to 0 when there is time left.
    const double pause = std::exchange(_retryPause, std::clamp(2 * _retryPause, FirstRetry, LongestRetry));
    if (pause > 0) { // by the server's clock it has not ended yet
        // The retry shares the countdown's handle, so data that arrives sooner cancels it in
        // HandleData.
        _countdown = After(*this, pause, [this] { _requestService->GetDailyAndGoldRush(); });
        return;
    }
    if (!_view) StartRoutine(*this, ShowTimeEndedToast());
    _requestService->GetDailyAndGoldRush();
}

Routine GoldRushController::ShowTimeEndedToast() {
    Asset<Template> toast;
    try {
        toast = co_await Assets::Load<Template>("Toasts/GoldRushTimeEndedToast");
    } catch (const AsyncError&) {
        co_return; // the board says it too
    }
    co_await UntilFree("GoldRushTimeEndedToast", [this] { return _covers->Topmost(); });
    _toastManager->ShowFromResources<GoldRushTimeEndedToast>();
}

// --- a mission is collected

void GoldRushController::OnMissionCollected(const DailyRushCollectResponse& reply) {
    if (reply.Error || _collecting) return;
    if (!_view) _balanceManager->CatchUp(); // nobody flies these coins
    if (!_view || !_data) return _requestService->GetDailyAndGoldRush();

    _collecting = true;
    DailyRushPopup& popup = *_view->DailyRushPopup;
    popup.SetCloseButtonInteractable(false);
    popup.SetInfoButtonInteractable(false);
    popup.EnableRaycaster(false);

    // The last entry's points mark the end of the level: if it needs 100, a total of 100 or more
    // is a level up.
    const bool isLevelUp = reply.TotalGoldRushPoints >= _data->GoldenRush.back().PointsNeededForReward;
    const float progress = GoldRushView::ProgressAt(*_data, reply.TotalGoldRushPoints);
    _view->ExpectCoinsUpTo(progress);
    // Held from here on, so that EndCollecting can still credit it if the view goes before the
    // popup takes it over.
    if (isLevelUp) _levelReward = _floatingBalance->Expect(reply.GoldRushCoinReward, "GOLD RUSH");
    _view->ShowDynamites(popup.DynamiteRewardsPosition(), Bound(*this, [this] {
                             After(*this, RefreshDelay, [this] { _requestService->GetDailyAndGoldRush(); });
                         }));
    // Owned by _whileCollecting, so that EndCollecting cancels it when the view goes; the callback
    // uses _view without a check.
    After(_whileCollecting, _view->DynamiteFlyDuration() + MinerDelay, [this, progress, isLevelUp] {
        _view->AnimateProgress(progress,
                               Bound(*this, [this, isLevelUp] { isLevelUp ? ShowLevelReward() : FinishCollecting(); }));
    });
}

void GoldRushController::ShowLevelReward() {
    const bool isLastLevel = _data->GoldenRushActiveLevel == _data->TotalLevels;
    const std::string_view popup = isLastLevel ? "GoldRushGrandPrizePopup" : "GoldRushLevelUpPopup";
    auto settings = std::make_shared<GoldRushRewardPopupBase::Settings>();
    settings->ForceDefaultPresenter = true;
    // The amount has to be read before the next line moves the reward away.
    settings->RewardValue = _levelReward.Amount();
    settings->Coins = std::move(_levelReward);
    settings->OnButtonClick = Bound(*this, [this, popup] { _popupManager->HidePopup(popup); });
    settings->OnHide = Bound(*this, [this] { FinishCollecting(); }); // however it goes
    _popupManager->ShowPopup(popup, settings);
}

void GoldRushController::FinishCollecting() {
    // The popup can hide after the loss of the view has already ended the collecting.
    if (!_collecting) return;
    EndCollecting();
    if (_view) _view->DailyRushPopup->OnFinishCollectingGoldRush();
}

void GoldRushController::EndCollecting() {
    // Cleared before the parked data is handed on, or HandleData would park it again.
    _collecting = false;
    _whileCollecting.EndOwned();
    _levelReward.Credit();
    if (const auto data = std::exchange(_waitingData, nullptr)) HandleData(data);
}

}
