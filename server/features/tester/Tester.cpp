// What testers ask about their own account. Commands that act on a feature stand with that feature.
#include "server/features/profile/Profile.h"
#include "server/features/purchases/Purchases.h"
#include "server/slots/Machines.h"
#include "server/slots/seat/Seat.h"

namespace Server {

// The groups that a player is sorted into by average bet, total bet and purchases, and the bets behind them.
struct Economy {
    int64_t Wab = 1, Wtb = 1, Dh = 1;
    int64_t Spins = 0, Bets = 0; // since the player is a tester
};
JSON_FIELDS(Economy, JSON_KEYS(Economy, Wab, Wtb, Dh, Spins, Bets))

namespace {

const PlayerRecord<Economy> Kept{"economy", TakeNothing};

// Open to everybody: this server hears only its own machine, and no web page there.
void ToggleTester(Request& request) {
    SetTester(request.player, !IsTester(request.player));
    request.Answer(KeyValueObject().Put("is_tester", IsTester(request.player)));
}

void Dump(Request& request) {
    request.Answer(KeyValueObject::FromJson(ToJson(request.player)));
}

void ClearRecovery(Request& request) {
    Seat::EndAllRounds(request.player);
    request.Answer();
}

void CountBet(Request& request, const PlayedSpin& spin, KeyValueObject&) {
    if (!IsTester(request.player) || spin.bet == 0) return;
    auto economy = request.player.Recall(Kept);
    ++economy.Spins;
    economy.Bets += spin.bet;
    request.player.Remember(Kept, economy);
}

void TellEconomy(Request& request) {
    const auto economy = request.player.Recall(Kept);
    auto three = [](KeyValue wab, KeyValue wtb, KeyValue dh) {
        return KeyValueObject().Put("wab", wab).Put("wtb", wtb).Put("dh", dh);
    };
    const double bets = double(economy.Bets), averageBet = bets / double(std::max<int64_t>(economy.Spins, 1));
    request.Answer(KeyValueObject()
                       .Put("buckets", three(economy.Wab, economy.Wtb, economy.Dh))
                       .Put("economy_stats", three(averageBet, bets, double(LedgerOf(request.player).size()))));
}

void ChangeBuckets(Request& request) {
    auto economy = request.player.Recall(Kept);
    economy.Wab = request.Number("wab_bucket", economy.Wab);
    economy.Wtb = request.Number("wtb_bucket", economy.Wtb);
    economy.Dh = request.Number("deposit_bucket", economy.Dh);
    request.player.Remember(Kept, economy);
    request.Answer();
}

void TellSegments(Request& request, KeyValueObject& login) {
    const auto economy = request.player.Recall(Kept);
    KeyValueArray segments;
    auto add = [&](int id, std::string name) { segments.push_back(KeyValueObject().Put("id", id).Put("name", name)); };
    add(1, "All players");
    add(2, LedgerOf(request.player).empty() ? "Has bought nothing" : "Has bought");
    add(3, "Average bet, bucket " + std::to_string(economy.Wab));
    if (IsTester(request.player)) add(4, "Testers");
    login.Put("userSegments", std::move(segments));
}

const LoginPart segments{TellSegments};
const SpinPart bets{CountBet};
const Commands commands{
    {"TOGGLE_TESTER_MODE", ToggleTester},
    {"PLAYER_DUMP", ForTesters<Dump>},
    {"CLEAR_PLAYER_RECOVERY", ForTesters<ClearRecovery>},
    {"GET_BI_BUCKETS_DATA", ForTesters<TellEconomy>},
    {"CHANGE_BUCKET", ForTesters<ChangeBuckets>},
};

}

}
