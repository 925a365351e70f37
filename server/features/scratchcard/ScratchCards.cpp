/*
 * Deals scratch cards with their symbols, prizes and multiplier already drawn, and keeps the open
 * ones in the player's record by id. DealScratchCard writes a card there, TellScratchCard looks it
 * up for the client, and PayCard pays and erases it. What a card is worth is not stored: Total
 * works it out from the symbols each time, so the amount told and the amount paid agree. At login,
 * cards past their time are removed, and an alarm then tells the rest.
 */
#include "server/features/scratchcard/ScratchCards.h"

#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/core/Schedule.h"
#include "server/features/inbox/Inbox.h"
#include "server/features/profile/Profile.h"
#include "server/features/profile/Progress.h"

namespace Server {

struct ScratchCard {
    // Nine letters, three to a row, so row 2 is at 6 to 8. Prizes has one entry per row in the
    // same order.
    std::string Codes; // row by row
    std::vector<double> Prizes;
    double Multiplier = 1, MaxWin = 0;
    // GiftUntil is 0 for a card that is no gift, and PayForgottenCards and TellOpenCards tell the
    // two kinds apart by that.
    int64_t DealtAt = 0, GiftUntil = 0;
};
JSON_FIELDS(ScratchCard, JSON_KEYS(ScratchCard, Codes, Prizes, Multiplier, MaxWin, DealtAt, GiftUntil))

namespace {

constexpr std::string_view Feature = "scratchcard";
constexpr int64_t SecondsToTheLobby = 20;
// Symbols are the letters 'a' to 'j'. TellScratchCard names its three rows one by one, so another
// number of rows has to be changed there too.
constexpr int Rows = 3, Symbols = 10;
using OpenCards = OrderedMap<std::string, ScratchCard>;
const PlayerRecord<OpenCards> Kept{Feature, AddUp};

bool Wins(const ScratchCard& card, int row) {
    return card.Codes.substr(row * 3, 3) == std::string(3, card.Codes[row * 3]);
}

int64_t Total(const ScratchCard& card) {
    double sum = 0;
    for (int row = 0; row < Rows; ++row)
        if (Wins(card, row)) sum += card.Prizes[row];
    // The multiplier applies to the sum of the winning rows, and a fraction is cut off: prizes of
    // 500 and 300 at 1.5 make 1200.
    return int64_t(sum * card.Multiplier);
}

double AnyOf(Game& game, JsonView values) {
    // The list needs at least one entry, since an empty one would ask for a number from 0 to -1.
    return values[std::size_t(game.Random(0, int64_t(values.Count()) - 1))].Number();
}

// A row that loses does so narrowly as often as not.
std::string DealRow(Game& game, bool wins) {
    const int64_t first = game.Random(0, Symbols - 1);
    // A step of 1 to 9 around the ten letters never comes back to the first: from 'i' (8), a step
    // of 3 gives 11 % 10 = 1, a 'b'.
    auto other = [&] { return char('a' + (first + game.Random(1, Symbols - 1)) % Symbols); };
    std::string row(3, char('a' + first));
    if (wins) return row;
    // The third symbol differs in any losing row, which alone keeps it from winning. The second
    // one differs in half of them.
    row[2] = other();
    if (game.Random(0, 1)) row[1] = other();
    return row;
}

void TellCard(Request& request) {
    std::string id = request.Text("uuid");
    if (id.empty() && IsTester(request.player)) id = DealScratchCard(request);
    request.Answer(TellScratchCard(request.player, id));
}

void PayCard(Request& request) {
    auto cards = request.player.Recall(Kept);
    const auto card = cards.find(request.Text("uuid"));
    if (card == cards.end()) return request.Answer(KeyValueObject().Put("error", "no such card is open"));
    request.player.Coins += Total(card->second);
    // The card goes only after Total has read it, and the record is written back without it, so a
    // second request with the same id gets the error.
    cards.erase(card);
    request.player.Remember(Kept, cards);
    request.Answer();
    RefreshInbox(request);
}

// A card that was left unscratched is not lost, and a new one is told again, once the player has settled in. A gift
// waits until its time is over, and goes then.
void PayForgottenCards(Request& request, KeyValueObject& login) {
    const auto cards = request.player.Recall(Kept);
    const int64_t patience = request.game.Facts("scratchcard")["secondsToScratch"].Integer();
    OpenCards kept;
    // With a patience of 600, a card dealt at 1000 is kept until 1599 and paid from 1600 on. A
    // gift past its time matches neither branch and so drops out without coins.
    for (auto& [id, card] : cards)
        if (request.game.Now() < (card.GiftUntil ? card.GiftUntil : card.DealtAt + patience))
            kept[id] = card;
        else if (!card.GiftUntil) {
            request.player.Coins += Total(card);
            LeaveReceipt(request, "card", Total(card));
        }
    // The alarm has the key under which TellOpenCards is listed below. If only gifts are left, it
    // finds nothing to tell.
    if (!kept.empty()) request.player.Alarms[std::string(Feature)] = request.game.Now() + SecondsToTheLobby;
    if (kept.size() == cards.size()) return;
    request.player.Remember(Kept, kept);
    login.Put("profile", ShortProfile(request.game, request.player));
}

void TellOpenCards(Request& request) {
    for (auto& [id, card] : request.player.Recall(Kept))
        if (!card.GiftUntil) request.Push("GET_SCRATCH_CARDS", TellScratchCard(request.player, id));
}

void AddToLevelUp(Request& request, int64_t levelBefore, KeyValueObject& news) {
    const JsonView facts = request.game.Facts("scratchcard");
    // Shifts the levels so that a multiple of "everyLevels" falls on "firstLevel". With 10 and 5,
    // going from level 4 to 5 compares 10 / 10 with 9 / 10 and deals a card, as does 14 to 15. A
    // jump over several such levels deals one card. "everyLevels" must not be 0.
    const int64_t every = facts["everyLevels"].Integer(), untilFirst = every - facts["firstLevel"].Integer();
    if (Offers(request.game, Feature) &&
        (request.player.Level + untilFirst) / every > (levelBefore + untilFirst) / every)
        news.Put("rewards", KeyValueObject().Put("scratch_card_id", DealScratchCard(request)));
}

void GiveCard(OrderCall& call) {
    call.game.ActForEverybodyThere([](Request& request) {
        request.Push("GET_SCRATCH_CARDS", TellScratchCard(request.player, DealScratchCard(request)));
    });
}

const Commands commands{{"GET_SCRATCH_CARDS", TellCard}, {"COLLECT_SCRATCH_CARDS_BONUS", PayCard}};
const LoginPart login{PayForgottenCards, LoginPart::Early};
const Alarms alarms{{Feature, TellOpenCards}};
const LevelUpPart levelUp{AddToLevelUp};
const Orders orders{{"scratchCard", GiveCard}};

}

std::string DealScratchCard(Request& request, int64_t giftUntil) {
    Game& game = request.game;
    JsonView facts = game.Facts("scratchcard");
    ScratchCard card{.Multiplier = AnyOf(game, facts["multipliers"]), .DealtAt = game.Now(), .GiftUntil = giftUntil};
    const double scale = Benefit(game, request.player, "scratchCard");
    // One row is sure to win, so no card is worthless by its symbols. The others win by the
    // percentage.
    const int64_t sureRow = game.Random(0, Rows - 1);
    for (int row = 0; row < Rows; ++row) {
        const bool wins = row == sureRow || game.Random(1, 100) <= facts["percentForAnotherRow"].Integer();
        card.Codes += DealRow(game, wins);
        // Prizes are rounded to whole hundreds after scaling: 250 at 1.3 is 325 and becomes 300.
        card.Prizes.push_back(std::round(AnyOf(game, facts["prizes"]) * scale / 100) * 100);
    }
    card.MaxWin = std::round(facts["maxWin"].Number() * scale);
    auto cards = request.player.Recall(Kept);
    const std::string id = game.RandomText();
    cards[id] = card;
    // Stored before the id is returned, so a caller can pass the id straight to TellScratchCard.
    request.player.Remember(Kept, cards);
    return id;
}

KeyValueObject TellScratchCard(const Player& player, const std::string& id) {
    const auto cards = player.Recall(Kept);
    const auto found = cards.find(id);
    if (found == cards.end()) return KeyValueObject().Put("error", "no such card is open");
    const ScratchCard& card = found->second;
    std::vector<std::string> codes;
    for (char code : card.Codes)
        codes.emplace_back(1, code);
    return KeyValueObject()
        .Put("uuid", id)
        .Put("totalReward", Total(card))
        .Put("scratchCardCodes", codes)
        .Put("prizeList", card.Prizes)
        .Put("maxWin", card.MaxWin)
        .Put("bonusMultiplier", card.Multiplier)
        .Put("selectedPrizeList", std::vector<bool>{Wins(card, 0), Wins(card, 1), Wins(card, 2)});
}

}
