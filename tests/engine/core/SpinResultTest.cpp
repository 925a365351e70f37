/*
 * Drives spin results built from JSON through their games and checks what they report at each
 * stage. Spin parses a list of games and a list of sub-games, Play steps through the games, and
 * the expectations read the data for the next game and the bonus trackers that playing has
 * changed. Trackers build up game by game, so the counts passed to Play and the order of the
 * checks matter: a finished bonus stays readable until ClearLastBonus removes it. Some tests also
 * take sub-games off the queue or append results by hand between plays. The last test stands apart
 * and covers how a WinResult decides that it combines several wins.
 */
#include "engine/core/result/SpinResult.h"

#include "runtime/data/JsonFields.h"
#include "tests/Fixture.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client::SDF;

namespace {

// Both arguments are pasted in as raw JSON arrays. The doubled braces become single ones in the
// format call, while braces inside the arguments are left as they are.
std::shared_ptr<SpinResult> Spin(std::string_view gameResults, std::string_view subGames = "[]") {
    return SpinResult::Read(fmt::format(R"({{"game_results": {}, "sub_games": {}}})", gameResults, subGames));
}

// Plays the next games; how many: all that are there.
void Play(SpinResult& spin, int count = 1000) {
    // The count is tested before it is lowered, so 1 plays exactly one game. It also bounds the
    // loop should HasNextGameResult keep returning true.
    while (count-- > 0 && spin.HasNextGameResult())
        spin.ProcessGameResult();
}

// Joins the modes from front to back with single spaces, so one string comparison checks both the
// content and the order of the queue.
std::string ModesOf(const std::deque<Json>& subGames) {
    std::string modes;
    for (auto& game : subGames)
        modes += (modes.empty() ? "" : " ") + std::string(game["game_mode"].Text());
    return modes;
}

}

TEST(SpinResult, AGameWithNothingInItReadsWithItsDefaults) {
    auto game = FromJson<GameResult>(Json::Object());
    EXPECT_EQ(game.type, GameType::UNDEFINED);
    EXPECT_EQ(game.coins_won, 0);
    EXPECT_EQ(game.bonus_coins_won, 0);

    // Awkward input must still be readable: the unknown key is ignored, the text key "3" becomes
    // the number 3, and the null entry in win_results is dropped, leaving one win.
    game = FromJson<GameResult>(Json::Parse(
        R"({"type": "wheel", "coins_won": null, "pre_spin_changes": {"all_reels": {"A": "B"}}, "of_tomorrow": 1,
            "payline_win_amounts": {"3": 500}, "win_results": [null, {"coins_won": 5}]})"));
    EXPECT_EQ(game.type, GameType::WHEEL);
    EXPECT_FALSE(game.coins_won);
    EXPECT_EQ(game.pre_spin_changes.at("all_reels").at("A"), "B");
    EXPECT_EQ(game.payline_win_amounts.at(3), 500);
    ASSERT_EQ(game.win_results.size(), 1u);
    EXPECT_EQ(game.win_results[0]->coins_won, 5);
}

