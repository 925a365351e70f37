/*
 * Loads the tray for an opened machine, moves it up and down between games and removes it when the
 * machine closes. OnMachineOpened waits for the configs, LoadView creates the view, and
 * SetupBehavior then joins it to the events of the manager and the machine. Pop does the moving,
 * with _isViewUp and _isInPopAnimation as its state. Of the two components at the end, one passes
 * taps on the win area to the controller through the manager, and the other shows the message for
 * a full tray.
 */
#include "app/features/royalchests/RoyalChestsMachineTrayController.h"

#include "app/core/start/Services.h"
#include "app/features/royalchests/RoyalChestsPopups.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "engine/core/api/SlotEngineAPI.h"

namespace App {

REGISTER_SERVICE(Lobby, RoyalChestsMachineTrayController)

namespace {

// The wait before a failed load is tried again. There is no limit on the attempts; each is tied to
// _whileAttached.
constexpr double RetryPause = 2;

}

void RoyalChestsMachineTrayController::Initialize() {
    _slotMachineManager->IsInMachine().Subscribe(*this, &RoyalChestsMachineTrayController::OnMachineOpened);
}

void RoyalChestsMachineTrayController::OnMachineOpened(bool isOpen) {
    // Runs on opening as well, so that nothing of an earlier machine's tray remains.
    ProcessMachineClosed();
    // The configs may still be loading, and the view's handlers read AnimationConfig, so loading
    // waits for IsConfigured.
    if (isOpen && _manager->BottomHudHasRoyalChests.Value())
        _manager->IsConfigured.FirstEquals(true).Subscribe(_whileAttached, [this] { LoadView(); });
}

void RoyalChestsMachineTrayController::LoadView() {
    auto onLoaded = [this](const Asset<Template>& original) {
        _containerView = Instantiate(*original, {.container = &*_container}).Get<RoyalChestsMachineTrayContainerView>();
        _view = _containerView->TrayView;
        Attach(*_view);
        SetupBehavior();
    };
    _addressablesManager->GetViewAsset("RoyalChestsMachineTrayContainerView")
        .Then(_whileAttached, onLoaded,
              [this](const AsyncError&) { After(_whileAttached, RetryPause, [this] { LoadView(); }); });
}

void RoyalChestsMachineTrayController::SetupBehavior() {
    // The place in this list is the slot, as AcceptableChestParentTransform looks up its target by
    // index. So the list is emptied and refilled in the order of ChestUiViews, now and after each
    // new tray.
    auto tellAnchors = [this] {
        _manager->MachineChestParentTransforms.clear();
        for (auto& slot : ChestUiViews)
            _manager->MachineChestParentTransforms.push_back(slot->ChestObjectParent);
    };
    tellAnchors();
    _manager->OnChestsDataReceived.Subscribe(_whileAttached, tellAnchors);
    // The card may get its turn later, so PopTrayIfNotSpinning checks the state of the game again
    // at that moment.
    _slotEngineController->IsMachineLoaded.Subscribe(_whileAttached, [this](bool loaded) {
        _containerView->Object().SetActive(loaded); // the lobby is there before the seat has been left
        // An unfinished round's win, scatters included, is only told in the field below the tray.
        if (loaded && !_slotEngineController->IsReadyToCollect.Value() &&
            !_slotEngineController->IsRecoveryData.Value())
            _turns->ShowCard(_whileAttached, "the chest tray", "", [this] { PopTrayIfNotSpinning(true); });
    });
    // Calls Pop directly, since PopTrayIfNotSpinning returns while a game is playing. A tray that
    // is still moving is sent down too, even on its way up.
    _slotMachineManager->IsGamePlaying().WhereEquals(true).Subscribe(_whileAttached, [this] {
        if (_isViewUp || _isInPopAnimation) Pop(false);
    });
    _manager->OnMachineWinAreaClick.Subscribe(_whileAttached, [this] { ToggleTrayIfNotSpinning(); });
    _manager->OnChestWinPopupShown.Subscribe(_whileAttached, [this](RoyalChestsWinPopup* popup) {
        _view->PopAndReparent(true, *popup->MachineTrayParent,
                              _manager->AnimationConfig().MachineTrayPopUpAnimationTriggerName);
        // The popup borrows this same view without going through Pop, so the flags are set by
        // hand.
        _isViewUp = true;
        _isInPopAnimation = false;
    });
    _manager->OnChestWinPopupHidden.Subscribe(_whileAttached, [this] {
        if (_view) _view->SetDefaultParentAndPosition();
    });
}

void RoyalChestsMachineTrayController::ProcessMachineClosed() {
    Detach();
    if (_view) _view->Object().DestroyNow(); // it may be in the win popup
    if (_containerView) _containerView->Object().DestroyNow();
    // A destroyed view may never report the end of its pop, and a flag left true would block the
    // next machine's tray.
    _isViewUp = _isInPopAnimation = false;
}

void RoyalChestsMachineTrayController::PopTrayIfNotSpinning(bool up) {
    // Only the way up needs the level: with unlock level 10 a player at 9 can't call the tray, but
    // one that is up can still be sent away.
    if (up && _profile->Level.Value() < _manager->UnlockLevel.Value()) return; // no spin wins a chest yet
    if (_slotEngineController->IsRecoveryData.Value() || _slotMachineManager->IsGamePlaying().Value()) return;
    // A request during a movement, or for the position that the tray already has, is dropped.
    if (!_isInPopAnimation && _isViewUp != up) Pop(up);
}

void RoyalChestsMachineTrayController::Pop(bool up) {
    if (!_view) return;
    const auto& animation = _manager->AnimationConfig();
    _isInPopAnimation = true;
    // _isViewUp changes in the callback, when the movement has ended, not when it starts.
    _view->Pop(up,
               up ? animation.MachineTrayPopUpAnimationTriggerName : animation.MachineTrayPopDownAnimationTriggerName,
               animation.SecondsDurationPopMachineTrayAnimation, [this, up] {
                   _isInPopAnimation = false;
                   _isViewUp = up;
               });
}

// Beside the machine's win: a tap calls the tray or sends it away, and a marker says that a chest is ready.
class RoyalChestsWinAreaView : public Component {
    void Start() override {
        _manager->IsCollectableChestAvailable.Subscribe(*this, [this](bool ready) { Indicator->SetActive(ready); });
        // Refresh reads each condition anew, so it doesn't matter which of them changes first.
        for (auto* condition :
             {&_manager->BottomHudHasRoyalChests, &_slotMachineManager->IsInMachine(), &_slotMachineManager->HideUI()})
            condition->Subscribe(*this, [this] { Refresh(); });
        _profile->Level.Subscribe(*this, [this] { Refresh(); });
        _manager->UnlockLevel.Subscribe(*this, [this] { Refresh(); });
    }
    void Refresh() {
        // The same level limit as in PopTrayIfNotSpinning. If the two differed, the area could be
        // shown while a tap on it did nothing.
        const bool hasTray = _slotMachineManager->IsInMachine().Value() && // a provider's game has none
                             _profile->Level.Value() >= _manager->UnlockLevel.Value();
        Object().SetActive(hasTray && _manager->BottomHudHasRoyalChests.Value() &&
                           !_slotMachineManager->HideUI().Value());
    }
    void OnWinAreaClick() { _manager->OnMachineWinAreaClick.Execute(); }

