// The tutorials that a player has still to see.
#include "server/core/Game.h"

namespace Server {

namespace {

// The game does not start before it has them.
void TellTutorials(Request& request, KeyValueObject&) {
    request.Push("GET_TUTORIALS", KeyValueObject().Put("tutorials", KeyValueArray()));
}

const LoginPart login{TellTutorials};

}

}
