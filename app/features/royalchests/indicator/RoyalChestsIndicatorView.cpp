/*
 * Shows a machine's player what becomes of the chests, through an icon, a panel of slots, an offer
 * and tooltips that must not get in each other's way. The controller at the end turns the
 * manager's events into calls on the view. Winning and receiving are routines that wait for the
 * parts to finish animating, and _winningChest and _receivingChest keep other calls out meanwhile.
 * News of a chest is kept as an id until Process finds the panel away and ChooseTooltip picks what
 * to tell.
 */
#include "app/features/royalchests/indicator/RoyalChestsIndicatorView.h"

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/state/IStateManager.h"
#include "runtime/core/Repeat.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

EXPOSE(RoyalChestsIndicatorView, Component, _icon, _iconTooltip, _tooltip, _chestsPanel, _wonPanel)

namespace {

// In seconds.
constexpr float ChestsPanelShowDuration = 5, ReceivedStay = 3, TimerReminder = 30;
constexpr double CardPause = 2; // seconds, in which the card comes if it has news

}

void RoyalChestsIndicatorView::Start() {
    _icon->OnClick.Subscribe(*this, [this] { OnIconClick(); });
    _tooltip->OnButtonClick.Subscribe(*this, [this] { OpenAtTap(); });
}

// A frame later its parts are awake, and it knows whether it is locked.
void RoyalChestsIndicatorView::OnEnable() {
    After(_whileEnabled, 0, [this] { Introduce(); });
}

void RoyalChestsIndicatorView::OnDisable() {
    _whileEnabled.EndOwned();
    _tooltipWaits.EndOwned();
    _winFlow.Stop();
    _receivingFlow.Stop();
    // A stopped routine does not reach its own reset. Left set, these would keep the panel from
    // opening or closing and tooltips from coming after the next enable.
    _receivingChest = _winningChest = false;
}

void RoyalChestsIndicatorView::Init() {
    _chestsPanel->Init(_manager->RoyalChestsData);
    // The chests may have been collected while the view was not listening.
    EndCallForCollected();
}

void RoyalChestsIndicatorView::SetLocked(bool locked, int unlockLevel) {
    _icon->SetLocked(locked, unlockLevel);
    // Only the step from locked to unlocked introduces the chests. If the view is disabled at that
    // moment, OnEnable does it later.
    if (std::exchange(_isLocked, locked) && !locked && IsActiveAndEnabled()) Introduce();
}

void RoyalChestsIndicatorView::Introduce() {
    if (_isLocked) return;
    // Sums up the slots, so that the text changes with a new chest or one that becomes ready: with
    // a1 ready and b2 not, it is "slots, a1 to open, b2 ".
    std::string chests = "slots";
    for (const SharedChest& chest : _manager->RoyalChestsData)
        if (chest) chests += fmt::format(", {} {}", chest->Id, chest->CanBeOpened() ? "to open" : "");
    _turns->ShowCard(_whileEnabled, "the chests", chests, [this] { ShowWhatIsThere(); });
    // If the card comes within the pause, its Process ends _tooltipWaits and this timer with it;
    // the tooltip then follows the panel instead.
    if (const SharedChest counting = _manager->ActiveChest())
        After(_tooltipWaits, CardPause, [this, counting] { ShowTimer(counting); });
}

void RoyalChestsIndicatorView::ShowWhatIsThere() {
    // Checked again, as the card may get its turn well after Introduce asked for it.
    if (_isLocked || _winningChest) return;
    _iconTooltip->SetActive(false);
    _chestsPanel->Show();
    // Panel and icon get the same time, so the icon grows back as the panel goes.
    _chestsPanel->HideWithDelay(ChestsPanelShowDuration);
    _icon->ScaleDown(ChestsPanelShowDuration);
    Process();
}

// --- the panel

void RoyalChestsIndicatorView::ShowChestsPanel() {
    // While a chest is being won, the panel stays shut, as Win has cleared the room for the offer.
    if (_chestsPanel->IsVisible.Value() || _winningChest) return;
    _chestsPanel->Show();
    _iconTooltip->SetActive(false);
    _tooltip->Hide();
    _icon->ScaleDown();
}

void RoyalChestsIndicatorView::HideChestsPanel() {
    // A panel that is presenting a received chest is not closed by a tap or a new spin; Receive
    // closes it itself.
    if (!_chestsPanel->IsVisible.Value() || _receivingChest) return;
    // A panel still on its way in is hidden only once it has arrived.
    _chestsPanel->IsAnimating.FirstEquals(false).Subscribe(_whileEnabled, [this] {
        _chestsPanel->Hide();
        _icon->ScaleUp();
    });
}

