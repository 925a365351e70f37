/*
 * Keeps the chaser indicator in step with the data manager, and hides the whole object when there
 * is no mission to show. New data and progress both wait in routines until a spin is over, so the
 * indicator does not give its result away. A mission is taken over in Hold, and progress is
 * matched against the mission held at that moment. Enabling, disabling and collecting each send a
 * request, whose answers come back through the subscriptions made in Awake.
 */
#include "app/features/chaser/ChaserBonusController.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/features/chaser/ChaserBonusViews.h"
#include "app/features/dailyrush/DailyRushPopup.h"
#include "app/machine/session/SpinEndModel.h"

namespace App {

EXPOSE(ChaserBonusController, Component, _indicator)

void ChaserBonusController::Awake() {
    _collectResponses->OnReceived().Subscribe(*this, &ChaserBonusController::OnMissionCollected);
    _progressResponses->OnReceived().Subscribe(*this, [this](const DailyMissionProgress& progress) {
        if (progress.MissionIDstr.empty()) return; // of a daily mission: the same spin may have moved both
        // A newer progress replaces one that is still waiting.
        _progressing.Stop();
        _progressing = StartRoutine(TakeProgress(progress));
    });
    EventsManager::Instance().Subscribe(NotificationNames::OnUserSpinEnded, *this, [this](const SpinEndModel& spin) {
        _dataManager->IsOnHold.Set(!spin.IsFinished);
    });
    _dataManager->ChaserBonusData.Subscribe(*this, &ChaserBonusController::OnData);
}

void ChaserBonusController::OnEnable() {
    _dataManager->IsOnHold.Set(false);
    _requestService->GetChaserBonus();
}

void ChaserBonusController::OnDisable() {
    if (_requestService) _requestService->GetDailyAndGoldRush();
}

// The object is activated before the routine starts on it. When hiding there is no routine to wait
// in, so the data is held at once.
void ChaserBonusController::OnData(const Data& data) {
    const bool isVisible = data && !data->IsEmpty() && !data->IsFinished();
    _receiving.Stop();
    if (!isVisible) Hold(data);
    _dataManager->IsIndicatorActive.Set(isVisible);
    Object().SetActive(isVisible);
    if (isVisible) _receiving = StartRoutine(Receive(data));
}

void ChaserBonusController::Hold(const Data& data) {
    _chaserBonusServerReply = data;
    ChaserMission = data ? data->ChaserMission : nullptr;
}

// Waits at least to the end of the current frame, so a hold that is set later in the same frame
// still counts.
Routine ChaserBonusController::WaitWhileOnHold() {
    do
        co_await EndOfFrame();
    while (IsOnHold().Value());
}

// The data is taken by value, as the routine outlives the call that started it.
Routine ChaserBonusController::Receive(Data data) {
    co_await WaitWhileOnHold();
    Hold(data);
    const bool isFirstTime = std::exchange(_isFirstTimeOpen, false);
    _indicator->Object().SetActive(ChaserMission->IsChaserBonusIdValid());
    if (ChaserMission->IsChaserBonusIdValid())
        _indicator->Init(*data, isFirstTime);
    else
        Log::Info("No Chaser bonus missions available");
}

// While the reels turn, it would tell how they stop.
Routine ChaserBonusController::TakeProgress(DailyMissionProgress progress) {
    co_await Until([this] { return !_slotMachineManager->IsGamePlaying().Value(); });
    co_await WaitWhileOnHold();
    // Checked after the waiting, since the mission may have been replaced or finished meanwhile.
    if (ChaserMission && ChaserMission->IsChaserBonusIdValid() && ChaserMission->IsInProgress() &&
        ChaserMission->ChaserBonusId == progress.MissionIDstr)
        _indicator->UpdateProgress(progress);
}

void ChaserBonusController::OnClaimClick() {
    if (IsOnHold().Value() || !ChaserMission || _popupManager->IsProcessingPopup(DailyRushPopup::Key)) return;
    auto settings = std::make_shared<PopupSettings>();
    // Captures the mission of the click, so data that arrives while the popup loads does not
    // change what is claimed.
    settings->OnLoaded = [mission = ChaserMission](Popup& popup) {
        dynamic_cast<DailyRushPopup&>(popup).OnMissionClaimClick(mission);
    };
    _popupManager->ShowPopup(DailyRushPopup::Key, settings);
}

void ChaserBonusController::ShowDailyRush() {
    // Further clicks are ignored while an opening is under way.
    if (!_opening.IsRunning()) _opening = DailyRushPopup::OpenInTurn(*this, *_turns, *_popupManager);
}

void ChaserBonusController::OnMissionCollected() {
    Log::Info("OnMissionCollected()");
    if (!IsChaserBonusCompleted()) return _indicator->CurrentMissionProgress.Reset();
    _indicator->Deactivate();
    _requestService->GetChaserBonus();
}

}
