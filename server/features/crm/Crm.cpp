// The popups that the operator has for a player.
#include "server/core/Game.h"

namespace Server {

namespace {

void TellPopups(Request& request) {
    request.Answer(KeyValueObject().Put("popups", KeyValueArray()).Put("trigger", request.Text("trigger")));
}

const Commands commands{{"GET_POPUPS", TellPopups}};

}

}
