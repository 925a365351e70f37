/*
 * Runs a timed event for each player, in which picks uncover places on a board until the gem is
 * found and the next board follows. Handlers build a Blast, which copies the player's record,
 * change it and call Store; what is changed without Store is lost. MoveOn carries the state from
 * board to board and from event to event, called by the client's data request and by the alarm
 * that Store sets. Picks come from the events themselves, from the bar that spins fill, from
 * purchases and from orders.
 */
#include "server/features/blast/Blast.h"

#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/features/profile/Profile.h"
#include "server/features/purchases/Purchases.h"
#include "server/features/room/Room.h"

#include <cmath>

namespace Server {

struct BlastPlace {
    int64_t Id = 0, Coins = 0;
    bool HasGem = false, IsPicked = false;
};
JSON_FIELDS(BlastPlace, JSON_KEYS(BlastPlace, Id, Coins, HasGem, IsPicked))

struct BlastState {
    int64_t EndsAt = 0, NextAt = 0; // of this event, and the start of the one after it
    int64_t Board = 0, Picks = 0;
    int64_t GivenPicks = 0; // of these, by the events themselves; they are used first
    double Energy = 0;
    std::vector<BlastPlace> Places;
    std::string NextFind; // as ordered
};
JSON_FIELDS(BlastState, JSON_KEYS(BlastState, EndsAt, NextAt, Board, Picks, GivenPicks, Energy, Places, NextFind))

namespace {

constexpr char Feature[] = "blast", DataCommand[] = "GET_BLAST_DATA";

// An event that is over counts as 0, however far its board had come.
double HowFar(Game& game, const BlastState& state) {
    return state.EndsAt > game.Now() ? double(state.Board) : 0;
}

// Both have been given picks. The others may have been paid for; between two events they open the next one.
void TakePicks(Merge& merge, BlastState& state, BlastState& other) {
    // Of 5 picks with 3 given, 2 come along. GivenPicks stays as it is, so these still count as
    // not given in a later merge.
    const int64_t picks = other.Picks - other.GivenPicks;
    state.Picks += picks;
    if (picks > 0 && state.EndsAt <= merge.game.Now()) state.NextAt = merge.game.Now();
}

const PlayerRecord<BlastState> Kept{Feature, HowFar, TakePicks};

// The event of the player who asks: each has it at times of their own.
class Blast : public BlastState {
public:
    explicit Blast(Request& request)
        : BlastState(request.player.Recall(Kept)), facts(request.game.Facts(Feature)), _request(request),
          _game(request.game) {}

    // At EndsAt itself the event is already over, which is why EndIn(0) ends it at once.
    bool Runs() const { return EndsAt > _game.Now(); }
    bool IsBlocked() const { return Picks >= facts["mostPicks"].Integer(); }
    bool IsWon() const {
        return std::any_of(Places.begin(), Places.end(), [](auto& place) { return place.HasGem && place.IsPicked; });
    }

    void Store() {
        if (EndsAt == 0 && Picks == 0) return; // never met
        // The alarm is for the end of a running event, otherwise for the start of the next. A time
        // that has passed is not set: the schedule refuses an alarm that would ring again at once.
        // MoveOn then begins the event when it is next called.
        if (const int64_t next = Runs() ? EndsAt : NextAt; next > _game.Now()) _request.player.Alarms[Feature] = next;
        _request.player.Remember(Kept, BlastState(*this));
    }

    void Begin() {
        EndIn(facts["seconds"].Integer());
        const int64_t given = facts["firstPicks"].Integer();
        // Added to what is left over, so unused picks last from one event to the next.
        Picks += given;
        GivenPicks += given;
        Energy = 0;
        Deal(1);
    }
    void EndIn(int64_t seconds) {
        EndsAt = _game.Now() + seconds;
        NextAt = EndsAt + facts["rest"].Integer();
    }

    void Deal(int64_t board) {
        Board = std::clamp<int64_t>(board, 1, Boards());
        Places.clear();
        int64_t id = 0;
        // Every character of a row counts towards the id, but only an 'o' makes a place: the rows
        // "o.o" and ".o." give the ids 1, 3 and 5. The client's item_place_id refers to these, so
        // a changed row changes their meaning.
        for (auto& [none, row] : Plan()["places"].Entries())
            for (char mark : row.Text())
                if (++id; mark == 'o') Places.push_back({id, _game.Random(1, 100) <= CoinChance() ? DrawCoins() : 0});
        // Needs at least one 'o' in the plan. The gem may land on a place with coins; Pick then
        // pays the board's prize instead of them.
        Places[_game.Random(0, std::ssize(Places) - 1)].HasGem = true;
    }

