// The way back to the lobby.
#pragma once

namespace App {

class ILobbyManager {
public:
    virtual ~ILobbyManager() = default;
    virtual void PrepareAndGoToLobby(bool leaveRoom) = 0;
};

}
