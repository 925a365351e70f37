/*
 * Seats players at a machine and keeps the others there informed. Joining gives up the old seat,
 * takes the lowest free one, answers the client and then lets the company make way; leaving tells
 * the room and frees the seat. Who sits where follows from each visitor's machine and seat
 * together with the companions of that machine, so seating, listing and chatting all have to look
 * at both groups.
 */
#include "server/features/room/Room.h"

#include "server/features/profile/Progress.h"
#include "server/features/room/Company.h"

#include <set>

namespace Server {

namespace {

RoomSeat SeatOf(const Visitor& visitor, const Player& player) {
    return {visitor.seat, player.Name, player.AvatarId};
}

void TellOthers(Request& request, Moved moved) {
    request.TellRoom("ENTER_EXIT", SeatOf(request.visitor, request.player).Move(moved));
}

void JoinRoom(Request& request) {
    auto [game, visitor, player] = std::tie(request.game, request.visitor, request.player);
    const Machine* machine = FindMachine(game, request.Number("slotId"));
    if (!machine || machine->level > player.Level) return request.Answer(); // no machine: the client says so
    // Must come before the new seat is taken: it tells the old room, and it keeps the player's own
    // former seat from counting as taken when the same machine is joined again.
    StandUp(request);
    visitor.seat = FreeSeat(game, machine->id);
    visitor.machine = player.Machine = machine->id;
    KeyValueObject answer = OpenMachine(request, *machine);
    answer.Put("ses_machine", true).Put("seat", visitor.seat).Put("m_info", Bets(game, player));
    JoinPart::RunAll(request, *machine, answer);
    request.Answer(std::move(answer));
    // Runs once visitor.machine is set, so the newcomer is counted among the people and companions
    // give way.
    ArrangeCompany(request);
    TellOthers(request, Moved::In);
}

void LeaveRoom(Request& request) {
    StandUp(request);
    // StandUp clears only the visitor's machine; the one kept with the player is cleared here.
    request.player.Machine = 0;
    request.Answer(KeyValueObject().Put("ok", true));
}

void TellWhoIsThere(Request& request) {
    KeyValueArray players;
    for (Visitor* other : request.game.InRoom(request.visitor.machine)) {
        const bool isMe = other == &request.visitor;
        players.push_back(SeatOf(*other, isMe ? request.player : request.game.players.Load(other->player)).Told(isMe));
    }
    for (const Companion& companion : CompanyIn(request.game, request.visitor.machine))
        players.push_back(companion.at.Told(false));
    request.Answer(KeyValueObject().Put("players", std::move(players)));
}

void Chat(Request& request) {
    if (!request.visitor.machine) return;
    const auto message = KeyValueObject()
                             .Put("chat_message", request.Text("chat_message"))
                             .Put("sender_seat", int64_t(request.visitor.seat));
    request.Answer(message);
    request.TellRoom("CHAT", message);
    // Comes after the message has been sent on; the answer follows later, by alarm.
    GreetCompany(request);
}

void StayAlive(Request& request) {
    request.Answer();
}

const Commands commands{
    {"JOIN_ROOM", JoinRoom}, {"LEAVE_ROOM", LeaveRoom},      {"ROOM_STATUS", TellWhoIsThere},
    {"CHAT", Chat},          {"ROOM_KEEP_ALIVE", StayAlive},
};

}

KeyValueObject RoomSeat::Told(bool isMe) const {
    return KeyValueObject().Put("name", name).Put("seat", int64_t(seat)).Put("avatarId", avatar).Put("me", isMe);
}

KeyValueObject RoomSeat::Move(Moved moved) const {
    return KeyValueObject().Put("seat", int64_t(seat)).Put("action", int(moved)).Put("player", Told(false));
}

// The lowest number from 1 that neither a person nor a companion holds: with 1, 2 and 4 taken it
// is 3.
int FreeSeat(Game& game, int64_t machine) {
    std::set<int> taken;
    for (Visitor* other : game.InRoom(machine))
        taken.insert(other->seat);
    for (const Companion& companion : CompanyIn(game, machine))
        taken.insert(companion.at.seat);
    int seat = 1;
    while (taken.contains(seat))
        ++seat;
    return seat;
}

void StandUp(Request& request) {
    if (!request.visitor.machine) return;
    // Told while the visitor still belongs to the room. Without a machine nothing is told, so
    // standing up twice does no harm.
    TellOthers(request, Moved::Out);
    request.visitor.machine = 0;
}

}
