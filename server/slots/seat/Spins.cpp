// A player at a machine: sitting down, spinning, asking on in an open round, and collecting.
#include "server/features/profile/Profile.h"
#include "server/features/profile/Progress.h"
#include "server/slots/SlotMachine.h"
#include "server/slots/seat/Dealer.h"

namespace Server {

namespace {

using Refusal = std::optional<std::string_view>;

// The steps are doubles, so the bet is compared as one. "bets" must be there as a list of doubles,
// since the pointer is used unchecked.
bool IsBetStep(Request& request, int64_t bet) {
    const KeyValueObject bets = Bets(request.game, request.player);
    auto& steps = *bets.Get<std::vector<double>>("bets");
    return std::find(steps.begin(), steps.end(), double(bet)) != steps.end();
}

// Works on the caller's copy of the seat, which only TellNextPart stores. A refusal therefore
// leaves the kept seat as it was, even after DealRound has been given its state.
Refusal BeginRound(Request& request, const Machine& machine, Seat& seat, int64_t bet) {
    auto [game, player] = std::tie(request.game, request.player);
    const std::optional<int64_t> lockedBet = seat.State.told.locked_bet;
    if (seat.Waits()) return "the round before is still open";
    if (lockedBet && bet != *lockedBet) return "the bet is locked";
    // A locked bet need not be among the steps. For any other, this check has to keep negative
    // bets out, as the coin check below would let them pass.
    if (!lockedBet && !IsBetStep(request, bet)) return "nobody can bet so much here";
    if (player.Coins < bet) return "not enough coins";
    // Put at the front of the queue, so the DealRound that follows takes it first.
    if (const std::string kind = request.Text("spinType"); IsTester(player) && !kind.empty() && kind != "Reg")
        OrderNextRound(game, kind);
    auto round = DealRound(game, machine, bet, seat.State);
    if (!round) return "the machine has no such round";

    // Has to come before the new round replaces it, or its win would be lost. It comes after the
    // coin check, so that win cannot help to afford this bet.
    seat.PayRound(player); // one that was never collected
    seat.Round = std::move(round);
    player.Coins -= bet;
    // Whole steps only: a bet of 250 at 100 coins each gives 2. The lower bound of 1 prevents a
    // division by zero.
    AddXp(request, bet / std::max<int64_t>(game.Facts("economy")["levels"]["coinsForXp"].Integer(), 1));
    return {};
}

Refusal ContinueRound(Request& request, Seat& seat) {
    if (!seat.Waits()) return "no round is open";
    OpenRound& round = *seat.Round;
    if (!round.IsChoice) return {};
    const int64_t choice = request.Number("choiseIndex");
    if (choice < 1 || choice > int64_t(round.Left.size())) return "there is no such choice";
    round.Choice = int(choice);
    // The chosen part is moved into a new one before the list is replaced, which destroys the
    // other options. IsChoice stays set, but TellNextPart takes this last part in the same
    // request, so no second choice can follow.
    round.Left = {RoundPart(std::move(round.Left[std::size_t(choice - 1)]))};
    return {};
}

void TellRoom(Request& request, int64_t win, int winType) {
    enum class Shown { Win = 0, BigWin = 1, Loss = 3 };
    // Types 1 and 2 are shown to the room as a plain win, 3 and above as a big one.
    constexpr int BigWinType = 3;
    const Shown shown = winType == 0 ? Shown::Loss : winType >= BigWinType ? Shown::BigWin : Shown::Win;
    request.TellRoom(
        "PLAYER_SPIN",
        KeyValueObject().Put("seat", int64_t(request.visitor.seat)).Put("win", win).Put("winType", int(shown)));
}

// Needs at least one part left, which BeginRound and ContinueRound both ensure. One call tells one
// part; the coins move only once the round is over, and only if it is not held.
void TellNextPart(Request& request, const Machine& machine, Seat& seat, int64_t bet) {
    auto [game, player] = std::tie(request.game, request.player);
    OpenRound& round = *seat.Round;
    const RoundPart part = std::move(round.Left.front());
    round.Left.erase(round.Left.begin());
    // Wins of 500, 200 and 300 make this 500, 700 and 1000. The win type below is taken from this
    // sum, not from the single part.
    round.Win += part.Win;
    round.IsHeld |= part.IsHeld;
    player.HighestWin = std::max(player.HighestWin, round.Win);

    const bool isOver = round.Left.empty();
    const int winType = WinType(game, round.Bet, round.Win);
    auto answer = KeyValueObject()
                      .Put("rawSesData", part.Result)
                      .Put("totalWinAmount", part.Win)
                      .Put("xpPercentage", XpPercentage(game, player))
                      .Put("winType", winType)
                      .Put("bigWinThreshold", round.Bet * game.Facts("economy")["winTypes"][1].Integer())
                      .Put("ready_to_collect", isOver && (round.IsHeld || part.HasSummary));
    if (round.IsHeld || !isOver)
        answer.Put("freeSpinsData", KeyValueObject().Put("totalFreeSpinsWinAmount", round.Win));
    if (part.JackpotWin > 0)
        answer.Put("jackpot_won", KeyValueObject().Put("coins", part.JackpotWin).Put("type", part.Jackpot));
    // What a returning player is shown again. It is written before newBalance is added and before
    // the round can be reset below.
    round.Told.push_back(answer.ToJson().View().Write());
    // A bet of 0 marks a request that asks on, so a round that ends with its paid spin does not
    // push this.
    if (isOver && bet == 0) request.Push("BONUS_WIN_TYPE", KeyValueObject().Put("winType", winType));
    if (isOver) TellRoom(request, round.Win, winType);
    if (isOver && !round.IsHeld) {
        // Setting the win to 0 keeps a later PayRound from paying it twice when the round stays
        // for its summary. After the reset, the reference "round" must not be used.
        player.Coins += std::exchange(round.Win, 0);
        if (!part.HasSummary) seat.Round.reset();
    }

    // Stored before RunAll, so that whatever reads the seat there finds this part already told.
    seat.Store(player, machine.name);
    SpinPart::RunAll(request, {machine, bet, part.Win, winType, part.FreeSpins, part.HasBonus, part.JackpotWin > 0},
                     answer);
    // The balance is read last, so that coins added during RunAll are in it.
    request.Answer(answer.Put("newBalance", player.Coins));
}

void Spin(Request& request) {
    auto refuse = [&](std::string_view why) { request.Answer(KeyValueObject().Put("error", why)); };
    const Machine* machine = FindMachine(request.game, request.visitor.machine);
    if (!machine || machine->id != request.Number("slotId")) return refuse("the player sits elsewhere");
    const int64_t bet = request.Number("bet");
    Seat seat = Seat::Of(request.player, machine->name);
    // A bet of 0 asks for the next part of the open round; any other value begins a new one.
    if (const Refusal why = bet == 0 ? ContinueRound(request, seat) : BeginRound(request, *machine, seat, bet))
        return refuse(*why);
    TellNextPart(request, *machine, seat, bet);
}

void Collect(Request& request) {
    const std::string machine = request.Text("machine_name");
    // Nothing is paid while parts are left to be told. PayRound removes the round, so a repeated
    // request pays nothing, yet is still answered.
    if (Seat seat = Seat::Of(request.player, machine); seat.Round && !seat.Waits()) {
        seat.PayRound(request.player);
        seat.Store(request.player, machine);
    }
    request.Answer();
}

KeyValueObject RecoveryData(const OpenRound& round) {
    return KeyValueObject()
        .Put("recovery_raw_data", round.Told)
        .Put("total_sub_games_played", int(round.Told.size()) - 1)
        .Put("total_won", round.Win)
        .Put("choice_selected_index", round.Choice)
        .Put("ready_to_collect", round.Left.empty());
}

const Commands commands{{"SES_SPIN", Spin}, {"COLLECT_SPIN_BONUS", Collect}};

}

KeyValueObject OpenMachine(Request& request, const Machine& machine) {
    Seat seat = Seat::Of(request.player, machine.name);
    // A locked bet that the player cannot make any more would close the machine for good.
    if (auto locked = seat.State.told.locked_bet;
        locked && (request.player.Coins < *locked || !IsBetStep(request, *locked))) {
        // Drops the bet, the wilds and the flags of the spell together, before the state is
        // described to the client below.
        seat.State.told = {};
        seat.Store(request.player, machine.name);
    }
    const auto firstBet = int64_t(*Bets(request.game, request.player).Get<double>("recommendedBet"));
    KeyValueObject opened;
    opened.Put("slot_config", machine.definition)
        .Put("game_state", ToJson(machine.Slot().Describe(seat.State, firstBet)).View().Write())
        .Put("global_config",
             KeyValueObject().Put("sample_global", "{}").Put("sample_theme", "{}").Put("sample_format", "{}"));
    // Also sent for a round that is fully told but not collected, or whose summary is not closed.
    if (seat.Round) opened.Put("recovery_data", RecoveryData(*seat.Round));
    return opened;
}

}
