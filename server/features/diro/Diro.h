// Diro's pots. A game is dealt when it is granted, goes on where it was left, and is paid once, at its cash-out.
//
//     curl localhost:PORT/control/diro -d '{"board": 1, "pots": "ccmsss"}'   opens one; its first pots hold that
#pragma once

#include "server/core/Game.h"

namespace Server {

// A game that was won: the id with which the client opens it. If it never does, the game comes after the next login.
// `worth` multiplies its coins.
std::string GrantDiroGame(Request& request, double worth = 1);
std::string InviteToDiro(Request& request); // the same, but it waits for a day or two until the player asks for it
bool IsDiroGameOpen(const Player& player, const std::string& id);

}
