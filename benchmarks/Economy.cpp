/*
 * Plays a month of the game for each style of betting, by players with different seeds, on the
 * server's own code and without a network. Month sends commands and moves the clock; the messages
 * that come back go to Hear, whose listeners collect further gifts with more commands. Coins are
 * booked on the way, as gifts by source or as lost at the machines, so that the final balance can
 * be checked against the books. Economy plays the months in parallel and turns them into counters.
 */
#include "benchmarks/Failures.h"
#include "server/core/Schedule.h"
#include "server/features/accounts/Accounts.h"
#include "server/features/profile/Progress.h"
#include "server/slots/Machines.h"
#include "server/slots/seat/Seat.h"

#include <future>
#include <numeric>
#include <ranges>

namespace Server {
namespace {

constexpr int Days = 30, Players = 31;       // of each style
constexpr int64_t FirstHour = 1'767'636'000; // a Monday evening
// A full sitting takes 600 seconds, so an hour without waiting for coins visits six machines.
constexpr int64_t SecondsASpin = 6, SpinsAtAMachine = 100;

// How somebody bets. The bet is chosen on sitting down, and again when the coins no longer pay it.
struct Style {
    std::string_view name;
    int64_t (*bet)(int64_t coins, const std::vector<double>& steps, int64_t recommended);
};

// The steps must be sorted and not empty. The search begins at the second one, so a limit below
// them all still gives the first: with steps of 100, 200 and 500, a limit of 300 gives 200 and a
// limit of 50 gives 100.
int64_t StepBelow(double limit, const std::vector<double>& steps) {
    const auto above = std::upper_bound(steps.begin() + 1, steps.end(), limit);
    return int64_t(*(above - 1));
}

// The divisor is how many bets the coins should last: 10000 coins limit Careful to 50 and Bold to
// 200. Since StepBelow never goes under the first step, a poor player may still choose a bet that
// the coins do not pay, and Spin then returns false.
constexpr Style Styles[] = {
    {"Careful", [](int64_t coins, auto& steps, int64_t) { return StepBelow(double(coins) / 200, steps); }},
    {"Bold", [](int64_t coins, auto& steps, int64_t) { return StepBelow(double(coins) / 50, steps); }},
    {"Recommended", [](int64_t coins, auto& steps,
                       int64_t recommended) { return std::min(recommended, StepBelow(double(coins), steps)); }},
    {"Least", [](int64_t, auto& steps, int64_t) { return int64_t(steps.front()); }},
};

// Messages are read before they would leave.
struct NoConnection final : Connection {
    void Send(std::string) override {}
    void Close(std::string) override {}
    void Drop() override {}
    void Stall(std::chrono::milliseconds) override {}
    void AllowSilence() override {}
};

// One player's month, an hour a day. All that the server gives is taken as soon as it is there.
class Month {
public:
    // The constructor plays the whole month, and afterwards only the public figures are read. Time
    // is a plain number of seconds that the game sees as milliseconds, so a month passes as fast
    // as it can be computed.
    Month(const Style& style, uint64_t seed)
        : _style(style), _game({.seed = seed, .now = [this] { return _now * 1000; }, .needsMachineBundles = false}),
          _schedule(_game, [](std::string_view, const std::function<void()>& work) {
              // Work runs at once and on this thread, so its messages are in the outbox when
              // RunWhatIsDue returns.
              work();
              return true;
          }) {
        _game.Remember("offers", OrderedMap<std::string, bool>{{"room", false}}); // nobody looks at the company
        _player = FindPlayer(_game, KeyValueObject().Put("device_id", "bench"));
        _begunWith = Load().Coins;
        for (int day = 0; day < Days; ++day) {
            // Counted from the first hour and not from the end of the last one, so each day begins
            // at the same time.
            _now = FirstHour + day * Day;
            PlayHour();
            const Player player = Load();
            coins.push_back(player.Coins);
            levels.push_back(player.Level);
        }
    }

    // The start value is an int64_t because accumulate adds in the type of that value; a plain 0
    // would add in int.
    int64_t AllGifts() const {
        return std::accumulate(gifts.begin(), gifts.end(), int64_t(0),
                               [](int64_t sum, auto& gift) { return sum + gift.second; });
    }

