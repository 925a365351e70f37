// Two games become one, when an account is connected that has one already.
#include "tests/server/ServerData.h"
#include "tests/server/ServerFixture.h"

#include <regex>

using namespace Runtime;
using Server::GameServer;
using Tests::ServerData, Tests::WelcomeCoins;

namespace {

// Each test plays games on a server of its own and joins them with a token. The helpers write
// records straight into a game, let a guest go, or run a whole merge. _merges numbers the merges
// of a test, so that no device name or token of theirs comes twice.
class MergeTest : public Tests::ServerFixture {
protected:
    // 1'800'000'000 seconds are 20833 days and 28800 seconds, so YESTERDAY becomes day 20832 in
    // the records.
    static constexpr int64_t Day = 86400, Now = 1'800'000'000; // eight in the morning

    // What a player has, and the features' records. Words stand for times that count from now.
    static void Give(GameServer& server, std::string_view player, std::string_view records) {
        // The player's part comes without braces and must not be empty, since a comma follows it.
        // The words are replaced after both parts are joined, so Alarms can say SOON as well, but
        // any name that held such a word would change too.
        std::string given = fmt::format(R"({{{}, "Features": {{{}}}}})", player, records);
        for (auto& [word, time] :
             {std::pair{"YESTERDAY", Now / Day - 1}, {"PAST", Now - 3600}, {"SOON", Now + 3600}, {"LATER", Now + 7200}})
            given = std::regex_replace(given, std::regex(word), std::to_string(time));
        Order(server, "change", given);
    }

    // No order reaches that player any more.
    void Leave(GameServer& server, std::unique_ptr<Guest>& player) {
        // Frames go by until the server lists no player at all. With another guest still signed in
        // this would never end, so everyone else has to leave before.
        player.reset();
        while (Order(server, "players")["players"].Count() > 0)
            Frames();
    }

    // An account's game, and the one that is being played.
    using Play = std::function<void(Guest&)>;
    // Plays the account first, signed in with the token, then a guest on a new device, who is the
    // one connected when PROVIDER_SIGN_UP joins the two. PROVIDER_CHECK has to come before that,
    // as it tells what would be kept, and the next login must show just that as cash. So each test
    // that merges this way checks the promised balance too. The guest returned has signed in after
    // the merge, and its login messages describe the merged game.
    std::unique_ptr<Guest> Merge(GameServer& server, const Play& account, const Play& played) {
        const std::string number = std::to_string(++_merges);
        const auto token = KeyValueObject().Put("apple_token", "apple " + number);
        auto player = SignIn(server, token);
        account(*player);
        Leave(server, player);
        player = SignIn(server, "phone " + number);
        played(*player);
        const int64_t told = Ask(*player, "PROVIDER_CHECK", token)["coins_kept"].Integer();
        EXPECT_EQ(Ask(*player, "PROVIDER_SIGN_UP", token)["action_type"].Integer(), 6);
        // The new sign-in is done before the assignment lets the old guest go, so for a moment
        // there are two.
        player = SignIn(server, token);
        EXPECT_EQ(player->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), told);
        return player;
    }

private:
    int _merges = 0;
};

}

