/*
 * Builds the parameters of a login and tells whether it must wait for an account's token.
 * SmartFoxServerConnection asks IsWaitingForAccount before it connects, and calls
 * CreateLoginParams when it signs in. Both rest on the same two checks of whether a Facebook or an
 * Apple token is at hand.
 */
#include "app/net/connection/SmartFoxLoginHandler.h"

#include "app/core/config/AppConfig.h"
#include "app/core/platform/AppsFlyerService.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/core/session/SessionModel.h"
#include "app/core/session/SessionUtils.h"
#include "app/core/start/Services.h"
#include "app/net/accounts/IFacebookService.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "runtime/assets/Scenes.h"

namespace App {

REGISTER_SERVICE(App, SmartFoxLoginHandler)

namespace {

constexpr std::string_view LinkSource = "link_source"; // where the player came from, stored until the login

}

KeyValueObject SmartFoxLoginHandler::CreateLoginParams() const {
    const Device::Facts& device = Device::GetFacts();
    KeyValueObject parameters;
    parameters.Put("device_id", device.id)
        .Put("app_version", AppConfig::AppVersion)
        .Put("os_type", OV_SessionUtils::OsType())
        .Put("client_ip", _sessionModel->PublicIp)
        .Put("os_version", OV_SessionUtils::OsVersion())
        .Put("model", device.model)
        .Put("lang", device.language)
        .Put("ref", "")
        .Put("time_zone", OV_SessionUtils::TimeZone())
        .Put("onesignal_id", "")
        .Put("appsflyer_id", AppsFlyerService::GetAFID())
        .Put("imei", device.id);
    // AppsFlyerObjectHandler stores the source under the same key and deletes it after the login;
    // the two constants must stay equal.
    if (Settings::Plain().Has(LinkSource)) parameters.Put(LinkSource, Settings::Plain().Text(LinkSource));
    if (IsFacebookConnected()) parameters.Put("fb_token", _facebookService->Token());
    if (IsAppleConnected())
        parameters.Put("apple_token", _sessionModel->AppleToken).Put("customer_name", _sessionModel->AppleCustomerName);
    parameters.Put("advertising_id", "");
    // True while the active scene has "Login" in its name, so signing in again from another scene
    // is told apart.
    parameters.Put("fresh_login", Scenes::ActiveName().find("Login") != std::string::npos);
    return parameters;
}

bool SmartFoxLoginHandler::IsWaitingForAccount() const {
    if (_state->CurrentLoginType == LoginType::Guest) return false; // the player has chosen so
    // Facebook goes first: if its flag is set and its token is still empty, the answer is to wait,
    // and Apple's flag is not looked at.
    if (PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedToFacebook)) return !IsFacebookConnected();
    return PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedToApple) && !IsAppleConnected();
}

bool SmartFoxLoginHandler::IsFacebookConnected() const {
    return _facebookService && PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedToFacebook) &&
           !_facebookService->Token().empty();
}

bool SmartFoxLoginHandler::IsAppleConnected() const {
    // The token alone decides here; the stored LoggedToApple flag matters just for waiting.
    return !_sessionModel->AppleToken.empty();
}

}
