/*
 * Keeps simulated players in the rooms where people sit. Joining a room fills its free seats and
 * sets an alarm on the player; each time the alarm rings, the company is rearranged, acts on what
 * is due and sets the next alarm, until the player has left the machine or the feature is no
 * longer offered. The members live in one shared Crowd, by machine, so people in the same room
 * meet the same company, whoever's alarm moves it. A Company object is only a short-lived view of
 * that state for one request.
 */
#include "server/features/room/Company.h"

#include "server/core/Offers.h"
#include "server/core/Orders.h"

namespace Server {

namespace {

constexpr std::string_view Alarm = "room_company";

struct Crowd {
    std::map<int64_t, std::vector<Companion>> rooms;
    std::mt19937_64 chance{uint64_t(0)}; // their own, so that they leave the players' luck alone
    bool isSeeded = false;
};

// The simulated players in the room of the player who asks.
class Company {
public:
    // Looking up the room creates an empty one where there is none. The reference to it stays
    // valid while other rooms are added, as a std::map does not move its elements.
    explicit Company(Request& request)
        : _request(request), _game(request.game), _facts(_game.Facts("room")), _crowd(_game.Shared<Crowd>()),
          _members(_crowd.rooms[request.visitor.machine]) {
        // The exchange lets only the first use seed the generator, so later requests go on with
        // the same sequence.
        if (!std::exchange(_crowd.isSeeded, true)) _crowd.chance.seed(uint64_t(_game.Now()));
    }

    // With 5 seats and 2 people, 3 companions are wanted; when the feature is off, none are, and
    // everybody leaves.
    void Arrange() {
        const int64_t people = std::ssize(_game.InRoom(_request.visitor.machine));
        const int64_t wanted = Offers(_game, "room") ? std::max<int64_t>(_facts["seats"].Integer() - people, 0) : 0;
        // Runs from the back, because Leave erases and would shift the members still to be looked
        // at.
        for (auto index = std::ssize(_members); index-- > 0;)
            if (index >= wanted || _members[std::size_t(index)].leaves <= _game.Now()) Leave(index);
        while (std::ssize(_members) < wanted)
            Enter();
    }

    void Act() {
        for (Companion& member : _members) {
            if (member.nextSpin <= _game.Now()) Spin(member);
            if (member.answers > _game.Now()) continue;
            // Without this the same greeting would be answered again at every alarm.
            member.answers = Never;
            Say(member, AnyOf(_facts["answers"]).Text());
        }
    }

    // One member, picked by chance, will answer; Act says it when the time has come.
    void Greet() {
        if (_members.empty()) return;
        _members[std::size_t(Whole(0, std::ssize(_members) - 1))].answers = _game.Now() + In(_facts["answerAfter"]);
    }

    // Wakes at the earliest spin or answer, or after "lookAround" at the latest. Departures do not
    // shorten the wait; Arrange notices them at the next alarm. Without the offer no alarm is set,
    // which ends the chain.
    void SetAlarm() {
        if (!Offers(_game, "room")) return;
        int64_t next = _game.Now() + _facts["lookAround"].Integer();
        for (const Companion& member : _members)
            next = std::min({next, member.nextSpin, member.answers});
        // At least a second ahead, even if something is already due.
        _request.player.Alarms[std::string(Alarm)] = std::max(next, _game.Now() + 1);
    }

    void Obey(JsonView order) {
        if (_members.empty()) return;
        Companion& first = _members.front();
        // Keeps the member's own next spin from following at once and covering the ordered one.
        first.nextSpin = _game.Now() + Minute;
        if (order["winType"].Exists()) TellSpin(first, order["win"].Integer(), order["winType"].Integer());
        if (order["chat"].Exists()) Say(first, order["chat"].Text());
    }

private:
    // Both ends are included, and least must not exceed most; hence AnyOf needs a list that is not
    // empty.
    int64_t Whole(int64_t least, int64_t most) { return std::uniform_int_distribution(least, most)(_crowd.chance); }
    int64_t In(JsonView range) { return Whole(range[0].Integer(), range[1].Integer()); }
    JsonView AnyOf(JsonView list) { return list[std::size_t(Whole(0, int64_t(list.Count()) - 1))]; }

