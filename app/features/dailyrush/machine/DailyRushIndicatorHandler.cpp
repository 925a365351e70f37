// The daily rush as one of the round feature indicators: the template "dailyrush/FeatureIndicator", which a rail can
// hold in the place of the indicator with the side banner.
#include "app/features/dailyrush/DailyRushPopup.h"
#include "app/features/dailyrush/IDailyRushDataManager.h"
#include "app/features/indicators/BaseIndicatorHandler.h"
#include "app/features/indicators/IndicatorsInstaller.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"

namespace App {

namespace {

using enum DailyRushMissionStatus;

constexpr float MissionTooltipTime = 3, MinBetTooltipTime = 2, ShakeTime = 1; // seconds
// The mission tooltip opens after Pause (1 s) and lasts 3 s, so it ends about 4 s after the start,
// which is when the wait of MinBetAfterMission is over. Change these together, or the two tooltips
// drift apart.
constexpr double Pause = 1, MinBetAfterMission = 4, MinBetAfterShake = 0.5;

// Gives the filled part from 0 to 1: 3 of 12 is 0.25, and 15 of 12 is held at 1. A target of zero
// or less gives 0 instead of a division by zero.
float PartOf(float progress, float target) {
    return target > 0 ? Clamp01(progress / target) : 0;
}

const ViewSample sample("dailyrush/FeatureIndicator",
                        [](Container&) { ViewSample::PlaceAlone("dailyrush/FeatureIndicator"); }, {"dailyrush"});

}

// Turns mission data, progress, bets and popup events into the fields inherited from the base
// handler. Update.Execute() publishes those fields, so it has to follow a group of changes. The
// stored data and _currentMission are the state that the tooltips, the bet check and the progress
// handler share.
class DailyRushIndicatorHandler : public BaseIndicatorHandler {
public:
    void Initialize() override;
    void OnClick() override;
    void OnEnable() override;
    // Subscriptions are made in Initialize and not in OnEnable, so dropping them here would leave
    // the handler deaf after the next enable.
    void OnDisable() override {}
    void OnTimeIsUp() override {
        // Asks for new missions one second after the countdown ends; new data reaches the handler
        // through the DailyRushData subscription.
        After(*this, Pause, [this] { _requestService->GetDailyAndGoldRush(); });
    }

private:
    void ReceiveDailyRushInfo(const std::shared_ptr<DailyAndGoldRushData>& data);
    void ShowBonusMission(const DailyAndGoldRushData& data);
    void ShowRegularMissions(const DailyAndGoldRushData& data);
    void Describe(MissionPtr mission);
    void SetClaimable(bool on) { IsButtonActive = IsNotificationBadgeActive = on; }
    bool CheckIndicatorDisabled();
    void OnProgress(const DailyMissionProgress& progress);
    void OnMissionCollected(const DailyRushCollectResponse& reply);
    void OnPopupHide(Popup* popup);
    void OnEnterMachine();

    bool IsAnythingReady() const;
    void ShowTooltips(bool blockShaking);
    void ShowMissionTooltip();
    Routine ShowMinBetLater(bool blockShaking);
    void OpenMinBetToolTip(double bet);
    void ShowTooltip(float seconds, std::string text);
    void CheckBetLessThanRequired(double bet);

    Injected<IDailyRushDataManager> _dailyRushDataManager;
    Injected<IResponseService<DailyMissionProgress>> _progressResponses;
    Injected<IResponseService<DailyRushCollectResponse>> _collectResponses;
    Injected<IPopupManager> _popupManager;
    Injected<IPopupVisibilityEvents> _popupVisibilityEvents;
    Injected<IBetService> _betService;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ISlotMachineInterruptService> _interruptService;
    Injected<IRequestService> _requestService;

