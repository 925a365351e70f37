/*
 * Picks one of two indicators, ordinary or bonus, from the latest daily rush data and passes spin
 * progress on to it. New data, a change in the chaser bonus and enabling all lead to
 * ChooseIndicator, which waits until no round is on hold. Progress messages take a second path:
 * they wait for the reels to stop, are written into the mission data, and move the bar if their
 * mission is the one shown. A smaller component at the end switches between the daily rush and
 * chaser containers.
 */
#include "app/features/dailyrush/machine/DailyRushController.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/log/InnerLog.h"
#include "app/core/shortcuts/Saturating.h"
#include "app/features/dailyrush/DailyRushPopup.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SpinEndModel.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

using enum DailyRushMissionStatus;

EXPOSE(DailyRushController, Component, _indicator, _bonusIndicator)

void DailyRushController::OnEnable() {
    // Cleared before the choice, because ChooseIndicator waits for the hold to end.
    IsOnHold = false;
    ChooseIndicator();
}

void DailyRushController::Start() {
    _dailyRushDataManager->DailyRushData.Subscribe(*this, &DailyRushController::ReceiveDailyRushInfo);
    // The first value is skipped, as only a later change calls for a new choice.
    _chaserBonusDataManager->IsIndicatorActive.Skip(1).Subscribe(*this, [this] { ChooseIndicator(); });
    _collectResponses->OnReceived().Subscribe(*this, &DailyRushController::OnMissionCollected);
    _progressResponses->OnReceived().Subscribe(*this, &DailyRushController::UpdateDailyRushProgress);
    EventsManager::Instance().Subscribe(NotificationNames::OnUserSpinEnded, *this,
                                        &DailyRushController::OnMachineLoopEnd);
}

void DailyRushController::OnDisable() {
    _choice.Stop();
    _progressWait.Stop();
    // The wait has been stopped, so progress still pending is applied now, or the mission data
    // would miss it.
    if (_notHandledProgress && !IsDestroying()) UpdateProgress(*_notHandledProgress);
}

void DailyRushController::OnMachineLoopEnd(const SpinEndModel& spin) {
    IsOnHold = !spin.IsFinished;
}

void DailyRushController::OnClaimClick() {
    // A click is ignored during a hold, and also while an earlier click is still opening the
    // popup.
    if (!IsOnHold && !_opening.IsRunning()) _opening = DailyRushPopup::OpenInTurn(*this, *_turns, *_popupManager);
}

int DailyRushController::CountClaimableMissions() const {
    return Data().Count(READY_TO_COLLECT);
}

void DailyRushController::OnMissionCollected(const DailyRushCollectResponse& reply) {
    InfoColor("OnMissionCollected()", "DailyRushController", {1, 1, 0});
    if (reply.Error || !_currentIndicator) return;
    if (IsAllMissionsCompleted())
        _currentIndicator->Deactivate();
    else
        _currentIndicator->CurrentDailyMissionProgress.Reset();
}

// --- which mission

void DailyRushController::ReceiveDailyRushInfo(const std::shared_ptr<DailyAndGoldRushData>& data) {
    // Missing data becomes an empty object, so that Data() can be dereferenced without a check.
    _currentDailyRushServerReply = data ? data : std::make_shared<DailyAndGoldRushData>();
    // The timer counts seconds from now and is kept as a point in time: 40000 becomes 11 hours, 6
    // minutes and 40 seconds ahead. The indicator can then count down without further data.
    _newMissionsTime = Saturating::FromNow<std::chrono::seconds>(Data().Timer);
    ChooseIndicator();
}

// Stopping the earlier choice leaves at most one waiting. The data is read when the choice runs,
// not when it is asked for, so the wait cannot leave it with an outdated answer.
void DailyRushController::ChooseIndicator() {
    _choice.Stop();
    if (!IsActiveAndEnabled()) return;
    auto choose = [this] {
        if (Data().IsEmpty()) return Use(nullptr);
        if (!_chaserBonusDataManager->IsIndicatorActive.Value() && !IsAllMissionsCompleted()) return ShowMission();
        // The grayed-out countdown appears in the bonus indicator when all missions are completed
        // and there is a bonus mission. Otherwise, as when a chaser runs, the ordinary indicator
        // shows it.
        const bool isBonusDone = IsAllMissionsCompleted() && Data().BonusMission;
        Use(isBonusDone ? _bonusIndicator.Get() : _indicator.Get());
        _currentIndicator->InitEmpty(_newMissionsTime);
    };
    _choice = When(
        *this, [this] { return !IsOnHold; }, choose);
}

void DailyRushController::ShowMission() {
    // The flag is used up even if no mission is found below.
    const bool isFirstTime = std::exchange(_isFirstTimeOpen, false);
    CurrentDailyMission = Data().First(IN_PROGRESS);
    if (!CurrentDailyMission) CurrentDailyMission = Data().BonusMission;
    // The order is a mission in progress, then the bonus, then one ready to collect. An id of zero
    // or less counts as no mission, both here and before Init.
    if (!CurrentDailyMission || CurrentDailyMission->Id <= 0) CurrentDailyMission = Data().First(READY_TO_COLLECT);
    const bool isBonus = CurrentDailyMission && CurrentDailyMission == Data().BonusMission;
    Use(isBonus ? _bonusIndicator.Get() : _indicator.Get());
    if (CurrentDailyMission && CurrentDailyMission->Id > 0)
        return _currentIndicator->Init(CurrentDailyMission, isFirstTime);
    _currentIndicator->Deactivate();
    InfoColor("No missions available", "DailyRushController", {1, 0, 0});
}

