#include "server/slots/seat/Seat.h"

namespace Server {

JSON_FIELDS(RoundPart, JSON_KEYS(RoundPart, Result, Win, FreeSpins, HasBonus, IsHeld, HasSummary, Jackpot, JackpotWin))
JSON_FIELDS(OpenRound, JSON_KEYS(OpenRound, Bet, Left, IsChoice, Choice, Told, Win, IsHeld))
JSON_FIELDS(Seat, JSON_KEYS(Seat, State, Round))

namespace {

// An open round is further than wilds that are held for the next one, and those than nothing.
double HowFar(Game&, const Seat& seat) {
    return seat.Round ? 2 : seat.State.told.locked_bet ? 1 : 0;
}

// Where both have a round open, the other one is paid unseen.
void TakePots(Merge& merge, Seat& seat, Seat& other) {
    other.PayRound(merge.account);
    TakeLarger(merge, seat.State.pots, other.State.pots);
    TakeLarger(merge, seat.State.meters, other.State.meters);
}

const PlayerRecord<Seat> Kept{"seat ", HowFar, TakePots}; // one for each machine, by its name

RoundPart PartOf(const Slots::SpinResult& result) {
    RoundPart part{.Result = ToJson(result).View().Write(), .Win = result.total_coins_won};
    for (const Slots::GameResult& game : result.game_results) {
        part.FreeSpins += game.is_free_spin;
        part.HasBonus |= !game.bonus_prizes.empty();
        part.HasSummary |= game.type != "slot" || game.respin_index.has_value();
        for (const Slots::JackpotEvent& event : game.jackpot_events)
            if (event.won_amount > part.JackpotWin)
                std::tie(part.Jackpot, part.JackpotWin) = std::tie(event.jackpot_id, event.won_amount);
    }
    part.IsHeld = part.FreeSpins > 0;
    return part;
}

}

OpenRound OpenRound::Of(const Slots::Round& round) {
    OpenRound open{.Bet = round.first.total_bet, .Left = {PartOf(round.first)}, .IsChoice = round.isChoice};
    for (const Slots::SpinResult& result : round.later)
        open.Left.push_back(PartOf(result));
    return open;
}

Seat Seat::Of(const Player& player, std::string_view machine) {
    return player.Recall(Kept, machine);
}

void Seat::Store(Player& player, std::string_view machine) const {
    player.Remember(Kept, *this, machine);
}

void Seat::EndAllRounds(Player& player) {
    for (const std::string& machine : player.Which(Kept.name)) {
        Seat seat = Of(player, machine);
        seat.PayRound(player);
        seat.Store(player, machine);
    }
}

// With what has not been told yet; of a choice, the first option.
void Seat::PayRound(Player& player) {
    if (!Round) return;
    if (Round->IsChoice && !Round->Left.empty()) Round->Left.resize(1);
    player.Coins += Round->Win;
    for (const RoundPart& part : Round->Left)
        player.Coins += part.Win;
    Round.reset();
}

}
