/*
 * Keeps a connection to the game server and a login on it. The state is _phase: Preparing while an
 * account's token is awaited, then Connecting, Connected, SigningIn and SignedIn, with Down or
 * Kicked after a loss. Client callbacks move it along, and Watch looks once a second whether the
 * connection, the network or the login's answer is missing, and begins anew. Others follow through
 * SmartfoxConnectionState. After a kick Watch stands still until Login or Reconnect is called.
 */
#include "app/net/connection/SmartFoxServerConnection.h"

#include "app/core/config/ClientsManager.h"
#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "app/core/texts/LetterCase.h"
#include "app/net/WithoutSecrets.h"
#include "app/net/connection/ServerEnvironmentInfo.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/ui/popups/Popup.h"
#include "runtime/core/Log.h"
#include "runtime/core/Repeat.h"
#include "runtime/device/Device.h"

namespace App {

REGISTER_SERVICE(App, SmartFoxServerConnection, IServerConnection, SmartFoxServerConnection)

namespace {

constexpr double WatchInterval = 1;
constexpr double SignInTimeout = 10; // seconds until a login that nobody answers is tried over a new connection
constexpr int MostDoublings = 4;     // of that time, one with each try: the server may just be slow
constexpr std::string_view KickReason = "kick";

}

void SmartFoxServerConnection::Initialize() {
    _client.OnConnection().Subscribe(*this, &SmartFoxServerConnection::OnConnection);
    _client.OnLost().Subscribe(*this, &SmartFoxServerConnection::OnConnectionLost);
    _client.OnLoginError().Subscribe(*this, &SmartFoxServerConnection::OnLoginError);
    _client.OnLogout().Subscribe(*this, [] { InfoColor("OnLogout", "SmartFox", Color::Clear()); });
    _client.OnLogin().Subscribe(*this, &SmartFoxServerConnection::OnLogin);
    // An answer ends the time-out and brings the patience of Watch back to its shortest.
    _state->OnLoginAnswered.Subscribe(*this, [this] {
        if (_phase == Phase::SigningIn) Enter(Phase::SignedIn);
        _silentLogins = 0;
    });
    _environment->CurrentEnvironmentAddress()
        .Where([](const std::string& address) { return !address.empty(); })
        .First()
        .DelayFrames(1)
        .Subscribe(*this, [this] { CreateNewConnection(); });
}

void SmartFoxServerConnection::Login() {
    _isSignedOut = false;
    if (_client.IsConnected()) return SignIn();
    if (_environment->CurrentEnvironmentAddress().Value().empty()) return; // it signs in once it knows where
    // An attempt is under way; OnConnection will sign in, as _isSignedOut has just been cleared.
    if (_phase == Phase::Preparing || _phase == Phase::Connecting) return;
    // Leaving the kicked state first lets listeners see that the player comes back; SmartfoxBI
    // counts no further loss for it.
    if (_phase == Phase::Kicked) _state->CurrentConnectionState.Set(ConnectionState::Disconnected);
    CreateNewConnection();
}

void SmartFoxServerConnection::Logout() {
    _isSignedOut = true;
    // Forgetting the player lets OnLogin accept anybody next. LoginAnew keeps the id, so there
    // another player ends the session.
    _supportId = 0;
    LeaveSession();
}

void SmartFoxServerConnection::LoginAnew() {
    LeaveSession();
    if (!_client.IsConnected()) return;
    Enter(Phase::SigningIn); // so that a confirmation that never comes is noticed
    // Must come after Enter, which disposes of this subscription. For the same reason a phase
    // change before the confirmation cancels the login that was to follow.
    _loginAfterLogout = _client.OnLogout().First().DelayFrames().Subscribe(*this, &SmartFoxServerConnection::Login);
}

void SmartFoxServerConnection::LeaveSession() {
    _userId = 0;
    _state->LoginState.Set(LoginState::NotLoggedIn);
    // Without a connection the phase stays as it is, so a kick or an attempt under way is not
    // forgotten.
    if (!_client.IsConnected()) return;
    Enter(Phase::Connected);
    _client.Logout();
}

void SmartFoxServerConnection::Reconnect() {
    if (_client.IsConnected()) Lose();
    if (!_environment->CurrentEnvironmentAddress().Value().empty()) CreateNewConnection();
}

void SmartFoxServerConnection::Enter(Phase phase) {
    _loginAfterLogout.Dispose();
    _phase = phase;
    _phaseSince = Time::RealNow();
}

void SmartFoxServerConnection::CreateNewConnection() {
    Log::Info("SmartFoxServerConnection.PrepareConnection()");
    _client.Disconnect();
    _userId = 0;
    // An earlier wait for the token would otherwise call Connect a second time.
    _preparing.Stop();
    if (!_watch.IsRunning())
        _watch = Repeat(
            *this, WatchInterval, [this] { Watch(); }, TimeKind::Real);
    if (!_loginHandler->IsWaitingForAccount()) return Connect();
    Enter(Phase::Preparing);
    _preparing = When(
        *this, [this] { return !_loginHandler->IsWaitingForAccount(); }, [this] { Connect(); });
}

void SmartFoxServerConnection::Connect() {
    Log::Info("SmartFoxServerConnection.Connect() attempting connection");
    Enter(Phase::Connecting);
    _client.Connect(_environment->CurrentEnvironmentAddress().Value(), _clientsManager->Current->SmartfoxPort());
}

void SmartFoxServerConnection::SignIn() {
    if (_isRetired) return;
    Log::Info("SmartFoxServerConnection.Login()");
    KeyValueObject parameters = _loginHandler->CreateLoginParams();
    // The parameters can carry account tokens and the device's id, so they are not logged as they
    // are.
    Log::Info("Login params: {}", WithoutSecrets(parameters.ToJson().View().Write()));
    Enter(Phase::SigningIn);
    _client.Login(_clientsManager->Current->SmartfoxZone, std::move(parameters));
}

void SmartFoxServerConnection::Watch() {
    if (_phase == Phase::Kicked) return;
    // An attempt under way gives up by itself.
    if (_phase == Phase::Preparing || _phase == Phase::Connecting) return;
    // The wait doubles with each silent login: 10, 20, 40, 80 and then 160 seconds at most.
    const double patience = std::ldexp(SignInTimeout, std::min(_silentLogins, MostDoublings));
    const bool isSilent = _phase == Phase::SigningIn && Time::RealNow() - _phaseSince > patience;
    if (_client.IsConnected() && Device::IsNetworkReachable() && !isSilent) return;
    if (isSilent) ++_silentLogins;
    // Until a first connection has succeeded the state is None, so failed attempts at the start
    // are not reported as a loss.
    if (_state->CurrentConnectionState.Value() != ConnectionState::None) Lose(); // there was one
    CreateNewConnection();
}

void SmartFoxServerConnection::Lose() {
    Log::Warning("SmartfoxServerConnection Detected lost connection");
    _state->CurrentConnectionState.Set(ConnectionState::Disconnected);
    _state->LoginState.Set(LoginState::NotLoggedIn);
}

void SmartFoxServerConnection::OnConnection(bool success) {
    Log::Info("SmartfoxServerConnection.OnConnection() - {}", success ? "Success" : "Failed");
    // Watch finds no connection at its next turn and tries again.
    if (!success) return Enter(Phase::Down);
    Enter(Phase::Connected);
    _state->CurrentConnectionState.Set(ConnectionState::Connected);
    if (!_isSignedOut) Login();
}

void SmartFoxServerConnection::OnConnectionLost(const std::string& reason) {
    Log::Warning("SmartfoxServerConnection.OnConnectionLost: {}", reason);
    // Both are read before Enter, which overwrites the phase.
    const bool isKicked = EqualsIgnoringCase(reason, KickReason), wasSignedIn = _phase == Phase::SignedIn;
    Enter(isKicked ? Phase::Kicked : Phase::Down);
    _userId = 0;
    _state->CurrentConnectionState.Set(isKicked ? ConnectionState::Kicked : ConnectionState::Disconnected);
    _state->LoginState.Set(LoginState::NotLoggedIn);
    _state->OnFullyDisconnected.OnNext();
    _state->OnDisconnected.OnNext(reason);
    if (_phase != Phase::Down) return; // somebody above has begun a new one
    // A server that lets nobody in is not stormed: Watch tries it once a second.
    if (wasSignedIn) CreateNewConnection();
}

// Two players may have become one. All that is here belongs to the former, and must hear nothing of the other.
void SmartFoxServerConnection::OnLogin(int64_t user) {
    // After a login as 7, a loss clears _userId but leaves _supportId at 7. The next login as 7
    // passes; one as 9 ends the account's session below.
    if (_supportId == 0 || _supportId == user) {
        _userId = _supportId = user;
        return;
    }
    NeverSignInAgain();
    _client.Disconnect();
    _state->OnAccountEnded.OnNext();
}

void SmartFoxServerConnection::OnLoginError(const std::string& message) {
    Log::Info("SmartfoxServerConnection.OnLoginError()");
    Log::Error("++++++ ERROR reason :: {}", WithoutSecrets(message));
    // A refusal is an answer too. In this phase Watch does not time the login out while the popup
    // is open.
    Enter(Phase::Connected);
    auto popup = std::make_shared<GenericPopupSettings>();
    popup->Title = "GENERAL ERROR";
    popup->Content = message;
    popup->OkButtonText = "OK";
    // Shared by the handlers below: whichever comes first settles the popup, so a double press
    // signs in once.
    auto isOver = std::make_shared<bool>(false);
    popup->OkButtonClickHandler = Bound(*this, [this, isOver] {
        if (!std::exchange(*isOver, true)) Login();
    });
    popup->OnHide = Bound(*this, [this, isOver] {
        // Closed without OK: no login is sent, but the phase lets the time-out run, after which
        // Watch connects anew.
        if (!*isOver && _phase == Phase::Connected) Enter(Phase::SigningIn); // so that it is tried after the time-out
    });
    // A connection that is lost comes back and signs in, whether this was answered or not.
    popup->OnLoaded = Bound(*this, [this, isOver](Popup& refusal) {
        // The flag is set before hiding, or OnHide would take this for the player's closing and
        // start the time-out.
        auto end = [isOver, &refusal] {
            *isOver = true;
            refusal.Hide();
        };
        // The popup loads later than it is asked for, and the phase may have moved on by then.
        if (_phase != Phase::Connected) return end();
        _state->OnLoginAnswered.Subscribe(refusal, end);
        // A further refusal shows a popup of its own, so this one goes.
        _client.OnLoginError().Subscribe(refusal, end);
    });
    _popupManager->ShowPopup("GenericPopup", popup);
}

}