TEST(SpinResult, WalksItsGamesThenItsSubGames) {
    auto spin =
        Spin(R"([{"game_mode_name": "main", "transferred_symbols": ["M"]},
                         {"game_mode_name": "respin", "respin_index": 1, "respin_count": 5, "respins_awarded": 2,
                          "total_picks": 3, "api_event": "hello", "reelstrip_set": 2, "transferred_symbols": ["R"]}])",
             R"([{"game_mode": "freespin_a", "event": "free", "prize_count": 4, "transferred_symbols": ["S"]}])");
    // Reading alone plays nothing: the first game is still the next one and there is no current
    // mode.
    EXPECT_EQ(spin->GetNextGameMode(), "main");
    EXPECT_EQ(spin->GetCurrentGameMode(), "");
    EXPECT_EQ(spin->GetFinalMultiplier(), 1);
    // The game refers back to its spin through a weak pointer, so it does not keep the spin alive;
    // the spin has to be held elsewhere for lock() to succeed.
    EXPECT_EQ(spin->GetMainGameResult()->spinResult.lock(), spin);

    Play(*spin, 1);
    auto next = spin->GetNextGameData();
    EXPECT_EQ(next.gameMode, "respin");
    EXPECT_EQ(next.apiEvent, "hello");
    EXPECT_EQ(next.prizeCount, 3);
    EXPECT_EQ(next.respinIndex, 1);
    // respin_count 5 less the 2 respins_awarded by this same game gives 3.
    EXPECT_EQ(next.respinCount, 3);
    EXPECT_EQ(next.reelStripSet, 2);

    Play(*spin);
    // The index stays on the last of the two games. The waiting sub-game does not move it, but
    // does keep the spin from being complete.
    EXPECT_EQ(spin->GetGameResultIndex(), 1);
    EXPECT_EQ(spin->currentGameResult->resultIndex, 1);
    EXPECT_FALSE(spin->CompletedAllGames());
    next = spin->GetNextGameData();
    EXPECT_EQ(next.gameMode, "freespin_a");
    EXPECT_EQ(next.apiEvent, "free");
    EXPECT_EQ(next.prizeCount, 4);
    EXPECT_EQ(next.transferredSymbols, std::vector<std::string>{"R"}) << "from the game before";
    EXPECT_EQ(ModesOf(spin->sub_games), "freespin_a") << "asking takes nothing";

    // With no symbols in the game just played, the sub-game's own are used. Above, "R" from the
    // played game won over the sub-game's "S".
    auto single = Spin(R"([{}])", R"([{"transferred_symbols": ["S"]}])");
    Play(*single);
    EXPECT_EQ(single->GetNextGameData().transferredSymbols, std::vector<std::string>{"S"});

    // The capture has to exist before the calls whose error it should record. With neither games
    // nor sub-games the next mode is empty, yet the next game's data falls back to "main" and logs
    // the error.
    Log::Capture log;
    auto empty = Spin("[]");
    EXPECT_TRUE(empty->CompletedAllGames());
    EXPECT_EQ(empty->GetNextGameMode(), "");
    EXPECT_EQ(empty->GetMainGameResult(), nullptr);
    EXPECT_EQ(empty->GetNextGameData().gameMode, "main");
    EXPECT_TRUE(log.Has("ERROR: PlayNextGame Couldn't find game type from game mode"));
}

TEST(SpinResult, FreeSpinsAreCountedFromTheWinToTheReport) {
    // The first game wins 3 rounds and the third adds 2, so the five games after the first are
    // exactly the rounds to be played.
    std::string games =
        R"([{"coins_won": 7, "bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 3,
                             "multiplier": 2}]})";
    games += R"(, {"coins_won": 10})";
    games += R"(, {"coins_won": 20, "bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 2}]})";
    games += R"(, {"coins_won": 30}, {"coins_won": null}, {"coins_won": 40}])";
    auto spin = Spin(games);

    Play(*spin, 1);
    ASSERT_TRUE(spin->MaybeWonFreeSpinsBonusPrize());
    EXPECT_EQ(spin->MaybeWonFreeSpinsBonusPrize()->rounds, 3);
    EXPECT_EQ(spin->GetFreeSpinRoundsWon(), 3);
    EXPECT_EQ(spin->GetBonusTracker()->coinsEarned, 0);

    // The second win of the same free spins extends the running bonus from 3 to 5 rounds. It
    // counts as a retrigger, not as a new prize, and opens no second tracker.
    Play(*spin, 2);
    EXPECT_FALSE(spin->MaybeWonFreeSpinsBonusPrize());
    EXPECT_EQ(spin->GetActiveFreeSpinsBonusPrize()->retrigger_rounds, 2);
    EXPECT_EQ(spin->GetActiveFreeSpinsBonusPrize()->rounds, 5);
    EXPECT_EQ(spin->GetBonusTrackers().size(), 1u);
    Play(*spin, 1);
    // The retrigger count describes only the game just played, so the next game resets it while
    // the total stays at 5.
    EXPECT_EQ(spin->GetActiveFreeSpinsBonusPrize()->retrigger_rounds, 0);
    EXPECT_FALSE(spin->ProcessedBonus());

    Play(*spin);
    ASSERT_TRUE(spin->ProcessedBonus());
    EXPECT_EQ(spin->ProcessedBonus()->game_name, "free");
    // 10 + 20 + 30 + 0 + 40 = 100: the null win adds nothing, the 7 coins of the triggering game
    // stay out, and the multiplier of 2 is not applied to the sum.
    EXPECT_EQ(spin->GetBonusCoinsEarned(), 100);
    EXPECT_EQ(spin->GetBonusRoundsPlayed(), 5);
    EXPECT_EQ(spin->GetMultiplierPlayed(), 2);
    spin->ClearLastBonus();
    EXPECT_FALSE(spin->ProcessedBonus());
    EXPECT_EQ(spin->GetBonusCoinsEarned(), 0);
    EXPECT_FALSE(spin->GetBonusTracker());
}