void RoyalChestsIndicatorView::OnIconClick() {
    if (_wonPanel->IsVisible.Value() || _tooltip->IsVisible.Value()) return;
    // A tap while any part moves is dropped, not kept for later.
    for (const AnimatedView* part :
         std::initializer_list<AnimatedView*>{&*_wonPanel, &*_chestsPanel, &*_tooltip, &*_icon})
        if (part->IsAnimating.Value()) return;
    _chestsPanel->IsVisible.Value() ? HideChestsPanel() : OpenAtTap();
}

void RoyalChestsIndicatorView::OpenAtTap() {
    // The player is about to see what the badge called for.
    _icon->SetBadgeActive(false);
    ShowChestsPanel();
}

void RoyalChestsIndicatorView::ShowTrayIsFull() {
    // Waits for the panel to be away, so that the two do not overlap.
    _chestsPanel->IsVisible.FirstEquals(false).Subscribe(_whileEnabled, [this] { _tooltip->ShowTrayIsFull(); });
}

void RoyalChestsIndicatorView::UpdateChestData(const SharedChest& chest) {
    _chestsPanel->AddChest(chest);
    _updatedChest = chest->Id;
    // An activated chest no longer needs the tooltip for chests that wait to be started.
    if (_newReceivedChest == chest->Id && chest->State == RoyalChestState::ACTIVE) _newReceivedChest.clear();
    Process();
}

void RoyalChestsIndicatorView::AddChest(const SharedChest& chest) {
    _chestsPanel->AddChest(chest);
    _newReceivedChest = chest->Id;
    Process();
}

void RoyalChestsIndicatorView::StartClaimFlow(const std::string& id) {
    _chestsPanel->ClaimChest(id);
    EndCallForCollected();
}

// --- winning and receiving

void RoyalChestsIndicatorView::StartChestWinFlow(const RoyalChestData& chest) {
    // The latest win replaces one that is still waiting for its turn. Win takes its chest by
    // value, since the reference may be gone by its first wait.
    _winFlow.Stop();
    _winFlow = StartRoutine(Win(chest));
}

// An offer that is still up is answered first.
Routine RoyalChestsIndicatorView::Win(RoyalChestData chest) {
    // Set before the first wait, so that no tooltip or panel comes in between.
    _winningChest = true;
    // Receiving must be over too, because HideChestsPanel does nothing while it lasts.
    co_await Until([this] { return !_wonPanel->IsActive() && !_receivingChest; });
    HideChestsPanel();
    co_await Until([this] { return IsPanelAway() && !_icon->IsAnimating.Value(); });
    _tooltip->Hide();
    _iconTooltip->SetActive(false);
    _wonPanel->Init(chest);
    _icon->Hide();
    // The answer is handled elsewhere; here the icon only waits for the offer to go.
    co_await Until([this] { return !_wonPanel->IsActive(); });
    _winningChest = false;
    _icon->Show();
}

void RoyalChestsIndicatorView::StartChestReceivingFlow(const SharedChest& chest) {
    Init(); // what an earlier flow had yet to bring
    // Init has put the new chest in with the others; it is taken out so that ReceiveChest can
    // bring it in before the player's eyes.
    _chestsPanel->ClaimChest(chest->Id);
    _receivingFlow.Stop();
    _receivingFlow = StartRoutine(Receive(chest));
}

Routine RoyalChestsIndicatorView::Receive(SharedChest chest) {
    _receivingChest = true;
    // Lets the offer finish coming in before it is hidden, and the next wait lets it finish
    // leaving.
    co_await Until([this] { return !_wonPanel->IsAnimating.Value(); });
    if (_wonPanel->Data.IsSame(chest.get())) _wonPanel->Hide(); // a recovery has accepted it
    co_await Until([this] { return !_wonPanel->IsAnimating.Value(); });
    // Gives Win a frame to notice that the offer is gone, clear _winningChest and bring back the
    // icon. Until then ShowChestsPanel would refuse.
    co_await NextFrame();
    co_await Until([this] { return !_icon->IsAnimating.Value() && !_chestsPanel->IsAnimating.Value(); });
    ShowChestsPanel();
    co_await Until([this] { return !_chestsPanel->IsAnimating.Value(); });
    // Asked for anew, as the chest may have left the tray during the waits.
    if (const SharedChest held = _manager->GetDataById(chest->Id)) _chestsPanel->ReceiveChest(held);
    // Received at 100, the chest is shown until 103, or until the panel closes if that is sooner.
    const double end = Time::Now() + ReceivedStay;
    co_await Until([this, end] { return Time::Now() >= end || !_chestsPanel->IsVisible.Value(); });
    // Must come before HideChestsPanel, which returns while it is set.
    _receivingChest = false;
    if (!_chestsPanel->IsVisible.Value()) co_return;
    HideChestsPanel();
    // Makes this the chest that ChooseTooltip speaks of first.
    _newReceivedChest = chest->Id;
    Process();
}

