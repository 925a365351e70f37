// What game client and server say to each other over their WebSocket connection: one KeyValueObject a binary frame.
//
//     client   { type: "login", zone, params }            server   { type: "login", user, session } or "loginError"
//              { type: "logout" }                                   { type: "logout" }
//              { type: "request", cmd, params }                     { type: "response", cmd, params }, also unasked
//              { type: "roomMessage", text }
//
// The server closes the connection with a reason: "kick" when the player is thrown out. It has written an answer before
// it reads on, so that a ping sent after a request comes back after the answer.
#pragma once

#include <string_view>

namespace Runtime::ServerMessages {

inline constexpr std::string_view Path = "/game"; // where the connection is opened

namespace Key {
inline constexpr std::string_view Type = "type", Zone = "zone", Parameters = "params", Command = "cmd", Text = "text",
                                  User = "user", Session = "session";
}
namespace Type {
inline constexpr std::string_view Login = "login", LoginError = "loginError", Logout = "logout", Request = "request",
                                  Response = "response", RoomMessage = "roomMessage";
}

}
