// The wheel's screen. Its show is the sequence in its template; this does what needs the server, the store or the app.
#pragma once

#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/screens/ScreenBase.h"
#include "runtime/animation/Animator.h"
#include "runtime/ui/Button.h"

namespace App {

class IBalanceManager;
class IImageDownloadManager;
class IPlayerProfileManager;
class IPurchaseManager;
class IRequestService;
class WOTAudioAccessor;
class WOTDataResponseService;
class WOTManager;
struct IPopupVisibilityEvents;
struct WOTCollectResponse;
struct WOTDataResponse;
struct ZoneLoginResponse;

class WOTScreen : public ScreenBase {
public:
    static constexpr std::string_view Name = "WOTScreen"; // also of its lock on the balance

    void InitScreen() override;
    void ScreenDisplayed() override;
    void UnloadScreen(bool forceClose) override;

private:
    void PlayEntrySound();
    void OnClaimButtonClicked();
    void OnClaimed();
    void OnClaimRefused();
    void OnClaimFailed();
    void SetButtonsInteractable(bool interactable);
    void InitiatePurchasing();
    void OnPurchaseDone(bool success);
    void StartResetWheel();
    void CompleteWheel();
    void AnimateClosingWOT();
    void CloseWOT();

    Ref<Button> _collectButton, _infoButton;
    Ref<SceneObject> _collectButtonVFX, _infoScreen, _closeButton;
    Ref<SceneObject> _monthlySkip, _wheelSkip; // while one is shown, the sequence jumps over that part
    Ref<SceneObject> _dailyRewardsPanel, _missedDayPanel, _areYouSurePopup;
    Ref<WOTAudioAccessor> _audioAccessor;
    Ref<Animator> _screenAnimator;
    AnswerWait _waitingForClaim;
    std::shared_ptr<WOTDataResponse> _droppedData; // it came while this was open

    Injected<WOTManager> _wotManager;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<IResponseService<WOTCollectResponse>> _collectResponses;
    // The testing panel has none of these, nor a screen manager: there every request and purchase succeeds.
    Injected<IRequestService> _requestService;
    Injected<IBalanceManager> _balanceManager;
    Injected<IPlayerProfileManager> _profileManager;
    Injected<IPurchaseManager> _purchaseManager;
    Injected<IPopupVisibilityEvents> _popupEvents;
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<WOTDataResponseService> _dataResponses;
};

}
