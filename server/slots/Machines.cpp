#include "server/slots/Machines.h"

#include "server/core/Orders.h"
#include "server/features/accounts/Accounts.h"
#include "server/features/profile/Progress.h"

#include <filesystem>

namespace Server {

struct HeldWin {
    int64_t Coins = 0;
    std::string Answer; // to the spin that won it
};
JSON_FIELDS(HeldWin, JSON_KEYS(HeldWin, Coins, Answer))

namespace {

constexpr std::string_view HeldWins = "held_wins"; // by machine
using HeldWinMap = OrderedMap<std::string, HeldWin>;

// From none to legendary, by what a spin pays for each coin bet.
int WinType(Game& game, int64_t bet, int64_t win) {
    JsonView least = game.Facts("economy")["winTypes"];
    int type = win > 0 ? 1 : 0;
    for (std::size_t i = 0; i < least.Count(); ++i)
        if (win >= bet * least[i].Integer()) type = int(i) + 2;
    return bet > 0 ? type : std::min(type, 1);
}

Round PlaySlot(const Machine& machine, int64_t bet, const std::function<SlotRound(const SlotMachine&)>& play) {
    const SlotRound round = play(*machine.slot);
    return {machine.slot->Result(round, bet).View().Write(), CoinsOf(round), round.size() > 1, int(round.size()) - 1};
}

// How the next spin ends: {"result": {...}, "win": 5000, "held": true}, or {"kind": "mega"}, where the kinds are those
// of SlotMachine and of wins.
void ForceRound(OrderCall& call) {
    auto& rounds = call.game.Shared<RoundPlayer>();
    if (call.parameters["result"].Exists()) {
        const Round round{call.parameters["result"].Write(), call.parameters["win"].Integer(),
                          call.parameters["held"].Bool()};
        return rounds.Force([round](auto&, int64_t) { return round; });
    }
    std::string kind(call.parameters["kind"].Text());
    JsonView limits = call.game.Facts("economy")["winTypes"]; // of wins, in bets
    int64_t least = 0, most = INT64_MAX;
    constexpr std::array wins{"small", "medium", "big", "mega", "legendary"};
    for (std::size_t i = 0; i < wins.size(); ++i) {
        if (kind != wins[i]) continue;
        kind = "win";
        if (i > 0) least = limits[i - 1].Integer();
        if (i < limits.Count()) most = limits[i].Integer();
        break;
    }
    rounds.Force([&game = call.game, kind, least, most](const Machine& machine, int64_t bet) {
        const int64_t end = most == INT64_MAX ? most : most * bet;
        return PlaySlot(machine, bet, [&](const SlotMachine& slot) {
            return slot.PlayKind(kind, bet, game.Chance(), std::max<int64_t>(least * bet, 1), end);
        });
    });
}

bool MayBet(Request& request, int64_t bet) {
    const KeyValueObject bets = Bets(request.game, request.player);
    auto& steps = *bets.Get<std::vector<double>>("bets");
    return std::find(steps.begin(), steps.end(), double(bet)) != steps.end();
}

void Refuse(Request& request, std::string_view why) {
    request.Answer(KeyValueObject().Put("error", why));
}

void Spin(Request& request) {
    auto [game, player] = std::tie(request.game, request.player);
    const Machine* machine = FindMachine(game, request.visitor.machine);
    const int64_t bet = request.Number("bet");
    if (!machine || machine->id != request.Number("slotId")) return Refuse(request, "the player sits elsewhere");
    if (!MayBet(request, bet)) return Refuse(request, "nobody can bet so much here");
    if (player.Coins < bet) return Refuse(request, "not enough coins");
    auto round = game.Shared<RoundPlayer>().Play(game, *machine, bet);
    if (!round) return Refuse(request, "this machine is not open yet");

    player.Coins -= bet;
    if (!round->isHeld) player.Coins += round->win;
    player.HighestWin = std::max(player.HighestWin, round->win);
    AddXp(request, bet / std::max<int64_t>(game.Facts("economy")["levels"]["coinsForXp"].Integer(), 1));

    const int winType = WinType(game, bet, round->win);
    auto answer = KeyValueObject()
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
        win = {win.Coins + round->win, answer.ToJson().View().Write()};
        player.Remember(HeldWins, held);
    }
    SpinPart::RunAll(request, {*machine, bet, round->win, winType, round->freeSpins, round->isHeld}, answer);
    request.Answer(answer.Put("newBalance", player.Coins));
    request.TellRoom("PLAYER_SPIN", KeyValueObject()
                                        .Put("seat", int64_t(request.visitor.seat))
                                        .Put("win", round->win)
                                        .Put("winType", winType == 0   ? 3
                                                        : winType >= 3 ? 1
                                                                       : 0));
}

void PayHeldWin(Request& request) {
    auto held = request.player.Recall<HeldWinMap>(HeldWins);
    if (auto win = held.find(request.Text("machine_name")); win != held.end()) {
        request.player.Coins += win->second.Coins;
        held.erase(win);
        request.player.Remember(HeldWins, held);
    }
    request.Answer();
}

void KeepHeldWins(Game&, Player& account, const Player& guest) {
    auto held = account.Recall<HeldWinMap>(HeldWins);
    for (auto& [machine, win] : guest.Recall<HeldWinMap>(HeldWins))
        if (held.contains(machine))
            account.Coins += win.Coins; // only one round of a machine can be shown again
        else
            held[machine] = win;
    account.Remember(HeldWins, held);
}

bool HasBundle(Game& game, std::string name) {
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return !game.settings.needsMachineBundles || std::filesystem::exists(game.settings.bundles + "/" + name);
}

const MergePart merge{KeepHeldWins};
const Orders orders{
    {"round", ForceRound},
};
const Commands commands{
    {"SES_SPIN", Spin},
    {"COLLECT_SPIN_BONUS", PayHeldWin},
};

}

