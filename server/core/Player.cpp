#include "server/core/Player.h"

namespace Server {

JSON_FIELDS(Player, JSON_KEYS(Player, Name, Email, AvatarId, CreatedAt, Coins, Gems, Level, Xp, VipPoints, HighestWin,
                              HourlyBonusStep, HourlyBonusAt, StoreBonusAt, Machine, Preferences, Features))

}
