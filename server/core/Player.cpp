#include "server/core/Player.h"

namespace Server {

JSON_FIELDS(Player, JSON_KEYS(Player, Name, Email, AvatarId, CreatedAt, Coins, Gems, Level, Xp, VipPoints, HighestWin,
                              Machine, Preferences, Features, Alarms))

int64_t Player::NextAlarm() const {
    int64_t next = Never;
    for (auto& [name, time] : Alarms)
        next = std::min(next, time);
    return next;
}

}