    void Tell(std::string_view command, const KeyValueObject& news) {
        _request.TellRoom(command, news);
        if (_request.command != "JOIN_ROOM") _request.Push(command, news); // who comes asks for the whole room
    }

    void Enter() {
        JsonView who = AnyOf(_facts["players"]);
        // Draws until the name is new to this room, so the facts need more different names than
        // there are companions at a time.
        while (std::ranges::count(_members, who["name"].Text(), [](auto& member) { return member.at.name; }))
            who = AnyOf(_facts["players"]);
        const RoomSeat at{FreeSeat(_game, _request.visitor.machine), std::string(who["name"].Text()),
                          int(who["avatar"].Integer())};
        _members.push_back({.at = at,
                            .bet = AnyOf(_facts["bets"]).Integer(),
                            .nextSpin = _game.Now() + In(_facts["firstSpin"]),
                            .leaves = _game.Now() + In(_facts["stay"])});
        Tell("ENTER_EXIT", at.Move(Moved::In));
    }

    void Leave(std::ptrdiff_t index) {
        // Told before erasing, while the member's seat and name can still be read.
        Tell("ENTER_EXIT", _members[std::size_t(index)].at.Move(Moved::Out));
        _members.erase(_members.begin() + index);
    }

    void Spin(Companion& member) {
        std::vector<int64_t> weights;
        for (auto& [key, outcome] : _facts["spins"].Entries())
            weights.push_back(outcome["weight"].Integer());
        // Picks an outcome by its position, in proportion to the weights: 6, 3 and 1 give 60, 30
        // and 10 percent.
        const JsonView outcome =
            _facts["spins"][std::discrete_distribution<std::size_t>(weights.begin(), weights.end())(_crowd.chance)];
        // Multiplied before dividing, so that 15 tenths of 1000 are 1500.
        TellSpin(member, member.bet * In(outcome["tenths"]) / 10, outcome["winType"].Integer());
        member.nextSpin = _game.Now() + In(outcome["seconds"]);
        // 0 percent never cheers and 100 always does.
        if (Whole(1, 100) <= outcome["cheerPercent"].Integer()) Say(member, AnyOf(outcome["cheers"]).Text());
    }

    void TellSpin(const Companion& member, int64_t win, int64_t winType) {
        Tell("PLAYER_SPIN",
             KeyValueObject().Put("seat", int64_t(member.at.seat)).Put("win", win).Put("winType", int(winType)));
    }

    void Say(const Companion& member, std::string_view message) {
        Tell("CHAT", KeyValueObject().Put("chat_message", message).Put("sender_seat", int64_t(member.at.seat)));
    }

    // Members are initialized in this order; _members is looked up through _crowd and so has to
    // stay below it.
    Request& _request;
    Game& _game;
    JsonView _facts;
    Crowd& _crowd;
    std::vector<Companion>& _members;
};

// The alarm comes last since it reads the times that Arrange and Act have just moved. A player
// without a machine sets no further alarm.
void Play(Request& request) {
    if (!request.visitor.machine) return;
    Company company(request);
    company.Arrange();
    company.Act();
    company.SetAlarm();
}

void Direct(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) { Company(request).Obey(call.parameters); });
}

const Alarms alarms{{Alarm, Play}};
const Orders orders{{"company", Direct}};

}

const std::vector<Companion>& CompanyIn(Game& game, int64_t machine) {
    return game.Shared<Crowd>().rooms[machine];
}

// Asks whether the name is one that companions may bear, not whether one of them is seated now.
bool IsCompanion(Game& game, std::string_view name) {
    for (auto& [none, companion] : game.Facts("room")["players"].Entries())
        if (companion["name"].Text() == name) return true;
    return false;
}

void ArrangeCompany(Request& request) {
    Company company(request);
    company.Arrange();
    company.SetAlarm();
}

// The alarm is set anew because the answer may be due before the one already set.
void GreetCompany(Request& request) {
    Company company(request);
    company.Greet();
    company.SetAlarm();
}

}
