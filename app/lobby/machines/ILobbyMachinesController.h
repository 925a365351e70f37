// The lobby's panels of machines. Bound in the lobby's scene.
#pragma once

#include "app/lobby/scene/ILobbyStateController.h"

namespace Runtime {
class SceneObject;
}

namespace App {

class SEMachineItem;

class ILobbyMachinesController {
public:
    virtual ~ILobbyMachinesController() = default;
    // Of the first category; none before it is built.
    virtual SceneObject* PromosContainer() const = 0;
    virtual SEMachineItem* FirstMachine() const = 0;
    virtual void OpenLobby(LobbyType type) = 0;
};

}
