/*
 * Runs the login screen and leads from there to the lobby. Start restores the last login type,
 * asks for approval of the privacy terms and begins a stored Facebook or Apple login; the buttons
 * do the same by hand. All ways meet in SetUpLoadingScreen, whose routine waits step by step for
 * login, assets and features and then reports LobbyReady. A failed login stops that routine and
 * brings the buttons back.
 */
#include "app/net/login/LoginScreen.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/net/accounts/AccountPopups.h"
#include "app/net/connection/PrivacyPopup.h"
#include "runtime/core/Clock.h"
#include "runtime/device/Store.h"
#include "runtime/net/Http.h"

#include <arpa/inet.h>
#include <fmt/ranges.h>

namespace App {

namespace {

constexpr std::string_view LoadingScreen = "AppLoadingScreen";
constexpr double WelcomeDelay = 0.3, WelcomeLength = 3, FeaturePatience = 15; // seconds

bool IsStored(PlayerPrefsKey key) {
    return PlayerPrefsHelper::Get<bool>(key);
}

bool IsIpAddress(const std::string& text) {
    in6_addr address;
    // A zero byte is ruled out first, because c_str() would end there and hide what follows. The
    // buffer, made for IPv6, is large enough for both kinds.
    return text.find('\0') == text.npos &&
           (inet_pton(AF_INET, text.c_str(), &address) == 1 || inet_pton(AF_INET6, text.c_str(), &address) == 1);
}

}

EXPOSE(LoginScreen, Component, LoginButtonsHolder, _loader, InitMusic, OnGuestLoginPressed, OnFacebookLoginPressed,
       OnAppleSignInPressed)

// --- the start

void LoginScreen::Start() {
    StartRoutine(GetIPAddress());
    Store::Get().Connect().Then(
        *this, [](bool) {},
        [](const AsyncError& error) { Log::Warning("the online services do not start: {}", error.what()); });
    ShowLoginButtons(!_sessionModel->IsMerging);
    // Must come before VerifyPrivacyApprovedAndLogin, which chooses the login by this type.
    SetLoginType();
    AwaitConnection();
    StartRoutine(PlayWelcomeMusic());
    VerifyPrivacyApprovedAndLogin();
    _biManager->SendBIEvent(BiCommands::LoginOpen);
    _appleSignInService->OnFail.Subscribe(*this, &LoginScreen::ShowLoginButtonsBack);
}

void LoginScreen::SetLoginType() {
    // If several are stored, Facebook goes before Apple and Apple before guest.
    _state->SetCurrentLoginType(IsStored(PlayerPrefsKey::LoggedToFacebook) ? LoginType::Facebook
                                : IsStored(PlayerPrefsKey::LoggedToApple)  ? LoginType::Apple
                                : IsStored(PlayerPrefsKey::LoggedIn)       ? LoginType::Guest
                                                                           : LoginType::Default);
}

// A player who has signed out is still connected, and chooses with the buttons.
void LoginScreen::AwaitConnection() {
    auto goOn = [this] {
        // Connection and login may both report. Only the step Player lets one through, so a way
        // already begun is not started again.
        if (_status->Step().Value() == StartupStep::Player) SetUpLoadingScreen();
    };
    if (!_connection->IsSignedOut())
        _state->CurrentConnectionState.FirstEquals(ConnectionState::Connected).Subscribe(*this, goOn);
    _state->LoginState.WhereEquals(LoginState::LoggedIn).Subscribe(*this, goOn);
}

void LoginScreen::VerifyPrivacyApprovedAndLogin() {
    if (!IsStored(PlayerPrefsKey::PrivacyApproved)) {
        auto settings = std::make_shared<PopupSettings>();
        settings->OnLoaded = Bound(*this, [this](Popup& popup) {
            dynamic_cast<PrivacyPopup&>(popup).PrivacyApproved.Subscribe(*this, &LoginScreen::ApprovePrivacy);
        });
        // Another popup may have sent it away.
        settings->OnHide = Bound(*this, [this] {
            // Hidden without approval, the popup comes back after a pause, for as long as it
            // takes.
            if (!_isPrivacyApproved) After(*this, 1, [this] { VerifyPrivacyApprovedAndLogin(); });
        });
        return _popupManager->ShowPopup("PrivacyPopup", settings);
    }
    if (_state->CurrentLoginType == LoginType::Facebook) StartFacebookLoginWhenReady();
    // Put off, so that Start can first subscribe to OnFail, which it does only after this call.
    if (_state->CurrentLoginType == LoginType::Apple) After(*this, 0, [this] { _appleSignInService->Login(); });
    // Also set when the approval was stored earlier, as the way to the lobby waits for this flag
    // and not for the preference.
    _isPrivacyApproved = true;
}

void LoginScreen::ApprovePrivacy() {
    _isPrivacyApproved = true;
    PlayerPrefsHelper::Set(PlayerPrefsKey::PrivacyApproved, true);
}

Routine LoginScreen::GetIPAddress() {
    try {
        std::string address = co_await Http::Get(*this, _hosts->AddressEcho());
        // For a blank answer find_last_not_of gives npos, and npos + 1 is 0, so everything is
        // erased and the check below refuses it.
        address.erase(address.find_last_not_of(" \r\n") + 1);
        // Ends in the catch below like a failed request, and PublicIp stays as it was.
        if (!IsIpAddress(address)) throw std::runtime_error("the answer is no address");
        _sessionModel->PublicIp = address;
    } catch (const std::exception& error) {
        Log::Warning("this device's address is not known: {}", error.what());
    }
}

Routine LoginScreen::PlayWelcomeMusic() {
    co_await Seconds(WelcomeDelay);
    EventsManager::Instance().Publish(AudioConstants::PlayWelcome, true);
    co_await Seconds(WelcomeLength);
    const AudioRequestPayload music{
        .Clip = InitMusic, .Type = AudioRequestPayload::AudioType::Music, .Loop = true, .SilenceOthers = true};
    EventsManager::Instance().Publish(AudioConstants::PlayAudioEvent, music);
}

// --- the buttons

void LoginScreen::OnGuestLoginPressed() {
    ClickEffect(LoginType::Guest);
    _connection->Login();
    _biManager->SendUserEvent(BiCommands::LoginClickGuest);
}

void LoginScreen::OnFacebookLoginPressed() {
    ClickEffect(LoginType::Facebook);
    StartFacebookLoginWhenReady();
    _biManager->SendUserEvent(BiCommands::LoginClickFacebook);
}

void LoginScreen::OnAppleSignInPressed() {
    ClickEffect(LoginType::Apple);
    _appleSignInService->Login();
    _biManager->SendUserEvent(BiCommands::LoginClickApple);
}

void LoginScreen::ClickEffect(LoginType type) {
    _state->SetCurrentLoginType(type);
    SetUpLoadingScreen();
}

void LoginScreen::StartFacebookLoginWhenReady() {
    const auto onResponse = Bound(*this, &LoginScreen::OnFacebookLoginResponse);
    // One handler serves success and failure; it tells them apart by the token and the error.
    _facebookAuthManager->Login(onResponse, onResponse);
}

void LoginScreen::OnFacebookLoginResponse(const FacebookLoginResult& result) {
    if (!_facebookService->Token().empty() && result.Error.empty()) {
        _popupManager->HidePopup("FbSignInIssuePopup");
        // With a screen open, the way to the lobby is already being shown and must not start over.
        if (!_screenManager->IsOpenScreen()) SetUpLoadingScreen();
    } else {
        ShowLoginButtonsBack();
        auto settings = std::make_shared<FbSignInIssuePopup::Settings>();
        settings->OnTryAgain = Bound(*this, &LoginScreen::StartFacebookLoginWhenReady);
        settings->OnClose = Bound(*this, [this] { _facebookService->RequestLogout(true); });
        _popupManager->ShowPopup("FbSignInIssuePopup", settings);
    }
    // Passed on in both cases, after this screen has reacted.
    _facebookAuthManager->HandleLoginScreenResponse(result);
}

void LoginScreen::ShowLoginButtons(bool show) {
    LoginButtonsHolder->SetActive(show);
    _loader->SetActive(!show);
}

void LoginScreen::ShowLoginButtonsBack() {
    // Stopped first, or the routine would open the loading screen again that is closed here.
    _loading.Stop();
    _screenManager->CloseCurrentActiveScreen();
    // Back to Player, so that AwaitConnection lets a later login through.
    _status->Enter(StartupStep::Player);
    ShowLoginButtons(true);
}

// --- the way to the lobby

void LoginScreen::SetUpLoadingScreen() {
    // Only one such routine may run, so a new choice of login replaces the earlier one.
    _loading.Stop();
    _loading = StartRoutine(WaitAndDisplayAppLoader());
}

// The order matters: what follows the login relies on it, and the loading screen comes only when
// the assets are ready. Login, bundles and approval are waited for without limit, themes and wait
// objects only for a while.
Routine LoginScreen::WaitAndDisplayAppLoader() {
    using enum StartupStep;
    ShowLoginButtons(false);
    co_await WaitFor(Login, [this] { return _state->IsLoggedIn(); });
    co_await WaitFor(Bundles, [this] { return _addressablesManager->IsReady(); });
    co_await WaitAWhileFor(
        Features, [this] { return _themesManager->Initialized().Value(); }, [] { return "themes"; });
    co_await WaitFor(Bundles, [this] {
        // The condition also acts: it asks for the loading screen on each pass, before IsActive is
        // checked.
        _screenManager->DisplayOnce(LoadingScreen);
        return _addressablesManager->IsLoadingBundlesDownloaded() && _configsManager->IsReady.Value() &&
               _screenManager->IsActive(LoadingScreen);
    });
    // Goes only now that the loading screen is active, so that no gap shows between the two.
    _loader->SetActive(false);
    // Waits for what other services registered, such as the first banner pictures of
    // PromoBoxDataManager.
    co_await WaitAWhileFor(
        Features, [this] { return _loginManager->IsReady(); },
        [this] { return fmt::to_string(fmt::join(_loginManager->WaitObjects(), ", ")); });
    // The last gate: the lobby does not open before the approval, even if everything has loaded.
    co_await WaitFor(Lobby, [this] { return _isPrivacyApproved; });
    _status->Enter(Lobby);
    _startupValidation->MarkEvent(IStartupValidationService::Event::LobbyReady);
}

Routine LoginScreen::WaitFor(StartupStep step, std::function<bool()> isThere) {
    _status->Enter(step);
    // Asked before the first pause, so a condition that already holds costs no frame.
    while (!isThere())
        co_await NextFrame();
}

Routine LoginScreen::WaitAWhileFor(StartupStep step, std::function<bool()> isThere, std::function<std::string()> name) {
    double since = Time::RealNow();
    co_await WaitFor(step, [&] {
        // The patience counts only while logged in: if the login is lost after 10 seconds, the
        // full 15 start again once it is back.
        if (!_state->IsLoggedIn()) since = Time::RealNow();
        return isThere() || Time::RealNow() - since > FeaturePatience;
    });
    // Asked once more, to tell an arrival from a timeout. The name is a function because the list
    // of missing objects is known only now.
    if (!isThere()) Log::Warning("the lobby opens without waiting any longer for {}", name());
}

}
