/*
 * Keeps the slots of a chest tray in step with the manager's list, and takes a chest from its
 * countdown to its collected coins. A tap sends a request, and the answer returns through a
 * command of the manager, which leads on to the open popup, the collecting and the removal of the
 * chest. Attach needs the configs to be there, and Detach has to come before another view is
 * attached. The lobby views choose between tray and locked sign by level, and the recovery
 * finishes a chest whose win or opening was interrupted.
 */
#include "app/features/royalchests/RoyalChestsTrayController.h"

#include "app/core/start/Services.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/royalchests/RoyalChestsPopups.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "runtime/core/Repeat.h"

namespace App {

REGISTER_SERVICE(Lobby, RoyalChestsLobbyTrayController)
REGISTER_SERVICE(Lobby, RoyalChestsRecovery)

namespace {

using enum RoyalChestState;

}

// Listens to the list first and then draws what it holds already. Everything subscribed here hangs
// on _whileAttached, which Detach ends.
void RoyalChestsTrayController::Attach(RoyalChestsTrayView& view) {
    _tray = &view;
    auto& chests = _manager->RoyalChestsData;
    // A reset only leaves fresh, empty slots; a chest appears in one when its add arrives.
    chests.OnReset().Subscribe(_whileAttached, [this] { ClearAndCreateCutoutViews(); });
    // There is no previous chest to compare with, so SetupChest will build the picture anew.
    chests.OnAdd().Subscribe(_whileAttached,
                             [this](const ItemChange<int, SharedChest>& added) { OnSlotChanged(added.key, nullptr); });
    chests.OnReplace().Subscribe(_whileAttached, [this](const ItemReplaced<int, SharedChest>& change) {
        OnSlotChanged(change.key, change.old);
    });
    ClearAndCreateCutoutViews();
    for (int slot = 0; slot < std::ssize(ChestUiViews); ++slot)
        SetupChest(slot, nullptr);
    // Runs after the loop because the buttons of one slot depend on whether a chest in another is
    // counting down.
    UpdateAllChests();
    for (auto& button : view.InfoButtons)
        OpensInfo(*button);
}

void RoyalChestsTrayController::Detach() {
    // Ended first, so that no change of the list reaches a tray that is half taken down. This also
    // drops the waits for open answers.
    _whileAttached.EndOwned();
    _tray = nullptr;
    ChestUiViews.clear();
}

// A chest that is won but not yet accepted already has its place in the list, but its slot looks
// and behaves as if it were empty.
SharedChest RoyalChestsTrayController::ShownChest(int slot) const {
    const SharedChest chest = _manager->GetDataBySlotIndex(slot);
    return chest && chest->State != NOT_ACCEPTED ? chest : nullptr;
}

// --- slots

void RoyalChestsTrayController::ClearAndCreateCutoutViews() {
    if (!_tray) return;
    Log::Info("Royal Chests: ClearViews");
    _tray->ClearChests();
    Log::Info("Royal Chests: ClearAndCreateCutoutViews - Create");
    ChestUiViews = _tray->CreateCutoutChestsUi(_manager->GeneralConfig().TotalSlots);
    for (int slot = 0; auto& view : ChestUiViews) {
        OpensInfo(*view->ForegroundInfoButton);
        OpensInfo(*view->BackgroundInfoButton);
        // The slot number is copied, so with three slots the handlers keep 0, 1 and 2 while the
        // counter moves on. The chest is looked up at the click, as the slot may hold another one
        // by then.
        view->ActivateButton->onClick.Add(*view, [this, slot] { OnChestActivateButtonClick(slot); });
        view->CollectButton->onClick.Add(*view, [this, slot] { OnChestCollectButtonClick(slot); });
        view->AnimateButton->onClick.Add(*view, [this, view] {
            // There is no object in an empty slot, nor while the prefab is still loading.
            if (view->ChestObject)
                view->ChestObject->TriggerAnimation(_manager->AnimationConfig().InactiveClickAnimationTriggerName);
        });
        ++slot;
    }
}

void RoyalChestsTrayController::OpensInfo(Button& button) {
    button.onClick.Add(*this, [this] { _popupManager->ShowOnce(RoyalChestsInfoPopup::Key); });
}

void RoyalChestsTrayController::OnSlotChanged(int slot, const SharedChest& previous) {
    // The list may be longer than the tray: with TotalSlots at 4, a change in slot 4 has no view
    // and is passed over.
    if (!_tray || slot >= std::ssize(ChestUiViews)) return;
    SetupChest(slot, previous);
    // All slots, not just this one: when a chest starts to count down, the accepted chests in the
    // other slots turn grey.
    UpdateAllChests();
}

void RoyalChestsTrayController::SetupChest(int slot, const SharedChest& previous) {
    RoyalChestUiView& view = *ChestUiViews[slot];
    const SharedChest chest = ShownChest(slot);
    // Comes before the early return below, since a chest that keeps its picture may still have a
    // new state or time.
    SetupChestTimer(slot);
    // A chest that was merely activated has the same type and theme, so its object stays and is
    // not loaded again. If the previous one was not accepted yet, no object was made for it, and
    // the picture is built now.
    if (chest && previous && view.ChestObject && chest->Type == previous->Type && chest->Theme == previous->Theme)
        return;
    // The default silhouette stands in until the prefab is there, and it remains if the loading
    // fails.
    view.RemoveChestObject(_manager->TypeConfig().DefaultSilhouette);
    if (!chest) return;
    // Opening the chest that was here before may have left the button disabled.
    view.SetCollectButtonInteractable(true);
    auto setUp = [this, &view](const Template& original, const RoyalChestPrefabTypeSetting& setting) {
        view.Setup(original, _manager->GeneralConfig().TrayScale,
                   _manager->AnimationConfig().AnimatorCycleOffsetFloatName);
        view.SetSilhouette(setting.SilhouetteImage);
    };
    // What a slot that was never seen waits for may come after the slot has gone.
    LoadChest(*chest, view.WhileOccupied, Bound(view, setUp));
}

void RoyalChestsTrayController::LoadChest(
    const RoyalChestData& chest, Owner& owner,
    std::function<void(const Template&, const RoyalChestPrefabTypeSetting&)> onLoaded) {
    // Without a setting for this type and theme onLoaded is never called, so callers must manage
    // without the picture, as they must when loading fails.
    const auto* setting = _manager->TypeConfig().GetPrefabSetting(chest.Type, chest.Theme);
    if (!setting) return;
    // The setting is copied into the callback, which runs later and so does not depend on the
    // config entry staying where it is.
    _addressablesManager->GetViewAsset(setting->ChestAddressableName)
        .Then(
            owner, [onLoaded, setting = *setting](const Asset<Template>& original) { onLoaded(*original, setting); },
            [](const AsyncError&) { Log::Error("Royal Chests: Couldn't load chest prefab"); });
}

void RoyalChestsTrayController::UpdateAllChests() {
    if (!_tray) return;
    for (int slot = 0; slot < std::ssize(ChestUiViews); ++slot) {
        UpdateChestUiElementVisibility(slot);
        UpdateButtonStates(slot);
    }
}

// What comes is shown at once, and what it replaces goes when the transition has ended.
void RoyalChestsTrayController::UpdateChestUiElementVisibility(int slot) {
    RoyalChestUiView& view = *ChestUiViews[slot];
    const SharedChest chest = ShownChest(slot);
    const auto& animation = _manager->AnimationConfig();
    // An empty slot or a view that is not active gets its final look at once, with no transition.
    if (!chest || !view.IsActiveAndEnabled()) return ApplyLook(slot);
    // What the view shows now tells whether the state is new: a chest that counts down while its
    // timer is hidden has just been activated. A second call during the transition finds the timer
    // already up and goes straight to the final look.
    if (chest->IsCountingDown() && !view.IsTimerActive()) {
        view.SetTimerActive(true);
        view.TriggerAnimation(animation.ActivateButtonToTimerAnimationTriggerName);
    } else if (chest->IsUnlocked() && !view.IsCollectButtonActive()) {
        view.SetCollectButtonActive(true);
        view.TriggerAnimation(animation.TimerToCollectButtonAnimationTriggerName);
    } else if (chest->State == ACCEPTED && !view.IsActivateButtonActive()) {
        view.SetActivateButtonActive(true, _manager->GeneralConfig().GetFormattedTime(chest->TimeLeft));
        view.TriggerAnimation(animation.ActivateButtonAppearsAnimationTriggerName);
    } else {
        return ApplyLook(slot);
    }
    // ApplyLook reads the chest again when the time is up, so a change during the transition is
    // still drawn correctly.
    After(view, animation.SecondsForUiTransitionAnimation, [this, slot] { ApplyLook(slot); });
}

// The settled look follows from the chest alone, so it can be applied any number of times. With no
// chest, button, timer and collect button all go off.
void RoyalChestsTrayController::ApplyLook(int slot) {
    RoyalChestUiView& view = *ChestUiViews[slot];
    const SharedChest chest = ShownChest(slot);
    view.SetActivateButtonActive(chest && chest->State == ACCEPTED,
                                 chest ? _manager->GeneralConfig().GetFormattedTime(chest->TimeLeft) : "");
    view.SetTimerActive(chest && chest->IsCountingDown());
    view.SetCollectButtonActive(chest && chest->CanBeOpened());
}

// Only one chest counts down at a time; the others wait in grey.
void RoyalChestsTrayController::UpdateButtonStates(int slot) {
    RoyalChestUiView& view = *ChestUiViews[slot];
    const SharedChest chest = ShownChest(slot);
    const auto& general = _manager->GeneralConfig();
    const auto& animation = _manager->AnimationConfig();
    // With slot 0 counting down and slots 1 and 2 accepted, slots 1 and 2 wait. Slot 0 does not,
    // since its own state is no longer ACCEPTED.
    const bool waits = chest && chest->State == ACCEPTED && _manager->ActiveChestExists();
    view.SetInfoButtonEnabled(!chest || chest->Type == RoyalChestType::None);
    view.SetAnimationButtonActive(waits);
    view.AnimateIdle(!waits, waits ? animation.IdleNoAnimationTriggerName : animation.IdleAnimationTriggerName,
                     animation.HasIdleAnimationBoolName);
    if (waits)
        view.SetActivateButtonInteractable(false, general.ActivateDisabledFontColor,
                                           general.ActivateDisabledFontOutlineMaterial);
    else
        view.SetActivateButtonInteractable(true, general.ActivateNormalFontColor,
                                           general.ActivateNormalFontOutlineMaterial);
}

// --- timers

void RoyalChestsTrayController::SetupChestTimer(int slot) {
    RoyalChestUiView& view = *ChestUiViews[slot];
    const SharedChest chest = ShownChest(slot);
    // Stopped even if nothing new starts, because the old timer would go on writing to the chest
    // it was started for.
    view.Timer->StopTimer();
    if (!chest || !chest->IsCountingDown()) return;
    // The other tray may be further: a hidden one does not hear of time spent in the background.
    auto onChanged = [this, &view, chest, slot](int64_t seconds) {
        // Both trays write to the same chest, and the smaller value wins. If this timer says 120
        // while the other tray has got to 90, the chest stays at 90 and the text shows 90.
        _manager->UpdateChestEndTime(*chest, std::min(seconds, chest->EndTime));
        view.SetTimerText(Utils_TimeFormatting::ToHours(chest->EndTime));
        // Reached when the other tray got to zero first and this timer still has seconds left. At
        // its own zero the finish callback below does the work, so the condition on seconds keeps
        // the end from being handled twice. The delay of 0 lets this callback return before the
        // timer is stopped.
        if (chest->EndTime <= 0 && seconds > 0) After(view, 0, [this, slot] { OnChestTimerFinished(slot); });
    };
    view.SetTimerText(Utils_TimeFormatting::ToHours(chest->EndTime));
    view.Timer->RestartTimer(chest->EndTime, onChanged, [this, chest, slot] {
        // Written before the finish is handled, because the slots are redrawn from the chest.
        _manager->UpdateChestEndTime(*chest, 0);
        OnChestTimerFinished(slot);
    });
}

void RoyalChestsTrayController::OnChestTimerFinished(int slot) {
    ChestUiViews[slot]->Timer->StopTimer();
    // With this countdown over, accepted chests in other slots may become available again, so
    // every slot is redrawn.
    UpdateAllChests();
    _manager->OnTimerFinish.Execute(nullptr);
}

void RoyalChestsTrayController::OnChestActivateButtonClick(int slot) {
    const SharedChest chest = ShownChest(slot);
    if (!chest) return;
    if (_manager->ActiveChestExists())
        return Log::Warning("RoyalChests: Attempted to activate chest when another chest is already active: {}",
                            chest->Id);
    ChestUiViews[slot]->ActivateButton->SetInteractable(false);
    // The button's state is worked out afresh instead of simply being enabled, as another chest
    // may be counting down by then.
    ChestUiViews[slot]->Asking.Begin([this, slot] { UpdateButtonStates(slot); });
    _requestService->SendRoyalChestsActivate(chest->Id);
}

// --- opening and collecting

void RoyalChestsTrayController::OnChestCollectButtonClick(int slot) {
    // The answer may come after the slots have been rebuilt, so the refusal handler checks this
    // reference before it touches the button.
    const Ref<RoyalChestUiView> view = ChestUiViews[slot];
    const SharedChest chest = ShownChest(slot);
    if (!chest) return;
    view->SetCollectButtonInteractable(false);
    view->Asking.Begin([view] { view->SetCollectButtonInteractable(true); });
    OpenChest(chest, [view] {
        if (view) view->SetCollectButtonInteractable(true);
    });
}

void RoyalChestsTrayController::OpenChest(const SharedChest& chest, std::function<void()> onRefused) {
    // The wait is set up before the request goes out, so that no answer can slip past. It is filed
    // under the chest's id, and another request for that chest replaces the entry. An answer
    // without an id is accepted too.
    _openWaits[chest->Id] =
        _manager->OnOpenChestReceived
            .First([chest](auto& answer) { return answer.Id == chest->Id || answer.Id.empty(); })
            .Subscribe(_whileAttached, [this, chest, onRefused](const RoyalChestsOpenChestResponse& answer) {
                if (!IsRefusal(answer)) return ShowOpenPopup(answer.Reward.CashAmount, *chest);
                if (onRefused) onRefused();
            });
    _requestService->SendRoyalChestsOpen(chest->Id);
}

void RoyalChestsTrayController::ShowOpenPopup(double rewardAmount, const RoyalChestData& chest,
                                              std::function<void()> onFinished) {
    Log::Info("Royal Chests: RoyalChestsOpenPopup opened/shown");
    const auto settings = std::make_shared<PopupSettings>();
    settings->PopupOrder = PopupOrder::BehindOfOpenPopup;
    // The popup loads later, so chest and prize are copied; by then the list may have changed.
    settings->OnLoaded = Bound(*this, [this, chest, prize = Prize{rewardAmount, chest.Id, onFinished}](Popup& loaded) {
        auto& popup = static_cast<RoyalChestsOpenPopup&>(loaded);
        LoadChest(chest, popup, [this, &popup](const Template& original, auto&) {
            popup.Initialize(original, _manager->GeneralConfig().OpenPopupScale);
        });
        // Waits for the popup to be visible, not for the chest's prefab, so a missing picture does
        // not hold up the reward.
        popup.IsVisible.FirstEquals(true).Subscribe(popup, [this, &popup, prize] { PlayOpening(popup, prize); });
    });
    _popupManager->ShowPopup(RoyalChestsOpenPopup::Key, settings);
}

// Also without the chest's picture: the popup has no other way out than its reward.
void RoyalChestsTrayController::PlayOpening(RoyalChestsOpenPopup& popup, const Prize& prize) {
    const auto& animation = _manager->AnimationConfig();
    // The delays in this method all count from the same moment, not from one another, so changing
    // one does not shift the rest.
    After(popup, animation.SecondsTillCoinExplosionOnOpenPopup,
          [&popup, trigger = animation.OpenChestAnimationTriggerName] {
              // Tested when the time comes, not when it is scheduled, since the prefab may arrive
              // in between.
              if (popup.Chest) popup.Chest->TriggerAnimation(trigger);
          });
    After(popup, animation.SecondsTillAfterCoinExplosionOnOpenPopup(),
          [&popup, trigger = animation.WinBannerOpenChestPopupAnimationTriggerName] {
              popup.AnimatorView->TriggerAnimation(trigger);
          });
    After(popup, animation.SecondsBeforeOpenChestCountAnimation(), [&popup, prize] { popup.CountUp(prize.amount); });
    popup.CollectButton->onClick.Add(*this, [this, &popup, prize] { OnOpenPopupCollectButtonClick(popup, prize); });
}

void RoyalChestsTrayController::OnOpenPopupCollectButtonClick(RoyalChestsOpenPopup& popup, const Prize& prize) {
    Log::Info("Royal Chests: OnOpenPopupCollectButtonClick");
    popup.CollectButton->SetInteractable(false);
    // Subscribed before the first request is sent below, so that a quick answer is not missed.
    _manager->OnCollectChestReceived.First().Subscribe(
        popup.Collecting, [this, &popup, prize](const RoyalChestsCollectChestResponse& answer) {
            // Ends the repeats first; otherwise another collect request could go out after the
            // answer.
            popup.Collecting.EndOwned();
            if (!IsRefusal(answer)) return OnCollected(popup, prize);
            // After a refusal no coins fly. Tray and balance are fetched from the server instead,
            // and the popup closes.
            _requestService->SendRoyalChestsGet();
            _balanceManager->CatchUp();
            CloseOpenPopup(popup, prize);
        });
    // There is no limit to the tries: they go on until an answer comes, the chest has left the
    // list or the popup's wait is ended.
    Repeat(popup.Collecting, _manager->GeneralConfig().SecondsRequestRepeat, [this, &popup, prize] {
        if (!_manager->GetDataById(prize.chestId)) { // a new login has brought its coins
            CloseOpenPopup(popup, prize);
            return popup.Collecting.EndOwned();
        }
        Log::Warning("Royal Chests: Collect response wasn't received, retrying...");
        _requestService->SendRoyalChestsCollect(prize.chestId);
    });
    _requestService->SendRoyalChestsCollect(prize.chestId);
}

void RoyalChestsTrayController::OnCollected(RoyalChestsOpenPopup& popup, const Prize& prize) {
    const auto& animation = _manager->AnimationConfig();
    // The popup closes from the callback of the coin animation, so it stays open while the coins
    // are on their way.
    _floatingBalanceManager->GiveCoins(popup.FloatingCoinsStartTransform->Position(), prize.amount)
        .WithCallback(popup, [this, &popup, prize] { CloseOpenPopup(popup, prize); })
        .WithCoinsPanel()
        .WithTint()
        .WithLogTag("ROYAL CHEST")
        .WithBalanceUpdateDuration(animation.SecondsBalanceUpdate)
        .WithBalancePostUpdateDuration(animation.SecondsBalanceDeactivate)
        .WithAnimatedTailDuration(animation.SecondsFloatingCoins)
        .WithTintDuration(animation.SecondsBalanceTint)
        .Show();
    // Done right away, so the slot empties while the coins still fly. The callback works with its
    // own copy of the prize and does not need the chest.
    _manager->RemoveChest(prize.chestId);
}

void RoyalChestsTrayController::CloseOpenPopup(RoyalChestsOpenPopup& popup, const Prize& prize) {
    const auto& animation = _manager->AnimationConfig();
    popup.AnimatorView->TriggerAnimation(animation.CloseOpenChestPopupAnimationTriggerName);
    // onFinished comes last, after the closing animation and ClosePopup. Collected, refused and
    // already settled chests all end here.
    After(popup, animation.SecondsToCloseOpenChestPopup, [&popup, prize] {
        Log::Info("Royal Chests: Close the \"open chest\" popup");
        popup.ClosePopup();
        if (prize.onFinished) prize.onFinished();
    });
}

// --- the lobby's

void RoyalChestsLobbyTrayController::ManuallyInitialize(RoyalChestsTrayView& view) {
    // Lets go of a view attached earlier, so that a second call does not leave two sets of
    // subscriptions.
    Detach();
    // Owned by the view, so if it goes before the configs have loaded, Attach is not called with a
    // view that no longer exists.
    _manager->IsConfigured.FirstEquals(true).Subscribe(view, [this, &view] { Attach(view); });
    // A chest whose offer the player has walked away from comes back with the tray, and is recovered.
    for (auto* isAway : {&_slotMachineManager->IsInMachine(), &_providersManager->IsOpen})
        isAway->Skip(1).WhereEquals(false).Subscribe(_whileAttached, [this] {
            UpdateAllChests();
            _requestService->SendRoyalChestsGet();
        });
}

// From the level at which chests unlock.
class RoyalChestsLobbyTrayView : public RoyalChestsTrayView {
    void Awake() override {
        _controller->ManuallyInitialize(*this);
        // The locked view tests the opposite, so one of the two is on: with an unlock level of 10,
        // level 9 shows the lock and level 10 the tray.
        auto update = [this] { Object().SetActive(_profile->Level.Value() >= _manager->UnlockLevel.Value()); };
        _manager->UnlockLevel.Subscribe(*this, update);
        _profile->Level.Subscribe(*this, update);
    }

