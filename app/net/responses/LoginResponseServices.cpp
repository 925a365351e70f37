// Answers that decide whether and how the game goes on after a login.
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/models/AccountResponses.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/WOTDataResponseService.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"

namespace App {

// The class stands in a header that several sources may include, so it is registered here, in one
// source file.
REGISTER_RESPONSE_SERVICE(WOTDataResponseService)

class ZoneLoginResponseService final : public BaseResponseService<ZoneLoginResponse> {
public:
    ZoneLoginResponseService() : BaseResponseService(ServerCommands::ZoneLogin) {}

private:
    // Everything here happens before subscribers hear of the login, so they already find the soft
    // update flag and the wheel's data in place.
    bool InterruptNotification(const ZoneLoginResponse& response) override {
        using enum ZoneLoginResponse_UpdateRequired;
        // Comes before the version is looked at, so that a login that ends in a forced update
        // counts as answered too.
        _state->OnLoginAnswered.OnNext();
        if (response.UpdateRequired == FORCE_UPDATE) {
            _popupManager->ShowOnce("ForceUpdatePopup");
            return true;
        }
        if (response.UpdateRequired == SOFT_UPDATE) _sessionSettings->ShowSoftUpdate.Set(true);
        // ForceMessage skips the lane and delivers within this call. The wheel's service may still
        // drop the data while its screen is active, and the login goes on all the same.
        if (response.TEMP_WOT_Data) _wheelResponses->ForceMessage(response.TEMP_WOT_Data);
        return false;
    }

    Injected<SmartfoxConnectionState> _state;
    Injected<IPopupManager> _popupManager;
    Injected<ISessionSettingsDataManager> _sessionSettings;
    Injected<WOTDataResponseService> _wheelResponses;
};
REGISTER_RESPONSE_SERVICE(ZoneLoginResponseService)

class LocalizationDataResponseService final : public BaseResponseService<LocalizationDataResponse> {
public:
    LocalizationDataResponseService() : BaseResponseService(ServerCommands::GetLocalization) {}

private:
    // An answer without LocalizationJson is dropped, so subscribers may count on it being there.
    bool InterruptNotification(const LocalizationDataResponse& response) override { return !response.LocalizationJson; }
};
REGISTER_RESPONSE_SERVICE(LocalizationDataResponseService)

class RegionalBanDataResponseService final : public BaseResponseService<RegionalBanDataResponse> {
public:
    RegionalBanDataResponseService() : BaseResponseService(ServerCommands::RestrictedRegion) {}

private:
    // Subscribers hear of the ban first, then the login counts as answered, and the screen changes
    // last.
    void OnAfterNotification(const RegionalBanDataResponse&) override {
        _state->OnLoginAnswered.OnNext();
        // A second ban answer must not replace the screen that the first one is already bringing
        // up.
        if (!_screenManager->IsProcessingScreen("RegionalBanScreen"))
            _screenManager->ReplaceActiveScreen("RegionalBanScreen");
    }

    Injected<SmartfoxConnectionState> _state;
    Injected<IScreenManager> _screenManager;
};
REGISTER_RESPONSE_SERVICE(RegionalBanDataResponseService)

}
