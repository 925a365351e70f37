/*
 * Turns news about the advertisement or link behind a launch into two things: a bonus code for the
 * bonus manager and a link source in the plain settings. Awake lets one instance live on across
 * scenes, and Start subscribes before it starts attribution, so that early news is heard. OnNews
 * parses the JSON of an install or an opened link and gives it to the two readers, which both
 * leave a step to be done at LoggedIn.
 */
#include "app/net/analytics/AppsFlyerObjectHandler.h"

#include "app/core/session/SessionUtils.h"
#include "runtime/data/Settings.h"

namespace App {

namespace {

// Text is taken without its JSON quotes; other values are written as JSON, so the number 42
// becomes "42".
std::string AsText(JsonView value) {
    return value.IsText() ? std::string(value.Text()) : value.Write();
}

}

EXPOSE(AppsFlyerObjectHandler, Component, devKey, appIdIos, appIdAndroid, isDebug, getConversionData)

void AppsFlyerObjectHandler::Awake() {
    if (Scene::FindAllByType<AppsFlyerObjectHandler>(true).size() > 1) { // the login scene has come again
        SetEnabled(false);
        return Object().Destroy();
    }
    Scene::KeepAlive(Object());
}

void AppsFlyerObjectHandler::Start() {
    Attribution::OnNews().Subscribe(*this, &AppsFlyerObjectHandler::OnNews);
    const bool isIos = OV_SessionUtils::OsType() == "IOS";
    Attribution::Start({devKey, isIos ? appIdIos : appIdAndroid, isDebug, getConversionData});
}

void AppsFlyerObjectHandler::OnNews(const AttributionNews& news) {
    using enum AttributionNews::Kind;
    switch (news.kind) {
    case Installed: {
        Log::Info("didReceiveConversionData");
        const Json data = Json::Parse(news.text);
        const bool isFirstLaunch = data["is_first_launch"].Bool();
        Log::Info("DEEPLINK - is_first_launch: {}", isFirstLaunch);
        // Install data can come on later launches too. Its bonus code is then passed over, while
        // the link source is still read.
        if (isFirstLaunch) ReadBonusCode(data);
        return ReadLinkSource(data);
    }
    case OpenedByLink: {
        Log::Info("onAppOpenAttribution");
        const Json data = Json::Parse(news.text);
        ReadBonusCode(data);
        return ReadLinkSource(data);
    }
    case InstallFailed:
        return Log::Info("didReceiveConversionDataWithError {}", news.text);
    case OpenFailed:
        return Log::Info("onAppOpenAttributionFailure {}", news.text);
    case Requested:
        return Log::Info("AppsFlyerOnRequestResponse status code {}", news.text);
    }
}

void AppsFlyerObjectHandler::ReadBonusCode(JsonView link) {
    const JsonView code = link["bonus_code"];
    // An explicit null counts as missing, or it would be handed on as the text "null".
    if (!code.Exists() || code.IsNull()) return;
    Log::Info(">>>> deeplink_code bonus_code");
    _bonusManager->SetBonusAvailable(AsText(code));
    // The game often starts faster than this news comes, and it is told only once.
    _state->LoginState.FirstEquals(LoginState::LoggedIn).Subscribe(*this, [this] { _bonusManager->RequestLateCode(); });
}

void AppsFlyerObjectHandler::ReadLinkSource(JsonView link) {
    const JsonView source = link[LinkSourceKey];
    if (!source.Exists() || source.IsNull()) return;
    Settings::Plain().SetText(LinkSourceKey, AsText(source));
    Log::Info(">>>> deeplink_code Link Source: {}", AsText(source));
    // SmartFoxLoginHandler puts this setting into the login parameters, so it must last until a
    // login has succeeded. Deleting it then keeps later logins from repeating it.
    _state->LoginState.FirstEquals(LoginState::LoggedIn).Subscribe(*this, [] {
        Settings::Plain().Delete(LinkSourceKey);
    });
}

}
