// The first thing that a player sees, and the way from there to the lobby. The connection logs in by itself; the
// buttons are for when it has not: after signing out, and while the server is away.
#pragma once

#include "app/core/config/ConfigsManager.h"
#include "app/core/config/HostsConfig.h"
#include "app/core/session/SessionModel.h"
#include "app/net/accounts/AppleSignInService.h"
#include "app/net/accounts/IFacebookAuthManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/login/IStartupValidationService.h"
#include "app/net/login/LoginManager.h"
#include "app/net/login/StartupStatus.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/assets/IThemesManager.h"
#include "runtime/core/Component.h"

namespace App {

class LoginScreen : public Component {
public:
    void OnGuestLoginPressed();
    void OnFacebookLoginPressed();
    void OnAppleSignInPressed();

private:
    void Start() override;
    void SetLoginType();
    void AwaitConnection();
    void VerifyPrivacyApprovedAndLogin();
    void ApprovePrivacy();
    Routine GetIPAddress();
    Routine PlayWelcomeMusic();

    void ClickEffect(LoginType type);
    void StartFacebookLoginWhenReady();
    void OnFacebookLoginResponse(const FacebookLoginResult& result);
    void ShowLoginButtons(bool show);
    void ShowLoginButtonsBack();

    void SetUpLoadingScreen();
    Routine WaitAndDisplayAppLoader();
    Routine WaitFor(StartupStep step, std::function<bool()> isThere);
    // For what the lobby can do without: gives up when it has not come a while after the login.
    Routine WaitAWhileFor(StartupStep step, std::function<bool()> isThere, std::function<std::string()> name);

    Ref<SceneObject> LoginButtonsHolder, _loader;
    Asset<SoundClip> InitMusic;
    RoutineHandle _loading;
    bool _isPrivacyApproved = false;

    Injected<StartupStatus> _status;
    Injected<IStartupValidationService> _startupValidation;
    Injected<LoginManager> _loginManager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IThemesManager> _themesManager;
    Injected<IConfigsManager> _configsManager;
    Injected<IScreenManager> _screenManager;
    Injected<IPopupManager> _popupManager;
    Injected<IFacebookAuthManager> _facebookAuthManager;
    Injected<IFacebookService> _facebookService;
    Injected<AppleSignInService> _appleSignInService;
    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _state;
    Injected<IBIManager> _biManager;
    Injected<SessionModel> _sessionModel;
    Injected<HostsConfig> _hosts;
};

}
