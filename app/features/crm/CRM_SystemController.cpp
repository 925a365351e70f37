/*
 * Holds promotional popups back while a spin, a big win, a bonus or a level or tier popup runs.
 * Events set flags; PushCRMPopup puts a model on the held list, and RefreshCRM hands the list to
 * the popup manager once no flag bars it, which is tried on each push, on enabling and at each
 * end. Beside the flags, a wider set of running things decides what is published as the end of the
 * machine's loop.
 */
#include "app/features/crm/CRM_SystemController.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/features/crm/CrmPopup.h"
#include "app/machine/session/SpinEndModel.h"
#include "app/ui/popups/Popup.h"

namespace App {

namespace {

constexpr double SettleTime = 0.1; // seconds after an end, in which the next thing may start

bool IsA(const Component& popup, std::string_view name) {
    // Goes by the class name at run time; a name that is not registered simply matches nothing.
    const ClassInfo* type = ClassInfo::Find(name);
    return type && popup.Class().IsA(*type);
}

}

EXPOSE(CRM_SystemController, Component, RoomBonusStartOrEnd, PersonalBonusStart)

void CRM_SystemController::PushCRMPopup(CrmPopupModelPtr model) {
    auto& held = Instance->DelayedCRMpopups;
    if (std::find(held.begin(), held.end(), model) == held.end()) held.push_back(std::move(model));
    Instance->RefreshCRM();
}

void CRM_SystemController::RefreshCRM() {
    if (IsWaiting()) return;
    // The list is emptied before the loop, so a popup pushed while these are handed over lands in
    // a fresh list and does not disturb the iteration.
    for (const CrmPopupModelPtr& model : std::exchange(DelayedCRMpopups, {}))
        _crmManager->EnqueuePopup(model);
}

bool CRM_SystemController::IsWaiting() const {
    // IsWaitingFreeSpin is left out, as it only counts for the loop check; OnFreeSpins also sets
    // IsWaitingForSpin.
    return IsWaitingForSpin || IsWaitingForLevelUp || IsWaitingForTierUp || IsWaitingBigWin || IsWaitingMinigames;
}

void CRM_SystemController::RoomBonusStartOrEnd(bool start) {
    IsWaitingMinigames = start;
    OnChanged(start, 0);
}

void CRM_SystemController::PersonalBonusStart(bool start) {
    // Shares the waiting flag of the room bonus, but has an entry of its own among the running
    // events.
    Mark(Running::PersonalBonus, start);
    RoomBonusStartOrEnd(start);
}

void CRM_SystemController::OnEnable() {
    Instance = this;
    RefreshCRM();
    runningEvents.clear();
    SubscribeMachinesEvents();
}

void CRM_SystemController::OnDisable() {
    Instance = nullptr;
    EventsManager::Instance().UnsubscribeAll(*this);
    // Ends the delayed loop checks, so that none publishes after this.
    _loopChecks.EndOwned();
}

void CRM_SystemController::SubscribeMachinesEvents() {
    using namespace NotificationNames;
    SubscribePopups();
    EventBus& bus = EventsManager::Instance();
    // This method is public and may run again; without this each event would then be handled
    // twice.
    bus.UnsubscribeAll(*this);
    // Makes a handler that sets one flag and its running event to a fixed value, whatever the
    // event itself carries. The flag is captured by reference, so it has to be a member.
    const auto holds = [this](Running what, bool& flag, bool runs) {
        return [this, &flag, what, runs](bool) {
            Mark(what, flag = runs);
            OnChanged(runs, runs ? 0 : SettleTime);
        };
    };
    bus.Subscribe(OnUserSpinStarted, *this, [this](bool) { OnSpin(true); });
    bus.Subscribe(OnUserSpinEnded, *this, [this](const SpinEndModel&) { OnSpin(false); });
    bus.Subscribe(FreeSpinStart, *this, [this](bool) { OnFreeSpins(true); });
    bus.Subscribe(OnUserGotFreeSpin, *this, [this](const std::string&) { OnFreeSpins(true); });
    bus.Subscribe(FreeSpinEnd, *this, [this](bool) { OnFreeSpins(false); });
    bus.Subscribe(FreeSpinExit, *this, [this](bool) { OnFreeSpins(false); });
    bus.Subscribe(BigWinStarted, *this, holds(Running::BigWin, IsWaitingBigWin, true));
    bus.Subscribe(BigWinFinished, *this, holds(Running::BigWin, IsWaitingBigWin, false));
    bus.Subscribe(RoomBonusStart, *this, holds(Running::RoomBonus, IsWaitingMinigames, true));
    bus.Subscribe(RoomBonusCompleted, *this, holds(Running::RoomBonus, IsWaitingMinigames, false));
    bus.Subscribe(c_CommunityBonus, *this, [this](bool isShown) {
        Mark(Running::CommunityBonus, isShown);
        RoomBonusStartOrEnd(isShown);
    });
}

void CRM_SystemController::SubscribePopups() {
    _popupSubscriptions.EndOwned();
    _popupVisibilityEvents->OnPopupShow.Subscribe(_popupSubscriptions, [this](Popup* popup) { OnPopup(*popup, true); });
    _popupVisibilityEvents->OnPopupHide.Subscribe(_popupSubscriptions,
                                                  [this](Popup* popup) { OnPopup(*popup, false); });
    _crmManager->OnPopupShow.Subscribe(_popupSubscriptions, [this](CrmPopup* popup) { OnPopup(*popup, true); });
    _crmManager->OnPopupHide.Subscribe(_popupSubscriptions, [this](CrmPopup* popup) { OnPopup(*popup, false); });
}

void CRM_SystemController::OnPopup(const Component& popup, bool isShown) {
    // Each popup counts as running for the loop check, promotions included, but only the two kinds
    // below hold promotions back.
    Mark(Running::Popup, isShown);
    if (IsA(popup, "LevelUpPopup"))
        Mark(Running::LevelUp, IsWaitingForLevelUp = isShown);
    else if (IsA(popup, "TierUpPopup"))
        Mark(Running::TierUp, IsWaitingForTierUp = isShown);
    OnChanged(isShown, isShown ? 0 : SettleTime);
}

void CRM_SystemController::OnSpin(bool runs) {
    Mark(Running::Spin, IsWaitingForSpin = runs);
    OnChanged(runs, runs ? 0 : SettleTime);
}

void CRM_SystemController::OnFreeSpins(bool run) {
    // Stays set between the single spins of a free spin round, where OnSpin alone runs, so the
    // loop does not count as ended before the round does.
    IsWaitingFreeSpin = run;
    OnSpin(run);
}

void CRM_SystemController::Mark(Running what, bool runs) {
    if (runs)
        runningEvents.insert(what);
    else
        runningEvents.erase(what);
}

void CRM_SystemController::OnChanged(bool hasStarted, double loopCheckDelay) {
    // Callers change their flags and marks before this call, as RefreshCRM reads the flags at
    // once.
    if (!hasStarted) RefreshCRM();
    if (!Object().IsActiveInHierarchy()) return;
    // The set is read when the delay is over, not now: if a big win begins 0.05 seconds after a
    // spin has ended, the check at 0.1 seconds finds it and publishes false.
    After(_loopChecks, loopCheckDelay, [this] {
        EventsManager::Instance().Publish(NotificationNames::OnMachineLoopEnd,
                                          runningEvents.empty() && !IsWaitingFreeSpin);
    });
}

}
