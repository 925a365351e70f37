#include "server/features/profile/Progress.h"

#include "server/core/Orders.h"

namespace Server {

namespace {

int64_t XpForLevel(Game& game, const Player& player) {
    return std::max<int64_t>(game.Facts("economy")["levels"]["xp"].Integer(1) * player.Level, 1);
}

// Enough for one more level, for everybody who is there.
void LevelUp(OrderCall& call) {
    call.game.ActForEverybodyThere([](Request& request) {
        auto [game, player] = std::tie(request.game, request.player);
        AddXp(request, XpForLevel(game, player) - player.Xp);
        request.Push("PARSE_XP_UPDATE", KeyValueObject().Put("xp_percentage", XpPercentage(game, player)));
    });
}

const Orders orders{
    {"levelUp", LevelUp},
};

}

int XpPercentage(Game& game, const Player& player) {
    return int(player.Xp * 100 / XpForLevel(game, player));
}

void AddXp(Request& request, int64_t xp) {
    Player& player = request.player;
    JsonView levels = request.game.Facts("economy")["levels"];
    KeyValueArray gained;
    for (player.Xp += xp; player.Xp >= XpForLevel(request.game, player); ++player.Level) {
        player.Xp -= XpForLevel(request.game, player);
        const int64_t coins = levels["coins"].Integer() * (player.Level + 1);
        player.Coins += coins;
        player.VipPoints += levels["vip"].Integer();
        gained.push_back(
            KeyValueObject().Put("lvl", player.Level + 1).Put("coins", coins).Put("vip", levels["vip"].Integer()));
    }
    if (gained.empty()) return;
    request.Push("LVL_UP", KeyValueObject()
                               .Put("tier", TiersOf(request.game, player).current["id"].Integer())
                               .Put("lvlUp", player.Level)
                               .Put("levels", std::move(gained))
                               .Put("updatedBets", Bets(request.game, player)));
}

KeyValueObject Bets(Game& game, const Player& player) {
    JsonView all = game.Facts("economy")["bets"], best = all[0];
    for (std::size_t i = 0; i < all.Count(); ++i)
        if (all[i]["level"].Integer() <= player.Level) best = all[i];
    std::vector<double> bets;
    for (std::size_t i = 0; i < best["steps"].Count(); ++i)
        bets.push_back(best["steps"][i].Number());
    return KeyValueObject().Put("bets", std::move(bets)).Put("recommendedBet", best["recommended"].Number());
}

Tiers TiersOf(Game& game, const Player& player) {
    JsonView all = game.Facts("economy")["tiers"];
    std::size_t current = 0;
    while (current + 1 < all.Count() && all[current + 1]["vipPoints"].Integer() <= player.VipPoints)
        ++current;
    return {all[current], all[std::min(current + 1, all.Count() - 1)]};
}

}
