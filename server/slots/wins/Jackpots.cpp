// A jackpot is a share of the bet and a pot, which grows with the player's own bets. Some are won by filling a meter;
// there is one for each bet, so that none can be filled cheaply and won dearly.
#include "server/slots/Mechanics.h"

#include <algorithm>
#include <cmath>

namespace Server::Slots {

namespace {

constexpr int64_t CountUpTime = 700; // milliseconds

// Finds the event of a jackpot or adds it, so that its win and its pot end up in one entry
// whichever is told first. The reference holds only until another event is added.
JackpotEvent& EventOf(JsonView global, std::string_view id, std::vector<JackpotEvent>& events) {
    if (auto told = std::ranges::find(events, id, &JackpotEvent::jackpot_id); told != events.end()) return *told;
    return events.emplace_back(JackpotEvent{.jackpot_id = std::string(id),
                                            .event_name = std::string(global["jackpot_list"][id]["event_name"].Text()),
                                            .countup_time = CountUpTime});
}

struct Meter {
    Prize prize;
    std::string jackpot, kind, eventName;
    int64_t qualifyingBet;

    // With the counts of all bets, since the client changes its bet without asking.
    CollectionEvent Told(const MachineState& state, int64_t bet) const {
        auto own = state.meters.find(jackpot);
        // A copy, empty for a meter that was never filled. The check below comes before
        // counts[bet], which would otherwise add an entry of 0 for this bet.
        auto counts = own == state.meters.end() ? OrderedMap<int64_t, int>() : own->second;
        return {.event_name = eventName,
                .collection_val1 = counts.contains(bet) ? counts[bet] : 0,
                .collection_val2 = prize.number,
                .collected_by_bet = counts};
    }

    // What is left over of a full meter begins the next one.
    void Fill(Spin& spin) const {
        const int64_t bet = spin.play.bet;
        // A bet below the qualifying one collects nothing, but its event is still told, as the
        // event is added before the return.
        const Cells cells = bet >= qualifyingBet ? Find(spin.landed, prize.symbol) : Cells();
        CollectionEvent& event = spin.game.collection_events.emplace_back(Told(spin.play.state, bet));
        if (cells.empty()) return;
        int count = event.collection_val1 + int(cells.size());
        // An ordered win lifts the count to a full meter, but at least one symbol must have landed
        // to get here.
        if (spin.play.Wants(kind)) count = std::max(count, prize.number);
        event.won_collection = count >= prize.number;
        // With 8 of 10 collected and 4 more landed, 12 wins and 2 remain. The number must not be
        // 0, as it is the divisor.
        event.collection_val1 = (*event.collected_by_bet)[bet] = count % prize.number;
        event.collected_symbols = spin.Marks(cells, prize.symbol);
        spin.play.state.meters[jackpot] = *event.collected_by_bet;
        spin.Note("collect");
        if (event.won_collection) WinJackpot(spin, jackpot);
    }
};

}

// The missing name is refused at setup, since EventOf reads it later. Orders and notes have to use
// this same text, or an ordered jackpot would not be recognised.
std::string JackpotKind(const Mode& mode, std::string_view id) {
    if (!mode.global["jackpot_list"][id]["event_name"].IsText())
        mode.Refuse("jackpot_list", "lacks the event_name of " + std::string(id));
    return "jackpot_" + std::string(id);
}

// It pays what the client shows for it, which rounds halves to the even neighbour.
void WinJackpot(Spin& spin, std::string_view id) {
    const double share = spin.mode.global["jackpot_list"][id]["win_bonus_percentage"].Number() / 100;
    // A pot of 1200 and a share of 50 percent at a bet of 300 pay 1200 + 150 = 1350. The exchange
    // empties the pot in the same step, so a second win in this spin gets the share only.
    WinResult& win =
        spin.Win(std::exchange(spin.play.state.pots[id], 0) + std::llrint(share * double(spin.play.bet)), {});
    spin.game.bonus_coins_won += win.bonus_coins_won = win.coins_won;
    JackpotEvent& event = EventOf(spin.mode.global, id, spin.game.jackpot_events);
    event.won_jackpot = true;
    // Added up rather than set, because one jackpot may be won more than once in a spin and has a
    // single event.
    event.won_amount += win.coins_won;
    spin.Note(JackpotKind(spin.mode, id));
}

// Tells each listed jackpot, won or not. The state is const, so a pot that does not exist yet is
// looked up and told as 0, not created.
void TellJackpots(JsonView global, const MachineState& state, std::vector<JackpotEvent>& events) {
    for (auto& [id, jackpot] : global["jackpot_list"].Entries()) {
        auto pot = state.pots.find(id);
        EventOf(global, id, events).jackpot_value = pot == state.pots.end() ? 0 : pot->second;
    }
}

void AddJackpots(Mode& mode) {
    if (mode.global["jackpot_list"].Count() == 0) return;
    // Pots grow in the main mode only; free spins carry the same bet and would count it again.
    if (mode.name == "main")
        mode.Add(Stage::Keep, [](Spin& spin) {
            for (auto& [id, jackpot] : spin.mode.global["jackpot_list"].Entries())
                spin.play.state.pots[id] +=
                    std::llrint(jackpot["pot_percentage"].Number() / 100 * double(spin.play.bet));
        });
    mode.Add(Stage::Keep,
             [](Spin& spin) { TellJackpots(spin.mode.global, spin.play.state, spin.game.jackpot_events); });
}

void AddMeters(Mode& mode) {
    if (mode.name != "main") return;
    std::vector<Meter> meters;
    for (const Prize& prize : mode.Prizes("collection")) {
        const std::string jackpot(prize.keys["bonus_prize"]["game_name"].Text());
        meters.push_back({prize, jackpot, JackpotKind(mode, jackpot), std::string(prize.keys["text_location"].Text()),
                          prize.keys["qualifying_bet"].Integer()});
        mode.Offer(meters.back().kind, Favour(prize.symbol));
    }
    // Must come before the use of back() below, which needs at least one meter.
    if (meters.empty()) return;
    mode.Offer("collect", Favour(meters.back().prize.symbol));
    mode.Add(Stage::Keep, [meters](Spin& spin) {
        for (const Meter& meter : meters)
            meter.Fill(spin);
    });
    // Gives the same events from the kept state alone, without a spin. It holds its own copy of
    // the meters, as the local list ends with this call.
    mode.tellMeters = [meters](const MachineState& state, int64_t bet, UpdatePacket& packet) {
        for (const Meter& meter : meters)
            packet.collection_events.push_back(meter.Told(state, bet));
    };
}

}
