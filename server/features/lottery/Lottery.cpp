/*
 * Runs one lottery after the other: spins, purchases and orders add tickets, a job holds the draw,
 * and each player's result waits in their own record until their client has been told and asks
 * again. The game keeps the times and the list of entrants, the player's record the tickets and
 * untold results. OpenWhenDue leads from the pause to an open lottery, Draw from there to the next
 * pause. Tickets have to be added through Enter, since the draw looks only at listed entrants.
 * Prizes become coins when they are first told, not at the draw.
 */
#include "server/features/lottery/Lottery.h"

#include "runtime/data/Hash.h"
#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/features/accounts/Accounts.h"
#include "server/features/profile/Profile.h"
#include "server/features/purchases/Purchases.h"
#include "server/features/room/Company.h"
#include "server/slots/Machines.h"

namespace Server {

// The running lottery or, before it opens, the next one.
struct LotteryTimes {
    // While the lottery is open, OpensAt is the moment it did open, from which the pool and the
    // milestones are counted. During the pause it is the earliest time for the next one.
    int64_t OpensAt = 0, DrawnAt = Never; // Never: it has not opened
    int64_t OrderedPlace = 0;             // of the first entrant; 0: by chance
    bool IsOpen() const { return DrawnAt != Never; }
};
JSON_FIELDS(LotteryTimes, JSON_KEYS(LotteryTimes, OpensAt, DrawnAt, OrderedPlace))

struct LotteryResult {
    // Place counts from 1. TopPrize is what the first place won, kept so that everybody can be
    // told of the winner.
    int64_t Place = 0, Prize = 0, TopPrize = 0;
    int64_t TopPlayer = 0; // 0: a simulated one, of this name
    std::string TopName;
    int64_t TopAvatar = 0;
    std::string ToldIn = {}; // which session; it is paid since it was first told
};
JSON_FIELDS(LotteryResult, JSON_KEYS(LotteryResult, Place, Prize, TopPrize, TopPlayer, TopName, TopAvatar, ToldIn))

struct LotteryPlayer {
    int64_t Tickets = 0;
    std::vector<LotteryResult> Untold; // or told to a client that may have gone
    bool Follows = false;              // has asked since the login, so the client is ready for news
    // Stays set until a spin earns tickets on one of the lottery's machines; other spins do not
    // use it up.
    bool IsNextSpinLucky = false;
};
JSON_FIELDS(LotteryPlayer, JSON_KEYS(LotteryPlayer, Tickets, Untold, Follows, IsNextSpinLucky))

namespace {

constexpr std::string_view Feature = "lottery", EntrantsRecord = "lottery_entrants";
using Entrants = std::vector<int64_t>;
const PlayerRecord<LotteryPlayer> Kept{Feature, AddUp};

JsonView FactsOf(Game& game) {
    return game.Facts("lottery");
}

// Reads the whole record, changes it and writes it back. The change must not update the same
// player's record by another way, as the final write would overwrite that.
template <class Change>
void Update(Player& player, Change change) {
    auto record = player.Recall(Kept);
    change(record);
    player.Remember(Kept, record);
}

// The pool grows evenly from the opening on. With a pool of 1000 and 5 coins per second it stands
// at 1300 after 60 seconds.
int64_t PoolAt(Game& game, const LotteryTimes& times, int64_t time) {
    return FactsOf(game)["pool"].Integer() + (time - times.OpensAt) * FactsOf(game)["coinsPerSecond"].Integer();
}

// The next one opens when somebody is there to take part.
LotteryTimes OpenWhenDue(Game& game) {
    auto times = game.Recall<LotteryTimes>(Feature);
    // Whoever calls this still has to check IsOpen, since the times come back unchanged when it is
    // too early or the lottery is not offered.
    if (times.IsOpen() || game.Now() < times.OpensAt || !Offers(game, Feature)) return times;
    times = {game.Now(), game.Now() + FactsOf(game)["duration"].Integer()};
    game.Remember(Feature, times);
    return times;
}

// --- what players are told

KeyValueArray Machines(Game& game) {
    KeyValueArray machines;
    for (auto& [index, machine] : FactsOf(game)["machines"].Entries()) {
        const std::string name(machine["name"].Text()), symbol(machine["symbolName"].Text());
        machines.push_back(
            KeyValueObject()
                .Put("id", name)
                .Put("symbolAmount", machine["amount"].Integer())
                .Put("machineAsset", fmt::format("{}/lottery/lottery-{}.webp", game.address, name))
                .Put("symbolAsset", fmt::format("{}/lottery/lottery-{}-{}.webp", game.address, name, symbol))
                .Put("symbolName", symbol));
    }
    return machines;
}

KeyValueObject State(Game& game, const Player& player) {
    const LotteryTimes times = OpenWhenDue(game);
    // An open lottery is returned above without asking whether it is still offered, so that is
    // checked here again.
    if (!times.IsOpen() || !Offers(game, Feature)) return KeyValueObject().Put("isLotteryActive", false);
    const JsonView facts = FactsOf(game);
    const int64_t now = game.Now(), step = facts["milestone"].Integer();
    // The next full step since the opening, but not after the draw. Opened at 100 with a step of
    // 60, at 250 the remainder is 30 and the milestone 280. Exactly on a milestone, at 220, it is
    // also 280. The step must not be zero.
    const int64_t milestone = std::min(now + step - (now - times.OpensAt) % step, times.DrawnAt);
    return KeyValueObject()
        .Put("isLotteryActive", true)
        .Put("minBet", facts["tickets"][0]["bet"].Number())
        .Put("timeTillNextMileStone", game.SecondsUntil(milestone))
        .Put("prizes", FromJson<std::vector<int64_t>>(facts["prizes"]))
        .Put("rules", std::string(facts["rules"].Text()))
        .Put("currentRewardStep", PoolAt(game, times, now))
        .Put("nextRewardStep", PoolAt(game, times, milestone))
        .Put("endTime", game.SecondsUntil(times.DrawnAt))
        .Put("machines", Machines(game))
        .Put("currentTickets", player.Recall(Kept).Tickets);
}

std::string SessionOf(const Request& request) { // its token itself is not kept
    return HashOf(request.visitor.token);
}

void TellResult(Request& request, LotteryResult& result) {
    const bool isTop = result.Place <= FactsOf(request.game)["topPrizes"].Integer();
    // An empty ToldIn marks the first telling, so the prize is paid once even if a later session
    // is told the result again. The coins are added before the balance is put into the message
    // below.
    if (std::exchange(result.ToldIn, SessionOf(request)).empty()) request.player.Coins += result.Prize;
    // A player is looked up by id at each telling, while a simulated winner has only the stored
    // name and avatar.
    const Face top = result.TopPlayer ? FaceOf(request.game, result.TopPlayer) : Face{result.TopName, result.TopAvatar};
    const auto winner = KeyValueObject()
                            .Put("name", top.name)
                            .Put("winAmount", double(result.TopPrize))
                            .Put("avatar", std::to_string(top.avatar));
    const auto told = KeyValueObject()
                          .Put("popupType", std::string(isTop          ? "TOP_PRIZE"
                                                        : result.Prize ? "LOW_PRIZE"
                                                                       : "NO_PRIZE"))
                          .Put("lotteryReward", double(result.Prize))
                          .Put("totalBalance", double(request.player.Coins))
                          .Put("topWinner", winner)
                          .Put("winPosition", result.Place)
                          .Put("avatar", std::to_string(request.player.AvatarId));
    request.Push("LOTTERY_FINISHED", KeyValueObject().Put("lotteryResults", told));
}

// Results go first: a client that counts down to the next draw would hold them until then.
void Tell(Request& request) {
    Update(request.player, [&](LotteryPlayer& record) {
        record.Follows = true;
        // Asking twice in one session does not repeat a result. One told in an earlier session is
        // told again, as that client may have gone before showing it.
        for (LotteryResult& result : record.Untold)
            if (result.ToldIn != SessionOf(request)) TellResult(request, result);
    });
    request.Push("GET_LOTTERY_INFO", KeyValueObject().Put("lotteryInfo", State(request.game, request.player)));
}

// Who asks for something is there, and has heard what was said before.
void ForgetHeardResults(Request& request) {
    // Leaves early so that requests without waiting results write nothing.
    if (request.player.Recall(Kept).Untold.empty()) return;
    Update(request.player, [&](LotteryPlayer& record) {
        // Results not told yet, or told only in another session, do not match this session and
        // stay.
        std::erase_if(record.Untold, [&](auto& result) { return result.ToldIn == SessionOf(request); });
    });
}

// Players who have not asked since their login are passed over; their results wait in the record
// until they do.
void TellFollowers(Game& game) {
    game.ActForEverybodyThere([](Request& request) {
        if (request.player.Recall(Kept).Follows) Tell(request);
    });
}

void WaitToBeAsked(Request& request, KeyValueObject&) {
    // Players without a record are left alone, so that a login does not create one for them.
    if (request.player.Has(Kept)) Update(request.player, [](LotteryPlayer& record) { record.Follows = false; });
}

// Older versions kept the winner's name, which does not tell whose it is. So it goes with whoever leaves.
void ForgetNames(Request& request) {
    request.game.ActForAllOthers(request, [&](Request& other) {
        if (other.player.Recall(Kept).Untold.empty()) return;
        Update(other.player, [&](LotteryPlayer& record) {
            // A winner without an id whose name is no companion's must have been a player, but
            // which one is unknown. The entry gets the id of the one who leaves and loses the
            // name, so TellResult goes by the id from then on.
            for (LotteryResult& result : record.Untold)
                if (!result.TopPlayer && !IsCompanion(request.game, result.TopName)) {
                    result.TopPlayer = request.player.Id;
                    result.TopName.clear();
                }
        });
    });
}

// --- tickets

void Enter(Game& game, Player& player, int64_t tickets) {
    if (tickets <= 0) return;
    Update(player, [&](LotteryPlayer& record) { record.Tickets += tickets; });
    auto entrants = game.Recall<Entrants>(EntrantsRecord);
    if (std::find(entrants.begin(), entrants.end(), player.Id) != entrants.end()) return;
    entrants.push_back(player.Id);
    game.Remember(EntrantsRecord, entrants);
}

// The last step that the bet reaches counts, so the steps must be sorted by rising bet. With 1
// ticket from 100 and 3 from 500, a bet of 300 brings 1, a bet of 500 brings 3 and a bet of 50
// none.
int64_t TicketsFor(Game& game, int64_t bet) {
    int64_t tickets = 0;
    for (auto& [index, step] : FactsOf(game)["tickets"].Entries())
        if (bet >= step["bet"].Integer()) tickets = step["tickets"].Integer();
    return tickets;
}

// Needs the round's raw data in the answer and a symbol that is not empty. Each reel is a text
// with one character per symbol. For symbol S and amount 3, the reels AKSQ, SSKJ and QJSS show 1,
// 1 and 2 after their first characters are skipped, 4 in all, which is enough.
bool ShowsLuckySymbols(JsonView machine, const KeyValueObject& answer) {
    const JsonDocument round(*answer.Get<std::string>("rawSesData"));
    int64_t shown = 0;
    for (auto& [index, reel] : round["game_results"][0]["final_reel_symbols"].Entries())
        if (const std::string_view symbols = reel.Text(); !symbols.empty()) // the first one is above the window
            shown += std::count(symbols.begin() + 1, symbols.end(), machine["symbol"].Text().front());
    return shown >= machine["amount"].Integer();
}

void CountSpin(Request& request, const PlayedSpin& spin, KeyValueObject& answer) {
    auto [game, player] = std::tie(request.game, request.player);
    // The client reads the total when the round ends, from its last answer.
    if (spin.bet == 0) answer.Put("newTotalTickets", player.Recall(Kept).Tickets);
    const int64_t tickets = TicketsFor(game, spin.bet);
    // Only looks whether a lottery is open; a spin does not open one that is due.
    if (tickets == 0 || !Offers(game, Feature) || !game.Recall<LotteryTimes>(Feature).IsOpen()) return;
    for (auto& [index, machine] : FactsOf(game)["machines"].Entries()) {
        if (machine["name"].Text() != spin.machine.name) continue;
        // A lucky spin counts without a look at the symbols.
        if (!player.Recall(Kept).IsNextSpinLucky && !ShowsLuckySymbols(machine, answer)) return;
        Enter(game, player, tickets);
        // Comes after Enter, so the record read here already holds the new tickets and the client
        // gets the right total.
        Update(player, [&](LotteryPlayer& record) {
            record.IsNextSpinLucky = false;
            answer.Put("newTotalTickets", record.Tickets);
        });
    }
}

void BookExtra(Request& request, const Offer& offer) {
    GrantLotteryTickets(request, offer.Extras["lottery_tickets"].Integer());
}

// --- the draw

struct Entrant {
    int64_t player = 0; // 0: a simulated one, of this name
    std::string name;
    int64_t avatar = 0;
    double drawnAfter = 0;
};

// First place first. Each ticket is as likely to come next as any other, and nobody has two places.
std::vector<Entrant> DrawPlaces(Game& game) {
    std::vector<Entrant> places;
    auto add = [&](Entrant entrant, int64_t tickets) {
        if (tickets <= 0) return;
        // The more tickets, the sooner the entrant tends to be drawn: the chance to come before
        // all others is one's share of the tickets. With 3 tickets against 1, the first wins three
        // times out of four. The rate must be above zero, hence the check before.
        entrant.drawnAfter = std::exponential_distribution(double(tickets))(game.Chance());
        places.push_back(std::move(entrant));
    };
    std::set<int64_t> players; // some may have become one since
    // Entrants are listed by the id they had when they entered. As a set, two ids that now lead to
    // the same player give one entry, so the tickets are not counted twice.
    for (int64_t id : game.Recall<Entrants>(EntrantsRecord))
        if (const auto player = PlayerNow(game, id)) players.insert(*player);
    for (int64_t id : players)
        add({.player = id}, game.players.Load(id).Recall(Kept).Tickets);
    const JsonView company = game.Facts("room")["players"], range = FactsOf(game)["rivalTickets"];
    for (std::size_t i = 0; int64_t(i) < FactsOf(game)["rivals"].Integer(); ++i) {
        // With more rivals than companions the list starts over: of 5 companions, rival 7 takes
        // the one at index 2. The list must not be empty if there are rivals.
        const JsonView rival = company[i % company.Count()];
        add({0, std::string(rival["name"].Text()), rival["avatar"].Integer()},
            game.Random(range[0].Integer(), range[1].Integer()));
    }
    std::sort(places.begin(), places.end(), [](auto& one, auto& other) { return one.drawnAfter < other.drawnAfter; });
    return places;
}

// Swaps the best placed real player with whoever holds the wanted place, and the others keep
// theirs. The place counts from 1 and must be positive; one beyond the end means the last, so 10
// among 4 entrants becomes index 3. Without a real player nothing changes.
void MoveFirstPlayer(std::vector<Entrant>& places, int64_t place) {
    const auto player = std::find_if(places.begin(), places.end(), [](auto& entrant) { return entrant.player != 0; });
    if (player != places.end()) std::swap(*player, places[std::min(std::size_t(place), places.size()) - 1]);
}

void Draw(Game& game) {
    const auto times = game.Recall<LotteryTimes>(Feature);
    std::vector<Entrant> places = DrawPlaces(game);
    if (times.OrderedPlace > 0) MoveFirstPlayer(places, times.OrderedPlace);
    // Prizes are percentages of the pool, rounded down: 50 of a pool of 2001 is 1000. The pool is
    // taken at the planned time of the draw, so a late turn does not raise it.
    auto prize = [&](std::size_t index) {
        return PoolAt(game, times, times.DrawnAt) * FactsOf(game)["prizes"][index].Integer() / 100;
    };
    for (std::size_t i = 0; i < places.size(); ++i) {
        // Simulated entrants only take up places; they have no record to write.
        if (!places[i].player) continue;
        game.ActFor(places[i].player, [&](Request& request) {
            Update(request.player, [&](LotteryPlayer& record) {
                // The result is only noted here. Coins do not change until TellResult, so players
                // who are away lose nothing.
                record.Tickets = 0;
                record.Untold.push_back(
                    {int64_t(i) + 1, prize(i), prize(0), places[0].player, places[0].name, places[0].avatar});
            });
        });
    }
    // Cleared together with the tickets, so that the next lottery starts with no entrants.
    game.Remember(EntrantsRecord, Entrants());
    // DrawnAt is left at Never, which makes the lottery closed, and an ordered place does not
    // carry over to the next one.
    game.Remember(Feature, LotteryTimes{.OpensAt = game.Now() + FactsOf(game)["pause"].Integer()});
}

int64_t NextTurn(Game& game, int64_t after) {
    const auto times = game.Recall<LotteryTimes>(Feature);
    // An opening time that has passed gives no further turn, since the lottery then waits for
    // somebody to ask rather than for the clock.
    return times.IsOpen() ? times.DrawnAt : times.OpensAt > after ? times.OpensAt : Never;
}

void Turn(Game& game) {
    if (game.Recall<LotteryTimes>(Feature).DrawnAt <= game.Now()) Draw(game);
    // Also opens a lottery that is due: telling a follower asks for the state, which calls
    // OpenWhenDue. After a draw it brings the results.
    TellFollowers(game);
}

// --- orders

void GiveTickets(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) { GrantLotteryTickets(request, call.Count()); });
    // Comes after all tickets are given, so the totals sent are the new ones.
    TellFollowers(call.game);
}

