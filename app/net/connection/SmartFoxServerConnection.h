// The one connection to the game server. It always comes back by itself, unless the player was thrown out, and signs in
// whenever it is connected, unless the player has signed out: then it waits for Login.
#pragma once

#include "app/net/connection/IServerConnection.h"
#include "app/net/connection/SmartFoxLoginHandler.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

class IPopupManager;
class ServerEnvironmentInfo;
struct IClientsManager;
struct SmartfoxConnectionState;

class SmartFoxServerConnection : public IServerConnection, public IInitializable, public IDisposable, public Owner {
public:
    void Initialize() override;
    void Dispose() override { _client.Disconnect(); }

    void Login(); // over a new connection when there is none
    void Logout();
    void LoginAnew();                                 // logs out, and in again once the server has confirmed that
    void Reconnect();                                 // gives up what is under way
    void NeverSignInAgain() { _isRetired = true; }    // in this run
    bool IsSignedOut() const { return _isSignedOut; } // by the player, until Login
    // Who has played here before. The account ends if it is another one who signs in.
    void Expect(int64_t player) { _supportId = player; }
    void Send(std::string_view command, KeyValueObject parameters) { _client.Send(command, std::move(parameters)); }
    void Flush() { _client.Flush(); } // before the app ends
    void SendRoomMessage(std::string_view text) { _client.SendRoomMessage(text); }

    const Observable<ServerClient::Message>& OnServerExtensionReceived() const override { return _client.OnMessage(); }
    const Observable<Unit>& OnLogoutReceived() const { return _client.OnLogout(); } // the server confirms it
    int64_t UserId() const override { return _userId; }
    int64_t SupportId() const override { return _supportId; }
    const std::string& SessionToken() const { return _client.SessionToken(); }

private:
    // Forward one by one; back to Down when an attempt fails or the connection is lost.
    enum class Phase {
        Down,
        Preparing, // until there is a token to sign in with
        Connecting,
        Connected, // but nobody has signed in
        SigningIn,
        SignedIn,
        Kicked
    };
    void Enter(Phase phase);
    void LeaveSession();
    void CreateNewConnection();
    void Lose();
    void Connect();
    void SignIn();
    void Watch(); // once a second, from the first attempt on

    void OnConnection(bool success);
    void OnConnectionLost(const std::string& reason);
    void OnLogin(int64_t user);
    void OnLoginError(const std::string& message);

    ServerClient _client;
    Phase _phase = Phase::Down;
    bool _isRetired = false, _isSignedOut = false;
    double _phaseSince = 0;
    int _silentLogins = 0; // in a row
    int64_t _userId = 0, _supportId = 0;
    TimerHandle _preparing, _watch;
    SerialSubscription _loginAfterLogout;
    Injected<SmartFoxLoginHandler> _loginHandler;
    Injected<ServerEnvironmentInfo> _environment;
    Injected<SmartfoxConnectionState> _state;
    Injected<IClientsManager> _clientsManager;
    Injected<IPopupManager> _popupManager;
};

}
