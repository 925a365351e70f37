//     curl localhost:PORT/control/miniGame -d '{"kind": 2, "multiplier": 3}'     both may be left out
#include "server/features/minigames/MiniGames.h"

#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/features/inbox/Inbox.h"
#include "server/features/profile/Profile.h"
#include "server/features/profile/Progress.h"
#include "server/features/purchases/Purchases.h"

#include <cmath>
#include <numeric>

namespace Server {

// A game with all its draws already made. Prizes are the ones that will be hit and paid, Missed
// are only shown. EndsAt tells two sorts apart: Never is a game that SendUnplayed sends again at
// login, a real time is a gift that waits for TellGame.
struct MiniGame {
    std::string Template;
    std::vector<double> Prizes, Missed;
    double Multiplier = 1;
    bool ShowsMissed = true;
    int64_t EndsAt = Never;
};
// One record per player. An id that is sold ahead starts in ForSale, moves to Open when it is
// granted, and from there to Paid when it is collected; other ids begin in Open.
struct MiniGames {
    OrderedMap<std::string, MiniGame> Open;
    std::vector<std::string> Paid;                // the last few, whose collect may come again
    OrderedMap<std::string, std::string> ForSale; // ids, by the offer and the place in it
};
// Kept for the whole game and not per player, so two players never get the same id. The first id
// given is 1001, because the number is raised before it is used.
struct MiniGameCounter {
    int64_t Last = 1000;
};
JSON_FIELDS(MiniGame, JSON_KEYS(MiniGame, Template, Prizes, Missed, Multiplier, ShowsMissed, EndsAt))
JSON_FIELDS(MiniGames, JSON_KEYS(MiniGames, Open, Paid, ForSale))
JSON_FIELDS(MiniGameCounter, JSON_KEYS(MiniGameCounter, Last))

namespace {

constexpr std::string_view Feature = "minigames";
const PlayerRecord<MiniGames> Kept{Feature, AddUp};
constexpr std::size_t PaidGamesKept = 20;

// The list must not be empty: the upper bound would be -1.
JsonView AnyOf(Game& game, JsonView values) {
    return values[std::size_t(game.Random(0, int64_t(values.Count()) - 1))];
}

// All ducks have their prize before it is drawn which of them are won: what is shown as missed could have been hit.
MiniGame Decide(Request& request, const MiniGameTerms& terms) {
    Game& game = request.game;
    const JsonView facts = game.Facts("minigames");
    // The random kind is drawn first and stands unless an entry carries the wanted number, so an
    // unknown Kind needs no case of its own.
    JsonView kind = AnyOf(game, facts["games"]);
    for (auto& [none, other] : facts["games"].Entries())
        if (other["kind"].Integer() == terms.Kind) kind = other;

    // Level 1 leaves the prizes as they are. With a growth of 0.1, level 2 has a scale of 1.1: a
    // prize of 1230 becomes 1353 and is rounded to 1400. Anything that comes out below 50 is
    // rounded to 0.
    const double scale = 1 + double(request.player.Level - 1) * facts["growthPerLevel"].Number();
    std::vector<double> prizes;
    for (auto& [none, prize] : kind["prizes"].Entries())
        prizes.push_back(std::round(prize.Number() * scale / 100) * 100);
    std::shuffle(prizes.begin(), prizes.end(), game.Chance());
    // The shuffled list is cut in two: of 6 prizes with 2 picks, the first 2 are won and the other
    // 4 missed. The clamp keeps the cut inside the list and wins at least one prize; it needs a
    // list that is not empty.
    const auto firstMissed = prizes.begin() + std::clamp<int64_t>(kind["picks"].Integer(), 1, std::ssize(prizes));
    // A multiplier below 1 counts as not given, so the default of 0 leads to a draw from the
    // kind's own list.
    return {.Template = std::string(kind["template"].Text()),
            .Prizes = {prizes.begin(), firstMissed},
            .Missed = {firstMissed, prizes.end()},
            .Multiplier = terms.Multiplier >= 1 ? terms.Multiplier : AnyOf(game, kind["multipliers"]).Number(),
            .ShowsMissed = kind["showsMissed"].Bool(),
            .EndsAt = terms.EndsAt};
}

// With no ids there is no push at all, so a login without unplayed games stays quiet.
void PushGames(Request& request, std::vector<std::string> ids) {
    if (!ids.empty()) request.Push("SEND_MINI_GAME", KeyValueObject().Put("mini_game_ids", std::move(ids)));
}

void Refuse(Request& request, const std::string& id) {
    request.Answer(KeyValueObject().Put("mini_game_id", id).Put("error", "no such game is open"));
}

// --- commands

void TellGame(Request& request) {
    auto games = request.player.Recall(Kept);
    const std::string id = request.Text("mini_game_id");
    const auto found = games.Open.find(id);
    // A gift can be past its end and still lie in Open, since only SendUnplayed clears those out;
    // that is why the time is compared here too.
    if (found == games.Open.end() || found->second.EndsAt <= request.game.Now()) return Refuse(request, id);
    MiniGame& game = found->second;
    // From here on the end no longer counts, and SendUnplayed will send the game again if the
    // client goes away before it collects.
    game.EndsAt = Never; // a gift that was taken up is the player's
    request.player.Remember(Kept, games);
    const auto data = KeyValueObject()
                          .Put("miniGameId", id)
                          .Put("templateId", game.Template)
                          .Put("theme", game.Template)
                          .Put("picks", int32_t(game.Prizes.size()))
                          .Put("items", int32_t(game.Prizes.size() + game.Missed.size()))
                          .Put("prizes", game.Prizes)
                          .Put("fakePrizes", game.Missed)
                          .Put("revealMissedRewards", game.ShowsMissed)
                          .Put("multiplier", game.Multiplier)
                          .Put("rewardType", "coins");
    request.Answer(KeyValueObject().Put("mini_game_data", data));
}

// Asked again, it answers again, and pays nothing.
void PayGame(Request& request) {
    auto games = request.player.Recall(Kept);
    const std::string id = request.Text("game_id");
    if (const auto found = games.Open.find(id); found != games.Open.end()) {
        const MiniGame& game = found->second;
        // The sum is rounded once, after multiplying: prizes of 1000 and 2500 with a multiplier of
        // 3 pay 10500. The start value 0.0 keeps the sum a double; a plain 0 would cut every step
        // to a whole number.
        request.player.Coins +=
            std::llround(std::accumulate(game.Prizes.begin(), game.Prizes.end(), 0.0) * game.Multiplier);
        // The reference game points into Open and is dead after this, so the coins have to be
        // added before.
        games.Open.erase(found);
        games.Paid.push_back(id);
        // The oldest id is at the front. Once 20 later games have been paid, a repeated collect
        // for it is refused.
        if (games.Paid.size() > PaidGamesKept) games.Paid.erase(games.Paid.begin());
        request.player.Remember(Kept, games);
    }
    // Reached by a first collect, whose id was just added, and by a repeated one, which skipped
    // the payment; both get the balance as it is now.
    if (!std::count(games.Paid.begin(), games.Paid.end(), id)) return Refuse(request, id);
    request.Answer(KeyValueObject().Put("mini_game_id", id).Put("balance", request.player.Coins));
    RefreshInbox(request);
}

// Here "game_id" is read as the kind to send, not as the id of an open game.
void SendAsked(Request& request) {
    SendMiniGame(request, {.Kind = request.Number("game_id")});
}

// --- where games come from

void SendUnplayed(Request& request, KeyValueObject&) {
    auto games = request.player.Recall(Kept);
    if (games.Open.empty()) return;
    std::vector<std::string> unplayed;
    // The loop runs over a copy because it erases from Open on the way. A gift whose end is still
    // to come is neither erased nor sent.
    for (auto& [id, game] : OrderedMap<std::string, MiniGame>(games.Open))
        if (game.EndsAt == Never)
            unplayed.push_back(id);
        else if (game.EndsAt <= request.game.Now())
            games.Open.erase(id);
    request.player.Remember(Kept, games);
    PushGames(request, std::move(unplayed));
}

// Compares how many multiples of "everyLevels" lie below each level. With 5, going from 4 to 6
// gives a game (0 and 1), from 5 to 9 none (1 and 1), and from 4 to 15 still just one. The number
// must not be 0.
void AddToLevelUp(Request& request, int64_t levelBefore, KeyValueObject& news) {
    const int64_t every = request.game.Facts("minigames")["everyLevels"].Integer();
    if (!Offers(request.game, Feature) || request.player.Level / every == levelBefore / every) return;
    // Granted without a push of its own: the client learns the id from the news of the level.
    const auto game = KeyValueObject().Put("game_id", GrantMiniGame(request)).Put("icon", MiniGameIcon(request.game));
    news.Put("is_mini_game", true).Put("mini_games", KeyValueArray{game});
}

// The popup that thanks for the purchase asks for them. An id that an older key has used up cannot serve again.
void GrantBought(Request& request, const Offer& offer) {
    for (auto& [none, bought] : offer.Extras["mini_games"].Entries()) {
        // Recalled anew in every round, because granting stores the record itself and an older
        // copy would overwrite the game just opened.
        auto games = request.player.Recall(Kept);
        MiniGameTerms terms{.Multiplier = bought["multiplier"].Number()};
        const std::string id = std::to_string(bought["game_id"].Integer());
        // Searched by value, since the keys are made of offer and place while the purchase brings
        // only the id.
        const auto kept =
            std::find_if(games.ForSale.begin(), games.ForSale.end(), [&](auto& entry) { return entry.second == id; });
        if (kept == games.ForSale.end()) {
            // The id is no longer for sale, so the game gets a new one, and the client has to be
            // told of it by a push.
            SendMiniGame(request, terms);
            continue;
        }
        // Stored before GrantMiniGame, which recalls the record again. With the entry gone,
        // WithMiniGameIds makes a new id for the next sale of this offer.
        games.ForSale.erase(kept);
        request.player.Remember(Kept, games);
        terms.Id = id;
        GrantMiniGame(request, terms);
    }
}

void OrderGame(OrderCall& call) {
    call.game.ActForEverybodyThere([&](Request& request) {
        SendMiniGame(request,
                     {.Kind = call.parameters["kind"].Integer(), .Multiplier = call.parameters["multiplier"].Number()});
    });
}

const Commands commands{
    {"GET_MINI_GAME_DATA", TellGame}, {"COLLECT_MINI_GAME", PayGame}, {"MINI_GAME_SEND", ForTesters<SendAsked>}};
const LoginPart login{SendUnplayed};
const LevelUpPart levelUp{AddToLevelUp};
const PurchasePart purchase{GrantBought};
const Orders orders{{"miniGame", OrderGame}};

}

// An id in the terms is used as it is and replaces a game already open under it. Nothing is
// pushed; the caller has to bring the returned id to the client, or use SendMiniGame.
std::string GrantMiniGame(Request& request, MiniGameTerms terms) {
    if (terms.Id.empty()) terms.Id = NewMiniGameId(request.game);
    auto games = request.player.Recall(Kept);
    games.Open[terms.Id] = Decide(request, terms);
    request.player.Remember(Kept, games);
    return terms.Id;
}

void SendMiniGame(Request& request, MiniGameTerms terms) {
    PushGames(request, {GrantMiniGame(request, std::move(terms))});
}

std::string NewMiniGameId(Game& game) {
    auto counter = game.Recall<MiniGameCounter>(Feature);
    ++counter.Last;
    // Stored before the id is handed out, so that the next call goes on from it.
    game.Remember(Feature, counter);
    return std::to_string(counter.Last);
}

std::string MiniGameIcon(const Game& game) {
    return game.address + "/minigames/minigame-duck.webp";
}

bool IsMiniGameOpen(const Player& player, const std::string& id) {
    return player.Recall(Kept).Open.contains(id);
}

// Asked again for the same offer, it gives the same ids until a purchase uses them up. The key is
// offer and place, as in "offer.0", so two games in one offer have separate ids.
Json WithMiniGameIds(Request& request, const std::string& offer, JsonView extras) {
    auto games = request.player.Recall(Kept);
    Json all(extras), forSale = Json::Array();
    for (std::size_t i = 0; i < extras["mini_games"].Count(); ++i) {
        // A key that is new gets an empty text, which stands for "no id yet". The reference writes
        // the new id straight into ForSale.
        std::string& id = games.ForSale[fmt::format("{}.{}", offer, i)];
        if (id.empty()) id = NewMiniGameId(request.game);
        Json game(extras["mini_games"][i]);
        // Told as a number, which GrantBought turns back into text to compare, so ids have to stay
        // plain decimal numbers.
        game.Set("game_id", Json::Of(int64_t(std::stoll(id))));
        forSale.Add(std::move(game));
    }
    request.player.Remember(Kept, games);
    all.Set("mini_games", std::move(forSale));
    return all;
}

}
