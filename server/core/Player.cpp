/*
 * Turns players into JSON and back, and joins two players into one. Each PlayerRecord declares how
 * its record is joined; JoinRecords runs that for what the guest has, then takes over alarms, and
 * pays what is owed last.
 */
#include "server/core/Game.h"

namespace Runtime {

template <>
struct ValueTraits<Server::PlayerRecords> {
    using All = ValueTraits<OrderedMap<std::string, Json>>;
    static void Read(void* value, JsonView json, JsonReader& reader) {
        All::Read(&static_cast<Server::PlayerRecords*>(value)->_all, json, reader);
    }
    static bool Write(const void* value, Json& out, JsonMembers members) {
        return All::Write(&static_cast<const Server::PlayerRecords*>(value)->_all, out, members);
    }
};

}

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
    // Without alarms this stays, later than any real time.
    int64_t next = Never;
    for (auto& [name, time] : Alarms)
        next = std::min(next, time);
    return next;
}

std::vector<std::string> Player::Which(std::string_view record) const {
    std::vector<std::string> which;
    for (auto& [name, state] : Features._all)
        if (name.starts_with(record)) which.push_back(name.substr(record.size()));
    return which;
}

void Merge::Declare(const std::string& record, std::function<void(Merge&)> join) {
    // Which() goes by the beginning of names, so "tower" would also catch the records of "tower2".
    for (auto& [known, _] : JoinTable()) // what follows the name tells several of one kind apart
        if (known.starts_with(record) || record.starts_with(known))
            throw std::logic_error("records with one name: " + known + ", " + record);
    JoinTable().emplace(record, std::move(join));
}

void Merge::JoinRecords() {
    // Records that only the account has are not visited and stay as they are.
    for (auto& [record, join] : JoinTable())
        for (const std::string& one : guest.Which(record)) {
            which = one;
            join(*this);
        }
    // An alarm the account already has wins, which is why a join erases it first when the guest's
    // record goes on.
    for (auto& [name, time] : guest.Alarms)
        account.Alarms.emplace(name, time);
    Visitor absent{.player = account.Id};
    const KeyValueObject nothing;
    Request request(game, absent, account, "", nothing);
    for (auto& pay : owed)
        pay(request);
}

// {"a": 2} and {"a": 5, "b": 1} give {"a": 7, "b": 1} when adding up, otherwise {"a": 5, "b": 1}.
// Text stays as kept has it.
Json Merge::Join(JsonView kept, JsonView other, bool addsUp) {
    const auto number = [addsUp](auto one, auto two) { return Json::Of(addsUp ? one + two : std::max(one, two)); };
    if (!kept.Exists() || kept.IsNull()) return Json(other);
    if (kept.IsInteger()) return number(kept.Integer(), other.Integer());
    if (kept.IsNumber()) return number(kept.Number(), other.Number());
    if (kept.IsBool()) return Json::Of(kept.Bool() || other.Bool());
    Json both(kept);
    if (kept.IsObject() && other.IsObject())
        for (auto& [key, value] : other.Entries())
            both.Set(key, Join(kept[key], value, addsUp));
    // Duplicates stay: [1, 2] and [2] give [1, 2, 2].
    if (kept.IsArray() && other.IsArray())
        for (auto& [none, value] : other.Entries())
            both.Add(Json(value));
    return both;
}

}