    Injected<RoyalChestsManager> _manager;
    Injected<IPlayerProfileManager> _profile;
    Injected<ISlotMachineManager> _slotMachineManager;
    Ref<SceneObject> Indicator;
};
EXPOSE(RoyalChestsWinAreaView, Component, Indicator, OnWinAreaClick)

// Says that a won chest found no room, once the spin's win has been celebrated.
class RoyalChestsTrayFullView : public Component {
    void Start() override {
        _manager->OnTrayFullMessageReceived.Subscribe(*this, [this] {
            // Take(1) limits this to the next end of the win animations; without it the message
            // would come back after later spins too.
            _slotEngineController->SlotEngineAPI().OnFinishedAnimating.Take(1).Subscribe(*this,
                                                                                         [this] { ShowMessage(); });
        });
    }
    void ShowMessage() {
        _text->SetText(_manager->GeneralConfig().TrayFullMessageText);
        _chestWinTrayFullMessage->SetActive(true);
        After(*this, _manager->GeneralConfig().ShowTrayFullMessageSeconds,
              [this] { _chestWinTrayFullMessage->SetActive(false); });
    }

    Injected<RoyalChestsManager> _manager;
    Injected<SlotEngineController> _slotEngineController;
    Ref<SceneObject> _chestWinTrayFullMessage;
    Ref<Text> _text;
};
EXPOSE(RoyalChestsTrayFullView, Component, _chestWinTrayFullMessage, _text)

}