void DailyRushController::Use(DailyRushIndicator* indicator) {
    _currentIndicator = indicator;
    _indicator->Object().SetActive(_indicator == indicator);
    _bonusIndicator->Object().SetActive(_bonusIndicator.Get() == indicator);
}

// --- its progress

void DailyRushController::UpdateDailyRushProgress(const DailyMissionProgress& progress) {
    // Chaser bonus progress arrives as the same message type and must not touch the daily
    // missions.
    if (ChaserBonusProgressType::IsProgressChaserBonus(progress.Type) || progress.MissionID <= 0) return;
    // A newer message replaces the one still waiting, and the wait begins again.
    _progressWait.Stop();
    if (!Object().IsActiveInHierarchy()) return;
    _notHandledProgress = progress;
    _progressWait = StartRoutine(ApplyAfterSpin());
}

// While the reels turn, it would tell how they stop.
Routine DailyRushController::ApplyAfterSpin() {
    co_await Until([this] { return !IsOnHold && !_slotMachineManager->IsGamePlaying().Value(); });
    co_await NextFrame();
    UpdateProgress(*_notHandledProgress);
}

void DailyRushController::UpdateProgress(const DailyMissionProgress& progress) {
    _currentDailyMissionProgress.Populate(progress);
    // The argument may be the value held in _notHandledProgress itself, so it is taken over before
    // the reset, and only the member copy is read afterwards.
    _notHandledProgress.reset();
    DailyMissionProgress& news = _currentDailyMissionProgress;
    std::vector<MissionPtr> missions = Data().DailyRushMissions;
    // The list is a copy, but its pointers lead to the missions of the reply, so the writes below
    // change the shared data. The bonus may be null, hence the check in the loop.
    missions.push_back(Data().BonusMission);
    for (const MissionPtr& mission : missions) {
        // A late message for a mission that is no longer in progress changes nothing.
        if (!mission || mission->Id != news.MissionID || !mission->IsInProgress()) continue;
        mission->CurrentProgress = news.Progress;
        news.IsSuspended = IsOnHold;
        // The data is updated for whichever mission matches; the bar moves only for the one on
        // display.
        if (!IsOnHold && IsActiveAndEnabled() && _currentIndicator && mission == CurrentDailyMission)
            _currentIndicator->UpdateProgress(news);
    }
}

// The daily rush gives way while a chaser bonus runs.
class DailyRushIndicatorsController : public Component {
    void Start() override {
        _chaserBonusDataManager->ChaserBonusData.Subscribe(*this,
                                                           &DailyRushIndicatorsController::ReceiveChaserBonusInfo);
        _dailyRushDataManager->DailyRushData.Subscribe(*this, [this] { ReceiveDailyRushInfo(); });
        _slotMachineManager->IsInMachine().WhereEquals(true).Subscribe(*this, [this] { ReceiveDailyRushInfo(); });
    }
    void ReceiveChaserBonusInfo(const std::shared_ptr<ChaserBonusData>& data) { ShowChaser(data && !data->IsEmpty()); }
    void ReceiveDailyRushInfo() {
        // Only the chaser decides which container is shown. The state of the daily rush goes no
        // further than the log.
        const bool isChaser = _chaserBonusDataManager->IsIndicatorActive.Value();
        const auto& data = _dailyRushDataManager->DailyRushData.Value();
        const bool isDailyRush = data && !data->IsEmpty() && !data->IsAllMissionsCompleted();
        InnerLog(*this, "{}",
                 isChaser      ? "DailyRushIndicators: Chaser active"
                 : isDailyRush ? "DailyRushIndicators: Daily rush active"
                               : "DailyRushIndicators: NONE active");
        ShowChaser(isChaser);
    }
    void ShowChaser(bool isChaser) {
        if (_chaserBonusContainer) Activate(*_chaserBonusContainer, isChaser);
        Activate(*_dailyRushContainer, !isChaser);
    }
    void Activate(SceneObject& container, bool active) {
        // The containers may sit under this object, so it is switched on first. Hiding a container
        // leaves it on.
        if (active) Object().SetActive(true);
        container.SetActive(active);
    }

    Injected<IDailyRushDataManager> _dailyRushDataManager;
    Injected<IChaserBonusDataManager> _chaserBonusDataManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Ref<SceneObject> _dailyRushContainer;
    Ref<SceneObject> _chaserBonusContainer; // none where the chaser has a place of its own
};

EXPOSE(DailyRushIndicatorsController, Component, _dailyRushContainer, _chaserBonusContainer)
OPTIONAL_REFERENCES(DailyRushIndicatorsController, _chaserBonusContainer)

}
