// What all promotional popups share: coming and going, the close button, and the one button's link. Its template lays
// the model out. It is used again for every popup of that template.
#pragma once

#include "app/features/bonuscodes/IBonusManager.h"
#include "app/features/crm/OV_CRMPopupModel.h"
#include "app/net/recovery/IRecoveryManager.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/stage/Covers.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Container.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

class BaseTemplateData;
class FloatingBalanceManager;
class IBIManager;
class IBalanceManager;
class ICrmManager;
class IFacebookAuthManager;
class ILoadingManager;
class ILobbyManager;
class IPopupEventsManager;
class IPurchaseManager;
class IRequestService;
class IScreenManager;
class ISlotMachineManager;
class PermissionsManager;
class PurchaseEvents;
struct CollectBonusResponse;
struct IAdsManager;

class CrmPopup : public Component, public IDisconnection {
public:
    void Init(CrmPopupModelPtr model);
    void Show();
    void OnButtonClick(int32_t buttonIndex); // once a showing; again after a lost connection or a failed purchase
    void ClosePopup();                       // not during a purchase
    void ShowCloseButton();                  // when the way that the popup offers has failed
    void Disconnected() override;

    CrmPopupModelPtr PopupModel;
    Command<> OnClose;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Hide();
    void FollowLink(int32_t buttonIndex);
    void Leave(); // for another place, where the popups that wait do not belong
    void GoToMachine(const OV_CRMPopupModel& model);
    void OpenBrowser(const std::string& url);
    void RateUs(const OV_CRMPopupModel& model);
    void ShowPopups(std::string_view list);
    void WatchAd();
    void CollectBonus();
    void FlyBonus(double coins, std::string_view key);
    void Purchase(int32_t offerIndex);
    void OnPurchaseResult(bool succeeded);

    Ref<CanvasGroup> _canvasGroup;
    Ref<SceneObject> _closeButtonImg, _collectPosition;
    Ref<BaseTemplateData> _template;
    Asset<SoundClip> _showSound;

    Cover _cover;
    bool _buttonAlreadyActivated = false, _isClosing = false, _awaitsBonus = false;
    bool PurchaseInProgress = false, PurchaseCompleted = false;
    std::optional<IBonusManager::MissedBonus> _shownBonus; // a new login replaces the manager's
    Owner _collect;                                        // the waits for the server's answer

    Injected<ICrmManager> _crmManager;
    Injected<IScreenManager> _screenManager;
    Injected<IPopupManager> _popupManager;
    Injected<IBIManager> _biManager;
    Injected<FloatingBalanceManager> _floatingBalanceManager;
    Injected<IResponseService<CollectBonusResponse>> _bonusResponses;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IRequestService> _requestService;
    Injected<IPopupEventsManager> _popupEventsManager;
    Injected<IAdsManager> _adsManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IBonusManager> _bonusManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<IFacebookAuthManager> _facebookAuthManager;
    Injected<PermissionsManager> _permissionsManager;
    Injected<IPurchaseManager> _purchaseManager;
    Injected<PurchaseEvents> _purchaseEvents;
    Injected<ILoadingManager> _loadingManager;
    Injected<IRecoveryManager> _recoveryManager;
};

}
