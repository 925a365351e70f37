// The lobby as the rest of the app knows it, also before its scene is there, and the way back to it.
#pragma once

#include "app/lobby/scene/ILobbyStateController.h"

namespace App {

class ILobbyManager {
public:
    virtual ~ILobbyManager() = default;
    // Closes the open machine once the profile, asked for here, has come.
    virtual void PrepareAndGoToLobby(bool leaveRoom) = 0;

    Command<> PlayMusic;                        // after a feature that had its own
    Property<bool> IsLobbyScene;                // it stays so while a machine is open
    Ref<ILobbyStateController> StateController; // none while the scene is not there
};

}
