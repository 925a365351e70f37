/*
 * Keeps one table of order names and their handlers, and holds the general orders. An Orders
 * object enters its handlers as it is constructed, so a constant in a source file is enough to add
 * some. Whoever has an order to carry out looks it up with Find and calls the handler, which reads
 * its parameters from the OrderCall and may leave an answer in result. Some handlers act at once
 * on connections, time or players; others write into Faults, for messages still to come.
 */
#include "server/core/Orders.h"

#include "runtime/data/ServerMessages.h"

namespace Server {

namespace {

// A local static, because Orders objects in other source files may be constructed before anything
// in this one. The keys are views, so names must live as long as the table, as literals do.
std::map<std::string_view, Orders::Handler>& OrderTable() {
    static std::map<std::string_view, Orders::Handler> orders;
    return orders;
}

void ForAll(OrderCall& call, const std::function<void(Connection&)>& action) {
    // Walks a copy of the list, so the loop stays valid even if an action changes game.visitors.
    for (auto& visitor : std::vector(call.game.visitors))
        action(*visitor->connection);
}

// Anything but an object under "params" counts as no parameters.
KeyValueObject Parameters(const OrderCall& call) {
    JsonView parameters = call.parameters["params"];
    return parameters.IsObject() ? KeyValueObject::FromJson(parameters) : KeyValueObject();
}

void Push(OrderCall& call, std::string_view command, const KeyValueObject& parameters) {
    using namespace ServerMessages;
    auto message =
        KeyValueObject().Put(Key::Type, Type::Response).Put(Key::Command, command).Put(Key::Parameters, parameters);
    ForAll(call, [&](Connection& client) { client.Send(message); });
}

// How the connection fails.
void Kick(OrderCall& call) {
    ForAll(call, [](Connection& client) { client.Close("kick"); });
}

void Drop(OrderCall& call) {
    ForAll(call, [](Connection& client) { client.Drop(); });
}

void Stall(OrderCall& call) {
    ForAll(call, [&](Connection& client) { client.Stall(call.Time()); });
}

void RefuseConnections(OrderCall& call) {
    call.network.Refuse(call.Time());
}

void BarLogin(OrderCall& call) { // the next one
    call.faults.bar = call.parameters["message"].Text("You can't sign in right now. Please try again later.");
}

// What is wrong with the next messages.
void BreakMessages(OrderCall& call) {
    // Counts add up: an order for 2 and then one for 3 make five.
    call.faults.unreadable += call.Count();
}

void RepeatMessages(OrderCall& call) {
    call.faults.twice += call.Count();
}

void LoseAnswers(OrderCall& call) {
    call.faults.lost += call.Count();
}

void WithholdMessages(OrderCall& call) {
    // The list being there, even empty, is what turns withholding on; a second order must not
    // discard what already waits in it.
    if (!call.faults.withheld) call.faults.withheld.emplace();
}

void EndFaults(OrderCall& call) { // what was withheld goes out
    // The exchange leaves fresh Faults behind, so counts, forced answers and the bar end here too.
    if (auto withheld = std::exchange(call.faults, {}).withheld) call.game.outbox.messages = std::move(*withheld);
}

void ForceAnswer(OrderCall& call) { // instead of the next one to "command", and of another kind with "as"
    const std::string command(call.parameters["command"].Text());
    call.faults.forced.push_back({command, std::string(call.parameters["as"].Text(command)), Parameters(call)});
}

// What the operator does.
void PushNews(OrderCall& call) {
    Push(call, call.parameters["command"].Text(), Parameters(call));
}

void AnnounceMaintenance(OrderCall& call) {
    auto message = call.parameters["message"].Text("We are polishing the machines. Please come back in a few minutes.");
    Push(call, "SEND_UM_STATUS", KeyValueObject().Put("message", message));
}

void SkipTime(OrderCall& call) { // "days", "hours" and "seconds" ahead; what is due then happens
    constexpr double Most = 3650.0 * Day;
    JsonView by = call.parameters;
    const double seconds = by["days"].Number() * Day + by["hours"].Number() * Hour + by["seconds"].Number();
    // Put as a negation so that NaN, which fails each comparison, is refused along with zero and
    // less. Fractions are cut off below: 2.9 seconds skip 2.
    if (!(seconds > 0 && seconds <= Most)) throw std::invalid_argument("time skips ahead, ten years at most");
    call.schedule.Skip(int64_t(seconds));
}

// Who plays, and with what.
void ListPlayers(OrderCall& call) {
    Json list = Json::Array();
    for (auto& visitor : call.game.visitors) {
        if (!visitor->player) continue;
        Player player = call.game.players.Load(visitor->player);
        Json row = ToJson(player);
        // Added by hand, since Id is not among the JSON fields of a Player.
        row.Set("Id", Json::Of(player.Id));
        row.Set("Seat", Json::Of(visitor->seat));
        list.Add(std::move(row));
    }
    call.result.Set("players", std::move(list));
}

// {"Coins": 5000} and whatever else a player has; the client hears of it when it asks next.
void ChangePlayers(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) { ReadJson(request.player, call.parameters); });
}

const Orders orders{
    {"kick", Kick},
    {"drop", Drop},
    {"stall", Stall},
    {"refuse", RefuseConnections},
    {"bar", BarLogin},
    {"unreadable", BreakMessages},
    {"twice", RepeatMessages},
    {"lose", LoseAnswers},
    {"withhold", WithholdMessages},
    {"calm", EndFaults},
    {"answer", ForceAnswer},
    {"push", PushNews},
    {"maintenance", AnnounceMaintenance},
    {"skip", SkipTime},
    {"players", ListPlayers},
    {"change", ChangePlayers},
};

}

Orders::Orders(std::initializer_list<std::pair<std::string_view, Handler>> handlers) {
    // The first handler of a name stays; emplace ignores a later one.
    for (auto& [name, handler] : handlers)
        OrderTable().emplace(name, handler);
}
// Gives nullptr for an unknown name, so check before calling.
Orders::Handler Orders::Find(std::string_view name) {
    auto found = OrderTable().find(name);
    return found == OrderTable().end() ? nullptr : found->second;
}

// 5 seconds if not told; 0.25 gives 250 ms.
std::chrono::milliseconds OrderCall::Time() const {
    return std::chrono::milliseconds(int64_t(parameters["seconds"].Number(5) * 1000));
}
int OrderCall::Count() const {
    return int(parameters["count"].Integer(1));
}

}