    // Somebody who began with 1000, was given 500 and lost 300 should have 1200; with 1250 this
    // tells 50. At least one day must have been played.
    int64_t Unexplained() const { return coins.back() - (_begunWith + AllGifts() - lost); }

    std::vector<int64_t> coins, levels;        // after each day
    std::map<std::string_view, int64_t> gifts; // coins by source
    int64_t bet = 0, lost = 0;                 // at the machines
    int timesOut = 0, minutesOut = 0;          // of coins, for any bet

private:
    struct Reply {
        Json answer;
        int64_t coins = 0; // that it brought
    };

    Player Load() { return _game.players.Load(_player); }

    // The coins are only returned, not booked: a caller that drops them leaves them to show up in
    // Unexplained.
    Reply Ask(std::string_view command, const KeyValueObject& parameters = {}) {
        Reply reply;
        _game.Run(*_visitor, command, parameters, [&](Request& request) {
            // The balance is read right before and after the command, so this is the command's own
            // change: from 1000 to 950 it gives -1000 + 950 = -50.
            reply.coins = -request.player.Coins;
            Commands::Run(request);
            reply.coins += request.player.Coins;
        });
        // The outbox is emptied before anything is heard, because listeners ask commands of their
        // own and would find these messages again.
        auto messages = std::exchange(_game.outbox, {}).messages;
        // The first message is the answer only if it bears the name of the command. It is then
        // taken out, so that no listener gets it too; otherwise the answer stays empty and all
        // messages go to Hear.
        if (!messages.empty() && messages.front().command == command) {
            reply.answer = messages.front().parameters.ToJson();
            messages.erase(messages.begin());
        }
        // Heard after the coins were measured: what listeners collect is booked by them and is not
        // part of this reply.
        Hear(messages);
        return reply;
    }

    void Take(std::string_view source, std::string_view command, const KeyValueObject& parameters = {}) {
        // The right side is evaluated first, so whatever listeners add to the same source during
        // Ask is kept. A source gets its entry even when it brought nothing.
        gifts[source] += Ask(command, parameters).coins;
    }

    // The clock moves before the schedule looks for due work. There is no command here to be
    // answered, so all messages go to the listeners.
    void Pass(int64_t seconds) {
        _now += seconds;
        _schedule.RunWhatIsDue();
        Hear(std::exchange(_game.outbox, {}).messages);
    }

    // --- an hour

    void PlayHour() {
        // Nobody is visiting yet while the work that came due since the last hour is run.
        _schedule.RunWhatIsDue();
        _visitor = std::make_shared<Visitor>(std::make_shared<NoConnection>(), _player);
        _game.visitors = {_visitor};
        const int64_t end = _now + Hour;
        LogIn();
        for (std::size_t turn = 0; _now < end; ++turn) {
            TakeWhatIsDue();
            PlayMachine(turn, end);
        }
        // Once more for what came due during the last sitting.
        TakeWhatIsDue();
        _game.visitors.clear();
    }

    void LogIn() {
        const Json login = Ask("ZONE_LOGIN").answer;
        Ask("GET_LOTTERY_INFO");
        if (login["missed_popup"].Exists()) TakeBonus("promotions", login["missed_popup"]["bonus_id"]);
        // Asked without Take, as the answer is needed too: it names the mini games to play.
        const Reply day = Ask("COLLECT_WOT");
        gifts["wheel of Tavrens"] += day.coins;
        for (auto& [none, id] : day.answer["minigameIds"].Entries())
            PlayMiniGame(id);
        Take("wheel of Tavrens", "COLLECT_WOT_SPIN");
        TakePopups("app_open_lobby");
        // Only Pass moves the clock within an hour, so during the first login it still stands at
        // FirstHour.
        if (_now > FirstHour) TakeWhatIsPaidOnce(); // the first hour is generous without it
    }

    void TakeWhatIsPaidOnce() {
        Take("connecting", "PROVIDER_SIGN_UP", KeyValueObject().Put("fb_token", "bench"));
        Ask("GET_RATE_US_BONUS");
        Take("rating", "RATE", KeyValueObject().Put("wentToStore", true));
    }

