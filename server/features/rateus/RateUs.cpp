// Players are asked what they think of the game.
#include "server/core/Game.h"

namespace Server {

namespace {

void TellBonus(Request& request) {
    request.Answer(KeyValueObject().Put("rate_us_bonus", request.game.Facts("rateus")["bonus"].Integer()));
}

void TakeRating(Request&) {}

const Commands commands{{"GET_RATE_US_BONUS", TellBonus}, {"RATE", TakeRating}};

}

}