    Injected<RoyalChestsLobbyTrayController> _controller;
    Injected<RoyalChestsManager> _manager;
    Injected<IPlayerProfileManager> _profile;
};
EXPOSE(RoyalChestsLobbyTrayView, RoyalChestsTrayView)

// Until then.
class RoyalChestsLobbyLockedView : public Component {
    void Awake() override {
        // Either value can change on its own, and text and visibility are then brought up to date
        // together.
        _manager->UnlockLevel.CombineLatest(_profile->Level).Subscribe(*this, [this] {
            _unlockLevelText->SetText(fmt::format("Unlocks lv. {}", _manager->UnlockLevel.Value()));
            Object().SetActive(_profile->Level.Value() < _manager->UnlockLevel.Value());
        });
    }

    Injected<RoyalChestsManager> _manager;
    Injected<IPlayerProfileManager> _profile;
    Ref<Text> _unlockLevelText;
};
EXPOSE(RoyalChestsLobbyLockedView, Component, _unlockLevelText)

// --- recovery

// An opened chest needs no more than the popups gone: the slot that was just rebuilt has its button.
void RoyalChestsRecovery::Recover(const std::shared_ptr<IRecoverable>& recoverable) {
    Log::Info("Royal Chests: Recovery");
    // Leaves without raising OnRecoveryCompleted, so nobody should wait for it when there is
    // nothing to recover.
    if (!recoverable || !recoverable->ShouldRecover()) return;
    // Throws std::bad_any_cast if the data holds anything but a RoyalChestData.
    const auto chest = std::any_cast<RoyalChestData>(recoverable->RecoveryData());
    if (chest.State == OPENED) {
        Log::Info("Royal Chests: Recovery: Starting open chest recovery for id={}", chest.Id);
        // Only worth a warning: the popups are hidden and the recovery completes even if the chest
        // is not in the list.
        if (!_manager->GetIndexByData(chest))
            Log::Warning("Royal Chests: Recovery: Can't find chest to open in manager's data");
        Disconnected();
        return OnRecoveryCompleted.OnNext();
    }
    Log::Info("Royal Chests: Starting win recovery id={}, state={}", chest.Id, "NOT_ACCEPTED");
    // The wait stands before the request is sent, and only the acceptance of this very chest
    // completes the recovery; news of other chests is passed over.
    _acceptWait =
        _manager->OnAcceptChestReceived.First([chest](auto& accepted) { return chest.IsSame(accepted.get()); })
            .Subscribe(*this, [this] { OnRecoveryCompleted.OnNext(); });
    _manager->IsConfigured.FirstEquals(true).Subscribe(
        *this, [this, id = chest.Id] { _requestService->SendRoyalChestsAccept(id); });
}

void RoyalChestsRecovery::Disconnected() {
    Log::Info("Royal Chests: Handle disconnect");
    // Serves a lost connection as well as the recovery of an opened chest. The info popup is not
    // in the list and stays.
    _popupManager->HidePopups({RoyalChestsWinPopup::Key, RoyalChestsOpenPopup::Key});
}

}