    // Asks for each gift without looking whether it is due; the server decides, and a command that
    // changes no coins books 0. This runs before each machine, at the end of the hour and after
    // each minute of waiting.
    void TakeWhatIsDue() {
        Take("hourly bonus", "COLLECT_HOURLY_BONUS");
        Take("daily wheel", "SPIN_HOURLY_WHEEL");
        Take("store gift", "COLLECT_STORE_BONUS");
        TakeChests();
        PlayBlast();
    }

    void PlayMachine(std::size_t turn, int64_t end) {
        std::vector<const Machine*> open;
        // Ids are counted up from 101 until one is not found, so a gap would hide the machines
        // behind it.
        for (int64_t id = 101; const Machine* machine = FindMachine(_game, id); ++id)
            if (machine->level <= Load().Level) open.push_back(machine);
        // Goes round the open machines: with three of them, turn 3 is back at the first. At least
        // one must be open at the player's level.
        const Machine& machine = *open[turn % open.size()];
        Ask("JOIN_ROOM", KeyValueObject().Put("slotId", machine.id));
        TakePopups("enter_slot_machine");
        int64_t bet = ChooseBet(machine);
        for (int spins = 0; spins < SpinsAtAMachine && _now < end; ++spins) {
            // A refused bet is chosen once more from the coins that are left, and the new one is
            // kept for the next spins. Only when that is refused too does the player wait for it
            // and then leave the machine.
            if (!Spin(machine, bet) && !Spin(machine, bet = ChooseBet(machine))) {
                WaitForCoins(bet, end);
                break;
            }
            // A round takes the same time whatever it held; free spins inside Spin do not move the
            // clock.
            Pass(SecondsASpin);
        }
        Ask("LEAVE_ROOM");
        TakePopups("enter_lobby_exit_slot");
    }

    int64_t ChooseBet(const Machine& machine) {
        const Player player = Load();
        // A locked bet goes before the style, which is not asked at all.
        if (const auto locked = Seat::Of(player, machine.name).State.told.locked_bet) return *locked;
        const KeyValueObject bets = Bets(_game, player);
        return _style.bet(player.Coins, *bets.Get<std::vector<double>>("bets"),
                          int64_t(*bets.Get<double>("recommendedBet")));
    }

    // False when the coins do not pay it.
    bool Spin(const Machine& machine, int64_t wanted) {
        auto ask = [&](int64_t coins) {
            Reply reply =
                Ask("SES_SPIN", KeyValueObject().Put("slotId", machine.id).Put("bet", coins).Put("choiseIndex", 1));
            // A change of -70 coins adds 70 to lost, and a win takes from it, so lost is the net
            // loss and may be negative.
            lost -= reply.coins;
            return std::move(reply.answer);
        };
        Json answer = ask(wanted);
        // Any error counts as a bet that was not paid. The bet is added to the total only after
        // this.
        if (answer["error"].Exists()) return false;
        bet += wanted;
        // Free spins are asked for with a bet of 0 until the answer tells of none or their win is
        // ready. That win has a command of its own, and its coins count against lost, not as a
        // gift.
        while (answer["freeSpinsData"].Exists() && !answer["ready_to_collect"].Bool())
            answer = ask(0);
        if (answer["ready_to_collect"].Bool())
            lost -= Ask("COLLECT_SPIN_BONUS", KeyValueObject().Put("machine_name", machine.name)).coins;
        if (const JsonView chest = answer["chest"]; chest.Exists() && !chest["is_tray_full"].Bool())
            Ask("ACCEPT_ROYAL_CHEST", KeyValueObject().Put("chest_id", chest["chest_id"].Text()));
        return true;
    }

    void WaitForCoins(int64_t least, int64_t end) {
        ++timesOut;
        // The wait ends when the coins reach the bet or the hour is over. If the popups already
        // bring enough, it counts as a time out of coins with no minutes.
        for (TakePopups("out_of_coins"); _now < end && Load().Coins < least; ++minutesOut) {
            Pass(Minute);
            TakeWhatIsDue();
            TakePopups("out_of_coins");
        }
    }

    // --- gifts

    void TakeBonus(std::string_view source, JsonView key) {
        Take(source, "COLLECT_BONUS", KeyValueObject().Put("key", key.Text()));
    }