    std::shared_ptr<DailyAndGoldRushData> _dailyAndGoldRushData;
    MissionPtr _currentMission;
    // _isClickable is false from a click until that popup hides, and tooltips are held back for
    // that time as well.
    bool _isClickable = true, _hasShownBetToolTip = false, _needToShowMinBetToolTip = false;
    // The "session" runs from entering a machine, or from a collected mission, to the next such
    // event; both reset the first two flags.
    bool _shookThisSession = false, _isShakingBlocked = false, _showedMinBetOnEnterThisMachine = false;
    bool _isMissionCollectedAlready = false, _isOnEnableCompletedAlready = false;
    double _lastBetResponse = 0;
    // Kept so that a pending switch to Disabled can be stopped when newer data arrives within the
    // pause.
    TimerHandle _disabling;
};

void DailyRushIndicatorHandler::Initialize() {
    using Handler = DailyRushIndicatorHandler;
    _dailyRushDataManager->DailyRushData.Subscribe(*this, &Handler::ReceiveDailyRushInfo);
    _progressResponses->OnReceived().Subscribe(*this, &Handler::OnProgress);
    _collectResponses->OnReceived().Subscribe(*this, &Handler::OnMissionCollected);
    _betService->CurrentBet().Subscribe(*this, &Handler::CheckBetLessThanRequired);
    // The value is ignored, so this runs when spinning starts as well as when it stops. The bet is
    // checked first because that check may set or clear the flag read next.
    _slotMachineManager->IsReelSpinning().Subscribe(*this, [this] {
        CheckBetLessThanRequired(_betService->CurrentBet().Value());
        // Reading and clearing in one step lets each request open the tooltip at most once.
        if (std::exchange(_needToShowMinBetToolTip, false)) OpenMinBetToolTip(_lastBetResponse);
    });
    _popupVisibilityEvents->OnPopupHide.Subscribe(*this, &Handler::OnPopupHide);
    // Only entering passes the filter; leaving a machine resets nothing.
    _slotMachineManager->IsInMachine().WhereEquals(true).Subscribe(*this, &Handler::OnEnterMachine);
}

// --- what it shows

void DailyRushIndicatorHandler::ReceiveDailyRushInfo(const std::shared_ptr<DailyAndGoldRushData>& data) {
    IsActive = data && !data->IsEmpty();
    // Stored before CheckIndicatorDisabled, which judges the stored data and not the argument. A
    // null leaves the earlier data in place.
    if (data) _dailyAndGoldRushData = data;
    // When the check returns true it has already set the display itself, so neither Show method
    // may run after it. The bonus takes over only when the data counts as finished and has a bonus
    // mission.
    if (data && !CheckIndicatorDisabled())
        data->IsFinished() && data->BonusMission ? ShowBonusMission(*data) : ShowRegularMissions(*data);
    Update.Execute();
}

void DailyRushIndicatorHandler::ShowBonusMission(const DailyAndGoldRushData& data) {
    const MissionPtr& bonus = data.BonusMission;
    IsBonusIndicator = true;
    // Lets the bet hint be asked for again, even if it was already raised for a regular mission.
    _hasShownBetToolTip = false;
    // A locked bonus leaves the timer, counter, progress and current mission as they were.
    if (bonus->IsLocked()) return;
    // A running bonus with a limit of its own counts that down, otherwise the timer of the whole
    // set is used. With a Timer of 7200, a TimeLimit of 600 shows 600 and a TimeLimit of 0 shows
    // 7200.
    const int64_t timeLimit = bonus->IsInProgress() && bonus->BonusData ? bonus->BonusData->TimeLimit : 0;
    Timer = int(timeLimit > 0 ? timeLimit : data.Timer);
    CounterText = "0/1";
    SetClaimable(bonus->IsReadyToCollect());
    Describe(bonus);
}

void DailyRushIndicatorHandler::ShowRegularMissions(const DailyAndGoldRushData& data) {
    if (data.IsEmpty()) return Log::Info("There are no Regular Daily Rush missions available");
    IsBonusIndicator = false;
    Timer = int(data.Timer);
    // Two completed missions out of five give "2/5"; one that is ready but not collected doesn't
    // count yet.
    CounterText = fmt::format("{}/{}", data.Count(COMPLETED), data.DailyRushMissions.size());
    SetClaimable(data.Count(READY_TO_COLLECT) > 0);
    for (const MissionPtr& mission : data.DailyRushMissions) { // the last one decides
        // This describes the first mission in progress, wherever the loop stands, while the next
        // line describes the mission at hand. Ready, in progress, in progress ends with the second
        // mission; in progress, ready ends with the ready one.
        if (mission && mission->IsInProgress()) Describe(data.First(IN_PROGRESS));
        if (mission && mission->IsReadyToCollect()) Describe(mission);
    }
}

void DailyRushIndicatorHandler::Describe(MissionPtr mission) {
    TooltipText = mission->Instruction();
    Progress = PartOf(mission->CurrentProgress, mission->Target);
    // Moved last, because the parameter is empty afterwards and the lines above still read it.
    _currentMission = std::move(mission);
}

// More than a query. It returns true without data or when all missions are completed, and in the
// second case it also empties the indicator and schedules the Disabled state. With data, each call
// first stops the pending switch, so repeated calls restart the pause and don't stack timers.
bool DailyRushIndicatorHandler::CheckIndicatorDisabled() {
    if (!_dailyAndGoldRushData) return true;
    _disabling.Stop();
    IsCounterBackgroundDisabled = _dailyAndGoldRushData->IsAllMissionsCompleted();
    if (!IsCounterBackgroundDisabled) {
        if (State == IndicatorState::Disabled) State = IndicatorState::Idle; // a new day
        return false;
    }
    IsBonusIndicator = false;
    SetClaimable(false);
    Progress = 0;
    Update.Execute();
    // The emptied indicator is published at once; the Disabled state and the countdown to new
    // missions follow a second later.
    _disabling = After(*this, Pause, [this] {
        State = IndicatorState::Disabled;
        Timer = int(_dailyAndGoldRushData->Timer);
        Update.Execute();
    });
    return true;
}

// --- what happens

void DailyRushIndicatorHandler::OnProgress(const DailyMissionProgress& progress) {
    // Compares by id, so progress for a mission other than the described one is dropped.
    auto isOurs = [this, id = progress.MissionID] { return _currentMission && _currentMission->Id == id; };
    if (ChaserBonusProgressType::IsProgressChaserBonus(progress.Type) || !isOurs()) return;
    auto show = [this, progress, isOurs] {
        // Asked a second time because the current mission may have changed while this waited for
        // the slot engine.
        if (!isOurs()) return;
        // Progress can only switch claiming on; switching it off is left to a collect or to new
        // data.
        if (progress.IsMissionCompleted()) SetClaimable(true);
        Progress = PartOf(progress.Progress, progress.Target);
        Update.Execute();
    };
    // Progress that arrives while the slot engine is busy waits here until it is idle.
    _interruptService->RunEventWhenSlotEngineIdle(
        "A mission's progress", Bound(*this, show), [] { return true; }, false);
}

void DailyRushIndicatorHandler::OnMissionCollected(const DailyRushCollectResponse& reply) {
    // After a failed collect the mission stays claimable, as nothing has been changed yet.
    if (reply.Error) return;
    // The mission object is shared with the stored data, so IsAnythingReady stops finding it at
    // once, without waiting for new data.
    if (_currentMission) _currentMission->Status = COMPLETED;
    SetClaimable(false);
    _shookThisSession = _isShakingBlocked = false;
    _isMissionCollectedAlready = true;
    Update.Execute();
}

void DailyRushIndicatorHandler::OnClick() {
    if (!_isClickable || _slotMachineManager->IsInFreeSpins().Value()) return;
    // Cleared before the popup is requested, so a second click in the meantime can't ask for
    // another one.
    _isClickable = false;
    auto settings = std::make_shared<PopupSettings>();
    settings->OnHide = Bound(*this, [this] { _isClickable = true; }); // also when it could not be loaded
    _popupManager->ShowPopup(DailyRushPopup::Key, settings);
}

void DailyRushIndicatorHandler::OnPopupHide(Popup* popup) {
    // The event comes for other popups too, hence the cast. ShowMissionTooltip needs _isClickable,
    // so after a popup opened by OnClick its own OnHide has to run before this for the mission's
    // tooltip to appear.
    if (dynamic_cast<DailyRushPopup*>(popup) && _isMissionCollectedAlready) ShowTooltips(false);
}

void DailyRushIndicatorHandler::OnEnterMachine() {
    _shookThisSession = _showedMinBetOnEnterThisMachine = _isShakingBlocked = false;
    // Only a request: the tooltip opens at the next change of spinning, unless the bet check made
    // just before it finds the bet high enough and clears the flag.
    _needToShowMinBetToolTip = true;
}

void DailyRushIndicatorHandler::OnEnable() {
    // The order matters: the first check returns true without data, and IsAnythingReady
    // dereferences the data unchecked. Leaving here also keeps _isOnEnableCompletedAlready as it
    // was, and CheckBetLessThanRequired raises no hint until that is set.
    if (CheckIndicatorDisabled() || IsAnythingReady()) return;
    ShowTooltips(true);
    _isOnEnableCompletedAlready = true;
}

// --- tooltips

bool DailyRushIndicatorHandler::IsAnythingReady() const {
    const DailyAndGoldRushData& data = *_dailyAndGoldRushData;
    return data.First(READY_TO_COLLECT) || (data.BonusMission && data.BonusMission->IsReadyToCollect());
}

void DailyRushIndicatorHandler::ShowTooltips(bool blockShaking) {
    ShowMissionTooltip();
    // A minimum bet of 0 means the mission has none, so no second tooltip is scheduled.
    if (_currentMission && _currentMission->MinBet() != 0) StartRoutine(*this, ShowMinBetLater(blockShaking));
}

void DailyRushIndicatorHandler::ShowMissionTooltip() {
    if (CheckIndicatorDisabled() || IsAnythingReady() || !_currentMission || !_isClickable) return;
    if (_currentMission->IsBonus() && Timer <= 0) return;
    // Back to Idle first, so a tooltip still showing is gone before the mission's opens a second
    // later.
    State = IndicatorState::Idle;
    Update.Execute();
    // The mission is read when the timer fires, so one that changed during the pause shows its new
    // instruction.
    After(*this, Pause, [this] { ShowTooltip(MissionTooltipTime, _currentMission->Instruction()); });
}

Routine DailyRushIndicatorHandler::ShowMinBetLater(bool blockShaking) {
    co_await Seconds(MinBetAfterMission);
    // The fixed wait covers the usual length of the mission's tooltip; this one covers a tooltip
    // that is still up after it.
    co_await Until([this] { return State != IndicatorState::Tooltip; });
    // Adds to a block that may already be set and never lifts it; OpenMinBetToolTip does that.
    _isShakingBlocked |= blockShaking;
    // Passing the minimum itself counts as a sufficient bet, so the tooltip opens only if it was
    // not yet shown on this machine or a mission has been collected. The flag below must therefore
    // be set after the call.
    OpenMinBetToolTip(_currentMission->MinBet());
    _showedMinBetOnEnterThisMachine = true;
}

void DailyRushIndicatorHandler::OpenMinBetToolTip(double bet) {
    if (CheckIndicatorDisabled() || !_currentMission || _currentMission->IsReadyToCollect() || !_isClickable) return;
    const double minBet = _currentMission->MinBet();
    // With a minimum of 500, a bet of 200 passes. A bet of 500 passes only while the hint has not
    // been shown since entering, or once a mission has been collected.
    if (minBet == 0 || (bet >= minBet && _showedMinBetOnEnterThisMachine && !_isMissionCollectedAlready)) return;
    if (!_shookThisSession && !_isShakingBlocked && !_isMissionCollectedAlready) {
        _shookThisSession = true;
        Shake.Execute(ShakeTime);
        Update.Execute();
    }
    // The minimum is captured by value, so the text keeps the amount that was checked even if the
    // mission changes in the half second between.
    After(*this, MinBetAfterShake,
          [this, minBet] { ShowTooltip(MinBetTooltipTime, WithTargetValue("Min. Bet [target_value]", minBet)); });
    // A block lasts for one tooltip; the early returns above leave it set for the next call.
    _isShakingBlocked = false;
}

// Replaces the text that Describe had put into TooltipText, so callers pass the full wording each
// time.
void DailyRushIndicatorHandler::ShowTooltip(float seconds, std::string text) {
    TooltipShowingDuration = seconds;
    TooltipText = std::move(text);
    State = IndicatorState::Tooltip;
    Update.Execute();
}

void DailyRushIndicatorHandler::CheckBetLessThanRequired(double bet) {
    // Recorded even without a mission, because the spinning handler passes it on later.
    _lastBetResponse = bet;
    if (!_currentMission) return;
    // With a minimum of 500, a first bet of 200 sets both flags and a second one changes nothing,
    // so the hint isn't repeated with each spin. A bet of 500 clears both, and the next drop below
    // it raises the hint anew.
    if (bet >= _currentMission->MinBet())
        _hasShownBetToolTip = _needToShowMinBetToolTip = false;
    else if (!_hasShownBetToolTip && _isOnEnableCompletedAlready)
        _hasShownBetToolTip = _needToShowMinBetToolTip = true;
}

class DailyRushIndicatorInstaller : public IndicatorsInstaller {
    void InstallBindings(Container& container) override { BindHandler<DailyRushIndicatorHandler>(container); }
};
EXPOSE(DailyRushIndicatorInstaller, IndicatorsInstaller)

}
