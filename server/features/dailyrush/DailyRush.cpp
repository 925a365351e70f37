// The missions of the day.
#include "server/core/Game.h"

namespace Server {

namespace {

void TellMissions(Request& request) {
    request.Answer(KeyValueObject().Put("dailyRushInfo", KeyValueObject()));
}

const Commands commands{{"GET_DAILY_RUSH_INFO", TellMissions}};

}

}