    void TakePopups(std::string_view trigger) {
        constexpr int64_t PlaysDiro = 11;
        const Json told = Ask("GET_POPUPS", KeyValueObject().Put("trigger", trigger)).answer;
        for (auto& [none, popup] : told["popups"].Entries()) {
            if (popup["buid"].Exists()) TakeBonus("promotions", popup["buid"]);
            // There is no game id at hand here; PlayDiro goes on with the id from its answer.
            if (popup["btn_lnk"].Integer() == PlaysDiro) PlayDiro({});
        }
    }

    void TakeChests() {
        const Json tray = Ask("GET_ROYAL_CHESTS_DATA").answer;
        bool isBusy = false;
        for (auto& [none, chest] : tray["chests"].Entries()) {
            const auto named = KeyValueObject().Put("chest_id", chest["id"].Text());
            // An active chest with time left is still running and keeps the others from being
            // started; one without time left is opened and collected below.
            if (chest["state"].Text() == "ACTIVE" && chest["end_time"].Integer() > 0) isBusy = true;
            if (chest["state"].Text() != "ACTIVE" || chest["end_time"].Integer() > 0) continue;
            Ask("OPEN_ROYAL_CHEST", named);
            Take("chests", "COLLECT_ROYAL_CHEST", named);
        }
        // Still reads the tray as it was told at the start. The exchange marks it busy with the
        // first accepted chest, so of two that wait only one is activated, and none while another
        // runs.
        for (auto& [none, chest] : tray["chests"].Entries())
            if (chest["state"].Text() == "ACCEPTED" && !std::exchange(isBusy, true))
                Ask("ACTIVATE_ROYAL_CHEST", KeyValueObject().Put("chest_id", chest["id"].Text()));
    }

    // Picks the free places one by one until one wins or is refused. After a win the board is
    // asked for again and played on; a round without a win ends it, also when no place is left.
    void PlayBlast() {
        for (;;) {
            const Json told = Ask("GET_BLAST_DATA").answer;
            const JsonView blast = told["blastData"];
            bool hasWon = false;
            for (auto& [none, place] : blast["board_items"].Entries()) {
                if (place["is_picked"].Bool()) continue;
                const Reply pick =
                    Ask("COLLECT_BLAST_ITEM", KeyValueObject().Put("item_place_id", place["item_place_id"].Integer()));
                gifts["blast"] += pick.coins;
                hasWon = pick.answer["blast_win"].Bool();
                if (hasWon || pick.answer["error"].Exists()) break;
            }
            if (!hasWon) return;
        }
    }

    void PlayMiniGame(JsonView id) {
        // Answers may come without a game, so callers can pass on the id unchecked.
        if (id.Text().empty()) return;
        Ask("GET_MINI_GAME_DATA", KeyValueObject().Put("mini_game_id", id.Text()));
        Take("mini games", "COLLECT_MINI_GAME", KeyValueObject().Put("game_id", id.Text()));
    }

    void Scratch(JsonView id) {
        if (!id.Text().empty()) Take("cards", "COLLECT_SCRATCH_CARDS_BONUS", KeyValueObject().Put("uuid", id.Text()));
    }

    void PlayDiro(JsonView id) {
        const Json game = Ask("GET_DIRO_BONUS", KeyValueObject().Put("diroId", id.Text())).answer;
        const auto named = KeyValueObject().Put("diroId", game["diroId"].Text());
        // Collects pot after pot and stops at the first error; the game is cashed out in either
        // case.
        for (auto& [none, pot] : game["uncollected"].Entries())
            if (Ask("COLLECT_DIRO_BONUS_ITEM", KeyValueObject(named).Put("pos", pot["pos"].Integer()))
                    .answer["error"]
                    .Exists())
                break;
        Take("Diro", "CASH_OUT_DIRO_BONUS", named);
    }

    void TakeMission(std::string_view source, std::string_view command, const KeyValueObject& mission) {
        const Reply paid = Ask(command, mission);
        // The command can bring more than the mission's own reward: of 500 coins with a
        // coin_reward of 300, 300 go to the source and 200 to the gold rush.
        const int64_t coins = paid.answer["coin_reward"].Integer();
        gifts[source] += coins;
        gifts["gold rush"] += paid.coins - coins;
        PlayMiniGame(paid.answer["additional_rewards"]["mini_game"]["id"]);
    }

    // --- news

