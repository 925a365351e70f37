// What the handlers of commands work with: the player who asks, everybody who is there, and the game's data.
#pragma once

#include "server/core/Clock.h"
#include "server/core/Network.h"
#include "server/core/Parts.h"
#include "server/core/Players.h"
#include "server/core/Settings.h"

#include <any>
#include <deque>
#include <map>
#include <optional>
#include <random>
#include <typeindex>
#include <vector>

namespace Server {

// A connected client, and who plays there.
struct Visitor {
    std::shared_ptr<Connection> connection;
    int64_t player = 0; // 0: nobody has signed in
    std::string token;  // of this session
    int64_t machine = 0;
    int seat = 0;
    int64_t nextAlarm = Never; // of the player
};

struct Message {
    std::shared_ptr<Connection> to;
    std::string command;
    KeyValueObject parameters;
};

class Request;

class Game {
public:
    explicit Game(Settings settings);

    int64_t Now() const; // seconds since 1970; in a timed job, the time at which that was due
    int64_t SecondsUntil(int64_t time) const { return std::max<int64_t>(time - Now(), 0); }
    int64_t Random(int64_t least, int64_t most);
    std::mt19937_64& Chance() { return _random; }
    std::string RandomText();                        // nobody can guess it
    std::string File(const std::string& name) const; // of its data; empty when there is none
    JsonView Facts(const std::string& name);         // from NAME.json
    // What a feature keeps for all players together: in the database, or only while the server runs.
    template <class T>
    T Recall(std::string_view feature) {
        const std::string kept = players.LoadCommon(feature);
        return kept.empty() ? T() : FromJson<T>(JsonDocument(kept));
    }
    template <class T>
    void Remember(std::string_view feature, const T& state) {
        players.StoreCommon(feature, ToJson(state).View().Write());
    }
    // Goes through all that is kept under names that begin so. What is not wanted any more goes.
    template <class T>
    void Review(std::string_view beginning, const std::function<bool(T&)>& isWanted) {
        for (const std::string& name : players.CommonNames(beginning))
            if (auto state = Recall<T>(name); isWanted(state))
                Remember(name, state);
            else
                players.RemoveCommon(name);
    }
    template <class T>
    T& Shared() {
        auto& place = _shared[typeid(T)];
        if (!place.has_value()) place = T();
        return std::any_cast<T&>(place);
    }

    std::vector<Visitor*> InRoom(int64_t machine);
    Visitor* FindVisitor(int64_t player);

    // Does something for a player who has not asked, and stores the player; who is not there misses the pushes. Throws
    // for the player of a running request, whose own copy is stored later.
    using Action = std::function<void(Request&)>;
    void ActFor(int64_t player, const Action& action);
    void ActForEverybodyThere(const Action& action);
    void ActForAllOthers(const Request& request, const Action& action); // wherever they are
    void Run(Visitor& visitor, std::string_view command, const KeyValueObject& parameters, const Action& action);

    const Settings settings;
    std::string address; // "http://127.0.0.1:8470": below it lie the files of data/web
    Clock clock;
    Players players;
    std::vector<std::shared_ptr<Visitor>> visitors;

    // What happens once the running command, order or job has come to a good end.
    struct Outbox {
        std::vector<Message> messages;
        std::vector<Visitor*> kicks;
    } outbox;

private:
    friend class Schedule;
    std::optional<int64_t> _jobTime;
    std::vector<const Player*> _askers; // of the running requests
    std::map<std::string, Json> _facts;
    std::map<std::type_index, std::any> _shared;
    std::mt19937_64 _random;
};

// Reads a data file's text. What is wrong with it is told with the file's name.
template <class Read>
auto ReadFile(const std::string& name, Read read) {
    try {
        return read();
    } catch (const std::exception& slip) {
        throw std::runtime_error(name + ": " + slip.what());
    }
}

// One command of one player. What it changes and what it says happens together or, when its handler throws, not at all.
class Request {
public:
    Request(Game& game, Visitor& visitor, Player& player, std::string_view command, const KeyValueObject& parameters)
        : game(game), visitor(visitor), player(player), command(command), parameters(parameters) {}

    void Answer(KeyValueObject answer = {});                       // before all else that is said
    void Push(std::string_view command, KeyValueObject news = {}); // unasked
    void TellRoom(std::string_view command, KeyValueObject news);  // everybody else there

    std::string Text(std::string_view key) const; // empty when it is missing or of another kind
    int64_t Number(std::string_view key, int64_t fallback = 0) const;

    Game& game;
    Visitor& visitor;
    Player& player;
    const std::string command;
    const KeyValueObject& parameters;

    std::vector<Message> messages;
};

// Each feature lists its commands in a source file:
//
//     const Commands commands{{"JOIN_ROOM", JoinRoom}, {"LEAVE_ROOM", LeaveRoom}};
class Commands {
public:
    using Handler = void (*)(Request& request);
    Commands(std::initializer_list<std::pair<std::string_view, Handler>> handlers);
    static bool Has(std::string_view name);
    static void Run(Request& request); // what its client has asked for
};

// Before whatever a client asks for.
using AskPart = Part<struct AtAsking, Request&>;

// Before an account is deleted: whatever features keep of the player elsewhere goes, too.
using FarewellPart = Part<struct AtFarewell, Request&>;

// What a feature adds to the answer to a login, or pushes right after it.
using LoginPart = Part<struct AtLogin, Request&, KeyValueObject&>;

}
