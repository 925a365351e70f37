// Coins that come every hour, more with each step, and then a scratch card.
#include "server/core/Orders.h"
#include "server/features/dailywheel/DailyWheel.h"
#include "server/features/profile/Profile.h"
#include "server/features/profile/Progress.h"
#include "server/features/scratchcard/ScratchCards.h"

namespace Server {

// Step is the index of the next amount in "coins"; one past the last stands for the card. NextAt 0
// is due at once.
struct HourlyBonusRecord {
    int Step = 0;
    int64_t NextAt = 0;
};
JSON_FIELDS(HourlyBonusRecord, JSON_KEYS(HourlyBonusRecord, Step, NextAt))

namespace {

constexpr std::string_view Feature = "hourlybonus";
const PlayerRecord<HourlyBonusRecord> Kept{Feature, TakeLarger};

// Asked again before its time, it pays nothing and tells how long it takes. Clients do so after the card.
void PayBonus(Request& request) {
    auto [game, player] = std::tie(request.game, request.player);
    JsonView facts = game.Facts(std::string(Feature));
    auto bonus = player.Recall(Kept);
    int64_t coins = 0;
    if (game.Now() >= bonus.NextAt) {
        const auto step = std::size_t(bonus.Step);
        // With 5 amounts, steps 0 to 4 pay coins and step 5 deals the card, after which it starts
        // from 0 again. The comparison also catches a step left over from a longer list.
        const bool isCard = step >= facts["coins"].Count();
        // `step` was copied before this, so the payment below still uses the old one, while the
        // answer's hb_count tells the new one.
        bonus = {isCard ? 0 : bonus.Step + 1, game.Now() + facts["seconds"].Integer()};
        player.Remember(Kept, bonus);
        // The card goes out as a push, and this branch sends no answer of its own.
        if (isCard) return request.Push("COLLECT_SCRATCH_CARDS", TellScratchCard(player, DealScratchCard(request)));
        coins = std::llround(facts["coins"][step].Number() * Benefit(game, player, "hourlySpin"));
        player.Coins += coins;
    }
    request.Answer(KeyValueObject()
                       .Put("coinBonus", coins)
                       .Put("timeToNextBonus", game.SecondsUntil(bonus.NextAt))
                       .Put("hb_count", bonus.Step));
}

void AddToProfile(Game& game, const Player& player, KeyValueObject& profile) {
    const auto bonus = player.Recall(Kept);
    profile.Put("hb_time", game.SecondsUntil(bonus.NextAt)).Put("hb_count", bonus.Step);
}

void MakeDue(Request& request, std::optional<int64_t> step) {
    const int present = request.player.Recall(Kept).Step;
    const auto last = int64_t(request.game.Facts(std::string(Feature))["coins"].Count());
    // `last` itself is allowed, as it is the card's step. NextAt is left out and so 0, which ends
    // the wait.
    request.player.Remember(Kept, HourlyBonusRecord{int(std::clamp<int64_t>(step.value_or(present), 0, last))});
    request.Push("GET_USER_PROFILE", FullProfile(request.game, request.player));
}

// Without a "step" the player's present one stays; a given 0 goes back to the first amount.
void EndWait(OrderCall& call) {
    JsonView step = call.parameters["step"];
    call.game.ActForEverybodyThere(
        [step](Request& request) { MakeDue(request, step.Exists() ? std::optional(step.Integer()) : std::nullopt); });
}

void ResetBonuses(Request& request) {
    MakeDue(request, std::nullopt);
    EndDailyWheelsRest(request);
}

const Orders orders{{"hourlyBonus", EndWait}};
const Commands commands{{"COLLECT_HOURLY_BONUS", PayBonus}, {"RESET_LAST_COLLECTED_TIME", ForTesters<ResetBonuses>}};
const ProfilePart profile{AddToProfile};

}

}
