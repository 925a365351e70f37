/*
 * Turns experience into levels, pays for them, and works out the bets, tiers and benefits that
 * depend on level and VIP points. AddXp is the way in: it calls GainLevel once per level reached,
 * lets the features add to the news, and pushes a single LVL_UP for all of them. Player.Xp holds
 * only what was gathered since the last level, not a total. The amounts come from the economy
 * facts, whose lists of bets and tiers have to be in rising order.
 */
#include "server/features/profile/Progress.h"

#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/features/profile/Profile.h"
#include "server/slots/Machines.h"

#include <cmath>

namespace Server {

namespace {

constexpr std::string_view Feature = "levelup";

// With 50 per level, level 4 needs 200. The result is at least 1, without which XpPercentage could
// divide by 0 and the loop in AddXp might not end.
int64_t XpForLevel(Game& game, const Player& player) {
    return std::max<int64_t>(game.Facts("economy")["levels"]["xp"].Integer(1) * player.Level, 1);
}

// Looks through the first lobby only, for a tile of exactly this level whose machine exists. The
// first one found wins; with none the name is empty.
std::string MachineOfLevel(Game& game, int64_t level) {
    for (auto& [number, column] : game.Facts("lobbies")["lobbies"][0]["tiles_config"].Entries())
        for (auto& [row, tile] : column.Entries())
            if (tile["level"].Integer() == level && FindMachine(game, tile["id"].Integer()))
                return std::string(tile["clientName"].Text());
    return {};
}

// What leads to popups and buttons.
void Celebrate(Game& game, Player& player, KeyValueObject& level) {
    JsonView economy = game.Facts("economy");
    // A count of 0 means never, and is tested first because the remainder of a division by 0 is
    // undefined. With 5 it holds at levels 5, 10, 15.
    auto isEvery = [&](JsonView count) { return count.Integer() > 0 && player.Level % count.Integer() == 0; };
    const int64_t vip = Improved(game, player, "vipPoints", economy["levels"]["vip"]);
    // These points may reach a new tier. The coins of this level were reckoned before, so the
    // better tier counts from the next level on, even within the same AddXp.
    player.VipPoints += vip;
    level.Put("vip", vip)
        .Put("popup", isEvery(economy["levels"]["popupEvery"]))
        .Put("machine", MachineOfLevel(game, player.Level));
    for (auto& [name, benefit] : economy["levelBenefits"].Entries()) {
        const std::string_view rival = benefit["unless"].Text();
        // A benefit with a rival under "unless" is told only while that rival is not offered.
        // "told" is the key under which the client gets it.
        level.Put(benefit["told"].Text(), isEvery(benefit["every"]) && (rival.empty() || !Offers(game, rival)));
    }
}

KeyValueObject GainLevel(Game& game, Player& player) {
    const JsonView facts = game.Facts("economy")["levels"];
    // Taken before the level goes up, because the need grows with it.
    const int64_t xp = XpForLevel(game, player);
    const double share = facts["betShare"].Number() * double(xp * facts["coinsForXp"].Integer());
    player.Xp -= xp;
    ++player.Level;
    // The larger of a fixed sum and a share of what the level's experience is worth in coins. With
    // a share of 0.1, 200 xp and 10 coins for each, that is 200; against a fixed 500 the 500 wins,
    // and a benefit of 1.2 makes it 600. The benefit is already that of the new level.
    const int64_t coins =
        std::llround(std::max(facts["coins"].Number(), share) * Benefit(game, player, "levelUpBonus"));
    player.Coins += coins;
    // The 0 stands when the feature is not offered and Celebrate does not run.
    auto level = KeyValueObject().Put("lvl", player.Level).Put("coins", coins).Put("vip", int64_t(0));
    if (Offers(game, Feature)) Celebrate(game, player, level);
    return level;
}

void AddLevels(Request& request, int count) {
    auto [game, player] = std::tie(request.game, request.player);
    // What the player already has is taken off. At 50 per level, level 4 with 30 xp and a count of
    // 2 needs 200 + 250 - 30 = 420, and ends at level 6 with 0. The loop raises a copy, so that
    // its limit stays put.
    int64_t xp = -player.Xp;
    for (Player later = player; later.Level < player.Level + count; ++later.Level)
        xp += XpForLevel(game, later);
    AddXp(request, xp);
    request.Push("PARSE_XP_UPDATE", KeyValueObject().Put("xp_percentage", XpPercentage(game, player)));
}

// {"count": 2}: so many more levels, for everybody who is there.
void LevelUp(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) { AddLevels(request, call.Count()); });
}

