#include "server/features/bonuscodes/BonusCodes.h"

#include "server/features/accounts/Accounts.h"
#include "server/features/inbox/Inbox.h"

namespace Server {

namespace {

constexpr std::string_view Feature = "bonuscodes";
using Promised = OrderedMap<std::string, int64_t>; // coins by key

void PayBonus(Request& request) {
    auto promised = request.player.Recall<Promised>(Feature);
    auto bonus = promised.find(request.Text("key"));
    if (bonus == promised.end()) return request.Answer(KeyValueObject().Put("success", false));
    const int64_t coins = bonus->second;
    promised.erase(bonus);
    request.player.Remember(Feature, promised);
    request.player.Coins += coins;
    request.Answer(KeyValueObject()
                       .Put("success", true)
                       .Put("balance", double(request.player.Coins))
                       .Put("bonus_coins", double(coins)));
    RefreshInbox(request);
}

void KeepPromises(Game&, Player& account, const Player& guest) {
    auto promised = account.Recall<Promised>(Feature);
    for (auto& [key, coins] : guest.Recall<Promised>(Feature))
        promised[key] += coins;
    account.Remember(Feature, promised);
}

const Commands commands{{"COLLECT_BONUS", PayBonus}};
const MergePart merge{KeepPromises};

}

void PromiseBonus(Player& player, const std::string& key, int64_t coins) {
    auto promised = player.Recall<Promised>(Feature);
    promised[key] = coins;
    player.Remember(Feature, promised);
}

void LeaveBonus(Player& account, const Player& guest, const std::string& key) {
    if (const int64_t left = PromisedBonus(guest, key)) PromiseBonus(account, key, PromisedBonus(account, key) - left);
}

int64_t PromisedBonus(const Player& player, const std::string& key) {
    return player.Recall<Promised>(Feature)[key];
}

}