    void Hear(const std::vector<Message>& messages) {
        // Built once and const, since the months share it from their threads. Messages that are
        // not listed are ignored. A listener may ask commands, which come back to Hear before the
        // next message of this list is reached.
        static const std::map<std::string_view, void (Month::*)(JsonView)> listeners{
            {"LVL_UP", &Month::OnLevels},
            {"CHALLENGE_PROGRESS", &Month::OnMission},
            {"UPDATE_CHALLENGES_V2", &Month::OnChallenges},
            {"SEND_MINI_GAME", &Month::OnMiniGames},
            {"GET_SCRATCH_CARDS", &Month::OnCard},
            {"COLLECT_SCRATCH_CARDS", &Month::OnCard},
            {"GET_INBOX_MESSAGES", &Month::OnLetters},
            {"ADD_INBOX_MESSAGE", &Month::OnLetter},
            {"GET_TUTORIALS", &Month::OnTutorials},
            {"LOTTERY_FINISHED", &Month::OnDraw},
            {"GET_LEADERBOARD_SUMMARY", &Month::OnLeaderboard},
        };
        for (const Message& message : messages)
            if (const auto listener = listeners.find(message.command); listener != listeners.end())
                (this->*listener->second)(message.parameters.ToJson());
    }

    void OnLevels(JsonView news) {
        for (auto& [none, level] : news["levels"].Entries()) {
            gifts["levels"] += level["coins"].Integer();
            // The spin's change already held these coins and made the loss look smaller. With a
            // bet of 100 and a level worth 80 the spin shows -20, so lost gets 20 there and 80
            // here, and gifts get 80.
            lost += level["coins"].Integer(); // came with the spin
        }
        for (auto& [none, game] : news["mini_games"].Entries())
            PlayMiniGame(game["game_id"]);
        Scratch(news["rewards"]["scratch_card_id"]);
    }

    void OnMission(JsonView news) {
        // News comes with progress too; only a mission that has reached its target is collected.
        if (news["progress"].Integer() < news["target"].Integer()) return;
        if (news["type"].Text() == "daily")
            TakeMission("daily rush", "COLLECT_DAILY_RUSH",
                        KeyValueObject().Put("mission_id", news["eventId"].Integer()));
        else
            TakeMission("chaser", "COLLECT_CHASER_BONUS", KeyValueObject().Put("mission_id", news["missionId"].Text()));
    }

    void OnChallenges(JsonView news) {
        for (auto& [none, challenge] : news["challengeProgress"].Entries()) {
            if (!challenge["completed"].Bool()) continue;
            const Reply paid =
                Ask("COLLECT_CHALLENGES_V2", KeyValueObject().Put("challengeId", challenge["challengeId"].Text()));
            gifts["challenges"] += paid.coins;
            // One challenge was asked for, so the first entry is read.
            const JsonView games = paid.answer["completed_challenges"][0]["challengeCollected"];
            if (games["diroId"].Exists()) PlayDiro(games["diroId"]);
            for (auto& [none, id] : games["minigameIds"].Entries())
                PlayMiniGame(id);
            Scratch(games["scratchCardId"]);
        }
    }

    void OnMiniGames(JsonView news) {
        for (auto& [none, id] : news["mini_game_ids"].Entries())
            PlayMiniGame(id);
    }

    void OnCard(JsonView card) { Scratch(card["uuid"]); }

    void OnLetters(JsonView box) {
        for (auto& [none, letter] : box["messages"].Entries())
            Open(letter);
    }
    void OnLetter(JsonView news) { Open(news["message"]); }
    void Open(JsonView letter) {
        // The order gives the numbers that the letters carry: Coins is 2 and Link is 4. Machine
        // and Popup have no case and bring nothing.
        enum Action { Machine, Game, Coins, Popup, Link };
        enum Kind { Diro, Card, Funfair };
        const JsonView action = letter["action"], id = letter["uuid"];
        if (!action.Exists()) return;
        switch (action["type"].Integer()) {
        case Coins:
            return Take("inbox", "CLAIM_INBOX_MESSAGES", KeyValueObject().Put("uuid", id.Text()));
        case Link:
            return TakeBonus("inbox", id);
        case Game:
            switch (action["mini_game"].Integer()) {
            case Diro:
                return PlayDiro(action["game_id"]);
            case Card:
                return Scratch(action["game_id"]);
            case Funfair:
                return PlayMiniGame(action["game_id"]);
            }
        }
    }

