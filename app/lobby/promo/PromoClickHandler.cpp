/*
 * Carries out the action of a tapped promo page. Handle picks a case by the action's number and
 * passes the work to the lobby's signals, the popups, the device, the account or the ads;
 * ActionValue is read only where the action needs one. The handler keeps no state between taps,
 * and the registration at the end binds it for the lobby as a transient service.
 */
#include "app/core/start/Services.h"
#include "app/core/texts/RichText.h"
#include "app/features/ads/IAdsManager.h"
#include "app/lobby/promo/IPromoClickHandler.h"
#include "app/lobby/promo/PromoAction.h"
#include "app/lobby/scene/ILobbyStateController.h"
#include "app/net/accounts/IFacebookAuthManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/data/NumberText.h"
#include "runtime/device/Device.h"

namespace App {

namespace {

class PromoClickHandler final : public IPromoClickHandler {
public:
    void Handle(Owner& promoBox, const PromoBoxData& data) override {
        switch (PromoAction(data.Action)) {
        case PromoAction::GoToStore:
            return void(_lobbyStateController->OpenStore.Execute());
        case PromoAction::GoToMachine:
            return GoToMachine(data.ActionValue);
        case PromoAction::OpenBrowser:
            return void(Device::OpenUrl(data.ActionValue));
        case PromoAction::FacebookConnect:
            return _facebookAuthManager->Connect();
        case PromoAction::ShowPopup:
            return ShowPopup(data.ActionValue);
        case PromoAction::OpenProfile:
            return void(_lobbyStateController->OpenProfile.Execute());
        case PromoAction::OpenDailyRush:
            return _popupManager->ShowOnce("DailyRushPopup");
        case PromoAction::OpenLottery:
            return _popupManager->ShowOnce("LotteryInfoPopup");
        case PromoAction::ShowAd:
            return ShowAd(promoBox);
        // Covers None and Nothing, the listed actions without a case, and numbers the enum does
        // not know.
        default:
            return;
        }
    }

private:
    void GoToMachine(std::string_view value) {
        const auto id = TextToInteger(value);
        // The signal goes out only for an id that parses and has machine data, so its listeners
        // are not sent after an unknown machine.
        if (id && _machineDataManager->GetMachineData(*id)) _lobbyStateController->GoToMachine.Execute(*id);
    }

    void ShowPopup(std::string_view value) {
        if (value.empty()) return Log::Info("Popup Id not configured");
        Log::Info("Popup Id: {}", Utils_StringHexCodes::CyanBold(value));
        // The request takes 32 bits. An id such as 3000000000 is above 2147483647 and is dropped,
        // where a bare cast would send a different number.
        if (const auto id = TextToInteger(value); id && std::in_range<int32_t>(*id))
            _requestService->SendGetPopupsRequest(int32_t(*id));
    }

    void ShowAd(Owner& promoBox) {
        _adsManager->WatchAd();
        // Once the ad closes the promo boxes are requested afresh. The wait belongs to the box and
        // captures the request service rather than this handler, so it does not rely on the
        // handler staying alive.
        _adsManager->AdClosed.Take(1).Subscribe(promoBox, [&requests = *_requestService] { requests.GetPromoBoxes(); });
    }

    Injected<IPopupManager> _popupManager;
    Injected<IMachineDataManager> _machineDataManager;
    Injected<ILobbyStateController> _lobbyStateController;
    Injected<IAdsManager> _adsManager;
    Injected<IRequestService> _requestService;
    Injected<IFacebookAuthManager> _facebookAuthManager;
};

}

// A namespace-level object: constructing it during static initialization makes the registration,
// with no call from elsewhere.
const ServiceRegistration registered(ServiceGroup::Lobby, "PromoClickHandler", [](Container& services) {
    services.Bind<PromoClickHandler>().As<IPromoClickHandler>().Transient();
});

}
