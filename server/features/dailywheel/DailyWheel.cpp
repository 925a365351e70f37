// A spin a day for coins and gems. Days in a row add a percentage, and the month's gems a multiplier.
#include "server/features/dailywheel/DailyWheel.h"

#include "server/core/Orders.h"
#include "server/core/Schedule.h"
#include "server/features/profile/Profile.h"
#include "server/features/profile/Progress.h"

namespace Server {

// NextAt decides when the wheel may be spun again, SpunAt how long the streak lasts. Streak and
// Gems may be out of date as stored, so read them through Current.
struct DailyWheelRecord {
    int64_t SpunAt = 0, NextAt = 0;
    int64_t Streak = 0;          // spins in a row
    int64_t Gems = 0, Month = 0; // of that month
    Json Result;                 // of the last spin, for whom it has not reached
};
JSON_FIELDS(DailyWheelRecord, JSON_KEYS(DailyWheelRecord, SpunAt, NextAt, Streak, Gems, Month, Result))

namespace {

constexpr std::string_view Feature = "dailywheel";
constexpr int64_t RepeatedWithin = 10 * Minute;

JsonView Facts(Game& game) {
    return game.Facts(std::string(Feature));
}

// Numbers the months without a gap over the turn of the year: December 2023 is 2023 * 12 + 12 =
// 24288, January 2024 is 24289. The month changes by UTC.
int64_t MonthOf(int64_t time) {
    using namespace std::chrono;
    const year_month_day date(floor<days>(sys_seconds(seconds(time))));
    return int(date.year()) * 12 + unsigned(date.month());
}

// Without a streak it is counted from now, so the client is shown the full time.
int64_t StreakEnd(Game& game, const DailyWheelRecord& wheel) {
    return (wheel.Streak > 0 ? wheel.SpunAt : game.Now()) + Facts(game)["streakHours"].Integer() * Hour;
}

// Ends a streak that has run out and empties the gems of another month. It works on a copy, so the
// caller has to store the result if it is to last.
DailyWheelRecord Current(Game& game, DailyWheelRecord wheel) {
    if (game.Now() >= StreakEnd(game, wheel)) wheel.Streak = 0;
    if (std::exchange(wheel.Month, MonthOf(game.Now())) != MonthOf(game.Now())) wheel.Gems = 0;
    return wheel;
}

double LastSpin(Game&, const DailyWheelRecord& wheel) {
    return double(wheel.SpunAt);
}

void TakeBetter(Merge& merge, DailyWheelRecord& kept, DailyWheelRecord& other) {
    using Wheel = DailyWheelRecord;
    // Both are brought up to date first, or an ended streak or last month's gems could win below.
    // The later NextAt wins as well, so joining two records does not shorten the wait.
    kept = Current(merge.game, kept);
    other = Current(merge.game, other);
    for (auto better : {&Wheel::NextAt, &Wheel::Streak, &Wheel::Gems})
        kept.*better = std::max(kept.*better, other.*better);
}

const PlayerRecord<DailyWheelRecord> Kept{Feature, LastSpin, TakeBetter};

std::vector<double> Numbers(Game& game, std::string_view name) {
    return FromJson<std::vector<double>>(Facts(game)[name]);
}

std::vector<double> CoinPrizes(Game& game, const Player& player) {
    auto prizes = Numbers(game, "coins");
    for (double& prize : prizes)
        prize = std::round(prize * Benefit(game, player, "dailyWheel") / 100) * 100;
    return prizes;
}

// The index of the multiplier reached, rounded down and held at the last. With 5 multipliers and a
// target of 100, 60 gems give 60 * 4 / 100 = 2, and 100 or more give 4. The target must not be 0.
int64_t GemStep(Game& game, int64_t gems) {
    const auto last = int64_t(Facts(game)["gemMultipliers"].Count()) - 1;
    return std::min(gems * last / Facts(game)["gemTarget"].Integer(), last);
}

KeyValueObject WithGems(Game& game, const DailyWheelRecord& wheel) {
    return KeyValueObject()
        .Put("bolt_amount", wheel.Gems)
        .Put("bolt_target", Facts(game)["gemTarget"].Integer())
        .Put("bolt_bonus_index", GemStep(game, wheel.Gems));
}

KeyValueObject Wheel(Game& game, const Player& player) {
    const DailyWheelRecord wheel = Current(game, player.Recall(Kept));
    return WithGems(game, wheel)
        .Put("time_to_bonus", game.SecondsUntil(wheel.NextAt) * 1000)
        .Put("time_left", game.SecondsUntil(StreakEnd(game, wheel)) * 1000)
        .Put("coin_rewards", CoinPrizes(game, player))
        .Put("bolt_rewards", Numbers(game, "gems"))
        .Put("bolt_multipliers", Numbers(game, "gemMultipliers"))
        .Put("hourly_streak_multipliers", Numbers(game, "streakPercent"))
        .Put("hourly_streak_bonus_index", wheel.Streak);
}

void TellWheel(Request& request) {
    request.Answer(Wheel(request.game, request.player));
}

void Spin(Request& request) {
    auto [game, player] = std::tie(request.game, request.player);
    DailyWheelRecord wheel = Current(game, player.Recall(Kept));
    // Whoever asks again within ten minutes of the spin gets the same result once more, without
    // being paid again. Later requests get the error until the wait is over.
    if (game.Now() < wheel.NextAt)
        return request.Answer(game.Now() < wheel.SpunAt + RepeatedWithin
                                  ? KeyValueObject::FromJson(wheel.Result)
                                  : KeyValueObject().Put("error", "the wheel has been spun"));
    const auto coins = CoinPrizes(game, player), gems = Numbers(game, "gems"), percent = Numbers(game, "streakPercent");
    const int64_t coinSlice = game.Random(0, std::ssize(coins) - 1), gemSlice = game.Random(0, std::ssize(gems) - 1);
    // Added before the multiplier is looked up, so the gems of this spin already count for it.
    wheel.Gems += int64_t(gems[gemSlice]);
    const double prize = coins[coinSlice];
    // Only what the multiplier adds to the prize. A prize of 2000 with a multiplier of 1.5 gives
    // 1000 here, 20 percent for the streak gives 400, and the total is 3400.
    const auto forGems = int64_t(prize * (Numbers(game, "gemMultipliers")[GemStep(game, wheel.Gems)] - 1));
    // The streak is the one before this spin: the first spin in a row adds nothing, the second
    // takes the first percentage.
    const auto forStreak = int64_t(wheel.Streak == 0 ? 0 : prize * percent[wheel.Streak - 1] / 100);
    const int64_t total = int64_t(prize) + forGems + forStreak;
    KeyValueObject result = WithGems(game, wheel);
    result.Put("cash_winning_index", coinSlice)
        .Put("bolt_winning_index", gemSlice)
        .Put("hourly_bonus", forStreak)
        .Put("bolt_bonus", forGems)
        .Put("total_cash_win", total);

    player.Coins += total;
    // Held at the number of percentages, so that Streak - 1 remains a valid index at the next
    // spin.
    wheel.Streak = std::min<int64_t>(wheel.Streak + 1, std::ssize(percent));
    wheel.SpunAt = game.Now();
    wheel.NextAt = game.Now() + Facts(game)["hours"].Integer() * Hour;
    wheel.Result = result.ToJson();
    player.Remember(Kept, wheel);
    request.Answer(std::move(result));
}

// A spin that was possible still is.
void KeepStreak(Request& request, KeyValueObject&) {
    auto wheel = request.player.Recall(Kept);
    const int64_t possible = request.game.Now() - Facts(request.game)["hours"].Integer() * Hour;
    // SpunAt only moves forward, and no further than one full wait before now. With a wait of 24
    // hours, at hour 100 it reaches hour 76 at most. NextAt stays as it is.
    wheel.SpunAt = std::max(wheel.SpunAt, std::min(AtLatest(request, wheel.SpunAt), possible));
    request.player.Remember(Kept, wheel);
}

void EndWait(OrderCall& call) {
    call.game.ActForEverybodyThere(EndDailyWheelsRest);
}

const Commands commands{{"GET_HOURLY_WHEEL", TellWheel}, {"SPIN_HOURLY_WHEEL", Spin}};
const LoginPart login{KeepStreak};
const Orders orders{{"dailyWheel", EndWait}};

}

// Only the wait is lifted. Streak and gems go on as they were, and the push shows the wheel ready.
void EndDailyWheelsRest(Request& request) {
    auto wheel = Current(request.game, request.player.Recall(Kept));
    wheel.NextAt = 0;
    request.player.Remember(Kept, wheel);
    request.Push("GET_HOURLY_WHEEL", Wheel(request.game, request.player));
}

}
