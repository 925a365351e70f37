// Plays the part of the outside providers: it hands out the address of a dice table, and takes that page's bets.
//
//     curl localhost:PORT/control/dice -d '{"dice": [3, 4]}'
#include "server/core/Orders.h"
#include "server/core/WebCalls.h"
#include "server/features/profile/Profile.h"
#include "server/features/profile/Progress.h"
#include "server/features/room/Room.h"

namespace Server {

// Booked and told once its dice lie still.
struct DiceRoll {
    int64_t Bet = 0, Win = 0; // no bet: there is none
    int64_t Paid = 0;         // of the win
};
JSON_FIELDS(DiceRoll, JSON_KEYS(DiceRoll, Bet, Win, Paid))

namespace {

// The record's name is also the key of the alarm that Roll sets, and the alarms table at the end
// binds that key to BookRoll.
const PlayerRecord<DiceRoll> OpenRoll{"table_roll", AddUp};
constexpr int64_t BookedAfter = 10; // seconds, unless the page asks sooner

// The page knows its player by a ticket, which is good for this table only and until they leave it.
struct Ticket {
    int64_t player;
    std::string provider;
};
struct Table {
    std::map<std::string, Ticket> tickets;
    // Set by ForceDice and used up by the next roll; empty means that chance decides.
    std::vector<int64_t> nextDice;
};

// To the other features it is a machine, and each roll a spin.
Machine AsMachine(Game& game) {
    const JsonView machine = game.Facts("providers")["machine"];
    return {.id = machine["id"].Integer(), .name = std::string(machine["name"].Text())};
}

// Whatever the caller has gathered in news travels in the same push as the balance. A bet of 0
// says that nothing is at stake any more.
void TellBalance(Request& request, int64_t bet, KeyValueObject news = {}) {
    request.Push("PROVIDER_UPDATED_PROPERTIES", news.Put("xp", XpPercentage(request.game, request.player))
                                                    .Put("balance", request.player.Coins)
                                                    .Put("bet", bet));
}

// Ends the open roll: pays what is still owed of the win and lets the other features count the
// roll as a spin. It is reached by the alarm, by the page's next look or roll, and by leaving the
// table. Whichever comes first clears the record, so the others find Bet 0 and do nothing. With
// Win 230 and Paid 0 it adds 230; if PayWin has already paid, Win and Paid are equal and it adds
// 0.
void BookRoll(Request& request) {
    const auto roll = request.player.Recall(OpenRoll);
    if (roll.Bet == 0) return;
    request.player.Remember(OpenRoll, DiceRoll());
    request.player.Coins += roll.Win - roll.Paid;
    KeyValueObject news;
    SpinPart::RunAll(request, {.machine = AsMachine(request.game), .bet = roll.Bet, .win = roll.Win}, news);
    // A lost roll without news needs no push, since Roll told the balance when it took the bet.
    if (roll.Win > 0 || !news.IsEmpty()) TellBalance(request, 0, std::move(news));
}

// The balance that a player comes back to holds the win of a roll that was left behind.
void PayWin(Request& request, KeyValueObject& login) {
    auto roll = request.player.Recall(OpenRoll);
    if (roll.Win == roll.Paid) return;
    // The exchange yields the old Paid and sets the new one, so a second login adds nothing. The
    // roll itself stays open, because BookRoll still has to run the SpinParts for it.
    request.player.Coins += roll.Win - std::exchange(roll.Paid, roll.Win);
    request.player.Remember(OpenRoll, roll);
    login.Put("profile", ShortProfile(request.game, request.player));
}

// Books first, so that no win stays open, then drops every ticket of this player. A page that
// still holds one gets a 403 from then on.
void LeaveTable(Request& request) {
    BookRoll(request);
    std::erase_if(request.game.Shared<Table>().tickets,
                  [&](const auto& ticket) { return ticket.second.player == request.player.Id; });
}

void TellAddress(Request& request) {
    Game& game = request.game;
    // This has to come before the new ticket is stored, or it would be erased with the old ones.
    LeaveTable(request);
    std::string provider = request.Text("provider");
    // Only letters and digits are kept, so the name cannot add fields of its own to the address:
    // "a&b=1" becomes "ab1". The unsigned char matters, as isalnum is undefined for negative
    // values.
    std::erase_if(provider, [](unsigned char letter) { return !std::isalnum(letter); });
    const std::string ticket = game.RandomText();
    game.Shared<Table>().tickets[ticket] = {request.player.Id, provider};
    KeyValueObject answer;
    answer.Put("play_url", fmt::format("{}{}#provider={}&ticket={}", game.address,
                                       game.Facts("providers")["page"].Text(), provider, ticket));
    // The parts add to the answer, so they run before it is moved away.
    JoinPart::RunAll(request, AsMachine(game), answer);
    request.Answer(std::move(answer));
    TellBalance(request, game.Facts("providers")["bets"][0].Integer());
}

void EnterOrExit(Request& request) {
    if (request.Text("status") == "EXIT") LeaveTable(request);
}

// None that is higher than at the machines.
std::vector<int64_t> TableBets(Request& request) {
    // The last bet is taken for the highest, so the player's list must not be empty and must rise.
    // If it ends at 500, table bets of 100, 500 and 1000 shrink to 100 and 500.
    const double most = Bets(request.game, request.player).Get<std::vector<double>>("bets")->back();
    auto bets = FromJson<std::vector<int64_t>>(request.game.Facts("providers")["bets"]);
    std::erase_if(bets, [most](int64_t bet) { return double(bet) > most; });
    return bets;
}

// Takes the bet at once but leaves the win in OpenRoll until BookRoll pays it. Remember replaces
// the record, so an earlier roll has to be booked before this is called, as AnswerPage does.
void Roll(Request& request, JsonView call, Json& answer) {
    auto [game, player] = std::tie(request.game, request.player);
    const JsonView facts = game.Facts("providers"), field = facts["fields"][call["field"].Text()];
    const int64_t bet = call["bet"].Integer();
    const auto bets = TableBets(request);
    // A refused roll changes nothing, and the page can tell by the missing "dice" and "win".
    if (!field.Exists() || !std::count(bets.begin(), bets.end(), bet) || bet > player.Coins) return;

    // Forced dice serve one roll only. If a single die was forced, chance adds the second; of more
    // than two, the sum counts the first two.
    auto dice = std::exchange(game.Shared<Table>().nextDice, {});
    while (dice.size() < 2)
        dice.push_back(game.Random(1, 6));
    const int64_t sum = dice[0] + dice[1];
    const bool hasWon = sum >= field["least"].Integer() && sum <= field["most"].Integer();
    // The stake is part of the win, because the whole bet is taken below. A bet of 50 on a field
    // with 23 tenths wins 50 * 23 / 10 = 115, a gain of 65. Fractions are dropped.
    const int64_t win = hasWon ? bet * field["tenths"].Integer() / 10 : 0;
    player.Coins -= bet;
    player.HighestWin = std::max(player.HighestWin, win);
    player.Remember(OpenRoll, DiceRoll{bet, win});
    // Should the page be closed or stay silent, this alarm books the roll.
    player.Alarms[OpenRoll.name] = game.Now() + BookedAfter;
    // The lower limit of 1 keeps a missing or zero coinsForXp from dividing by zero.
    AddXp(request, bet / std::max<int64_t>(game.Facts("economy")["levels"]["coinsForXp"].Integer(), 1));
    TellBalance(request, bet);
    answer.Set("dice", ToJson(dice));
    answer.Set("win", ToJson(win));
}

void AnswerPage(Game& game, const WebRequest& web, WebAnswer& result) {
    const bool asksForSwitches = web.path == "/tables/switches";
    if (web.path != "/tables/look" && web.path != "/tables/roll" && !asksForSwitches) return;
    // From here on the refusal stands unless a later step replaces it: a body that is no JSON, an
    // unknown ticket and a player who is no longer a visitor all end with this 403.
    result = {.status = 403, .body = "Nobody sits here.\n"};
    Json call;
    try {
        call = Json::Parse(web.body);
    } catch (const JsonError&) {
        return;
    }
    const auto& tickets = game.Shared<Table>().tickets;
    const auto ticket = tickets.find(std::string(call["ticket"].Text()));
    if (ticket == tickets.end() || !game.FindVisitor(ticket->second.player)) return;

    // Answered before BookRoll, so asking for the switches does not end a roll whose dice are
    // still moving.
    if (asksForSwitches) {
        const Json switches = Preferences(game.players.Load(ticket->second.player)).ToJson();
        result = {.body = switches.View().Write(), .type = "application/json"};
        return;
    }
    game.ActFor(ticket->second.player, [&](Request& request) {
        // Starts as a copy of all the facts; "bets" is then replaced by the list cut to this
        // player's limit.
        Json answer(game.Facts("providers"));
        // A look or a new roll means the last one has been shown. Booking it first also lets its
        // win be staked in the new roll.
        BookRoll(request);
        if (web.path.ends_with("roll")) Roll(request, call, answer);
        answer.Set("bets", ToJson(TableBets(request)));
        answer.Set("balance", ToJson(request.player.Coins));
        request.Push("UPDATE_BALANCE_PROVIDER",
                     KeyValueObject().Put("balance", request.player.Coins).Put("provider", ticket->second.provider));
        result = {.body = answer.View().Write(), .type = "application/json"};
    });
}

// The dice belong to the table that all players share, so they fall for whoever rolls next.
void ForceDice(OrderCall& call) {
    call.game.Shared<Table>().nextDice = FromJson<std::vector<int64_t>>(call.parameters["dice"]);
}

const Commands commands{{"GET_PROVIDERS_MACHINE_URL", TellAddress}, {"ENTER_EXIT_PROVIDER", EnterOrExit}};
const LoginPart login{PayWin, LoginPart::Early};
const WebCallPart page{AnswerPage};
const Alarms alarms{{OpenRoll.name, BookRoll}};
const Orders orders{{"dice", ForceDice}};

}

}
