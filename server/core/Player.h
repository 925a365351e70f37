// What the server keeps of one player: a row of its own.
#pragma once

#include "runtime/data/JsonFields.h"
#include "runtime/data/OrderedMap.h"

#include <string>
#include <string_view>

namespace Server {

using namespace Runtime;

inline constexpr int64_t Never = INT64_MAX;

struct Player {
    int64_t Id = 0;
    std::string Name, Email;
    int AvatarId = 1;
    int64_t CreatedAt = 0; // times are seconds since 1970

    int64_t Coins = 0, Gems = 0;
    int64_t Level = 1;
    int64_t Xp = 0; // since this level began
    int64_t VipPoints = 0;
    int64_t HighestWin = 0;

    int64_t Machine = 0; // whose room holds the player; 0: none
    OrderedMap<std::string, bool> Preferences;
    OrderedMap<std::string, Json> Features;  // what each feature remembers
    OrderedMap<std::string, int64_t> Alarms; // when each one rings: see Schedule.h

    int64_t NextAlarm() const;

    template <class T>
    T Recall(std::string_view feature) const {
        auto found = Features.find(feature);
        return found == Features.end() ? T() : FromJson<T>(found->second);
    }
    template <class T>
    void Remember(std::string_view feature, const T& state) {
        Features[std::string(feature)] = ToJson(state);
    }
};

}
