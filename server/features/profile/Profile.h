// What players are told about themselves.
#pragma once

#include "server/core/Game.h"

namespace Server {

KeyValueObject FullProfile(Game& game, const Player& player);  // as GET_USER_PROFILE tells it
KeyValueObject ShortProfile(Game& game, const Player& player); // what login and profile have in common
using ProfilePart = Part<struct InProfile, Game&, const Player&, KeyValueObject&>; // what a feature adds to that

// What others see of a player. They remember the number alone, so that nothing outlives the account.
struct Face {
    std::string name;
    int64_t avatar = 1;
};
Face FaceOf(Game& game, int64_t player); // also of one who has become another since, or is gone

KeyValueObject Preferences(const Player& player); // their switches: "sound", "music"...

bool TakeEmail(Player& player, const std::string& email); // false: it is none, and the old one stays

// When something was, or as much later as the computer's clock may have been wrong since the player's last login.
// Whoever loses something by staying away is asked by this.
int64_t AtLatest(const Request& request, int64_t time);

bool IsTester(const Player& player); // made so by the order "tester"
void SetTester(Player& player, bool isTester);

// A command that does nothing for anybody else, and is not answered: {"PLAYER_DUMP", ForTesters<Dump>}.
template <Commands::Handler handler>
void ForTesters(Request& request) {
    if (IsTester(request.player)) handler(request);
}

}