// A level whose points reach the next tier.
void TierUp(OrderCall& call) {
    call.game.ActForEverybodyThere([](Request& request) {
        const int64_t needed = TiersOf(request.game, request.player).next["vipPoints"].Integer();
        // One point short, so the level's own points have to bring the last one. In the highest
        // tier the next is the current one, and the larger value keeps the player's points as they
        // are.
        request.player.VipPoints = std::max(request.player.VipPoints, needed - 1);
        AddLevels(request, 1);
    });
}

void EditUserData(Request& request) {
    constexpr int64_t HighestLevel = 100'000;
    Player& player = request.player;
    // The level is set first, as the highest xp allowed depends on it. Staying 1 below the need
    // keeps a level-up from being due.
    player.Level = std::clamp<int64_t>(request.Number("level", player.Level), 1, HighestLevel);
    player.Xp = std::clamp<int64_t>(request.Number("xp", player.Xp), 0, XpForLevel(request.game, player) - 1);
    player.Coins = std::max<int64_t>(request.Number("balance", player.Coins), 0);
}

const Orders orders{{"levelUp", LevelUp}, {"tierUp", TierUp}};
const Commands commands{{"EDIT_USER_DATA", ForTesters<EditUserData>}};

}

int XpPercentage(Game& game, const Player& player) {
    // Rounded down: 199 of 200 is 99, so 100 does not show before the level is reached.
    return int(player.Xp * 100 / XpForLevel(game, player));
}

void AddXp(Request& request, int64_t xp) {
    auto [game, player] = std::tie(request.game, request.player);
    const int64_t before = player.Level;
    KeyValueArray gained;
    // The need is asked for again in each round, since GainLevel has raised the level and taken
    // its xp off.
    for (player.Xp += xp; player.Xp >= XpForLevel(game, player);)
        gained.push_back(GainLevel(game, player));
    if (gained.empty()) return;
    auto news = KeyValueObject()
                    .Put("tier", TiersOf(game, player).current["id"].Integer())
                    .Put("lvlUp", player.Level)
                    .Put("levels", std::move(gained))
                    .Put("updatedBets", Bets(game, player));
    // The features get the level before the first gain, so they can judge a jump over several
    // levels at once. Coins are already paid by now, and the bets above reckon with them.
    if (Offers(game, Feature)) LevelUpPart::RunAll(request, before, news);
    request.Push("LVL_UP", std::move(news));
}

KeyValueObject Bets(Game& game, const Player& player) {
    JsonView economy = game.Facts("economy"), all = economy["bets"], best = all[0];
    // The last entry whose level is reached wins, and the first one serves if none is.
    for (std::size_t i = 0; i < all.Count(); ++i)
        if (all[i]["level"].Integer() <= player.Level) best = all[i];
    auto bets = FromJson<std::vector<double>>(best["steps"]);
    // With 500 recommended, 20000 coins and 100 spins in the balance, the limit is 200. Of the
    // bets 50, 100 and 250 that picks 100; if all are above the limit, the first is recommended.
    // The steps must not be empty.
    const double most =
        std::min(best["recommended"].Number(), double(player.Coins) / economy["spinsInBalance"].Number(1));
    double recommended = bets.front();
    for (double bet : bets)
        if (bet <= most) recommended = bet;
    return KeyValueObject().Put("bets", std::move(bets)).Put("recommendedBet", recommended);
}

Tiers TiersOf(Game& game, const Player& player) {
    JsonView all = game.Facts("economy")["tiers"];
    std::size_t current = 0;
    // Climbs while the next tier is within reach; the bound on the index keeps it from reading
    // past the last one.
    while (current + 1 < all.Count() && all[current + 1]["vipPoints"].Integer() <= player.VipPoints)
        ++current;
    return {all[current], all[std::min(current + 1, all.Count() - 1)]};
}

// A tier's id minus 1 is its place in the list, so ids have to start at 1. With 1.5 for the tier
// and a step of 0.02 every 10 levels, level 35 has 3 steps: 1.5 * 1.06 = 1.59. A name without tier
// values counts as 1 there.
double Benefit(Game& game, const Player& player, std::string_view name) {
    JsonView economy = game.Facts("economy"), byLevel = economy["levelBenefits"][name];
    const auto tier = std::size_t(TiersOf(game, player).current["id"].Integer() - 1);
    const int64_t steps = player.Level / std::max<int64_t>(byLevel["every"].Integer(), 1);
    return economy["tierBenefits"][name][tier].Number(1) * (1 + double(steps) * byLevel["step"].Number());
}

int64_t Improved(Game& game, const Player& player, std::string_view benefit, JsonView amount) {
    return std::llround(amount.Number() * Benefit(game, player, benefit));
}

}
