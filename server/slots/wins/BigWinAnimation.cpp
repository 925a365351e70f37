// A machine's own animation for a spin that pays many times the bet.
#include "server/slots/Mechanics.h"

namespace Server::Slots {

void AddBigWinAnimation(Mode& mode) {
    JsonView keys = mode.math["big_win"];
    if (!keys.IsObject()) return;
    mode.Add(Stage::Keep, [keys, least = mode.Number(keys, "least", 1, 1'000'000)](Spin& spin) {
        if (spin.game.coins_won >= least * spin.play.bet) spin.game.bigwin_animation.emplace(keys["bigwin_animation"]);
    });
}

}