TEST(SpinResult, ABonusInsideABonusIsPlayedFirst) {
    struct Case {
        std::string_view what, open, won, trackers; // the innermost last, with its total rounds
        bool onHold = false;
    };
    // Splits at the first two spaces: "freespins a 5" gives the kind "freespins", the name "a" and
    // 5 rounds. The rounds go in unquoted and so must be a number.
    auto prize = [](std::string_view text) { // "kind name rounds"
        std::string kind(text.substr(0, text.find(' '))), rest(text.substr(text.find(' ') + 1));
        return fmt::format(R"({{"game_type": "{}", "game_name": "{}", "rounds": {}}})", kind,
                           rest.substr(0, rest.find(' ')), rest.substr(rest.find(' ') + 1));
    };
    // Both pick'em games are tracked with a total of 1 whatever rounds their prizes name, and "b"
    // is put before "a" so that "a" remains the innermost.
    for (auto& [what, open, won, trackers, onHold] :
         {Case{"other free spins put the running ones on hold", "freespins a 5", "freespins b 2", "a5 b2", true},
          Case{"a wheel does not", "freespins a 5", "wheel w 1", "a5 w1"},
          Case{"a second pick'em game waits beneath the first", "pickem a 5", "pickem b 9", "b1 a1"},
          Case{"a jackpot opens nothing", "freespins a 5", "jackpot j 1", "a5"},
          Case{"nor does a choice", "freespins a 5", "choices c 1", "a5"}}) {
        // Both prizes come from one game, so their order in the list decides which bonus is
        // already open when the second is handled.
        auto spin = Spin(fmt::format(R"([{{"bonus_prizes": [{}, {}]}}])", prize(open), prize(won)));
        Play(*spin);
        std::string found;
        for (auto& tracker : spin->GetBonusTrackers())
            found += (found.empty() ? "" : " ") + tracker->bonusPrize->game_name + std::to_string(tracker->totalRounds);
        EXPECT_EQ(found, trackers) << what;
        EXPECT_EQ(spin->FreeSpinsOnHoldTracker != nullptr, onHold) << what;
    }
}

TEST(SpinResult, RespinsInsideABonusCountBeforeItsRounds) {
    auto spin = Spin(R"([{"bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 2}]},
                         {"respins_awarded": 3, "bonus_prizes": [{"game_type": "respins", "game_name": "r", "rounds": 3}]},
                         {}, {}, {}, {}])");
    // Five games are the trigger, one free spin that awards 3 respins, and the 3 respins. The
    // respins are counted apart, so only 1 of the 2 rounds is used, and their prize opens no
    // tracker of its own.
    Play(*spin, 5);
    auto tracker = spin->GetBonusTracker();
    ASSERT_TRUE(tracker);
    EXPECT_EQ(spin->GetBonusTrackers().size(), 1u);
    EXPECT_EQ(tracker->respinsRoundsPlayed, 3);
    EXPECT_EQ(tracker->roundsPlayed, 1);
    Play(*spin);
    // The sixth game is the second round; 2 rounds and 3 respins make 5.
    EXPECT_EQ(spin->GetBonusRoundsPlayed(), 5);
}

