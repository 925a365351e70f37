// Chests that spins bring now and then. Each is accepted into a slot, unlocked by its time, opened and collected.
#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/features/profile/Profile.h"
#include "server/slots/Machines.h"

namespace Server {

struct RoyalChest {
    std::string Id, State;
    // Slot -1 means none. Seconds is the time that unlocking takes, and EndsAt the moment it is
    // over, which is 0 until Activate sets it.
    int64_t Type = 0, Slot = -1, Seconds = 0, EndsAt = 0, Coins = 0;
};
JSON_FIELDS(RoyalChest, JSON_KEYS(RoyalChest, Id, State, Type, Slot, Seconds, EndsAt, Coins))

struct RoyalTray {
    std::vector<RoyalChest> Chests;
    int64_t Spins = 0, NextAfter = 0; // since the last chest; 0: there has been none
    int64_t NextType = 0;             // 0: by chance
};
JSON_FIELDS(RoyalTray, JSON_KEYS(RoyalTray, Chests, Spins, NextAfter, NextType))

namespace {

constexpr char Feature[] = "royalchests", Theme[] = "royal";
// A chest goes through these in order: won, taken into the tray, being unlocked, opened. Collect
// then removes it.
constexpr char NotAccepted[] = "NOT_ACCEPTED", Accepted[] = "ACCEPTED", Active[] = "ACTIVE", Opened[] = "OPENED";

// The lowest slot without a chest. A chest that has not been accepted yet holds its slot too.
std::optional<int64_t> FreeSlot(Game& game, const RoyalTray& tray) {
    for (int64_t slot = 0; slot < game.Facts(Feature)["slots"].Integer(); ++slot)
        if (!std::ranges::count(tray.Chests, slot, &RoyalChest::Slot)) return slot;
    return {};
}

// A chest whose time is over keeps the state ACTIVE but no longer counts here; that is how Open
// knows it is ready.
bool IsBeingUnlocked(Game& game, const RoyalChest& chest) {
    return chest.State == Active && chest.EndsAt > game.Now();
}

// Only one is unlocked at a time, so another one goes on from where it was when the player says so. What finds no slot
// is paid.
void TakeChests(Merge& merge, RoyalTray& tray, RoyalTray& other) {
    const auto runs = [&](const RoyalChest& chest) { return IsBeingUnlocked(merge.game, chest); };
    for (RoyalChest& chest : other.Chests) {
        if (runs(chest) && std::ranges::any_of(tray.Chests, runs)) {
            chest.State = Accepted;
            // A chest that takes 3600 seconds and has 1200 left is set back to accepted with 1200,
            // so that Activate goes on from there.
            chest.Seconds = merge.game.SecondsUntil(chest.EndsAt);
        }
        if (const auto slot = FreeSlot(merge.game, tray)) {
            // The slot is always given anew, since the old number may be taken in this tray.
            chest.Slot = *slot;
            tray.Chests.push_back(chest);
        } else {
            merge.account.Coins += chest.Coins;
        }
    }
}

const PlayerRecord<RoyalTray> Kept{Feature, TakeChests};

// The tray of the player who asks.
class Tray : public RoyalTray {
public:
    // Works on a copy of the player's record. Changes last only if Store is called, so a handler
    // that returns early leaves the record as it was.
    explicit Tray(Request& request)
        : RoyalTray(request.player.Recall(Kept)), facts(request.game.Facts(Feature)), _request(request) {}

    void Store() { _request.player.Remember(Kept, RoyalTray(*this)); }
    // The pointer leads into Chests, so adding or removing a chest makes it invalid.
    RoyalChest* Find(const std::function<bool(const RoyalChest&)>& isIt) {
        const auto found = std::find_if(Chests.begin(), Chests.end(), isIt);
        return found == Chests.end() ? nullptr : &*found;
    }
    RoyalChest* Named() {
        return Find([id = _request.Text("chest_id")](auto& chest) { return chest.Id == id; });
    }
    RoyalChest* Running() {
        return Find([this](auto& chest) { return IsBeingUnlocked(_request.game, chest); });
    }
    // The position is worked out from the address, so the chest must be an element of Chests and
    // not a copy.
    void Remove(RoyalChest& chest) { Chests.erase(Chests.begin() + (&chest - Chests.data())); }