// A case holds a record of the further game, one of the other, the request to send after the merge
// and a piece of text that the answer must contain. Each pair is merged both ways round, so that
// the result can't depend on which game is played.
TEST_F(MergeTest, TheFurtherGameGoesOnWhicheverIsBeingPlayed) {
    // The clock stands still, so that times can be compared as text, such as an end_time of 3600,
    // which is SOON less Now.
    GameServer server({.now = [] { return Now * 1000; }});
    struct Case {
        std::string_view further, other, asked, told;
    };
    constexpr std::string_view Missions = "GET_DAILY_RUSH_INFO", Profile = "GET_USER_PROFILE";
    // The larger number does not always win. A streak of 9 last claimed on day 20000 is broken by
    // day 20833, so the 5 of yesterday go on and today is the 6th. A gold rush at level 9 that
    // ended an hour ago gives way to one at level 1 that still runs, and a trail at step 3 that
    // has ended to one at step 2. Of two that run, level 4 with 20 points comes before level 2
    // with 130, though the latter ends later.
    for (auto& [further, other, asked, told] : {
             Case{R"("wot": {"Streak": 5, "ClaimedOn": YESTERDAY})", R"("wot": {"Streak": 9, "ClaimedOn": 20000})", "",
                  R"("consecutiveDayOfMonth":6,)"},
             Case{R"("dailywheel": {"Streak": 4, "SpunAt": PAST})", R"("dailywheel": {"Streak": 6, "SpunAt": 9})",
                  "GET_HOURLY_WHEEL", R"("hourly_streak_bonus_index":4)"},
             Case{R"("hourlybonus": {"Step": 4})", R"("hourlybonus": {"Step": 1})", Profile, R"("hb_count":4,)"},
             Case{R"("goldrush": {"Level": 4, "Points": 20, "EndsAt": SOON})",
                  R"("goldrush": {"Level": 2, "Points": 130, "EndsAt": LATER})", Missions,
                  R"("golden_rush_active_level":4,)"},
             Case{R"("goldrush": {"Level": 11, "EndsAt": SOON})", // the first one comes again after the last
                  R"("goldrush": {"Level": 10, "EndsAt": SOON})", Missions, R"("golden_rush_active_level":1,)"},
             Case{R"("goldrush": {"Level": 1, "Points": 7, "EndsAt": SOON})",
                  R"("goldrush": {"Level": 9, "Points": 9, "EndsAt": PAST})", Missions, R"("golden_rush_points":7,)"},
             Case{R"("dailyrush": {"EndsAt": SOON, "LastId": 2, "Missions": [
                         {"Id": 1, "Status": "COMPLETED", "Aim": {"Progress": 1}},
                         {"Id": 2, "Status": "IN_PROGRESS", "Aim": {"Target": 10, "Progress": 7}}]})",
                  R"("dailyrush": {"EndsAt": SOON, "LastId": 2, "Missions": [
                         {"Id": 0, "Status": "READY_TO_COLLECT", "IsFromBefore": true, "Aim": {"Progress": 1}},
                         {"Id": 1, "Status": "IN_PROGRESS", "Aim": {"Target": 10, "Progress": 9}},
                         {"Id": 2, "Status": "LOCKED", "Aim": {"Target": 10}}]})",
                  Missions, R"("current_progress":7,)"},
             Case{R"("dailyrush": {"EndsAt": PAST, "LastId": 2, "Missions": [
                         {"Id": 1, "Status": "READY_TO_COLLECT", "Aim": {"Progress": 1}},
                         {"Id": 2, "Status": "LOCKED", "Aim": {"Progress": 1}, "Coins": 812}]})", // done as well
                  R"("dailyrush": {"EndsAt": PAST})", Missions, R"("coin_reward":812,)"},
             Case{R"("challenges": {"Runs": {"trail":
                         {"Id": "trail-7", "Step": 2, "EndsAt": SOON, "Goal": {"Target": 25, "Progress": 3}}}})",
                  R"("challenges": {"Runs": {"trail":
                         {"Id": "trail-7", "Step": 3, "EndsAt": PAST, "Goal": {"Target": 2, "Progress": 1}}}})",
                  "GET_CHALLENGES_V2_DATA", R"("completedMissionCount":2)"},
             Case{R"("blast": {"Board": 3, "EndsAt": SOON, "Places": [{"Id": 1}]})",
                  R"("blast": {"Board": 2, "EndsAt": LATER, "Places": [{"Id": 1}]})", "GET_BLAST_DATA",
                  R"("active_board":3,)"},
             Case{R"("chaser": {"Open": {"EndsAt": SOON, "Aim": {"Target": 30, "Progress": 29}}})",
                  R"("chaser": {"Open": {"EndsAt": LATER, "Aim": {"Target": 20, "Progress": 1}}})",
                  "GET_CHASER_BONUS_INFO", R"("current_progress":29,)"},
             Case{R"("royalchests": {"Chests": [{"State": "ACTIVE", "Type": 1, "Slot": 0, "EndsAt": SOON}]})",
                  R"("royalchests": {"Spins": 3})", "GET_ROYAL_CHESTS_DATA", R"("end_time":3600,)"},
         })
        for (bool isPlayed : {true, false}) {
            // This game has more Xp, 500 against 9, but the lower level, and the level has to
            // decide.
            const Play near = [&](Guest&) { Give(server, R"("Level": 2, "Xp": 500)", other); };
            const Play far = [&](Guest&) {
                Give(server, R"("Level": 7, "Xp": 9, "Name": "Zoe", "AvatarId": 5)", further);
            };
            // Merge takes the account's play first and the guest's second, so the further game
            // comes second when it is the one being played.
            const auto player = isPlayed ? Merge(server, near, far) : Merge(server, far, near);
            const std::string login = player->Last("ZONE_LOGIN").Write();
            // With no request named, the text is looked for in the login that ended the merge.
            const std::string answer = asked.empty() ? login : Ask(*player, asked).Write();
            EXPECT_NE(answer.find(told), answer.npos) << further << (isPlayed ? " is played: " : ": ") << answer;
            EXPECT_NE(login.find(R"("lvl":7,)"), login.npos) << login;
            EXPECT_NE(login.find(R"("name":"Zoe","avatarId":5,)"), login.npos) << login;
            EXPECT_EQ(login.find("purchaseOffer"), login.npos) << "no day was missed";
        }
}

