/*
 * Plays paid spins, keeps the wins that wait to be collected, and looks up machines in the lobby
 * data. Spin checks the seat, the bet and the coins, takes a round from the shared RoundPlayer,
 * books it on the player and then tells the player and the room. A held win is not booked but
 * stored with the player under the machine's name. OpenMachine shows it again when the machine is
 * opened, and PayHeldWin adds it to the coins and forgets it.
 */
#include "server/Machines.h"

#include "server/Orders.h"
#include "server/Progress.h"

namespace Server {

// One machine's uncollected wins: the sum of them all, but only the answer of the latest spin.
struct HeldWin {
    int64_t Coins = 0;
    std::string Answer; // to the spin that won it
};
JSON_FIELDS(HeldWin, JSON_KEYS(HeldWin, Coins, Answer))

namespace {

constexpr std::string_view HeldWins = "held_wins"; // by machine
using HeldWinMap = OrderedMap<std::string, HeldWin>;

// {"result": {...}, "win": 5000, "held": true}: how the next spin ends.
void ForceRound(OrderCall& call) {
    // The round joins the end of the queue that Spin plays from. It is tied to no player or
    // machine: whoever spins next gets the first one.
    call.game.Shared<RoundPlayer>().Force(
        {call.parameters["result"].Write(), call.parameters["win"].Integer(), call.parameters["held"].Bool()});
}

// From none to legendary, by what a spin pays for each coin bet.
int WinType(Game& game, int64_t bet, int64_t win) {
    JsonView least = game.Facts("economy")["winTypes"];
    int type = win > 0 ? 1 : 0;
    // The last threshold that is reached counts, so the list has to rise. With 5, 10 and 20, a bet
    // of 100 and a win of 1000, the type goes from 1 to 2 at 500 and to 3 at 1000, and stays there
    // as 2000 is not reached.
    for (std::size_t i = 0; i < least.Count(); ++i)
        if (win >= bet * least[i].Integer()) type = int(i) + 2;
    // Without a bet every threshold is 0 and would be reached, so the type is cut to 1.
    return bet > 0 ? type : std::min(type, 1);
}

bool MayBet(Request& request, int64_t bet) {
    const KeyValueObject bets = Bets(request.game, request.player);
    auto& steps = *bets.Get<std::vector<double>>("bets");
    // Only an exact step passes. This matters for negative bets, too: they would pass the check of
    // the coins and then add to them.
    return std::find(steps.begin(), steps.end(), double(bet)) != steps.end();
}

void Refuse(Request& request, std::string_view why) {
    request.Answer(KeyValueObject().Put("error", why));
}

void Spin(Request& request) {
    auto [game, player] = std::tie(request.game, request.player);
    const Machine* machine = FindMachine(game, request.visitor.machine);
    const int64_t bet = request.Number("bet");
    // The client names the machine as well, and it must be the one where the server has seated the
    // player.
    if (!machine || machine->id != request.Number("slotId")) return Refuse(request, "the player sits elsewhere");
    if (!MayBet(request, bet)) return Refuse(request, "nobody can bet so much here");
    if (player.Coins < bet) return Refuse(request, "not enough coins");
    // Playing takes the round out of the queue, so it comes after the checks: a refused bet uses
    // up none.
    auto round = game.Shared<RoundPlayer>().Play(*machine, bet, int(request.Number("choiseIndex")));
    if (!round) return Refuse(request, "this machine is not open yet");

    // The bet is paid at once even when the win is held, so the new balance in the answer then
    // lacks the win.
    player.Coins -= bet;
    if (!round->isHeld) player.Coins += round->win;
    player.HighestWin = std::max(player.HighestWin, round->win);
    // Whole steps only: at 100 coins for a point, a bet of 250 gives 2. The lower limit of 1
    // avoids a division by zero. It comes before the answer, whose percentage then includes this
    // spin.
    AddXp(request, bet / std::max<int64_t>(game.Facts("economy")["levels"]["coinsForXp"].Integer(), 1));

    const int winType = WinType(game, bet, round->win);
    // The threshold uses the second entry of winTypes, the same one from which WinType gives 3.
    const auto answer = KeyValueObject()
                            .Put("rawSesData", round->result)
                            .Put("newBalance", player.Coins)
                            .Put("totalWinAmount", round->win)
                            .Put("xpPercentage", XpPercentage(game, player))
                            .Put("winType", winType)
                            .Put("bigWinThreshold", bet * game.Facts("economy")["winTypes"][1].Integer())
                            .Put("ready_to_collect", round->isHeld);
    if (round->isHeld) {
        auto held = player.Recall<HeldWinMap>(HeldWins);
        HeldWin& win = held[machine->name];
        // Held wins of 500 and then 300 are kept as 800 with the second answer.
        win = {win.Coins + round->win, answer.ToJson().View().Write()};
        player.Remember(HeldWins, held);
    }
    request.Answer(answer);
    // The others get coarser types: 0 becomes 3, 1 and 2 become 0, and all from 3 on become 1.
    request.TellRoom("PLAYER_SPIN", KeyValueObject()
                                        .Put("seat", int64_t(request.visitor.seat))
                                        .Put("win", round->win)
                                        .Put("winType", winType == 0   ? 3
                                                        : winType >= 3 ? 1
                                                                       : 0));
}

void PayHeldWin(Request& request) {
    auto held = request.player.Recall<HeldWinMap>(HeldWins);
    // An unknown name or a second request for the same win pays nothing, but is answered all the
    // same.
    if (auto win = held.find(request.Text("machine_name")); win != held.end()) {
        request.player.Coins += win->second.Coins;
        held.erase(win);
        request.player.Remember(HeldWins, held);
    }
    request.Answer();
}

const Orders orders{
    {"round", ForceRound},
};
const Commands commands{
    {"SES_SPIN", Spin},
    {"COLLECT_SPIN_BONUS", PayHeldWin},
};

}

const Machine* FindMachine(Game& game, int64_t id) {
    // Machines that were found stay here while the server runs. A std::map does not move its
    // entries, so the pointers given out stay valid when others are added.
    auto& machines = game.Shared<std::map<int64_t, Machine>>();
    if (auto known = machines.find(id); known != machines.end()) return &known->second;
    JsonView lobbies = game.Facts("lobbies")["lobbies"];
    for (std::size_t i = 0; i < lobbies.Count(); ++i)
        for (std::size_t column = 0; column < lobbies[i]["tiles_config"].Count(); ++column) {
            JsonView tiles = lobbies[i]["tiles_config"][column];
            for (std::size_t row = 0; row < tiles.Count(); ++row)
                if (tiles[row]["id"].Integer() == id) {
                    Machine machine{
                        id, tiles[row]["level"].Integer(1), std::string(tiles[row]["clientName"].Text()), {}};
                    // Without such a file the text is empty, which is no error here.
                    machine.definition = game.File("machines/" + machine.name + ".json");
                    return &machines.emplace(id, std::move(machine)).first->second;
                }
        }
    return nullptr;
}

std::optional<Round> RoundPlayer::Play(const Machine&, int64_t, int) {
    // Rounds come from the queue that Force fills, in the order they were added. With none
    // waiting, Spin refuses before any coins have moved.
    if (_forced.empty()) return std::nullopt;
    Round next = std::move(_forced.front());
    _forced.pop_front();
    return next;
}

KeyValueObject OpenMachine(Request& request, const Machine& machine) {
    KeyValueObject opened;
    opened.Put("slot_config", machine.definition);
    const auto held = request.player.Recall<HeldWinMap>(HeldWins);
    // This only shows what is held. The coins stay there until PayHeldWin.
    if (auto win = held.find(machine.name); win != held.end())
        opened.Put("recovery_data", KeyValueObject()
                                        .Put("recovery_raw_data", std::vector<std::string>{win->second.Answer})
                                        .Put("total_won", win->second.Coins)
                                        .Put("ready_to_collect", true));
    return opened;
}

}
