// Coins that wait under a key until the client collects them with "COLLECT_BONUS".
#pragma once

#include "server/core/Player.h"

namespace Server {

void PromiseBonus(Player& player, const std::string& key, int64_t coins);
int64_t PromisedBonus(const Player& player, const std::string& key); // 0 once it is collected
int64_t TakeBonus(Player& player, const std::string& key);           // which is no longer promised

}
