// What players are told about themselves.
#pragma once

#include "server/core/Game.h"

namespace Server {

KeyValueObject FullProfile(Game& game, const Player& player);  // as GET_USER_PROFILE tells it
KeyValueObject ShortProfile(Game& game, const Player& player); // what login and profile have in common
using ProfilePart = Part<struct InProfile, Game&, const Player&, KeyValueObject&>; // what a feature adds to that

bool TakeEmail(Player& player, const std::string& email); // false: it is none, and the old one stays

bool IsTimeInDoubt(const Request& request); // the computer's clock was set since the player's last login

bool IsTester(const Player& player); // made so by the order "tester"
void SetTester(Player& player, bool isTester);

// A command that does nothing for anybody else, and is not answered: {"PLAYER_DUMP", ForTesters<Dump>}.
template <Commands::Handler handler>
void ForTesters(Request& request) {
    if (IsTester(request.player)) handler(request);
}

}
