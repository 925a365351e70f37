// The game's texts in the player's language.
#include "server/core/Game.h"

namespace Server {

namespace {

void TellTexts(Request& request) {
    // A language for which the facts hold no texts gets the English ones, written out as JSON
    // text.
    JsonView texts = request.game.Facts("localization"), own = texts[request.Text("language_code")];
    request.Answer(KeyValueObject().Put("localization_data", (own.Exists() ? own : texts["en"]).Write()));
}

const Commands commands{{"GET_LOCALIZATION", TellTexts}};

}

}
