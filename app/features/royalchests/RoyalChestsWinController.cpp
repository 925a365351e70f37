/*
 * Takes a won chest from the server's result to the player's answer. ProcessChestResult sifts the
 * results and waits for the game to come to rest; then the popup is shown, the chest's picture
 * loaded, and the buttons and a timed acceptance are set up. Accept and Skip listen for the
 * server's answer before they send, and the answer closes the popup. _processingChestId names the
 * chest all the way and is cleared when the popup hides. _waits holds the timers and subscriptions
 * of one step, so each step ends those of the step before.
 */
#include "app/features/royalchests/RoyalChestsWinController.h"

#include "app/core/start/Services.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/core/Repeat.h"

namespace App {

REGISTER_SERVICE(Lobby, RoyalChestsWinController)

namespace {

// Both in seconds.
constexpr double AcceptSoundDelay = 0.3, SkipRepeat = 5;

}

void RoyalChestsWinController::ProcessChestResult(const std::optional<SpinSessionResponseChestData>& won) {
    // The last check drops a repeated report of the chest that is being offered or waiting to be.
    if (!won || !_manager->BottomHudHasRoyalChests.Value() || won->ChestId == _processingChestId) return;
    if (won->IsTrayFull) return void(_manager->OnTrayFullMessageReceived.Execute());
    // A chest the manager already holds is offered only if it was not accepted yet; an unknown one
    // goes on.
    if (_manager->GetDataById(won->ChestId) && !_manager->HasNotAcceptedChest(won->ChestId)) return;
    if (std::count(_skippedChestIds.begin(), _skippedChestIds.end(), won->ChestId)) return;
    // Set before the wait, not when the popup comes, so that the same chest reported meanwhile
    // does not subscribe a second time.
    _processingChestId = won->ChestId;
    auto show = [this, won] { ShowWinPopup(won->ChestType, won->ChestId, won->Theme); };
    // A provider's game is followed through the machine's state, other machines through the next
    // end of the engine's animations.
    if (_stateManager->GameCurrentState().Value() == GameState::ProviderMachine)
        _stateManager->MachineCurrentState().FirstEquals(MachineState::Idle).Subscribe(*this, show);
    else
        _slotEngineController->SlotEngineAPI().OnFinishedAnimating.Take(1).Subscribe(*this, show);
}

void RoyalChestsWinController::ShowWinPopup(RoyalChestType type, std::string chestId, std::string theme,
                                            std::function<void()> onFinished) {
    // Set here as well, for callers that come without ProcessChestResult and its checks.
    _processingChestId = std::move(chestId);
    const auto settings = std::make_shared<PopupSettings>();
    settings->OnLoaded = Bound(*this, [this, type, theme](Popup& popup) {
        // Everything from LoadChest on uses _popup, so none of it may run before the popup has
        // loaded.
        _popup = &static_cast<RoyalChestsWinPopup&>(popup);
        LoadChest(type, theme);
    });
    // Runs however the popup closes. It stops a pending auto-accept, lets the chest's id through
    // ProcessChestResult again and gives the next skip its full number of retries.
    settings->OnHide = Bound(*this, [this, onFinished] {
        _waits.EndOwned();
        _processingChestId.clear();
        _skipRetries = 0;
        if (onFinished) onFinished();
    });
    _popupManager->ShowPopup(RoyalChestsWinPopup::Key, settings);
}

// Without its picture the popup closes; the chest is accepted with the next tray.
void RoyalChestsWinController::LoadChest(RoyalChestType type, const std::string& theme) {
    // Put off by a zero delay, because LoadChest can fail while the popup is still inside its own
    // OnLoaded.
    auto giveUp = [this] { After(*this, 0, [this] { _popupManager->HidePopup(RoyalChestsWinPopup::Key); }); };
    const auto* setting = _manager->TypeConfig().GetPrefabSetting(type, theme);
    if (!setting) {
        Log::Error("Royal Chests: Couldn't find chest setting - chest type: {}, theme: {}", int(type), theme);
        return giveUp();
    }
    const std::string name = setting->ChestAddressableName;
    _addressablesManager->GetViewAsset(name).Then(
        *_popup,
        [this, name, type, theme](const Asset<Template>& chest) {
            Log::Info("Royal Chests: Successfully loaded chest prefab for win popup {}, {}, {}", name, int(type),
                      theme);
            // The picture may arrive before the popup has appeared; the offer, and with it the
            // countdown, waits for both.
            _popup->IsVisible.FirstEquals(true).Subscribe(*_popup, [this, chest] { Offer(*chest); });
        },
        [giveUp, name, type, theme](const AsyncError& error) {
            Log::Error("Royal Chests: Couldn't load chest prefab for win popup: {} - chest type: {}, chest theme: {}, "
                       "addressable name: {}",
                       error.what(), int(type), theme, name);
            giveUp();
        });
}

void RoyalChestsWinController::Offer(const Template& chest) {
    const auto& general = _manager->GeneralConfig();
    _popup->Initialize(chest, general.WinPopupScale);
    // The two times add up: with 2 seconds till the glow and 10 for the auto-accept, it comes 12
    // seconds after the offer.
    After(_waits, _manager->AnimationConfig().SecondsTillIdleGlowAnimationOnWinPopup + general.SecondsAutoAccept,
          [this] { AutoAccept(); });
    _popup->AcceptButton->onClick.Add(*this, [this] {
        Log::Info("Royal Chests: clicked Accept on win popup");
        Accept();
    });
    _popup->SkipButton->onClick.Add(*this, [this] {
        Log::Info("Royal Chests: clicked Skip on win popup");
        Skip();
    });
    _manager->OnChestWinPopupShown.Execute(_popup.Get());
    // However it goes, the machine's tray must not go with it.
    _popup->IsVisible.WhereEquals(false).Subscribe(*this, [this] { _manager->OnChestWinPopupHidden.Execute(); });
}

// Time spent behind a reconnection popup does not count. Once that popup hides, a full
// SecondsAutoAccept starts and the check is made again, so a second reconnection puts it off once
// more. Other popups do not hold it up.
void RoyalChestsWinController::AutoAccept() {
    if (!IsReconnectionPopup(_activePopup->ActivePopup())) return Accept();
    _popupVisibilityEvents->OnPopupHide.First(IsReconnectionPopup).Subscribe(_waits, [this] {
        After(_waits, _manager->GeneralConfig().SecondsAutoAccept, [this] { AutoAccept(); });
    });
}

void RoyalChestsWinController::Accept() {
    // Ends the auto-accept, which could otherwise accept the chest a second time.
    _waits.EndOwned();
    _popup->MakeButtonsInteractable(false);
    _manager->OnAcceptChestReceived.First().Subscribe(_waits, [this] {
        Log::Info("Royal Chests: OnAcceptChestReceived");
        After(*_popup, AcceptSoundDelay, [this] { _audioManager->PlayOneShot(_manager->SoundConfig().AcceptSound); });
        _popup->OnFinishedMovingChest().Add(*this, [this] {
            Log::Info("Royal Chests: OnFinishedMovingChest invoked");
            _popup->SetChestPrefabParentActive(false);
        });
        // The target must be known before Close triggers the animation that flies there.
        _popup->SetFlyAnimationTarget(_manager->AcceptableChestParentTransform());
        const auto& animation = _manager->AnimationConfig();
        Close(animation.AcceptCloseWinPopupAnimationTriggerName, animation.SecondsToCloseWinPopupAcceptAnimation);
    });
    // Sent last, when the subscription is in place. The popup stays up, its buttons resting, until
    // the answer comes.
    _requestService->SendRoyalChestsAccept(_processingChestId);
}

void RoyalChestsWinController::Skip() {
    _waits.EndOwned();
    _popup->MakeButtonsInteractable(false);
    _manager->OnSkipChestReceived.First().Subscribe(
        _waits, [this](const RoyalChestsSkipChestResponse& answer) { OnSkipped(answer.Success); });
    // Covers silence only: it sends again every 5 seconds until an answer ends _waits. These
    // repeats do not count towards SkipMaxRetries.
    Repeat(_waits, SkipRepeat, [this] {
        Log::Warning("Royal Chests: Retrying skip after not getting response...");
        _requestService->SendRoyalChestsSkip(_processingChestId);
    });
    _requestService->SendRoyalChestsSkip(_processingChestId);
}

void RoyalChestsWinController::OnSkipped(bool success) {
    _waits.EndOwned();
    // Noted even if the server refused, so that ProcessChestResult does not offer the chest again.
    // Retries add the same id again, which does not change the check.
    _skippedChestIds.push_back(_processingChestId);
    Log::Info("Royal Chests: Skip chest was successful: {}", success);
    // Counts refusals only. With SkipMaxRetries at 2, the first two refusals send again (0 < 2, 1
    // < 2) and the third goes on to remove the chest here all the same.
    if (!success && _skipRetries++ < _manager->GeneralConfig().SkipMaxRetries) {
        Log::Warning("Royal Chests: Retrying skip after response...");
        return Skip();
    }
    _manager->RemoveChest(_processingChestId);
    const auto& animation = _manager->AnimationConfig();
    Close(animation.SkipCloseWinPopupAnimationTriggerName, animation.SecondsToCloseWinPopupSkipAnimation);
}

// The sound falls in the middle: for 1 second, at 0.5. Both timers belong to the popup and end
// with it if it goes earlier.
void RoyalChestsWinController::Close(const std::string& trigger, float seconds) {
    _popup->AnimatorView->TriggerAnimation(trigger);
    After(*_popup, seconds / 2, [this] { _audioManager->PlayOneShot(_manager->SoundConfig().ElectricityOut); });
    After(*_popup, seconds, [this] { _popup->ClosePopup(); });
}

}
