/*
 * Enters the lobby as a new player and pictures it.
 */
#include "tests/journeys/AppJourney.h"

namespace Tests {
namespace {

class LobbyJourney : public AppJourney {};

TEST_F(LobbyJourney, ANewPlayerBrowses) {
    EnterLobby();
    Advance(1);
    Picture("lobby");
}

}
}
