// Other looks that features wear for a while.
#include "server/core/Game.h"

namespace Server {

namespace {

void TellThemes(Request& request) {
    request.Answer(KeyValueObject::FromJson(request.game.Facts("themes")));
}

const Commands commands{{"GET_FEATURES_THEMES", TellThemes}};

}

}
