// What bars, promo boxes and features ask of the lobby. Bound in the lobby's scene; from outside it is reached through
// ILobbyManager.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

#include <cstdint>

namespace App {

enum class LobbyType { Tavrens, LiveDealer }; // our own machines, or the providers' tables

class ILobbyStateController {
public:
    virtual ~ILobbyStateController() = default;
    virtual void GoToHome() = 0; // out of whatever game is open

    Command<LobbyType> TypeChange;
    Command<int64_t> GoToMachine, ScrollToMachine; // by its id
    Command<> OpenProfile, OpenStore, HideMenu;
    Property<bool> IsMenuOpen;
};

}