    // To the next board after a gem, and to the next event when that is due.
    void MoveOn() {
        // After the last board the event ends early, and the rest before the next one counts from
        // now. With a rest of 0 the following line begins it right away.
        if (Runs() && IsWon()) Board < Boards() ? Deal(Board + 1) : EndIn(0);
        if (!Runs() && _game.Now() >= NextAt && Offers(_game, Feature)) Begin();
    }

    KeyValueObject Pick(BlastPlace& place) {
        // The order is emptied as it is used, so it holds for a single pick.
        if (!NextFind.empty()) Arrange(place, std::exchange(NextFind, {}));
        const int64_t coins = place.HasGem ? Plan()["prize"].Integer() : place.Coins;
        place.IsPicked = true;
        --Picks;
        // Given picks go first: with 5 picks of which 3 are given, one pick leaves 4 and 2.
        GivenPicks = std::max<int64_t>(GivenPicks - 1, 0);
        _request.player.Coins += coins;
        KeyValueObject found;
        found.Put("blast_win", place.HasGem).Put("request_new_blast", place.HasGem);
        return found.Put("coins_reward", double(coins)).Put("total_coins", double(_request.player.Coins));
    }

    // Returns the picks won.
    int64_t Charge(int64_t bet) {
        // The charge grows with the square root of the bet: four times the smallest bet fills
        // twice as much as the smallest, up to mostEnergy.
        const double energy = facts["energy"].Number() * std::sqrt(double(bet) / facts["minBet"].Number());
        Energy += std::min(energy, facts["mostEnergy"].Number());
        if (Energy < 1) return 0;
        // Full at 1, the bar pays once per spin and keeps what is over: 1.2 becomes 0.2. The picks
        // are cut to the room below mostPicks, which is above 0 only because CountSpin leaves out
        // blocked players.
        const int64_t won = std::min(facts["picksForBar"].Integer(), facts["mostPicks"].Integer() - Picks);
        Energy -= 1;
        Picks += won;
        return won;
    }

    KeyValueObject WithEnergy(KeyValueObject told) const {
        told.Put("energy_progress_bar", Energy).Put("blocked_energy_progress", IsBlocked());
        return told.Put("min_blast_bet", facts["minBet"].Number());
    }

    KeyValueObject Tell() const {
        if (!Runs()) return {};
        KeyValueArray items;
        for (const BlastPlace& place : Places)
            items.push_back(KeyValueObject().Put("item_place_id", place.Id).Put("is_picked", place.IsPicked));
        KeyValueObject data;
        data.Put("time_left", _game.SecondsUntil(EndsAt)).Put("available_picks", Picks);
        data.Put("active_board", Board).Put("total_boards", Boards()).Put("board_prize", Plan()["prize"].Number());
        data.Put("board_items", std::move(items)).Put("popup_offer_id", facts["offerPopup"].Integer());
        data.Put("blocked_energy_progress", IsBlocked()).Put("minimum_level", facts["level"].Integer());
        return KeyValueObject().Put("blastData", std::move(data));
    }

    void StoreAndPush() {
        Store();
        _request.Push(DataCommand, Tell());
        PushEnergy();
    }
    void PushEnergy() {
        if (Runs()) _request.Push("BLAST_PROGRESS", WithEnergy({}));
    }

    const JsonView facts;

private:
    int64_t Boards() const { return int64_t(facts["boards"].Count()); }
    // A stored board beyond the present number of boards falls back to the last one. Board is 0
    // until the first Deal, so this must not be called before.
    JsonView Plan() const { return facts["boards"][std::size_t(std::min(Board, Boards()) - 1)]; }
    int64_t CoinChance() const { return facts["percentWithCoins"].Integer(); }
    int64_t DrawCoins() { return Plan()["coins"].Integer() * _game.Random(1, facts["mostTimesCoins"].Integer()); }

    // The gem changes places for it, unless there is no other place left.
    void Arrange(BlastPlace& picked, const std::string& find) {
        // The coins are set even when the gem need not move. Any word but "coins" or "gem" leaves
        // the place with neither, provided that another unpicked place can take the gem.
        picked.Coins = find == "coins" ? Plan()["coins"].Integer() : 0;
        const bool wantsGem = find == "gem";
        if (picked.HasGem == wantsGem) return;
        for (BlastPlace& other : Places)
            if (!other.IsPicked && other.HasGem == wantsGem) return std::swap(other.HasGem, picked.HasGem);
    }