// --- tooltips

void RoyalChestsIndicatorView::Process() {
    // Drops an earlier choice still waiting and a running timer reminder, so only the latest call
    // leads to a tooltip.
    _tooltipWaits.EndOwned();
    When(
        _tooltipWaits, [this] { return IsPanelAway() && !_winningChest; }, [this] { ChooseTooltip(); });
}

// An active chest goes before an accepted one. Of the active, one still counting shows its time
// and one that is done calls for collecting.
void RoyalChestsIndicatorView::ChooseTooltip() {
    auto about = [this](std::string& told, RoyalChestState state) {
        // The id is used up by the exchange, so news is told once. If that chest is gone or in
        // another state, any chest in the wanted state stands in for it.
        const SharedChest chest = _manager->GetDataById(std::exchange(told, {}));
        return chest && chest->State == state
                   ? chest
                   : _manager->FindChest([state](auto& held) { return held.State == state; });
    };
    // With no chests, the ids are left for a later call.
    if (!_manager->FindChest([](auto&) { return true; })) return;
    if (const SharedChest active = about(_updatedChest, RoyalChestState::ACTIVE)) {
        if (active->IsCountingDown()) return ShowTimer(active);
        if (_tooltip->IsVisible.Value()) return;
        RaiseBadgeOnce(_redDotShowedClaimChests, active->Id);
        _iconTooltip->SetActive(false);
        _tooltip->ShowReadyToClaim();
        // Remembers that a call to collect is up, for EndCallForCollected to take down.
        _calledChest = active->Id;
    } else if (const SharedChest accepted = about(_newReceivedChest, RoyalChestState::ACCEPTED)) {
        if (_tooltip->IsVisible.Value()) return;
        RaiseBadgeOnce(_redDotShowedActiveChests, accepted->Id);
        _tooltip->ShowBonusAwaits();
    } else {
        _icon->SetBadgeActive(false);
    }
}

void RoyalChestsIndicatorView::EndCallForCollected() {
    // The call stays while any chest can be opened, even if the one that raised it was collected.
    if (_calledChest.empty() || _manager->FindChest(&RoyalChestData::CanBeOpened)) return;
    _calledChest.clear();
    _icon->SetBadgeActive(false);
    _tooltip->Hide();
}

void RoyalChestsIndicatorView::ShowTimer(const SharedChest& chest) {
    // Conditions are checked at each reminder, since the panel or an offer may be up by then; that
    // reminder is skipped and the next comes 30 seconds later.
    auto remind = [this, chest] {
        if (chest->EndTime > 0 && IsPanelAway() && !_winningChest && !_tooltip->IsVisible.Value())
            _iconTooltip->Init(chest);
    };
    _icon->SetBadgeActive(false);
    remind();
    Repeat(_tooltipWaits, TimerReminder, remind);
}

// Once a badge was seen, the same chest does not raise it again for the same reason. The two lists
// are separate, so one chest may raise it when it waits to be started and again when it is ready.
void RoyalChestsIndicatorView::RaiseBadgeOnce(std::vector<std::string>& raisedFor, const std::string& id) {
    if (std::count(raisedFor.begin(), raisedFor.end(), id)) return;
    raisedFor.push_back(id);
    _icon->SetBadgeActive(true);
}

// Tells the view what happens to the chests while a machine is open.
class RoyalChestsIndicatorController : public Component {
    void Awake() override;
    void Start() override;
    void OnEnable() override;
    void OnDisable() override { _whileEnabled.EndOwned(); }
    void Refresh();
    void OnChestWon(const SpinSessionResponseChestData& won);
    void OnTimerFinish(SharedChest chest);

    Injected<RoyalChestsManager> _manager;
    Injected<RoyalChestsIndicatorSharedData> _sharedData;
    Injected<IStateManager> _stateManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IProvidersManager> _providersManager;
    Injected<IPlayerProfileManager> _profile;
    Ref<RoyalChestsIndicatorView> _view;
    Ref<RoyalChestSpritesForIndicatorData> _spritesData;
    std::string _previousWonChestId;
    Owner _whileEnabled;
};
EXPOSE(RoyalChestsIndicatorController, Component, _view, _spritesData)