// Both games have the same level and differ in the goal's count alone. The one spin after the
// merge has to be enough for the 5000 coins: it makes 50 of 49, but would make only 4 of 3.
TEST_F(MergeTest, APromotionsGoalIsAsNearAsInTheFurtherGame) {
    GameServer server;
    const auto machine = KeyValueObject().Put("slotId", 101);
    const Play far = [&](Guest&) { Give(server, R"("Level": 3)", R"("crm": {"Goals": {"spin_sprint": 49}})"); },
               near = [&](Guest&) { Give(server, R"("Level": 3)", R"("crm": {"Goals": {"spin_sprint": 3}})"); };
    for (bool isPlayed : {true, false}) {
        const auto player = isPlayed ? Merge(server, near, far) : Merge(server, far, near);
        Ask(*player, "JOIN_ROOM", machine);
        Ask(*player, "SES_SPIN", KeyValueObject(machine).Put("bet", int64_t(1000)));
        const JsonView told = Ask(*player, "GET_POPUPS", KeyValueObject().Put("trigger", "enter_lobby_exit_slot"));
        EXPECT_EQ(told["popups"][0]["b_coins"].Integer(), 5000);
    }
}

// One game has a table roll with a win of 700 and a chaser, both with alarms an hour ahead. The
// 700 must be in the balance right after the merge and not come again at the alarm, while the
// chaser must still be heard of then.
TEST_F(MergeTest, WhatIsUnderWayEndsAtItsTime) {
    for (bool isPlayed : {true, false}) {
        // Each pass needs its own server, since the skip moves the time beyond SOON.
        GameServer server({.now = [] { return Now * 1000; }});
        const Play play = [&](Guest&) {
            Give(
                server, R"("Alarms": {"table_roll": SOON, "chaser": SOON})",
                R"("table_roll": {"Bet": 1000, "Win": 700}, "chaser": {"Open": {"EndsAt": SOON, "Aim": {"Target": 3}}})");
        };
        const Play nothing = [](Guest&) {};
        const auto player = isPlayed ? Merge(server, nothing, play) : Merge(server, play, nothing);
        EXPECT_EQ(Coins(server), WelcomeCoins() + 700) << "as was told";
        // What was heard so far is dropped, so a chaser message found below can only be a later
        // one. The 3700 seconds go 100 beyond the alarms.
        player->heard.clear();
        Order(server, "skip", R"({"seconds": 3700})");
        Listen(server);
        EXPECT_TRUE(player->Last("GET_CHASER_BONUS_INFO").Exists());
        EXPECT_EQ(Coins(server), WelcomeCoins() + 700);
    }
}

// Whichever game has collected something before the merge, the coins at the end have to be the
// same: one welcome balance, the tutorial's coins and the bonus letter twice, and the gift once.
TEST_F(MergeTest, WhatWaitsIsWorthTheSameBeforeAndAfter) {
    GameServer server({.now = [] { return Now * 1000; }});
    const JsonView letters = ServerData("inbox")["letters"];
    const int64_t chest = ServerData("tutorials")["tutorials"][0]["b_coins"].Integer(),
                  gift = letters["gift"]["action"]["reward"]["coins"].Integer(),
                  letter = letters["bonus"]["action"]["missed_popup"]["bonus"].Integer();
    // Sends both requests for each letter, whatever its kind, and looks at no answer. It runs once
    // more after the merge, when a part may be taken already and a refusal is no fault.
    const Play collect = [this](Guest& player) {
        const Json mail(player.Last("GET_INBOX_MESSAGES"));
        Ask(player, "COLLECT_BONUS", KeyValueObject().Put("key", "welcome"));
        Ask(player, "SKIP_TUTORIAL", KeyValueObject().Put("uuid", "welcome"));
        for (auto& [none, message] : mail["messages"].Entries()) {
            Ask(player, "CLAIM_INBOX_MESSAGES", KeyValueObject().Put("uuid", message["uuid"].Text()));
            Ask(player, "COLLECT_BONUS", KeyValueObject().Put("key", message["uuid"].Text()));
        }
    };
    const auto play = [&](bool collects) {
        // collects is captured by value because this function runs after play has returned. What
        // it captures by reference belongs to the test and is still there.
        return [&, collects](Guest& player) {
            Order(server, "inbox", R"({"kind": "bonus"})");
            if (collects) collect(player);
        };
    };
    // Nobody collects before the merge, then the account alone, then the guest alone. One server
    // does for all three, as Merge makes a new account each time.
    for (auto [account, played] : {std::pair{false, false}, {true, false}, {false, true}}) {
        auto player = Merge(server, play(account), play(played));
        collect(*player);
        EXPECT_EQ(Coins(server), WelcomeCoins() + 2 * chest + 2 * letter + gift) << account << played;
    }
}

