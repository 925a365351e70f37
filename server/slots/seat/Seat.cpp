#include "server/slots/seat/Seat.h"

#include "server/features/accounts/Accounts.h"

namespace Server {

JSON_FIELDS(RoundPart, JSON_KEYS(RoundPart, Result, Win, FreeSpins, HasBonus, IsHeld, HasSummary, Jackpot, JackpotWin))
JSON_FIELDS(OpenRound, JSON_KEYS(OpenRound, Bet, Left, IsChoice, Choice, Told, Win, IsHeld))
JSON_FIELDS(Seat, JSON_KEYS(Seat, State, Round))

namespace {

constexpr std::string_view Prefix = "seat "; // of a record, before the machine's name

std::string RecordOf(std::string_view machine) {
    return std::string(Prefix).append(machine);
}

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

// Where both have played a machine, the guest's round there is paid unseen, and the pots are joined: the first time, or
// each fresh guest's lost gifts would fill them. Later the fuller one stays.
void MergeSeats(Game&, Player& account, const Player& guest) {
    for (auto& [record, kept] : guest.Features) {
        if (!record.starts_with(Prefix) || !account.Features.contains(record)) continue;
        const std::string machine = record.substr(Prefix.size());
        Seat left = Seat::Of(guest, machine), seat = Seat::Of(account, machine);
        if (!seat.Round) std::swap(seat.Round, left.Round);
        left.PayRound(account);
        for (auto& [jackpot, pot] : left.State.pots) {
            int64_t& kept = seat.State.pots[jackpot];
            kept = HasMerged(account) || HasMerged(guest) ? std::max(kept, pot) : kept + pot;
        }
        seat.Store(account, machine);
    }
}

const MergePart merge{MergeSeats};

}

OpenRound OpenRound::Of(const Slots::Round& round) {
    OpenRound open{.Bet = round.first.total_bet, .Left = {PartOf(round.first)}, .IsChoice = round.isChoice};
    for (const Slots::SpinResult& result : round.later)
        open.Left.push_back(PartOf(result));
    return open;
}

Seat Seat::Of(const Player& player, std::string_view machine) {
    return player.Recall<Seat>(RecordOf(machine));
}

void Seat::Store(Player& player, std::string_view machine) const {
    player.Remember(RecordOf(machine), *this);
}

void Seat::EndAllRounds(Player& player) {
    for (auto& [record, kept] : OrderedMap(player.Features)) {
        if (!record.starts_with(Prefix)) continue;
        Seat seat = FromJson<Seat>(kept);
        seat.PayRound(player);
        player.Remember(record, seat);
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