    void OnTutorials(JsonView told) {
        for (auto& [none, tutorial] : told["tutorials"].Entries()) {
            TakeBonus("welcome", tutorial["uuid"]);
            Ask("SKIP_TUTORIAL", KeyValueObject().Put("uuid", tutorial["uuid"].Text()));
        }
    }

    // No command is needed: the news tells the prize, and it is only booked here.
    void OnDraw(JsonView news) { gifts["lottery"] += news["lotteryResults"]["lotteryReward"].Integer(); }

    void OnLeaderboard(JsonView board) {
        const auto type = KeyValueObject().Put("type", board["type"].Text());
        const Reply paid = Ask("CLAIM_LEADERBOARD_PRIZE", type);
        gifts["leaderboards"] += paid.coins;
        if (!paid.answer["success"].Bool()) Ask("LEADERBOARD_KEEP_PLAYING", type);
    }

    // A reference is enough, as Styles lives as long as the program.
    const Style& _style;
    // Must stay above the game, whose clock reads it, and the game above the schedule, which is
    // made with it: members are initialised in this order.
    int64_t _now = FirstHour;
    Game _game;
    Schedule _schedule;
    int64_t _player = 0, _begunWith = 0;
    std::shared_ptr<Visitor> _visitor;
};

// A machine's luck makes one player rich and the next one poor: the median tells how it goes.
void Economy(benchmark::State& state, const Style& style) {
    // Held by pointer because the game's clock keeps the month's address, so a month must not
    // move.
    std::vector<std::unique_ptr<Month>> months;
    for (auto _ : state) {
        std::vector<std::future<std::unique_ptr<Month>>> playing;
        for (int seed = 1; seed <= Players; ++seed)
            playing.push_back(
                std::async(std::launch::async, [&style, seed] { return std::make_unique<Month>(style, seed); }));
        // Waits for the months in the order of their seeds; an exception thrown in one comes out
        // here.
        for (auto& month : playing)
            months.push_back(month.get());
    }
    auto tell = [&](const std::string& name, auto of) {
        std::vector<int64_t> values;
        for (auto& month : months)
            values.push_back(of(*month));
        std::sort(values.begin(), values.end());
        // Of 31 sorted values this is index 15, with 15 on either side. Each figure is sorted by
        // itself, so two counters may come from different players.
        state.counters[name] = double(values[values.size() / 2]);
    };
    for (std::size_t day : std::views::iota(0, Days))
        tell(fmt::format("coins_after_day_{:02}", day + 1), [=](auto& month) { return month.coins[day]; });
    tell("level_after_day_01", [](auto& month) { return month.levels.front(); });
    tell("level_after_day_30", [](auto& month) { return month.levels.back(); });
    tell("bet_a_day", [](auto& month) { return month.bet / Days; });
    tell("lost_a_day", [](auto& month) { return month.lost / Days; });
    tell("gifts_a_day", [](auto& month) { return month.AllGifts() / Days; });
    // Only the first such player is told. The counters below are still filled in.
    const auto unexplained = std::ranges::find_if(months, [](auto& month) { return month->Unexplained() != 0; });
    if (unexplained != months.end())
        Fail(state, fmt::format("a player has {:+} coins beside what gifts and machines explain",
                                (*unexplained)->Unexplained()));
    // These are means, not medians: each month adds its 31st part. A share is taken of the
    // player's own gifts first, so a rich player weighs no more than a poor one.
    for (auto& month : months) {
        state.counters["times_out_of_coins"] += double(month->timesOut) / Players;
        state.counters["minutes_out_of_coins"] += double(month->minutesOut) / Players;
        for (auto& [source, coins] : month->gifts)
            state.counters[fmt::format("percent_from_{}", source)] +=
                100.0 * double(coins) / double(month->AllGifts()) / Players;
    }
}

// Its initialiser registers the benchmarks before main runs. One iteration is enough, as it
// already plays all the months of a style.
[[maybe_unused]] const bool styles = [] {
    for (const Style& style : Styles)
        benchmark::RegisterBenchmark(fmt::format("Economy/{}", style.name).c_str(),
                                     [&](benchmark::State& state) { Economy(state, style); })
            ->Iterations(1)
            ->Unit(benchmark::kMillisecond);
    return true;
}();

}
}
