#include "server/features/bonuscodes/BonusCodes.h"

#include "server/features/inbox/Inbox.h"

namespace Server {

namespace {

using Promised = OrderedMap<std::string, int64_t>; // coins by key
const PlayerRecord<Promised> Kept{"bonuscodes", TakeLarger};

void PayBonus(Request& request) {
    auto promised = request.player.Recall(Kept);
    auto bonus = promised.find(request.Text("key"));
    if (bonus == promised.end()) return request.Answer(KeyValueObject().Put("success", false));
    const int64_t coins = bonus->second;
    promised.erase(bonus);
    request.player.Remember(Kept, promised);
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
    promised[key] = coins;
    player.Remember(Kept, promised);
}

int64_t PromisedBonus(const Player& player, const std::string& key) {
    return player.Recall(Kept)[key];
}

}