    // None when the tray is full.
    RoyalChest* Add(int64_t type, const char* state) {
        const auto slot = FreeSlot(_request.game, *this);
        if (!slot) return nullptr;
        // Types count from 1 and the list of kinds from 0; a type out of range becomes the nearest
        // one that exists.
        type = std::clamp<int64_t>(type, 1, int64_t(facts["kinds"].Count()));
        JsonView kind = facts["kinds"][std::size_t(type - 1)];
        // Rounded down to a multiple of 500: 12740 becomes 12500.
        const int64_t coins = Between(kind["coins"]) / 500 * 500;
        Chests.push_back({_request.game.RandomText(), state, type, *slot, kind["seconds"].Integer(), 0, coins});
        return &Chests.back();
    }
    int64_t Between(JsonView range) {
        return _request.game.Random(range[std::size_t(0)].Integer(), range[std::size_t(1)].Integer());
    }
    // The distribution yields a position from 0, and types start at 1. Kinds with a greater weight
    // come more often.
    int64_t DrawType() {
        std::vector<double> weights;
        for (std::size_t i = 0; i < facts["kinds"].Count(); ++i)
            weights.push_back(facts["kinds"][i]["weight"].Number());
        return 1 + std::discrete_distribution<int>(weights.begin(), weights.end())(_request.game.Chance());
    }

