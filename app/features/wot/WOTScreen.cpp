/*
 * Prepares the wheel's screen from WOTManager's data and takes the claim, the purchase and the
 * reset to the server or the store. The template drives it through the exposed methods. A claim
 * goes from OnClaimButtonClicked to OnClaimed, which starts the show, or to OnClaimRefused or
 * OnClaimFailed, which hand over to a newer day or give the buttons back. Data that a login brings
 * meanwhile waits in _droppedData, and is sent on through _dataResponses when the screen goes.
 */
#include "app/features/wot/WOTScreen.h"

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/purchases/IPurchaseManager.h"
#include "app/features/wot/WOTAudioAccessor.h"
#include "app/features/wot/WOTBI.h"
#include "app/features/wot/WOTFlowController.h"
#include "app/features/wot/WOTManager.h"
#include "app/features/wot/WOTResponses.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/WOTDataResponseService.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/popups/Popup.h"

namespace App {

EXPOSE(WOTScreen, ScreenBase, _collectButton, _infoButton, _collectButtonVFX, _infoScreen, _closeButton, _monthlySkip,
       _wheelSkip, _dailyRewardsPanel, _missedDayPanel, _areYouSurePopup, _audioAccessor, _screenAnimator,
       PlayEntrySound, OnClaimButtonClicked, InitiatePurchasing, OnPurchaseDone, StartResetWheel, CompleteWheel,
       AnimateClosingWOT, CloseWOT)
ANIMATION_NEEDS(WOTScreen, "_screenAnimator", State("CloseOnFinish"), Call("CloseWOT"))

void WOTScreen::InitScreen() {
    const WOTManager& wot = *_wotManager;
    for (const std::string& url : wot.DistinctAssetUrls()) {
        // Added before its load begins, so that a load that ends at once finds the address on the
        // list. The opener of the screen waits until the whole list is ready.
        AssetAwaiter.AddAsset(url);
        auto markAsReady = [this, url](const std::string&) { AssetAwaiter.MarkAsReady(url); }; // also when it failed
        _imageDownloadManager->LoadImage(url, nullptr, Bound(*this, markAsReady));
    }
    _monthlySkip->SetActive(!wot.TodaysMonthlyRewards);
    // The wheel's part is skipped on each day of the week but the seventh.
    _wheelSkip->SetActive(wot.DayOfWeek != WOTDaysOfWeek);
    _dailyRewardsPanel->SetActive(!wot.Offer);
    _missedDayPanel->SetActive(wot.Offer.has_value());
    _infoScreen->SetActive(wot.ForceInfoPanel);
    if (_balanceManager) _balanceManager->LockBalance(Name);
    if (_loginResponses)
        _loginResponses->OnReceived().Subscribe(
            *this, [this](const ZoneLoginResponse& login) { _droppedData = login.TEMP_WOT_Data; });
    // Progress that was kept in another way changes the panels just as a purchase made here does.
    _wotManager->ProgressKept.Subscribe(*this, [this] { OnPurchaseDone(true); });
    ScreenBase::InitScreen();
}

void WOTScreen::ScreenDisplayed() {
    ScreenBase::ScreenDisplayed();
    _wotManager->WOTBI->Send(WOTBI::Show);
    PlayEntrySound();
    if (!_wotManager->SkipToSpin) return;
    SetButtonsInteractable(false);
    _wotManager->FlowController->SkipToSpinMarker();
}

void WOTScreen::UnloadScreen(bool forceClose) {
    ScreenBase::UnloadScreen(forceClose);
    // The name must be the one that InitScreen locked with.
    _balanceManager->UnLockBalance(Name);
    _profileManager->UpdateCurrencies();
    // The next day has begun meanwhile.
    if (_droppedData && _droppedData->DayOfMonth != _wotManager->DayOfMonth) _dataResponses->ForceMessage(_droppedData);
}

void WOTScreen::PlayEntrySound() {
    _wotManager->IsReset ? _audioAccessor->PlayReset() : _audioAccessor->PlayIntro();
}

// The server pays once, however often it is asked; an answer that comes late still counts.
void WOTScreen::OnClaimButtonClicked() {
    // The buttons go off before anything is sent, so that a second click does not send a second
    // claim while the first is under way.
    SetButtonsInteractable(false);
    if (!_requestService) return OnClaimed();
    _waitingForClaim.Begin([this] { OnClaimFailed(); });
    // Once the reconnection popup has gone, the player can press again; the wait itself goes on.
    _popupEvents->OnPopupHide.First(IsReconnectionPopup).Subscribe(_waitingForClaim, [this] {
        SetButtonsInteractable(true);
    });
    _collectResponses->OnReceived().Subscribe(
        _waitingForClaim, [this](const WOTCollectResponse& claim) { claim.Error ? OnClaimRefused() : OnClaimed(); });
    // Sent after both subscriptions are made, so that the answer finds a listener.
    _requestService->SendExtensionRequest(ServerCommands::WOTCollect);
}

// The buttons are switched off once more, because a failed wait or a closed reconnection popup may
// have switched them on before the answer came. The close button stays hidden until CompleteWheel
// brings it back.
void WOTScreen::OnClaimed() {
    _waitingForClaim.End();
    SetButtonsInteractable(false);
    _closeButton->SetActive(false);
    _collectButtonVFX->SetActive(false);
    _wotManager->FlowController->Play();
}

// A screen that was left open overnight shows a day that is over: it makes way for the one that a login has told.
void WOTScreen::OnClaimRefused() {
    if (!_droppedData) return OnClaimFailed();
    // The field is emptied before the screen closes, so that UnloadScreen finds nothing there to
    // send a second time.
    const auto today = std::exchange(_droppedData, nullptr);
    CloseWOT();
    _dataResponses->ForceMessage(today);
}

// The player may try again, or leave.
void WOTScreen::OnClaimFailed() {
    SetButtonsInteractable(true);
    _closeButton->SetActive(true);
}

void WOTScreen::SetButtonsInteractable(bool interactable) {
    _collectButton->SetInteractable(interactable);
    _infoButton->SetInteractable(interactable);
}

void WOTScreen::InitiatePurchasing() {
    if (!_purchaseManager) return OnPurchaseDone(true);
    // Needs an offer: value() throws when there is none. InitScreen shows the missed day's panel
    // only when there is one.
    const WOTOffer& offer = _wotManager->Offer.value();
    _purchaseManager->Buy(
        {.ProductId = offer.ProductId, .GeneratedKey = offer.GeneratedKey, .Price = fmt::format("{}", offer.Price)});
}

// A purchase that fails changes nothing, so the offer stays on show.
void WOTScreen::OnPurchaseDone(bool success) {
    if (!success) return;
    // The waiting data may still hold an offer for the same missed days; without this the next
    // screen would ask the player to pay again.
    if (_droppedData) _droppedData->PurchaseOffer.reset();
    _dailyRewardsPanel->SetActive(true);
    _missedDayPanel->SetActive(false);
    _areYouSurePopup->SetActive(false);
    _wotManager->WOTBI->Send(WOTBI::SavedProgressPurchase);
}

void WOTScreen::StartResetWheel() {
    if (_requestService) _requestService->SendExtensionRequest(ServerCommands::WOTReset);
    // WOTScreenOpener reads this mark when the new data comes, and treats that opening as one that
    // the player asked for.
    _wotManager->IsAskedFor = true;
    CloseWOT();
}

void WOTScreen::CompleteWheel() {
    _closeButton->SetActive(true);
}

// CloseWOT is not called here but by the animation's state. The wait ends first, so that it does
// not give the buttons back on a screen that is leaving.
void WOTScreen::AnimateClosingWOT() {
    _waitingForClaim.End();
    _screenAnimator->Play("CloseOnFinish");
}

void WOTScreen::CloseWOT() {
    // Without a screen manager the object has to be destroyed directly.
    _screenManager ? CloseScreen(true) : Object().Destroy();
}

}