void RoyalChestsIndicatorController::Awake() {
    // Done in Awake, so that the sprites are there before any Start that follows.
    _sharedData->SpritesData = _spritesData;
}

void RoyalChestsIndicatorController::Start() {
    _manager->UnlockLevel.CombineLatest(_profile->Level).Subscribe(*this, [this] {
        // Reaching the level is enough: with an unlock level of 10, level 9 is locked and 10 is
        // not.
        _view->SetLocked(_profile->Level.Value() < _manager->UnlockLevel.Value(), _manager->UnlockLevel.Value());
    });
    // Bound to the component and not to _whileEnabled, as it must still be heard while the object
    // is off in order to turn it on again.
    _manager->BottomHudHasRoyalChests.Subscribe(*this, [this](bool isOn) { Object().SetActive(isOn); });
    // It starts over once the machine, or a provider's game, can be seen.
    _slotMachineManager->HasMachineFullyFinishedLoading().Merge(_providersManager->IsOpen).Subscribe(*this, [this] {
        _view->Object().SetActive(_slotMachineManager->HasMachineFullyFinishedLoading().Value() ||
                                  _providersManager->IsOpen.Value());
    });
    _slotMachineManager->HideUI().Subscribe(*this, [this](bool hidden) {
        // Made transparent rather than inactive, so the view's routines and timers go on while the
        // UI is hidden.
        Get<CanvasGroup>()->SetAlpha(hidden ? 0 : 1);
        Get<CanvasGroup>()->SetBlocksTouches(!hidden);
    });
}

void RoyalChestsIndicatorController::OnEnable() {
    // Catches up with what happened while nothing here was subscribed.
    Refresh();
    _stateManager->MachineCurrentState().WhereEquals(MachineState::Playing).Subscribe(_whileEnabled, [this] {
        _view->HideChestsPanel();
    });
    _manager->OnChestsDataReceived.Subscribe(_whileEnabled, [this] { Refresh(); });
    _manager->OnWinChestResponse.Subscribe(
        _whileEnabled, [this](const std::optional<SpinSessionResponseChestData>& won) {
            if (!won) return;
            // The result may arrive while the machine still plays; the offer waits for it to rest.
            _stateManager->MachineCurrentState().FirstEquals(MachineState::Idle).Subscribe(_whileEnabled, [this, won] {
                OnChestWon(*won);
            });
        });
    _manager->OnAcceptChestReceived.Subscribe(_whileEnabled, [this](const SharedChest& chest) {
        // Routines need an enabled view. Without one, the chest simply appears in its slot.
        _view->IsActiveAndEnabled() ? _view->StartChestReceivingFlow(chest) : Refresh();
        _manager->OnChestWinPopupHidden.Execute();
    });
    _manager->OnActivateChestReceived.Subscribe(_whileEnabled, [this](const SharedChest& chest) {
        _view->UpdateChestData(chest);
        _sharedData->TimerChest.Set(_manager->ActiveChest());
    });
    _manager->OnTimerFinish.Subscribe(_whileEnabled, [this](const SharedChest& chest) { OnTimerFinish(chest); });
    _manager->OnGetChestByType.Subscribe(_whileEnabled, [this](const SharedChest& chest) { _view->AddChest(chest); });
    // Collected, here or in the tray.
    _manager->RoyalChestsData.OnReplace().Subscribe(_whileEnabled, [this](const ItemReplaced<int, SharedChest>& slot) {
        // Only a slot that becomes empty counts; one chest put in place of another does not.
        if (slot.old && !slot.value) _view->StartClaimFlow(slot.old->Id);
    });
}

void RoyalChestsIndicatorController::Refresh() {
    _sharedData->TimerChest.Set(_manager->ActiveChest());
    _view->Init();
}

void RoyalChestsIndicatorController::OnChestWon(const SpinSessionResponseChestData& won) {
    // The same win may be reported more than once, but is offered once.
    if (won.ChestId == _previousWonChestId || !_view->IsActiveAndEnabled()) return;
    if (won.IsTrayFull) return _view->ShowTrayIsFull();
    // Noted only after the check for a full tray, so a chest turned away then can still be offered
    // under the same id later.
    _previousWonChestId = won.ChestId;
    _view->StartChestWinFlow(RoyalChestData().InitWithWonChestData(won));
}

// Both trays report the end of a countdown; the second finds no chest.
void RoyalChestsIndicatorController::OnTimerFinish(SharedChest chest) {
    // Must be read before the next line replaces it with the chest that is active now.
    if (!chest) chest = _sharedData->TimerChest.Value();
    _sharedData->TimerChest.Set(_manager->ActiveChest());
    if (chest) _view->UpdateChestData(chest);
}

}
