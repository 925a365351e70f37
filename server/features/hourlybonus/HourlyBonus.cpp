// Coins that come every hour, more with each step.
#include "server/features/profile/Profile.h"

namespace Server {

struct HourlyBonusRecord {
    int Step = 0;
    int64_t NextAt = 0;
};
JSON_FIELDS(HourlyBonusRecord, JSON_KEYS(HourlyBonusRecord, Step, NextAt))

namespace {

constexpr std::string_view Feature = "hourlybonus";

// Asked again before its time, it pays nothing and tells how long it takes.
void PayBonus(Request& request) {
    auto [game, player] = std::tie(request.game, request.player);
    JsonView facts = game.Facts(std::string(Feature));
    auto bonus = player.Recall<HourlyBonusRecord>(Feature);
    int64_t coins = 0;
    if (game.Now() >= bonus.NextAt) {
        coins = facts["coins"][std::size_t(bonus.Step)].Integer();
        player.Coins += coins;
        bonus = {(bonus.Step + 1) % int(facts["coins"].Count()), game.Now() + facts["seconds"].Integer()};
        player.Remember(Feature, bonus);
    }
    request.Answer(KeyValueObject()
                       .Put("coinBonus", coins)
                       .Put("timeToNextBonus", game.SecondsUntil(bonus.NextAt))
                       .Put("hb_count", bonus.Step));
}

void AddToProfile(Game& game, const Player& player, KeyValueObject& profile) {
    const auto bonus = player.Recall<HourlyBonusRecord>(Feature);
    profile.Put("hb_time", game.SecondsUntil(bonus.NextAt)).Put("hb_count", bonus.Step);
}

const Commands commands{{"COLLECT_HOURLY_BONUS", PayBonus}};
const ProfilePart profile{AddToProfile};

}

}