TEST(SpinResult, AWheelsFurtherSpinsCountItsCoinsAndPrizesOnce) {
    auto spin = Spin(R"([{"bonus_prizes": [{"game_type": "wheel", "game_name": "wheel", "rounds": 3}]},
                         {"coins_won": 50, "bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 1}]},
                         {"coins_won": 5}])");
    Play(*spin, 2);
    // Each call stands for another turn of the same wheel result, making 3 with the one played.
    // Neither its 50 coins nor its free spins may be added again.
    spin->MergeAndUpdateBonusTracker();
    spin->MergeAndUpdateBonusTracker();
    EXPECT_EQ(spin->MaybeWonFreeSpinsBonusPrize()->rounds, 1);
    Play(*spin);
    ASSERT_TRUE(spin->ProcessedBonus());
    // The inner bonus is reported first with its own 5 coins; clearing it brings up the wheel that
    // won it.
    EXPECT_EQ(spin->ProcessedBonus()->game_name, "free");
    EXPECT_EQ(spin->GetBonusCoinsEarned(), 5);
    spin->ClearLastBonus();
    ASSERT_TRUE(spin->ProcessedBonus());
    EXPECT_EQ(spin->ProcessedBonus()->game_name, "wheel");
    EXPECT_EQ(spin->GetBonusCoinsEarned(), 50);
}

TEST(SpinResult, FreeSpinsWithoutEndGoOnUntilAResultEndsThem) {
    auto spin = Spin(R"([{"bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 1,
                                            "is_infinity_free_spins": true}]}])",
                     R"([{"game_mode": "free", "is_infinity_free_spins": true, "mode_type": "kept"}])");
    Play(*spin);
    EXPECT_TRUE(spin->IsInfiniteFreeSpins());
    // Each pass takes the offered sub-game, appends a one-game answer and plays it. The prize
    // names 1 round, yet the bonus must stay open through four plain answers and finish only on
    // the fifth, which carries the end flag.
    for (int round = 1; round <= 5; ++round) {
        // Must be an assertion that stops the test, because front() on an empty queue is
        // undefined.
        ASSERT_FALSE(spin->sub_games.empty()) << round;
        EXPECT_EQ(spin->sub_games.front()["mode_type"].Text(), "kept");
        spin->sub_games.pop_front();
        auto answer = Spin(round < 5 ? "[{}]" : R"([{"is_end_infinity_free_spins": true}])");
        spin->game_results.push_back(answer->game_results[0]);
        Play(*spin);
        EXPECT_EQ(spin->ProcessedBonus() != nullptr, round == 5) << round;
    }
    spin->ClearLastBonus();
    EXPECT_FALSE(spin->IsInfiniteFreeSpins());

    Log::Capture log;
    // Here every round is already in the list, so the bonus runs on without any sub-game and no
    // error may be logged.
    auto whole = Spin(R"([{"bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 1,
                                             "is_infinity_free_spins": true}]},
                          {}, {}, {"is_end_infinity_free_spins": true}])");
    Play(*whole, 3);
    EXPECT_TRUE(whole->IsInfiniteFreeSpins());
    EXPECT_FALSE(whole->ProcessedBonus());
    Play(*whole);
    ASSERT_TRUE(whole->ProcessedBonus());
    whole->ClearLastBonus();
    EXPECT_FALSE(whole->IsInfiniteFreeSpins());
    EXPECT_EQ(log.Count(Log::Level::Error), 0);

    // No later game and no sub-game can supply another round: one error is logged and the spin
    // counts as complete instead of waiting. The count of 0 above shows that the error comes from
    // this spin.
    auto without = Spin(R"([{"bonus_prizes": [{"game_type": "freespins", "game_name": "free", "is_infinity_free_spins":
                             true}]}])");
    Play(*without);
    EXPECT_EQ(log.Count(Log::Level::Error), 1);
    EXPECT_TRUE(without->CompletedAllGames());
}

TEST(SpinResult, MergesSubGamesWithFreeSpinsLast) {
    auto spin = Spin("[]", R"([{"game_mode": "a"}])");
    spin->MergeSubGames(*Spin("[]", R"([{"game_mode": "freespin_b"}, {"game_mode": "pickem"}])"));
    // Merged sub-games go ahead of those already queued, except free spins, which go to the back:
    // "pickem" lands before "a", "freespin_b" after it.
    EXPECT_EQ(ModesOf(spin->sub_games), "pickem a freespin_b");
}

