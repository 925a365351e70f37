// What the server keeps of one player: a row of its own. Features have records there, and say with each what becomes of
// two when two players become one:
//
//     const PlayerRecord<Tickets> Kept{"raffle", AddUp};
//     const PlayerRecord<Climb> Kept{"tower", HowHigh}; // double HowHigh(Game&, const Climb&): the higher one goes on
//
//     auto climb = player.Recall(Kept);
//     player.Remember(Kept, climb);
#pragma once

#include "runtime/data/JsonFields.h"
#include "runtime/data/OrderedMap.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Server {

using namespace Runtime;

inline constexpr int64_t Never = INT64_MAX;

class Game;
class Request;
template <class T>
class PlayerRecord;

// What features remember of a player, by the names of their records. Nobody else gets there.
class PlayerRecords {
    friend struct Player;
    friend struct ValueTraits<PlayerRecords>;
    OrderedMap<std::string, Json> _all;
};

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
    PlayerRecords Features;
    OrderedMap<std::string, int64_t> Alarms; // when each one rings: see Schedule.h

    int64_t NextAlarm() const;

    // One that exists several times is told apart by "which".
    template <class T>
    T Recall(const PlayerRecord<T>& record, std::string_view which = {}) const {
        auto found = Features._all.find(record.name + std::string(which));
        return found == Features._all.end() ? T() : FromJson<T>(found->second);
    }
    template <class T>
    void Remember(const PlayerRecord<T>& record, const T& state, std::string_view which = {}) {
        Features._all[record.name + std::string(which)] = ToJson(state);
    }
    template <class T>
    bool Has(const PlayerRecord<T>& record) const {
        return Features._all.contains(record.name);
    }
    std::vector<std::string> Which(std::string_view record) const; // of those that exist several times there are
};

// Two players become one.
struct Merge {
    Game& game;
    Player& account;        // goes on, and is paid what finds no room
    const Player& guest;    // whose game is being played
    std::string which = {}; // of a record that exists several times

    // What the other one still owes and only its feature can pay. It does so once all records are joined.
    std::vector<std::function<void(Request&)>> owed = {};

    void JoinRecords();
    static void Declare(const std::string& record, std::function<void(Merge&)> join);
    static Json Join(JsonView kept, JsonView other, bool addsUp);
};

// What the record that goes on can take over from the other one. With the first two, lists and maps hold what both did.
template <class T>
void AddUp(Merge&, T& kept, T& other) {
    kept = FromJson<T>(Merge::Join(ToJson(kept), ToJson(other), true));
}
template <class T>
void TakeLarger(Merge&, T& kept, T& other) { // of each two numbers
    kept = FromJson<T>(Merge::Join(ToJson(kept), ToJson(other), false));
}
template <class T>
void TakeNothing(Merge&, T&, T&) {}

template <class T>
class PlayerRecord {
public:
    using HowFar = double (*)(Game& game, const T& record); // 0 once it has run out
    using TakeOver = void (*)(Merge& merge, T& kept, T& other);

    // The further one goes on, with its alarm, and where none is further that of the game that is being played.
    PlayerRecord(std::string_view name, HowFar howFar, TakeOver takeOver = TakeNothing) : name(name) {
        Merge::Declare(this->name, [this, howFar, takeOver](Merge& merge) {
            T kept = merge.guest.Recall(*this, merge.which), other = merge.account.Recall(*this, merge.which);
            if (howFar(merge.game, other) > howFar(merge.game, kept))
                std::swap(kept, other);
            else if (merge.guest.Alarms.contains(this->name))
                merge.account.Alarms.erase(this->name);
            takeOver(merge, kept, other);
            merge.account.Remember(*this, kept, merge.which);
        });
    }
    PlayerRecord(std::string_view name, TakeOver takeOver) : PlayerRecord(name, NoneIsFurther, takeOver) {}

    const std::string name;

private:
    static double NoneIsFurther(Game&, const T&) { return 0; }
};

}
