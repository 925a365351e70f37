// The order "ftue" has the next login bring the first-time experience. Its bonus is what the player has already.
#include "server/core/Orders.h"

namespace Server {

namespace {

struct NextLogin {
    bool bringsFtue = false;
};

void TellTexts(Request& request, KeyValueObject& login) {
    if (!std::exchange(request.game.Shared<NextLogin>().bringsFtue, false)) return;
    login.Put("ftue", KeyValueObject::FromJson(request.game.Facts("ftue")).Put("welcomeBonus", request.player.Coins));
}

const LoginPart login{TellTexts};
const Orders orders{{"ftue", [](OrderCall& call) { call.game.Shared<NextLogin>().bringsFtue = true; }}};

}

}