TEST(SpinResult, AChoiceTakesThePlaceOfWhatWasOffered) {
    constexpr std::string_view games =
        R"([{"coins_won": 10, "bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 5}]},
            {"coins_won": 20, "bonus_prizes": [{"game_type": "choices", "choices": [
                {"bonus_prize": {"game_type": "wheel", "game_name": "wheel", "rounds": 1}},
                {"bonus_prize": {"game_type": "freespins", "game_name": "free", "rounds": 3}}]}]}])";
    constexpr std::string_view subGames =
        R"([{"choices": [{"sub_games": [{"game_mode": "wheel"}]},
                         {"sub_games": [{"game_mode": "free", "event": "more", "total_bet": 50}]}]}, {"game_mode": "z"}])";
    auto spin = Spin(games, subGames);
    Play(*spin);
    auto choices = spin->GetNextGameData().choices;
    ASSERT_EQ(choices.size(), 2u);
    // The sub-game that made the offer has to leave the queue first, since the chosen sub-games
    // are put in front of what remains. The choices were fetched before it goes.
    spin->sub_games.pop_front();
    spin->ApplySubGameChoice(choices[1]);
    spin->ApplyBonusChoice(1);
    EXPECT_EQ(ModesOf(spin->sub_games), "free z");
    EXPECT_EQ(spin->sub_games.front()["event"].Text(), "more");
    EXPECT_EQ(spin->sub_games.front()["total_bet"].Integer(), 50);
    EXPECT_TRUE(spin->sub_games.front()["force"].IsNull());

    auto tracker = spin->GetBonusTracker();
    // The choice at index 1 is 3 more rounds of the running free spins: 5 + 3 = 8. The 10 coins of
    // the triggering game are not among the 20 earned.
    EXPECT_EQ(tracker->totalRounds, 8);
    EXPECT_EQ(tracker->roundsPlayed, 1) << "the game in which the player chose counts once";
    EXPECT_EQ(tracker->coinsEarned, 20);

    // Starts from a fresh spin, as the choice in the first one has already been replaced. The
    // offer has indexes 0 and 1, so -1 and 2 fall just outside and must leave it untouched.
    spin = Spin(games, subGames);
    Play(*spin);
    for (int outside : {-1, 2})
        spin->ApplyBonusChoice(outside);
    EXPECT_EQ(spin->currentGameResult->bonus_prizes[0]->game_type, "choices");
}

TEST(WinResult, KnowsWhetherItSumsUpSeveralWins) {
    // paths is how many winning paths the ways calculation is given; byLines and byWays are the
    // is_multi_win expected from each calculation.
    struct Case {
        std::string_view what, wins;
        int paths;
        bool byLines, byWays;
    };
    for (auto& [what, wins, paths, byLines, byWays] :
         {Case{"one line", R"([{"winning_paylines": [1]}])", 1, false, false},
          Case{"two lines of one win", R"([{"winning_paylines": [1, 2]}])", 2, true, true},
          Case{"a line and a scatter", R"([{"winning_paylines": [1]}, {"winning_scatter_groups": [["A"]]}])", 1, true,
               true},
          Case{"only the outer wins count", R"([{"win_results": [{"winning_paylines": [1, 2]}]}])", 0, false, false},
          Case{"two patterns", R"([{"winning_grid_pattern_groups": [["A"], ["B"]]}])", 0, true, true}}) {
        // Each calculation gets its own object read from the same JSON, so the flag set by one
        // cannot affect the other.
        WinResult lines, ways;
        auto json = Json::Object();
        json.Set("win_results", Json::Parse(wins));
        ReadJson(lines, json);
        ReadJson(ways, json);
        lines.CalculatePaylineWins();
        ways.CalculateWaysWins(std::vector<std::string>(std::size_t(paths), "AAA"));
        EXPECT_EQ(lines.is_multi_win, byLines) << what;
        EXPECT_EQ(ways.is_multi_win, byWays) << what;
    }
}