// Both games bring the same event finished, but only one run can go on. The other is paid in the
// merge, with its mini game, and the remaining one is collected by hand.
TEST_F(MergeTest, AFinishedChallengeWithoutRoomIsPaidWithAllThatItBrings) {
    GameServer server;
    const Play finish = [&](Guest& player) {
        Order(server, "change", R"({"Level": 9})");
        Ask(player, "GET_CHALLENGES_V2_DATA");
        // The step is an index into the event's missions, so the points compared at the end are
        // those of missions[3].
        Order(server, "challenge", R"({"event": "trail", "step": 3})");
        Order(server, "challengeComplete", R"({"event": "trail"})");
    };
    const auto player = Merge(server, finish, finish);
    EXPECT_EQ(player->Last("SEND_MINI_GAME")["mini_game_ids"].Count(), 1u);
    const std::string id(Ask(*player, "GET_CHALLENGES_V2_DATA")["challenges"][0]["challengeId"].Text());
    EXPECT_FALSE(Ask(*player, "COLLECT_CHALLENGES_V2", KeyValueObject().Put("challengeId", id))["error"].Exists());
    // One share comes from the run paid in the merge, the other from the run just collected.
    EXPECT_EQ(Ask(*player, "GET_USER_PROFILE")["tier"]["vip"].Integer(),
              2 * ServerData("challenges")["events"]["trail"]["missions"][3]["vip"].Integer());
}

TEST_F(MergeTest, OnALeaderboardTwoPlayersBecomeOneWithBothScoresAndPrizes) {
    // An empty more means that no order follows the score. It is kept as a view, so its text has
    // to last until the merge has run, as a literal does.
    const auto scores = [](GameServer& server, std::string_view more) {
        return [&server, more](Guest&) {
            Order(server, "leaderboard", R"({"score": 900000000})");
            if (!more.empty()) Order(server, more);
        };
    };
    GameServer running, ended;
    auto player = Merge(running, scores(running, ""), scores(running, ""));
    const JsonView entries = Ask(*player, "GET_LEADERBOARD_DATA")["daily_board"]["entries"];
    // Twice 900 million is 1.8e9. The next score lies below 9e8, so neither game's old entry
    // stands there beside the sum.
    EXPECT_EQ(entries[0]["score"].Number(), 1.8e9);
    EXPECT_TRUE(entries[0]["is_current_user"].Bool());
    EXPECT_LT(entries[1]["score"].Number(), 9e8) << "the other one has gone";

    // The board ends in the guest's play, when both scores are on it. The two games then hold the
    // first two places, and each is owed a prize.
    player = Merge(ended, scores(ended, ""), scores(ended, "finishLeaderboard"));
    const int64_t before = Coins(ended);
    // Two claims pay, one for each game's prize, and the third must find nothing left.
    for (bool isOwed : {true, true, false})
        EXPECT_EQ(Ask(*player, "CLAIM_LEADERBOARD_PRIZE", KeyValueObject().Put("type", "DAILY"))["success"].Bool(),
                  isOwed);
    const JsonView prizes = ServerData("leaderboards")["boards"]["DAILY"]["prizes"];
    EXPECT_EQ(Coins(ended) - before, prizes[0].Integer() + prizes[1].Integer());
}

