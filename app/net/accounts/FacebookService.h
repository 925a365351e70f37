/*
 * Declares the service that holds Facebook's sign-in, its readiness and the game's logout; it is
 * an Owner, so its delayed starts and pending answers hang on it.
 */
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/net/accounts/IFacebookService.h"
#include "runtime/streams/Container.h"

namespace App {

/* Declared by name only; the source file includes their headers. */
class SmartFoxServerConnection;
struct SmartfoxConnectionState;

class FacebookService : public IFacebookService, public IInitializable, public Owner {
public:
    void Initialize() override;

    /* Empty when nobody is signed in. */
    std::string Token() const override;
    void Login(FacebookLoginHandler onSuccess, FacebookLoginHandler onFailure) override;
    void Logout() override;
    void GetEmail(std::function<void(const std::string&)> onEmail) override;
    void LogAppEvent(const AnalyticsEvent& event) override;
    void RequestLogout(bool withFacebookLogout) override;

private:
    /* Calls itself again after a failure. */
    void StartFacebook();

    Injected<SmartFoxServerConnection> _connection;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<IPlayerProfileManager> _profileManager;
};

}