    const JsonView facts;

private:
    Request& _request;
};

KeyValueObject Tell(Game& game, const RoyalChest& chest) {
    KeyValueObject told;
    told.Put("id", chest.Id).Put("type", chest.Type).Put("state", chest.State).Put("slot_index", chest.Slot);
    // "time_left" is the whole time that unlocking takes; what remains of it is in "end_time".
    told.Put("time_left", chest.Seconds).Put("end_time", game.SecondsUntil(chest.EndsAt));
    told.Put("royal_chest_bg", std::string(Theme));
    return told;
}

// Clients read these answers as chests, so a refusal is one without a slot.
void Refuse(Request& request, const std::string& reason) {
    request.Answer(Tell(request.game, {request.Text("chest_id"), NotAccepted}).Put("error", reason));
}

KeyValueObject RewardOf(const RoyalChest& chest) {
    return KeyValueObject().Put("cashAmount", double(chest.Coins));
}

void TellTray(Request& request) {
    const Tray tray(request);
    KeyValueArray chests;
    for (const RoyalChest& chest : tray.Chests)
        chests.push_back(Tell(request.game, chest));
    request.Answer(KeyValueObject().Put("chests", chests).Put("unlock_lvl", tray.facts["unlockLevel"].Integer()));
}

void Accept(Request& request) {
    Tray tray(request);
    RoyalChest* chest = tray.Named();
    if (!chest) return Refuse(request, "no such chest");
    // Only a chest not yet accepted changes, so a repeat cannot set back one that is being
    // unlocked or is open.
    if (chest->State == NotAccepted) chest->State = Accepted;
    tray.Store();
    request.Answer(Tell(request.game, *chest));
}

// Only a chest that was not accepted can be thrown away. An unknown one counts as a success, so a
// repeat gets the same answer as the first request.
void Skip(Request& request) {
    Tray tray(request);
    RoyalChest* chest = tray.Named();
    const bool isKept = chest && chest->State != NotAccepted;
    if (chest && !isKept) tray.Remove(*chest);
    tray.Store();
    request.Answer(KeyValueObject().Put("success", !isKept));
}

void Activate(Request& request) {
    Tray tray(request);
    RoyalChest* chest = tray.Named();
    if (!chest || chest->State == NotAccepted) return Refuse(request, "no such chest");
    // A chest that is already active or open is answered as it stands, and its time does not start
    // again.
    if (chest->State == Accepted) {
        // Keeps the rule that one chest at most is being unlocked, on which Running and Open rely.
        if (tray.Running()) return Refuse(request, "another chest is being unlocked");
        chest->State = Active;
        chest->EndsAt = request.game.Now() + chest->Seconds;
        tray.Store();
    }
    request.Answer(Tell(request.game, *chest));
}

void Open(Request& request) {
    Tray tray(request);
    RoyalChest* chest = tray.Named();
    // Comparing with Running is enough to tell whether the time is over, because no second chest
    // can be running. An opened chest may be opened again: that shows the same rewards, and the
    // coins are paid only by Collect.
    if (!chest || (chest->State != Active && chest->State != Opened) || chest == tray.Running())
        return Refuse(request, "the chest is not ready");
    chest->State = Opened;
    tray.Store();
    request.Answer(Tell(request.game, *chest).Put("rewards", RewardOf(*chest)));
}

// A repeat is refused: by then a login may have brought the coins to the client.
void Collect(Request& request) {
    Tray tray(request);
    RoyalChest* chest = tray.Named();
    if (!chest || chest->State != Opened) return request.Answer(KeyValueObject().Put("error", "no open chest"));
    request.player.Coins += chest->Coins;
    // Answered before the removal, since chest points to the element that is about to be erased.
    request.Answer(
        KeyValueObject().Put("total_balance", std::to_string(request.player.Coins)).Put("rewards", RewardOf(*chest)));
    tray.Remove(*chest);
    tray.Store();
}

// Counts the spins that qualify and hands out a chest when enough have been made. An ordered
// chest, for which NextType is set, comes with the next spin that has a bet, whatever the bet's
// size and the player's level.
void CountSpin(Request& request, const PlayedSpin& spin, KeyValueObject& answer) {
    if (spin.bet == 0 || !Offers(request.game, Feature)) return;
    Tray tray(request);
    if (!tray.NextType && spin.bet < tray.facts["minBet"].Integer()) return;
    if (!tray.NextType && request.player.Level < tray.facts["unlockLevel"].Integer()) return;
    const bool isFirst = tray.NextAfter == 0;
    // The spin is counted before the comparison, so with firstAfterSpins 5 the fifth one brings
    // the chest.
    const bool isDue = ++tray.Spins >= (isFirst ? tray.facts["firstAfterSpins"].Integer() : tray.NextAfter);
    if (isDue || tray.NextType) {
        // An ordered type goes first, then type 1 for a player's first chest, and chance decides
        // after that.
        const int64_t type = tray.NextType ? tray.NextType : isFirst ? 1 : tray.DrawType();
        const RoyalChest* chest = tray.Add(type, NotAccepted);
        KeyValueObject won;
        // With a full tray nothing is stored, but the client still hears of the chest, under an id
        // made up for the purpose.
        won.Put("chest_id", chest ? chest->Id : request.game.RandomText()).Put("chest_type", type);
        won.Put("royal_chest_bg", std::string(Theme)).Put("is_tray_full", !chest);
        answer.Put("chest", std::move(won));
        // The count starts anew even if the tray was full, so the next chest takes a whole
        // interval again.
        tray.Spins = tray.NextType = 0;
        // A value above 0 also marks that the first chest has been given.
        tray.NextAfter = tray.Between(tray.facts["spinsBetween"]);
    }
    tray.Store();
}

void TellChoice(Request& request, KeyValueObject& login) {
    login.Put("rc", Offers(request.game, Feature));
}

// --- for testers and orders

void Grant(Request& request, int64_t type, int64_t coins, int64_t seconds) {
    // The chest goes straight into the tray as accepted. Coins and seconds replace those of its
    // kind only if they are above 0; with a full tray nothing happens.
    Tray tray(request);
    RoyalChest* chest = tray.Add(type, Accepted);
    if (!chest) return;
    if (coins > 0) chest->Coins = coins;
    if (seconds > 0) chest->Seconds = std::min<int64_t>(seconds, std::numeric_limits<int32_t>::max());
    tray.Store();
    request.Push("GET_ROYAL_CHEST_BY_TYPE", Tell(request.game, *chest));
}

void EndTimer(Request& request) {
    Tray tray(request);
    RoyalChest* chest = tray.Running();
    if (!chest) return;
    // IsBeingUnlocked asks for an end later than now, so the chest can be opened at once.
    chest->EndsAt = request.game.Now();
    tray.Store();
    request.Push("FINISH_CHEST_TIMER", Tell(request.game, *chest));
}

void GrantAsked(Request& request) {
    Grant(request, request.Number("type"), request.Number("reward"), request.Number("time_left"));
}

// A missing value becomes 0, which Grant takes as "leave it as the kind has it", and which becomes
// type 1 when clamped.
int64_t Told(OrderCall& call, std::string_view key) {
    return call.parameters[key].Exists() ? call.parameters[key].Integer() : 0;
}

void OrderChest(OrderCall& call) {
    call.game.ActForEverybodyThere(
        [&call](Request& request) { Grant(request, Told(call, "type"), Told(call, "coins"), Told(call, "seconds")); });
}

void OrderWin(OrderCall& call) {
    call.game.ActForEverybodyThere([&call](Request& request) {
        Tray tray(request);
        // Never 0, as that would mean that nothing was ordered.
        tray.NextType = std::clamp<int64_t>(Told(call, "type"), 1, int64_t(tray.facts["kinds"].Count()));
        tray.Store();
    });
}

void OrderEnd(OrderCall& call) {
    call.game.ActForEverybodyThere(EndTimer);
}

const Commands commands{{"GET_ROYAL_CHESTS_DATA", TellTray},
                        {"ACCEPT_ROYAL_CHEST", Accept},
                        {"SKIP_ROYAL_CHEST", Skip},
                        {"ACTIVATE_ROYAL_CHEST", Activate},
                        {"OPEN_ROYAL_CHEST", Open},
                        {"COLLECT_ROYAL_CHEST", Collect},
                        {"GET_ROYAL_CHEST_BY_TYPE", ForTesters<GrantAsked>},
                        {"FINISH_CHEST_TIMER", ForTesters<EndTimer>}};
const Orders orders{{"chest", OrderChest}, {"chestWin", OrderWin}, {"chestTimer", OrderEnd}};
const LoginPart login{TellChoice};
const SpinPart spin{CountSpin};

}

}