// Three games have the same score, and two of them merge once the board has ended. Deleting the
// merged account has to take away what both of them left on the board.
TEST_F(MergeTest, WhoHasMergedAndLeavesForGoodIsOnNoBoard) {
    GameServer server;
    const Play score = [&](Guest&) { Order(server, "leaderboard", R"({"score": 900000000})"); };
    auto ann = SignIn(server, "tablet");
    score(*ann);
    // This has to come before Merge, which waits until the server has no players and would wait
    // forever for this one.
    Leave(server, ann);
    const auto zoe = Merge(server, score, [&](Guest& player) {
        score(player);
        Order(server, "finishLeaderboard");
    });
    Ask(*zoe, "DELETE_USER_ACCOUNT");
    ann = SignIn(server, "tablet");
    // The first entry is ann's own. Another 900 million in second place would be left over from
    // one of the two merged games.
    const JsonView entries = ann->Last("GET_LEADERBOARD_SUMMARY")["entries"];
    EXPECT_TRUE(entries[0]["is_current_user"].Bool());
    EXPECT_EQ(entries[1]["position"].Integer(), 2);
    EXPECT_LT(entries[1]["score"].Number(), 9e8) << entries[1]["name"].Text();
}

// The same parameter is a text in one game and a list in the other, merged both ways. The checks
// are those inside Merge: the sign-up is answered as expected and the balance is the one told.
TEST_F(MergeTest, WhatTheAppHasNotedMayBeOfAnotherKindInEachGame) {
    GameServer server;
    const auto note = [this](KeyValue value) {
        return [this, value](Guest& player) {
            Ask(player, "UPDATE_CUSTOM_PARAM",
                KeyValueObject().Put("custom_param", "asked").Put("custom_value", value));
        };
    };
    const Play text = note("yes"), list = note(std::vector<int64_t>{1, 2});
    Merge(server, text, list);
    Merge(server, list, text);
}