void MakeNextSpinLucky(OrderCall& call) {
    call.game.ActForEverybodyThere(
        [](Request& request) { Update(request.player, [](LotteryPlayer& record) { record.IsNextSpinLucky = true; }); });
}

// With a place, those who are there and have no ticket get one.
void DrawSoon(OrderCall& call) {
    Game& game = call.game;
    LotteryTimes times = OpenWhenDue(game);
    // The order does not wait for the pause to end. Setting the time of the draw below is what
    // opens the lottery, and the pool then counts from now.
    if (!times.IsOpen()) times.OpensAt = game.Now();
    // The draw is at least one second away, even if the order asks for zero or less.
    times.DrawnAt = game.Now() + std::max<int64_t>(call.parameters["seconds"].Integer(), 1);
    times.OrderedPlace = call.parameters["place"].Integer();
    game.Remember(Feature, times);
    game.ActForEverybodyThere([&](Request& request) {
        // Without a ticket nobody there would be among the entrants, and MoveFirstPlayer might
        // find no player to put in the ordered place.
        if (times.OrderedPlace > 0 && request.player.Recall(Kept).Tickets == 0) GrantLotteryTickets(request, 1);
    });
    // The times were stored before this, because the state sent to the followers is read from the
    // stored ones.
    TellFollowers(game);
}

const Commands commands{{"GET_LOTTERY_INFO", Tell}};
const AskPart asking{ForgetHeardResults};
const LoginPart login{WaitToBeAsked};
const FarewellPart farewell{ForgetNames};
const SpinPart spins{CountSpin};
const PurchasePart purchases{BookExtra};
const Jobs jobs{{Feature, NextTurn, Turn}};
const Orders orders{{"lotteryTickets", GiveTickets}, {"luckySpin", MakeNextSpinLucky}, {"lotteryDraw", DrawSoon}};

}

void GrantLotteryTickets(Request& request, int64_t tickets) {
    Enter(request.game, request.player, tickets);
}

}
