// The connection to the game server.
//
// What it says arrives in the Messages step of a frame, in order, and an answer never in the frame that asked. The
// connection is encrypted and the server's certificate checked, except on this machine.
#pragma once

#include "runtime/data/KeyValueObject.h"
#include "runtime/streams/Subject.h"

#include <memory>
#include <string>
#include <string_view>

namespace Runtime {

class ServerClient {
public:
    // An answer to a request, or news that nobody asked for.
    struct Message {
        std::string command;
        KeyValueBytes parameters; // read where they are needed
    };

    // Seconds without a sign of life until the server counts as lost, for connections from now on. Tests have no time.
    static inline double patience = 8;

    ServerClient();
    ~ServerClient(); // disconnects
    ServerClient(const ServerClient&) = delete;

    void Connect(std::string host, int port);
    void Disconnect(); // nothing more arrives, not even the loss
    bool IsConnected() const { return _state == State::Connected; }

    void Login(std::string_view zone, KeyValueObject parameters);
    void Logout();
    void Send(std::string_view command, KeyValueObject parameters = {});
    void SendRoomMessage(std::string_view text);
    void Flush(); // returns when what was sent has left, or after a second; for the moment before the game ends

    const std::string& SessionToken() const { return _sessionToken; } // of this connection, once logged in

    const Observable<bool>& OnConnection() const { return _connection; } // false: the server could not be reached
    const Observable<std::string>& OnLost() const { return _lost; }      // the reason: "kick" or another text
    const Observable<std::string>& OnLoginError() const { return _loginError; }
    const Observable<int64_t>& OnLogin() const { return _login; } // the user's id
    const Observable<Unit>& OnLogout() const { return _logout; }
    const Observable<Message>& OnMessage() const { return _message; }

private:
    friend class ServerInbox;
    enum class State { Idle, Connecting, Connected };

    void Write(KeyValueObject message);
    void Receive(bool connected);
    void ReceiveLoss(const std::string& reason);
    void Receive(const KeyValueBytes& bytes);

    State _state = State::Idle;
    std::shared_ptr<class ServerInbox> _inbox;
    std::shared_ptr<class ServerLink> _link;
    std::string _sessionToken;
    Subject<bool> _connection;
    Subject<std::string> _lost, _loginError;
    Subject<int64_t> _login;
    Subject<> _logout;
    Subject<Message> _message;
};

}
