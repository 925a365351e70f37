/*
 * Keeps one amount of coins per key in the player's record: PromiseBonus writes it, PromisedBonus
 * reads it, and TakeBonus removes it so that PayBonus can add it to the balance.
 */
#include "server/features/bonuscodes/BonusCodes.h"

#include "server/features/inbox/Inbox.h"

namespace Server {

namespace {

using Promised = OrderedMap<std::string, int64_t>; // coins by key
const PlayerRecord<Promised> Kept{"bonuscodes", AddUp};

void PayBonus(Request& request) {
    const int64_t coins = TakeBonus(request.player, request.Text("key"));
    // An unknown key and one collected before both give 0, so a repeated request pays nothing.
    if (coins == 0) return request.Answer(KeyValueObject().Put("success", false));
    request.player.Coins += coins;
    request.Answer(KeyValueObject()
                       .Put("success", true)
                       .Put("balance", double(request.player.Coins))
                       .Put("bonus_coins", double(coins)));
    RefreshInbox(request);
}

const Commands commands{{"COLLECT_BONUS", PayBonus}};

}

void PromiseBonus(Player& player, const std::string& key, int64_t coins) {
    auto promised = player.Recall(Kept);
    // A second promise under the same key replaces the first amount and does not add to it.
    promised[key] = coins;
    player.Remember(Kept, promised);
}

int64_t PromisedBonus(const Player& player, const std::string& key) {
    return player.Recall(Kept)[key];
}

int64_t TakeBonus(Player& player, const std::string& key) {
    auto promised = player.Recall(Kept);
    const int64_t coins = promised[key];
    promised.erase(key);
    player.Remember(Kept, promised);
    return coins;
}

}
