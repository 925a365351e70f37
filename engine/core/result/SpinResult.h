// What the server answered for one spin: its games in the order they are played, those that it has yet to evaluate, and
// the bonuses that are open meanwhile.
#pragma once

#include "engine/core/result/GameState.h"

#include <deque>
#include <set>

namespace KVR::SlotEngine::Client::SDF {

struct SubGameChoice;

// A game that the server evaluates when it is asked to. It travels as it came, in JSON; this is what the client reads.
struct SubGame {
    std::string game_mode = "main";
    std::optional<std::string> api_event;
    std::optional<int> prize_count;
    std::vector<std::string> transferred_symbols;
    std::vector<SubGameChoice> choices; // the player picks one of them
    std::optional<int> reelstrip_set;
    bool is_infinity_free_spins = false; // asked for again and again

    // For the server.
    std::optional<bool> is_free_spin;
    std::optional<std::string> end_symbols_infinity_free_spins;
    int64_t total_bet = 0;
    std::optional<std::vector<int>> reelstrip_weight_overrides;
    std::optional<Json> force;
    std::optional<std::string> test_spin_name;
    std::optional<int> near_miss_rate;
    std::optional<std::string> sticky_symbols;
    std::optional<bool> last_sticky_round;
};

struct SubGameChoice {
    std::vector<SubGame> sub_games; // which take the place of the choice
};

// An open bonus: its rounds played and won.
struct BonusTracker {
    BonusTracker() = default;
    explicit BonusTracker(std::shared_ptr<BonusPrize> prize);

    std::shared_ptr<BonusPrize> bonusPrize; // that opened it; its rounds grow with the bonus
    int totalRounds = 0;
    int roundsPlayed = 0;
    int respinsTotalRounds = 0;
    int respinsRoundsPlayed = 0;
    int64_t coinsEarned = 0;

    bool IsFinished() const {
        return int64_t(roundsPlayed) + respinsRoundsPlayed >= int64_t(totalRounds) + respinsTotalRounds;
    }
    void ResetRetrigger() { bonusPrize->retrigger_rounds = 0; }
    // False, without any change, when the prize is for another game.
    bool RetriggerBonus(const BonusPrize& newPrize);
};

// What to start for the game that comes next.
struct NextGameData {
    std::string gameMode = "main";
    std::optional<std::string> apiEvent; // an empty one counts
    int prizeCount = 0;
    std::vector<std::string> transferredSymbols;
    std::vector<SubGameChoice> choices; // not empty: the player has to choose first
    int respinIndex = 0;
    int respinCount = 0;
    int reelStripSet = 0;
};

// Made by std::make_shared: its games keep a link to it.
struct SpinResult : std::enable_shared_from_this<SpinResult> {
    std::shared_ptr<const GameState> game_state;
    std::vector<std::shared_ptr<GameResult>> game_results;
    std::deque<Json> sub_games; // as they came (see SubGame)
    int64_t total_coins_won = 0;
    std::optional<int64_t> line_bet;
    std::optional<int64_t> total_bet;

    int nextGameResultIndex = 0; // the cursor
    std::shared_ptr<GameResult> currentGameResult;
    OrderedMap<std::string, std::string> additionalData; // the app's, which gets it back
    // Free spins that wait for free spins of another game to end.
    std::shared_ptr<BonusTracker> FreeSpinsOnHoldTracker;
    // During free spins without end: the sub game that is queued again and again.
    std::optional<Json> InfiniteFreeSpinsSubgameObject;

    // Throws JsonError.
    static std::shared_ptr<SpinResult> Read(std::string_view json);

    // Makes the game at the cursor the current one, counts it in the open bonuses, and moves the cursor on. There must
    // be one.
    std::shared_ptr<GameResult> ProcessGameResult();
    // Of a round that is over: counts all its games. The bonus that ended last is then to be reported, and the game
    // that ended it is the current one.
    void SkipToEnd();
    std::shared_ptr<GameResult> GetMainGameResult(); // none: there are no games
    bool HasNextGameResult() const { return std::size_t(nextGameResultIndex) < game_results.size(); }
    bool CompletedAllGames() const { return !HasNextGameResult() && sub_games.empty(); }
    int GetGameResultIndex() const { return nextGameResultIndex - 1; }
    NextGameData GetNextGameData() const;
    std::string GetNextGameMode() const; // "" when there is none
    std::string GetCurrentGameMode() const;
    std::set<std::string> GetAllGameModes() const; // of the whole round, whatever the player chooses
    int GetFinalMultiplier() const;
    int GetFreeSpinRoundsWon() const { return GetRoundsWon("freespins"); }
    int GetWheelRoundsWon() const { return GetRoundsWon("wheel"); }

    // Queues the other result's sub games too: free spins after the others.
    void MergeSubGames(const SpinResult& other);
    // Of a round that is recovered: the next sub game got this answer. False when none was left to be answered.
    bool TakeAnsweredSubGame(const SpinResult& answer);
    void ApplySubGameChoice(const SubGameChoice& choice);
    // Gives the current game the prize that was picked, from 0. Without such a choice nothing changes.
    void ApplyBonusChoice(int bonusChoiceIndex);

    // Counts the current game in the open bonuses, opens those it won and closes those that are over.
    void MergeAndUpdateBonusTracker();
    std::shared_ptr<BonusTracker> GetBonusTracker() const; // the innermost, or none
    const std::vector<std::shared_ptr<BonusTracker>>& GetBonusTrackers() const { return _bonusTrackers; } // it is last
    void RecoverBonus(std::shared_ptr<BonusTracker> tracker) { _bonusTrackers.push_back(std::move(tracker)); }
    // The prize of free spins that were just won and not played yet, or none.
    std::shared_ptr<BonusPrize> MaybeWonFreeSpinsBonusPrize() const;
    std::shared_ptr<BonusPrize> GetActiveFreeSpinsBonusPrize() const;

    // Bonuses that are over wait here until each was reported, the innermost first.
    std::shared_ptr<BonusPrize> ProcessedBonus() const; // none: all are reported
    void ClearLastBonus();
    void CloseBonuses(); // the spin is over: so are the bonuses whose rounds never came
    int64_t GetBonusCoinsEarned() const;
    int GetBonusRoundsPlayed() const;
    int GetMultiplierPlayed() const; // 0: none

    bool IsInfiniteFreeSpins() const { return _isInfiniteFreeSpins; }

    void AfterRead();

private:
    int GetRoundsWon(std::string_view gameType) const;
    void ContinueInfiniteFreeSpins();
    void CountRound(BonusTracker& tracker);
    bool RetriggersOpenBonus(const BonusPrize& prize);
    void TakePrizes();
    void OpenBonus(const std::shared_ptr<BonusPrize>& prize);
    void CloseFinishedBonuses();
    void CloseInnermostBonus();

    std::vector<std::shared_ptr<BonusTracker>> _bonusTrackers;     // the innermost last
    std::vector<std::shared_ptr<BonusTracker>> _lastBonusTrackers; // over, and not reported yet
    std::shared_ptr<GameResult> _countedGame;                      // the latest, and the bonus it was played in
    std::shared_ptr<BonusTracker> _countedBonus;
    bool _isInfiniteFreeSpins = false;
    bool _processedBonus = false; // the latest game ended at least one of those
};

}
