/*
 * Decides how a paid spin ends. Orders wait in one queue that the game shares; DealRound takes the
 * first, and falls back on the machine's own chance when there is none or when a spell stands in
 * its way. An order either carries a finished result or names a kind for the machine to play. The
 * size limits of the economy are used in both directions: PlayKind turns a size into a range of
 * coins, and WinType turns coins back into a size.
 */
#include "server/slots/seat/Dealer.h"

#include "runtime/core/Log.h"
#include "server/core/Orders.h"
#include "server/slots/SlotMachine.h"

namespace Server {

namespace {

constexpr std::array<std::string_view, 5> Wins{"small", "medium", "big", "mega", "legendary"};

struct OrderedRounds {
    std::deque<Json> next;
};

// How the next paid spin ends: {"kind": "mega"}, or {"result": {...}, "win": 5000, "held": true}. {"forget": true}
// takes back those that have not been played.
void OrderRound(OrderCall& call) {
    if (call.parameters["forget"].Bool()) return call.game.Shared<OrderedRounds>().next.clear();
    if (!call.parameters["result"].Exists() && !call.parameters["kind"].IsText())
        throw std::invalid_argument("a round has a kind or a result");
    call.game.Shared<OrderedRounds>().next.emplace_back(call.parameters);
}

// {"slotId": 102}: the kinds that can be ordered there.
void ListKinds(OrderCall& call) {
    const Machine* machine = FindMachine(call.game, call.parameters["slotId"].Integer());
    if (!machine) throw std::invalid_argument("there is no machine with that slotId");
    std::vector<std::string> kinds = machine->Slot().Kinds();
    kinds.insert(kinds.begin(), Wins.begin(), Wins.end());
    kinds.insert(kinds.begin(), "lose");
    call.result.Set("kinds", ToJson(kinds));
}

std::optional<Slots::Round> PlayKind(Game& game, const Machine& machine, std::string_view kind, int64_t bet,
                                     Slots::MachineState& state) {
    // A name that is not a size gives the index Wins.size() and goes to the machine as it is,
    // "lose" included.
    const auto win = std::size_t(std::find(Wins.begin(), Wins.end(), kind) - Wins.begin());
    if (win == Wins.size()) return machine.Slot().PlayKind(kind, bet, game.Chance(), state);
    JsonView limits = game.Facts("economy")["winTypes"]; // in bets
    // With limits of 10, 25 and 50 bets and a bet of 200, "big" has index 2 and goes from 25 * 200
    // = 5000 to 50 * 200 = 10000 coins.
    return machine.Slot().PlayKind("win", bet, game.Chance(), state, win > 0 ? limits[win - 1].Integer() * bet : 1,
                                   win < limits.Count() ? limits[win].Integer() * bet : INT64_MAX);
}

OpenRound GivenRound(JsonView order, int64_t bet) {
    const bool isHeld = order["held"].Bool();
    return {
        .Bet = bet,
        .Left = {
            {.Result = order["result"].Write(), .Win = order["win"].Integer(), .HasBonus = isHeld, .IsHeld = isHeld}}};
}

const Orders orders{{"round", OrderRound}, {"kinds", ListKinds}};

}

std::optional<OpenRound> DealRound(Game& game, const Machine& machine, int64_t bet, Slots::MachineState& state) {
    if (auto& ordered = game.Shared<OrderedRounds>().next; !ordered.empty()) {
        const Json order = std::move(ordered.front());
        ordered.pop_front();
        // The machine is not asked here, so its state stays as it was.
        if (order["result"].Exists()) return GivenRound(order, bet);
        if (auto round = PlayKind(game, machine, order["kind"].Text(), bet, state)) return OpenRound::Of(*round);
        // The order has left the queue by now. Only a locked bet puts it back, and this spin is
        // then left to chance.
        if (!state.told.locked_bet) {
            Log::Error("server: {} has no round \"{}\" at a bet of {}", machine.name, order["kind"].Text(), bet);
            return std::nullopt;
        }
        ordered.push_front(order);
    }
    return OpenRound::Of(machine.Slot().Play(bet, game.Chance(), state));
}

void OrderNextRound(Game& game, std::string_view kind) {
    game.Shared<OrderedRounds>().next.push_front(KeyValueObject().Put("kind", kind).ToJson());
}

int WinType(Game& game, int64_t bet, int64_t win) {
    JsonView least = game.Facts("economy")["winTypes"];
    int type = win > 0 ? 1 : 0;
    // The limits must ascend, as the last one reached decides. With 10 and 25 at a bet of 100, a
    // win of 3000 gives 3, 1000 gives 2 and 500 gives 1.
    for (std::size_t i = 0; i < least.Count(); ++i)
        if (win >= bet * least[i].Integer()) type = int(i) + 2;
    return type;
}

}
