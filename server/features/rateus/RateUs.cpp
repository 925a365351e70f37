// Players are asked what they think of the game. Who was offered a bonus and goes on to the store gets it, once.
#include "server/features/accounts/Accounts.h"

namespace Server {

struct RateUsState {
    bool IsOffered = false, IsPaid = false;
};
JSON_FIELDS(RateUsState, JSON_KEYS(RateUsState, IsOffered, IsPaid))

namespace {

constexpr std::string_view Feature = "rateus";

int64_t Bonus(Game& game) {
    return game.Facts("rateus")["bonus"].Integer();
}

void TellEligible(Request& request, KeyValueObject& login) {
    login.Put("rate_us_bonus", !request.player.Recall<RateUsState>(Feature).IsPaid);
}

void TellBonus(Request& request) {
    auto state = request.player.Recall<RateUsState>(Feature);
    state.IsOffered = true;
    request.player.Remember(Feature, state);
    request.Answer(KeyValueObject().Put("rate_us_bonus", state.IsPaid ? 0 : Bonus(request.game)));
}

void TakeRating(Request& request) {
    auto state = request.player.Recall<RateUsState>(Feature);
    const bool* wentToStore = request.parameters.Get<bool>("wentToStore");
    if (!wentToStore || !*wentToStore || !state.IsOffered || state.IsPaid) return;
    state.IsPaid = true;
    request.player.Remember(Feature, state);
    request.player.Coins += Bonus(request.game);
}

void CountBonus(Game& game, const Player& account, const Player& guest, int64_t& coins) {
    if (account.Recall<RateUsState>(Feature).IsPaid && guest.Recall<RateUsState>(Feature).IsPaid) coins += Bonus(game);
}

void KeepPaid(Game&, Player& account, const Player& guest) {
    auto state = account.Recall<RateUsState>(Feature);
    state.IsPaid |= guest.Recall<RateUsState>(Feature).IsPaid;
    account.Remember(Feature, state);
}

const LoginPart login{TellEligible};
const GivenTwicePart twice{CountBonus};
const MergePart merge{KeepPaid};
const Commands commands{{"GET_RATE_US_BONUS", TellBonus}, {"RATE", TakeRating}};

}

}