const Machine* FindMachine(Game& game, int64_t id) {
    auto& machines = game.Shared<std::map<int64_t, Machine>>();
    if (auto known = machines.find(id); known != machines.end()) return &known->second;
    JsonView lobbies = game.Facts("lobbies")["lobbies"];
    for (std::size_t i = 0; i < lobbies.Count(); ++i)
        for (std::size_t column = 0; column < lobbies[i]["tiles_config"].Count(); ++column) {
            JsonView tiles = lobbies[i]["tiles_config"][column];
            for (std::size_t row = 0; row < tiles.Count(); ++row)
                if (tiles[row]["id"].Integer() == id) {
                    Machine machine{
                        id, tiles[row]["level"].Integer(1), std::string(tiles[row]["clientName"].Text()), {}, nullptr};
                    machine.definition = game.File("machines/" + machine.name + ".json");
                    if (machine.definition.empty() || !HasBundle(game, machine.name)) return nullptr;
                    machine.slot = std::make_shared<SlotMachine>(Json::Parse(machine.definition));
                    return &machines.emplace(id, std::move(machine)).first->second;
                }
        }
    return nullptr;
}

std::optional<Round> RoundPlayer::Play(Game& game, const Machine& machine, int64_t bet) {
    if (!_forced.empty()) {
        const Next next = std::move(_forced.front());
        _forced.pop_front();
        return next(machine, bet);
    }
    return PlaySlot(machine, bet, [&](const SlotMachine& slot) { return slot.Play(bet, game.Chance()); });
}

KeyValueObject OpenMachine(Request& request, const Machine& machine) {
    KeyValueObject opened;
    opened.Put("slot_config", machine.definition);
    opened.Put("game_state", "{}");
    opened.Put("global_config",
               KeyValueObject().Put("sample_global", "{}").Put("sample_theme", "{}").Put("sample_format", "{}"));
    const auto held = request.player.Recall<HeldWinMap>(HeldWins);
    if (auto win = held.find(machine.name); win != held.end())
        opened.Put("recovery_data", KeyValueObject()
                                        .Put("recovery_raw_data", std::vector<std::string>{win->second.Answer})
                                        .Put("total_won", win->second.Coins)
                                        .Put("ready_to_collect", true));
    return opened;
}

}
