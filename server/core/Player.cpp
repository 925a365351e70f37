#include "server/core/Player.h"

#include <map>

namespace Server {

JSON_FIELDS(Player, JSON_KEYS(Player, Name, Email, AvatarId, CreatedAt, Coins, Gems, Level, Xp, VipPoints, HighestWin,
                              Machine, Preferences, Features, Alarms))

namespace {

std::map<std::string, std::function<void(Merge&)>>& JoinTable() {
    static std::map<std::string, std::function<void(Merge&)>> table;
    return table;
}

}

int64_t Player::NextAlarm() const {
    int64_t next = Never;
    for (auto& [name, time] : Alarms)
        next = std::min(next, time);
    return next;
}

void Merge::Declare(const std::string& record, std::function<void(Merge&)> join) {
    if (!JoinTable().emplace(record, std::move(join)).second) throw std::logic_error("two records " + record);
}

void Merge::JoinRecords() {
    for (auto& [name, state] : guest.Features) {
        auto record = JoinTable().upper_bound(name); // the one after it
        if (record == JoinTable().begin() || !name.starts_with((--record)->first)) continue;
        which = name.substr(record->first.size());
        record->second(*this);
    }
    for (auto& [name, time] : guest.Alarms)
        account.Alarms.emplace(name, time);
}

Json Merge::Join(JsonView kept, JsonView other, bool addsUp) {
    const auto number = [addsUp](auto one, auto two) { return Json::Of(addsUp ? one + two : std::max(one, two)); };
    if (!kept.Exists() || kept.IsNull()) return Json(other);
    if (kept.IsInteger()) return number(kept.Integer(), other.Integer());
    if (kept.IsNumber()) return number(kept.Number(), other.Number());
    if (kept.IsBool()) return Json::Of(kept.Bool() || other.Bool());
    Json both(kept);
    for (auto& [key, value] : other.Entries())
        if (kept.IsObject())
            both.Set(key, Join(kept[key], value, addsUp));
        else
            both.Add(Json(value));
    return both;
}

}