// Three games are joined in two steps: second merges with the game that first has linked to
// "same", and then with the one kept under "third". Wins, points and places in the room must come
// through both steps.
TEST_F(MergeTest, AMergeLosesNothingAndLeavesOneSession) {
    GameServer server;
    // Listen follows, so that what a merge sends to other guests, such as the kick for first, has
    // arrived before it is checked.
    auto link = [&](Guest& guest, std::string_view token) {
        Ask(guest, "PROVIDER_SIGN_UP", KeyValueObject().Put("apple_token", token));
        Listen(server);
    };
    // The round is ordered before the spin that is to play it, so the spin brings exactly the
    // given win, marked as held.
    auto holdWin = [&](Guest& guest, int64_t coins) {
        Ask(guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101));
        Order(server, "round", fmt::format(R"({{"result": {{}}, "win": {}, "held": true}})", coins));
        Ask(guest, "SES_SPIN", KeyValueObject().Put("bet", int64_t(1000)).Put("slotId", 101));
    };
    // This guest is a temporary and goes at the end of the line, which leaves an account that
    // nobody is playing.
    link(*SignIn(server, "old"), "third");
    auto first = SignIn(server, "phone"), second = SignIn(server, "tablet"), watcher = SignIn(server, "watch");
    // It is ordered while first and second are both signed in, so that each has 300 points to
    // bring.
    Order(server, "change", R"({"VipPoints": 300})");
    holdWin(*first, 30'000);
    holdWin(*second, 100'000);
    Ask(*watcher, "JOIN_ROOM", KeyValueObject().Put("slotId", 101));
    link(*first, "same");
    link(*second, "same");
    EXPECT_EQ(first->lost, "kick");
    link(*second, "third");

    // Three guests have joined this machine. After the kick only second and watcher may be left.
    EXPECT_EQ(Ask(*watcher, "ROOM_STATUS")["players"].Count(), 2u);
    Ask(*second, "COLLECT_SPIN_BONUS", KeyValueObject().Put("machine_name", "MoonVault"));
    JsonView profile = Ask(*second, "GET_USER_PROFILE");
    // One welcome balance less one bet of 1000 remains, and both wins are added, 30'000 + 100'000.
    // The best win is the larger of the two, not their sum, while the points do add up, 300 + 300.
    EXPECT_EQ(profile["cash"].Integer(), WelcomeCoins() - 1000 + 130'000);
    EXPECT_EQ(profile["hi_w"].Integer(), 100'000);
    EXPECT_EQ(profile["tier"]["vip"].Integer(), 600);
}

TEST_F(MergeTest, OfTwoGamesTheLargerBalanceGoesOnWithWhatTheOtherHasWonOrBought) {
    GameServer server;
    const auto token = KeyValueObject().Put("apple_token", "secret");
    auto guest = SignIn(server, "phone");
    Ask(*guest, "PROVIDER_SIGN_UP", token);
    // Writes the balance, a purchase in the ledger and a wheel spin still open, whose only wedge
    // holds the owed coins. The balance is set, not added to, so the same account can serve in
    // each case.
    const auto change = [&](int64_t coins, int64_t bought, int64_t owed) {
        constexpr auto changes = R"({{"Coins": {}, "Features": {{"purchases": {{"Ledger": [{{"Coins": {}}}]}},
                                     "wot": {{"IsSpinOpen": true, "WinningDay": 1, "Wedges": [{{"coins": {}}}]}}}}}})";
        Order(server, "change", fmt::format(changes, coins, bought, owed));
    };
    struct Case {
        std::string_view what;
        int64_t account, accountBought, guest, guestBought, kept, lost;
    };
    // Only the account's game has these. They come on top of what is kept and are no part of what
    // is lost.
    constexpr int64_t owed = 300;
    // The larger balance stays whole. Of the smaller one goes on what exceeds 1'000'000, or the
    // bought coins if they are more, but no more than is there. A guest with 2'500'000, of which
    // 2'000'000 are bought, brings those 2'000'000 rather than 1'500'000, so 11'000'000 are kept
    // and 500'000 lost. With 500'000 left of the same purchase, just these come along. A luckier
    // guest's 9'500'000 stay, and the account adds 8'000'000.
    for (auto& [what, account, accountBought, guests, guestBought, kept, lost] :
         {Case{"an evening's guest", 9'000'000, 0, 1'200'000, 0, 9'200'000, 1'000'000},
          Case{"a luckier one, with coins that are bought", 9'000'000, 10, 9'500'000, 70, 17'500'000, 1'000'000},
          Case{"who has bought coins takes them along", 9'000'000, 0, 2'500'000, 2'000'000, 11'000'000, 500'000},
          Case{"but not those that are lost", 9'000'000, 0, 500'000, 2'000'000, 9'500'000, 0}}) {
        guest = SignIn(server, token);
        change(account, accountBought, owed);
        Leave(server, guest);
        // The case's text serves as the device, which makes a new guest in each pass.
        guest = SignIn(server, what);
        change(guests, guestBought, 0);
        const Json told(Ask(*guest, "PROVIDER_CHECK", token));
        EXPECT_EQ(told["coins_kept"].Integer(), kept + owed) << what;
        EXPECT_EQ(told["coins_lost"].Integer(), lost) << what;
        Ask(*guest, "PROVIDER_SIGN_UP", token);
        EXPECT_EQ(Coins(server), kept + owed) << what;
    }
}

// Three devices link the same token one after the other, so the account goes through two merges.
// What each game was given has to be there at the end, but the picks that the event starts with
// only once.
TEST_F(MergeTest, EachGameBringsWhatWaitsThereAndTheirEventsPicksComeOnce) {
    GameServer server;
    std::unique_ptr<Guest> guest;
    std::set<std::string> bonuses;
    int64_t given = 0;
    for (auto device : {"phone", "tablet", "watch"}) {
        guest = SignIn(server, device);
        Order(server, "levelUp", R"({"count": 4})");
        Ask(*guest, "GET_BLAST_DATA");
        const Json gift(Ask(*guest, "GET_POPUPS", KeyValueObject().Put("id", 3))["popups"][0]);
        Order(server, "inbox", R"({"kind": "bonus"})");
        Listen(server);
        const JsonView letter = guest->Last("ADD_INBOX_MESSAGE")["message"]["action"]["missed_popup"];
        // The ids go into a set, while the amounts are added up for each device. If two games used
        // the same id, it would be collected once and the coins would fall short of given.
        bonuses.insert({std::string(gift["buid"].Text()), std::string(letter["bonus_id"].Text())});
        given += gift["b_coins"].Integer() + letter["bonus"].Integer();
        Ask(*guest, "PROVIDER_SIGN_UP", KeyValueObject().Put("fb_token", "secret"));
    }
    EXPECT_EQ(Ask(*guest, "GET_BLAST_DATA")["blastData"]["available_picks"].Integer(),
              ServerData("blast")["firstPicks"].Integer());
    // Taken after the last merge, so that the difference comes from collecting alone.
    const int64_t before = Coins(server);
    for (const std::string& bonus : bonuses)
        Ask(*guest, "COLLECT_BONUS", KeyValueObject().Put("key", bonus));
    EXPECT_EQ(Coins(server) - before, given);
}

// The account has a card, a chaser and a chest of its own, so the guest's have to get past them.
// What the guest had ready must then be payable in the merged game.
TEST_F(MergeTest, AMergeBringsWhatTheGuestHasWon) {
    GameServer server;
    const auto token = KeyValueObject().Put("fb_token", "secret");
    auto account = SignIn(server, "phone");
    Order(server, "levelUp", R"({"count": 4})");
    for (auto command : {"GET_DAILY_RUSH_INFO", "GET_CHALLENGES_V2_DATA"})
        Ask(*account, command);
    for (auto order : {"scratchCard", "chaser", "chest"}) // so that it has one of each kind
        Order(server, order);
    Ask(*account, "PROVIDER_SIGN_UP", token);
    // The account has to be gone, so that the orders below reach the guest's game alone.
    Leave(server, account);

    auto guest = SignIn(server, "tablet");
    Order(server, "levelUp", R"({"count": 4})");
    Order(server, "scratchCard");
    // With 0 left the chaser's aim is reached, and its bonus waits to be collected.
    Order(server, "chaser", R"({"left": 0})");
    Order(server, "mission");
    Order(server, "challengeComplete");
    Order(server, "chest", R"({"coins": 70000})");
    Listen(server);
    // The ids of card and chest are read before the merge and have to be valid after it. Those of
    // chaser, mission and challenge are looked up later, in the merged game.
    const std::string card(guest->Last("GET_SCRATCH_CARDS")["uuid"].Text());
    const auto chest = KeyValueObject().Put("chest_id", guest->Last("GET_ROYAL_CHEST_BY_TYPE")["id"].Text());
    Ask(*guest, "ACTIVATE_ROYAL_CHEST", chest);
    Order(server, "chestTimer");
    Ask(*guest, "OPEN_ROYAL_CHEST", chest);
    EXPECT_EQ(Ask(*guest, "PROVIDER_SIGN_UP", token)["action_type"].Integer(), 2);

    // Gives the first entry that passes, or an empty JsonView if there is none.
    auto find = [](JsonView list, auto isReady) {
        for (std::size_t i = 0; i < list.Count(); ++i)
            if (isReady(list[i])) return list[i];
        return JsonView();
    };
    const Json chase(Ask(*guest, "GET_CHASER_BONUS_INFO")["chaserBonusInfo"]["chaser_mission"]);
    const Json mission(find(Ask(*guest, "GET_DAILY_RUSH_INFO")["dailyRushInfo"]["regular_missions"],
                            [](JsonView one) { return one["status"].Text() == "READY_TO_COLLECT"; }));
    const Json challenge(find(Ask(*guest, "GET_CHALLENGES_V2_DATA")["challenges"], [](JsonView one) {
        return one["progressCurrent"].Number() == one["progressTarget"].Number();
    }));
    for (auto& [collect, parameters] :
         {std::pair{"COLLECT_SCRATCH_CARDS_BONUS", KeyValueObject().Put("uuid", card)},
          {"COLLECT_CHASER_BONUS", KeyValueObject().Put("mission_id", chase["chaser_bonus_id"].Text())},
          {"COLLECT_DAILY_RUSH", KeyValueObject().Put("mission_id", mission["id"].Integer())},
          {"COLLECT_CHALLENGES_V2", KeyValueObject().Put("challengeId", challenge["challengeId"].Text())},
          {"COLLECT_ROYAL_CHEST", chest}}) {
        // Read anew for each reward, since each has to pay something by itself.
        const int64_t before = Coins(server);
        EXPECT_FALSE(Ask(*guest, collect, parameters)["error"].Exists()) << collect;
        EXPECT_GT(Coins(server), before) << collect;
    }
}

// The account has the longer streak, 9 days against 7, but the guest plays a month later and is a
// step further in the rest. The merge must leave the guest's progress as it was, down to the last
// number.
TEST_F(MergeTest, AMergeKeepsTheProgressOfTheGameThatIsPlayed) {
    GameServer server;
    const auto token = KeyValueObject().Put("fb_token", "secret");
    auto player = SignIn(server, "phone");
    Ask(*player, "PROVIDER_SIGN_UP", token);
    // player is captured by reference, so this plays for whoever it holds at the time: first the
    // account, later the guest. A higher step is further along everywhere, and for the chaser it
    // means fewer left.
    auto play = [&](int days, int step) {
        Order(server, "levelUp", R"({"count": 9})");
        Ask(*player, "GET_CHALLENGES_V2_DATA");
        Order(server, "challenge", fmt::format(R"({{"event": "trail", "step": {}}})", step));
        Order(server, "blast", fmt::format(R"({{"board": {}}})", step));
        Order(server, "chaser", fmt::format(R"({{"left": {}}})", 9 - step));
        Order(server, "wot", fmt::format(R"({{"day": {}}})", days));
        Order(server, "goldRush", fmt::format(R"({{"level": {}, "points": 60}})", step));
        Order(server, "mission", fmt::format(R"({{"count": {}, "collected": true}})", step));
        Order(server, "hourlyBonus", fmt::format(R"({{"step": {}}})", step));
        // Collecting comes after the orders, as it starts from the steps they have set and moves
        // them on.
        for (auto command : {"COLLECT_WOT", "SPIN_HOURLY_WHEEL", "COLLECT_HOURLY_BONUS"})
            Ask(*player, command);
    };
    auto progress = [&] {
        const Json all = Order(server, "players");
        // The first player listed is read, so no one else should be signed in.
        const JsonView of = all["players"][std::size_t(0)]["Features"];
        return fmt::format(
            "days {}, wheel {}, bonus {}, board {} with {}, mission {}, challenge {}, blast {}, chaser {}",
            of["wot"]["Streak"].Integer(), of["dailywheel"]["Streak"].Integer(), of["hourlybonus"]["Step"].Integer(),
            of["goldrush"]["Level"].Integer(), of["goldrush"]["Points"].Integer(),
            of["dailyrush"]["Missions"][3]["Status"].Text(), of["challenges"]["Runs"]["trail"]["Step"].Integer(),
            of["blast"]["Board"].Integer(), of["chaser"]["Open"]["Aim"]["Progress"].Integer());
    };
    play(9, 2);
    Leave(server, player);
    // After 30 days without a visit the account's streak of 9 is broken and must not replace the
    // guest's 7.
    Order(server, "skip", R"({"days": 30})");
    player = SignIn(server, "tablet");
    play(7, 3);
    const std::string before = progress();
    // This is what play(7, 3) leaves: the hourly bonus went from step 3 to 4 when it was
    // collected, and 6 left on the chaser are 24 done of 30. Three missions are collected, so the
    // one at index 3 is in progress.
    EXPECT_EQ(before,
              "days 7, wheel 1, bonus 4, board 3 with 60, mission IN_PROGRESS, challenge 3, blast 3, chaser 24");
    Ask(*player, "PROVIDER_SIGN_UP", token);
    EXPECT_EQ(progress(), before);
}

// The account takes all four gifts and the guest takes none. After the merge, asking for them
// again must not bring a single coin.
TEST_F(MergeTest, WhatWasTakenInEitherOfTwoGamesIsNotThereAgain) {
    GameServer server;
    const auto token = KeyValueObject().Put("fb_token", "secret");
    const auto gifts = {"COLLECT_WOT", "SPIN_HOURLY_WHEEL", "COLLECT_HOURLY_BONUS", "COLLECT_STORE_BONUS"};
    auto player = SignIn(server, "phone");
    for (auto gift : gifts)
        Ask(*player, gift);
    Ask(*player, "PROVIDER_SIGN_UP", token);
    Leave(server, player);
    player = SignIn(server, "tablet");
    // The guest is put ahead in two of these features. Taking over its records as they are would
    // forget that the account has had its gifts.
    Order(server, "wot", R"({"day": 5})");
    Order(server, "hourlyBonus", R"({"step": 3})");
    Ask(*player, "PROVIDER_SIGN_UP", token);
    const int64_t before = Coins(server);
    for (auto gift : gifts)
        Ask(*player, gift);
    EXPECT_EQ(Coins(server), before);
}

TEST_F(MergeTest, AMergeTakesNoGiftOfTheDayFromTheAccount) {
    GameServer server;
    const auto token = KeyValueObject().Put("fb_token", "secret");
    auto account = SignIn(server, "phone");
    Ask(*account, "PROVIDER_SIGN_UP", token);
    Order(server, "kick");
    Listen(server);
    Order(server, "skip", R"({"days": 1})");
    // On the new day the merge comes before the account's own sign-in. If it counted as the
    // account's visit, the letter with the day's gift would be missing from the inbox below.
    Ask(*SignIn(server, "new phone"), "PROVIDER_SIGN_UP", token);
    account = SignIn(server, token);
    const std::string letters = account->Last("GET_INBOX_MESSAGES").Write();
    EXPECT_NE(letters.find("Your daily gift"), std::string::npos) << letters;
}
