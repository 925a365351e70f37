// Which features the server puts before its players unasked: at a login, in a spin, or when their time has come. A
// feature asks before it does so, and answers its own commands either way.
//
//     if (!Offers(request.game, "royalchests")) return;
//
//     curl localhost:PORT/control/offer -d '{"royalchests": false, "lottery": true}'
#pragma once

#include "server/core/Game.h"

namespace Server {

// What the last order said of it; without one, Settings::offersFeatures.
bool Offers(Game& game, std::string_view feature);

}
