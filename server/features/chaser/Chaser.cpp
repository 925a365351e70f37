// The chaser bonus.
#include "server/core/Game.h"

namespace Server {

namespace {

void TellChaserBonus(Request& request) {
    request.Answer(KeyValueObject().Put("chaserBonusInfo", KeyValueObject()));
}

const Commands commands{{"GET_CHASER_BONUS_INFO", TellChaserBonus}};

}

}
