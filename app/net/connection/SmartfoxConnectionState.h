// Where the connection to the game server stands, for everybody who depends on it.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/streams/Property.h"
#include "runtime/streams/Subject.h"

namespace App {

NAMED_ENUM(ConnectionState, None, Connected, Disconnected, Kicked)
enum class LoginState { NotLoggedIn, LoggedIn };
enum class LoginType { Facebook = 1, Default = 2, Guest = 6, WebGL = 7, Apple = 8 };

struct SmartfoxConnectionState {
    Property<ConnectionState> CurrentConnectionState;
    Property<App::LoginState> LoginState; // logged in once everybody has seen the answer to the login
    Subject<> OnFullyDisconnected;
    Subject<std::string> OnDisconnected; // the reason
    Subject<> OnLoginAnswered;           // readably, be it that the player may not go on
    // The player has signed out, or turns out to be another one. The app starts over, so that nothing of the account is
    // left for the next; nobody else needs to listen.
    Subject<> OnAccountEnded;
    // The player comes back from another device, where all that the app holds may have been played: it starts over too.
    Subject<> OnTakenBack;
    LoginType CurrentLoginType = LoginType::Default;

    bool IsConnected() const { return CurrentConnectionState.Value() == ConnectionState::Connected; }
    bool IsLoggedIn() const { return LoginState.Value() == App::LoginState::LoggedIn; }
    bool IsOnline() const { return IsConnected() && IsLoggedIn(); } // the server hears requests
    void SetCurrentLoginType(LoginType type) {
        CurrentLoginType = type == LoginType::WebGL ? LoginType::Default : type;
    }
};

}
