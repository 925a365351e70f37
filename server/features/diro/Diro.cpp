/*
 * Plays a game of breaking pots, which hide coins, multipliers and strikes. A game is dealt and
 * shuffled once, then kept with the player under a random id until it is cashed out or its
 * invitation runs out. The commands look it up by that id, change a copy and store it again. A
 * strike takes part of the sum, and too many end the breaking. Then the score may carry an offer,
 * whose purchase undoes the last strike. Games left open are found at login and pushed by an
 * alarm.
 */
#include "server/features/diro/Diro.h"

#include "server/core/Orders.h"
#include "server/features/inbox/Inbox.h"
#include "server/features/profile/Profile.h"
#include "server/features/profile/Progress.h"
#include "server/features/purchases/Purchases.h"

#include <cmath>

namespace Server {

// Step is 0 while the pot is whole, which is how the code tells whole pots from broken ones. The
// multiplier is the one in force when the pot was broken and does not rise with later ones.
struct DiroPot {
    int64_t Type = 0, Coins = 0;
    int64_t Step = 0, Multiplier = 1; // once it is broken
};
// Step counts the broken pots and Rung is the place on the board's ladder of multipliers.
// Continues counts the strikes bought back and so picks the next price.
struct DiroGame {
    int64_t Board = 0;
    std::vector<DiroPot> Pots; // by position
    int64_t Step = 0, Strikes = 0, Rung = 0, Sum = 0;
    int64_t LastLoss = 0; // what the latest strike took
    int64_t Continues = 0;
    int64_t InvitedUntil = 0; // 0: it was won, or the player has taken it up
};
JSON_FIELDS(DiroPot, JSON_KEYS(DiroPot, Type, Coins, Step, Multiplier))
JSON_FIELDS(DiroGame, JSON_KEYS(DiroGame, Board, Pots, Step, Strikes, Rung, Sum, LastLoss, Continues, InvitedUntil))

namespace {

constexpr std::string_view Feature = "diro", GetCommand = "GET_DIRO_BONUS";
constexpr std::string_view PotLetters = "smc"; // by type
constexpr int64_t SecondsToTheLobby = 10;
// The order is that of PotLetters. The numbers are stored with the games and told to the client,
// so they must not be shuffled.
enum PotType { Strike, Multiplier, Coins };
using OpenGames = OrderedMap<std::string, DiroGame>;
const PlayerRecord<OpenGames> Kept{Feature, AddUp};

JsonView BoardOf(Game& game, const DiroGame& diro) {
    return game.Facts("diro")["boards"][std::size_t(diro.Board)];
}

int64_t MultiplierOf(JsonView board, const DiroGame& diro) {
    return board["ladder"][std::size_t(diro.Rung)].Integer(1);
}

// The board has one penalty for each strike it allows: with three penalties, the third strike ends
// the breaking.
bool IsStruckOut(JsonView board, const DiroGame& diro) {
    return diro.Strikes >= int64_t(board["penalties"].Count());
}

DiroGame Deal(Request& request, double worth, int64_t boardNumber) {
    Game& game = request.game;
    DiroGame diro{.Board = boardNumber};
    const JsonView board = BoardOf(game, diro), prizes = game.Facts("diro")["coins"];
    // Checked before the board is used, as an order may name any number.
    if (!board.Exists()) throw std::invalid_argument("there is no such board");
    const double scale = worth * Benefit(game, request.player, "scratchCard");
    diro.Pots.assign(std::size_t(board["strikes"].Integer()), {Strike});
    // One pot less than the ladder has rungs, as the game starts on the first: a ladder of 4
    // values needs 3 multipliers to climb. Coins fill up what is left of the board.
    diro.Pots.insert(diro.Pots.end(), board["ladder"].Count() - 1, {Multiplier});
    while (int64_t(diro.Pots.size()) < board["pots"].Integer()) {
        const double prize = prizes[std::size_t(game.Random(0, int64_t(prizes.Count()) - 1))].Number();
        // Rounded to whole hundreds, and at least 100: a prize of 1250 with a scale of 1.1 is 1375
        // and becomes 1400, while 20 would round to nothing and becomes 100.
        diro.Pots.push_back({Coins, std::max<int64_t>(std::llround(prize * scale / 100), 1) * 100});
    }
    std::shuffle(diro.Pots.begin(), diro.Pots.end(), game.Chance());
    return diro;
}

DiroGame DealAny(Request& request, double worth = 1) {
    return Deal(request, worth, request.game.Random(0, int64_t(request.game.Facts("diro")["boards"].Count()) - 1));
}

std::string Keep(Request& request, const DiroGame& diro, const std::string& id) {
    auto games = request.player.Recall(Kept);
    games[id] = diro;
    request.player.Remember(Kept, games);
    return id;
}

// Gives a copy. A change to it lasts only if Keep is called.
std::optional<DiroGame> Find(const Player& player, const std::string& id) {
    const auto games = player.Recall(Kept);
    const auto found = games.find(id);
    return found == games.end() ? std::nullopt : std::optional(found->second);
}

// The caller has checked that the pot is whole and the game not struck out, or the penalty would
// be read past its list. The rung rises before the multiplier is noted, so a multiplier pot shows
// the new value.
void Break(JsonView board, DiroGame& diro, DiroPot& pot) {
    pot.Step = ++diro.Step;
    if (pot.Type == Multiplier) diro.Rung = std::min(diro.Rung + 1, int64_t(board["ladder"].Count()) - 1);
    pot.Multiplier = MultiplierOf(board, diro);
    diro.Sum += pot.Coins * pot.Multiplier;
    if (pot.Type != Strike) return;
    // The strikes made so far pick the penalty, and only then is the new one counted. With a sum
    // of 1000 and a first penalty of 30, LastLoss is 300 and 700 remain.
    diro.LastLoss = diro.Sum * board["penalties"][std::size_t(diro.Strikes++)].Integer() / 100;
    diro.Sum -= diro.LastLoss;
}

// --- what the client is told

KeyValueObject Told(const DiroGame& diro, std::size_t position) {
    const DiroPot& pot = diro.Pots[position];
    return KeyValueObject()
        .Put("pos", int64_t(position))
        .Put("type", int32_t(pot.Type))
        .Put("coins", pot.Coins)
        .Put("coins_m", pot.Coins * pot.Multiplier)
        .Put("m", pot.Multiplier)
        .Put("step", pot.Step);
}

KeyValueArray PotsThatAre(bool broken, const DiroGame& diro) {
    KeyValueArray pots;
    for (std::size_t position = 0; position < diro.Pots.size(); ++position)
        if ((diro.Pots[position].Step > 0) == broken) pots.push_back(Told(diro, position));
    return pots;
}

// More than a reading: for a game that is struck out it issues an offer with each call.
KeyValueObject Score(Request& request, const std::string& id, const DiroGame& diro) {
    const JsonView board = BoardOf(request.game, diro);
    auto score = KeyValueObject()
                     .Put("sum_collected", diro.Sum)
                     .Put("current_strikes", diro.Strikes)
                     .Put("current_multiplier", MultiplierOf(board, diro))
                     .Put("current_step", diro.Step)
                     .Put("collected", PotsThatAre(true, diro))
                     .Put("tier", TiersOf(request.game, request.player).current["id"].Integer())
                     .Put("status", true);
    const JsonView price = request.game.Facts("diro")["continuePrices"][std::size_t(diro.Continues)];
    // No offer is made while pots can still be broken, when the list of prices is used up, or when
    // the strike took nothing.
    if (!IsStruckOut(board, diro) || !price.Exists() || diro.LastLoss == 0) return score;

    Offer offer{.Feature = std::string(Feature), .Price = price.Number()};
    // UndoStrike gets these back with the purchase. The loss goes along so that it can be repaid
    // even when the game is gone.
    offer.Extras.Set("id", Json::Of(id));
    offer.Extras.Set("loss", Json::Of(diro.LastLoss));
    const auto [product, key] = IssueOffer(request, offer);
    const auto details = KeyValueObject().Put("generatedKey", key).Put("productId", product);
    return score.Put("purchaseOffer", KeyValueObject().Put("price", offer.Price).Put("offer", details));
}

KeyValueObject WholeGame(Request& request, const std::string& id, const DiroGame& diro) {
    const JsonView board = BoardOf(request.game, diro);
    return Score(request, id, diro)
        .Put("diroId", id)
        .Put("theme", int32_t(diro.Board))
        .Put("max_strikes", int64_t(board["penalties"].Count()))
        .Put("strikes_penalty", FromJson<std::vector<double>>(board["penalties"]))
        .Put("multiplier_list", FromJson<std::vector<int64_t>>(board["ladder"]))
        .Put("uncollected", PotsThatAre(false, diro))
        .Put("show_entry_info_popup", diro.Step == 0);
}

void Refuse(Request& request, const std::string& id, std::string why = "no such game is open") {
    request.Answer(KeyValueObject().Put("diroId", id).Put("error", std::move(why)));
}

// --- commands

void TellGame(Request& request) {
    std::string id = request.Text("diroId");
    const auto games = request.player.Recall(Kept);
    // Without an id, the first of the open games is shown. A tester who has none is granted one.
    if (id.empty() && !games.empty()) id = games.begin()->first;
    if (id.empty() && IsTester(request.player)) id = GrantDiroGame(request);
    auto diro = Find(request.player, id);
    if (!diro) return Refuse(request, id);
    // Opening the game takes up the invitation, so from now on it does not run out.
    diro->InvitedUntil = 0;
    Keep(request, *diro, id);
    const bool isOnlyOne =
        std::ranges::none_of(games, [&](auto& one) { return one.first != id && one.second.InvitedUntil == 0; });
    // The alarm serves all games together and must stay while another one that was taken up is
    // waiting.
    if (isOnlyOne) request.player.Alarms.erase(std::string(Feature));
    request.Answer(WholeGame(request, id, *diro));
}

void BreakPot(Request& request) {
    const std::string id = request.Text("diroId");
    auto diro = Find(request.player, id);
    if (!diro) return Refuse(request, id);
    const JsonView board = BoardOf(request.game, *diro);
    // A missing position becomes -1 and, without a sign, a huge number, which the check of the
    // size below turns away.
    const auto position = std::size_t(request.Number("pos", -1));
    if (position >= diro->Pots.size() || diro->Pots[position].Step > 0 || IsStruckOut(board, *diro))
        return Refuse(request, id, "this pot cannot be broken");
    Break(board, *diro, diro->Pots[position]);
    Keep(request, *diro, id);
    request.Answer(Score(request, id, *diro).Put("item", Told(*diro, position)));
}

// Possible at any point of the game, also after the last strike. The game is removed with the
// payment, so a second request finds nothing to pay.
void CashOut(Request& request) {
    const std::string id = request.Text("diroId");
    auto games = request.player.Recall(Kept);
    if (!games.contains(id)) return Refuse(request, id);
    request.player.Coins += games[id].Sum;
    request.Answer(KeyValueObject().Put("sum_collected", double(games[id].Sum)));
    games.erase(id);
    request.player.Remember(Kept, games);
    // Only after the game is gone from the record, so that the inbox is refreshed from the new
    // state.
    RefreshInbox(request);
}

// Who has cashed out before the receipt came still gets back what the strike took.
void UndoStrike(Request& request, const Offer& offer) {
    // Purchases for other features pass through here as well.
    if (offer.Feature != Feature) return;
    const JsonView extras = offer.Extras;
    const std::string id(extras["id"].Text());
    auto diro = Find(request.player, id);
    if (!diro || !IsStruckOut(BoardOf(request.game, *diro), *diro)) {
        request.player.Coins += extras["loss"].Integer();
        return;
    }
    // One strike less makes the pots breakable again, while the broken strike pot stays broken.
    // With a sum of 700 and a loss of 300, the player goes on with 1000. LastLoss becomes 0, so
    // the same loss is not given back twice.
    --diro->Strikes;
    ++diro->Continues;
    diro->Sum += std::exchange(diro->LastLoss, 0);
    Keep(request, *diro, id);
}

// --- games that were left

void LookForGames(Request& request, KeyValueObject&) {
    if (!request.player.Has(Kept)) return;
    OpenGames kept;
    for (auto& [id, diro] : request.player.Recall(Kept)) {
        if (diro.InvitedUntil == 0)
            request.player.Alarms[std::string(Feature)] = request.game.Now() + SecondsToTheLobby;
        if (diro.InvitedUntil == 0 || diro.InvitedUntil > request.game.Now()) kept[id] = diro;
    }
    request.player.Remember(Kept, kept);
}

// Never over spinning reels.
void TakeUpGames(Request& request) {
    // At a machine the alarm is put off by ten seconds, again and again until the player has left
    // it.
    if (request.visitor.machine != 0) {
        request.player.Alarms[std::string(Feature)] = request.game.Now() + SecondsToTheLobby;
        return;
    }
    for (auto& [id, diro] : request.player.Recall(Kept))
        if (diro.InvitedUntil == 0) request.Push(GetCommand, WholeGame(request, id, diro));
}

// Swaps the wanted pots to positions 0, 1, 2 and so on: "cms" puts coins first, then a multiplier,
// then a strike. The search starts behind the places already filled, so no pot is used twice.
void BringToFront(std::vector<DiroPot>& pots, std::string_view letters) {
    auto next = pots.begin();
    for (char letter : letters) {
        const auto found = std::find_if(next, pots.end(), [&](auto& pot) { return PotLetters[pot.Type] == letter; });
        if (found == pots.end()) throw std::invalid_argument("the board has not so many such pots");
        std::iter_swap(next++, found);
    }
}

void OrderGame(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) {
        DiroGame diro = Deal(request, 1, call.parameters["board"].Integer());
        // A wrong letter or too many of one kind throws here, before the game is stored.
        BringToFront(diro.Pots, call.parameters["pots"].Text());
        const std::string id = Keep(request, diro, request.game.RandomText());
        call.result.Set("id", Json::Of(id));
        if (call.parameters["open"].Bool(true)) request.Push(GetCommand, WholeGame(request, id, diro));
    });
}

const Commands commands{
    {GetCommand, TellGame}, {"COLLECT_DIRO_BONUS_ITEM", BreakPot}, {"CASH_OUT_DIRO_BONUS", CashOut}};
const PurchasePart sold{UndoStrike};
const LoginPart login{LookForGames, LoginPart::Early};
const Alarms alarms{{Feature, TakeUpGames}};
const Orders orders{{"diro", OrderGame}};

}

std::string GrantDiroGame(Request& request, double worth) {
    return Keep(request, DealAny(request, worth), request.game.RandomText());
}

// The time set here lets LookForGames drop the game if the player does not open it. A granted game
// has no such end.
std::string InviteToDiro(Request& request) {
    DiroGame diro = DealAny(request);
    diro.InvitedUntil = request.game.Now() + request.game.Facts("diro")["invitationHours"].Integer() * Hour;
    return Keep(request, diro, request.game.RandomText());
}

// An invitation not yet taken up counts as open too.
bool IsDiroGameOpen(const Player& player, const std::string& id) {
    return Find(player, id).has_value();
}

}