    Request& _request;
    Game& _game;
};

void TellData(Request& request) {
    Blast blast(request);
    blast.MoveOn();
    blast.Store();
    request.Answer(blast.Tell());
}

void CollectItem(Request& request) {
    Blast blast(request);
    const auto place = std::find_if(blast.Places.begin(), blast.Places.end(),
                                    [id = request.Number("item_place_id")](auto& place) { return place.Id == id; });
    // A won board takes no more picks until MoveOn has dealt the next, which happens when the
    // client asks for the data. The check for end() has to stay before place is read.
    if (!blast.Runs() || blast.IsWon() || blast.Picks <= 0 || place == blast.Places.end() || place->IsPicked)
        return request.Answer(KeyValueObject().Put("error", "this cannot be picked"));
    request.Answer(blast.Pick(*place));
    blast.PushEnergy(); // with each pick the client takes the bar for open again
    blast.Store();
}

void TellEnergy(Request& request, const Machine&, KeyValueObject& answer) {
    const Blast blast(request);
    if (blast.Runs()) answer = blast.WithEnergy(std::move(answer));
}

void CountSpin(Request& request, const PlayedSpin& spin, KeyValueObject&) {
    Blast blast(request);
    // Spins below the smallest bet, and those of players who already hold the most picks, leave
    // the bar as it is.
    if (!blast.Runs() || blast.IsBlocked() || spin.bet < blast.facts["minBet"].Integer()) return;
    if (request.player.Level < blast.facts["level"].Integer()) return;
    const int64_t won = blast.Charge(spin.bet);
    blast.Store();
    request.Push("BLAST_PROGRESS", blast.WithEnergy(KeyValueObject().Put("won_picks", won)));
}

void GrantBought(Request& request, const Offer& offer) {
    GrantBlastPicks(request, offer.Extras.View()["blast_extra_picks"].Integer());
}

// An event ends, or the next one begins.
void KeepTime(Request& request) {
    Blast blast(request);
    // Rings at the end of an event and again at the start of the next. The first time MoveOn finds
    // NextAt still ahead, unless there is no rest, and Store sets the alarm for it.
    if (!blast.Runs()) blast.MoveOn();
    blast.StoreAndPush();
}

// --- for testers and orders

void Restart(Request& request, JsonView wanted, bool isFresh) {
    Blast blast(request);
    if (isFresh) blast.Picks = blast.GivenPicks = 0;
    // Begin comes first because it sets board, time and energy, which the wanted values then
    // replace. A running event that is not to be fresh keeps whatever the order does not name.
    if (isFresh || !blast.Runs()) blast.Begin();
    if (wanted["board"].Exists()) blast.Deal(wanted["board"].Integer());
    if (wanted["seconds"].Exists()) blast.EndIn(std::clamp<int64_t>(wanted["seconds"].Integer(), 0, Week));
    if (wanted["energy"].Exists()) blast.Energy = std::clamp(wanted["energy"].Number(), 0.0, 1.0);
    if (wanted["picks"].Exists()) {
        blast.Picks = std::max<int64_t>(wanted["picks"].Integer(), 0);
        // Ordered picks replace the old ones and none counts as given, so a merge takes all of
        // them along.
        blast.GivenPicks = 0;
    }
    blast.StoreAndPush();
}

void Reset(Request& request) {
    Restart(request, {}, true);
}

void OrderEvent(OrderCall& call) {
    call.game.ActForEverybodyThere([&call](Request& request) { Restart(request, call.parameters, false); });
}

void OrderPick(OrderCall& call) {
    call.game.ActForEverybodyThere([&call](Request& request) {
        Blast blast(request);
        // Waits in the player's record until the next pick; an order that names nothing means the
        // gem.
        blast.NextFind = call.parameters["finds"].Text("gem");
        blast.Store();
    });
}

void OrderEnd(OrderCall& call) {
    call.game.ActForEverybodyThere([](Request& request) {
        Blast blast(request);
        blast.EndIn(0);
        blast.StoreAndPush();
    });
}

const Commands commands{
    {DataCommand, TellData}, {"COLLECT_BLAST_ITEM", CollectItem}, {"BLAST_RESET", ForTesters<Reset>}};
const Orders orders{{"blast", OrderEvent}, {"blastPick", OrderPick}, {"blastEnd", OrderEnd}};
const Alarms alarms{{Feature, KeepTime}};
const JoinPart join{TellEnergy};
const SpinPart spin{CountSpin};
const PurchasePart bought{GrantBought};

}

void GrantBlastPicks(Request& request, int64_t picks) {
    if (picks <= 0) return;
    Blast blast(request);
    // Begin adds its own first picks, so 10 bought ones on top of 5 make 15. If the event is not
    // offered, the picks are stored all the same and wait for one. They are left out of
    // GivenPicks, which lets them survive a merge.
    if (!blast.Runs() && Offers(request.game, Feature)) blast.Begin();
    blast.Picks += picks;
    blast.StoreAndPush();
}

}
