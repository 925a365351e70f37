// What the app hears over the connection to the game server, and as whom.
#pragma once

#include "app/Runtime.h"
#include "runtime/net/ServerClient.h"

namespace App {

class IServerConnection {
public:
    virtual ~IServerConnection() = default;
    // Answers and news as they came. Typed ones are in app/net/responses.
    virtual const Observable<ServerClient::Message>& OnServerExtensionReceived() const = 0;
    virtual int64_t UserId() const = 0;    // 0 when not logged in
    virtual int64_t SupportId() const = 0; // the same, but a lost connection leaves it: support knows the player by it
};

}
