// Players are asked what they think of the game. Who was offered a bonus and goes on to the store gets it, once.
#include "server/core/Game.h"

namespace Server {

struct RateUsState {
    // TellBonus sets the first, TakeRating the second; neither is ever taken back.
    bool IsOffered = false, IsPaid = false;
};
JSON_FIELDS(RateUsState, JSON_KEYS(RateUsState, IsOffered, IsPaid))

namespace {

const PlayerRecord<RateUsState> Kept{"rateus", AddUp};

int64_t Bonus(Game& game) {
    return game.Facts("rateus")["bonus"].Integer();
}

void TellEligible(Request& request, KeyValueObject& login) {
    login.Put("rate_us_bonus", !request.player.Recall(Kept).IsPaid);
}

// Noting the offer is what lets TakeRating pay later. Somebody already paid is told 0.
void TellBonus(Request& request) {
    auto state = request.player.Recall(Kept);
    state.IsOffered = true;
    request.player.Remember(Kept, state);
    request.Answer(KeyValueObject().Put("rate_us_bonus", state.IsPaid ? 0 : Bonus(request.game)));
}

// Pays only if the client says that the player went to the store, the bonus was offered and it is
// still unpaid. IsPaid is stored along with the payment, so a repeated RATE brings nothing.
void TakeRating(Request& request) {
    auto state = request.player.Recall(Kept);
    const bool* wentToStore = request.parameters.Get<bool>("wentToStore");
    if (!wentToStore || !*wentToStore || !state.IsOffered || state.IsPaid) return;
    state.IsPaid = true;
    request.player.Remember(Kept, state);
    request.player.Coins += Bonus(request.game);
}

const LoginPart login{TellEligible};
const Commands commands{{"GET_RATE_US_BONUS", TellBonus}, {"RATE", TakeRating}};

}

}
