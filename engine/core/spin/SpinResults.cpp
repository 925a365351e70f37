/*
 * Answers questions about the running spin from the stored results and changes nothing. Each query
 * for one game goes through ResultOf or CurrentGameOf and gives a neutral answer when there is no
 * result, so popups can ask at any time. SignalManager, which derives from this class, fills and
 * clears the map.
 */
#include "engine/core/spin/SpinResults.h"

namespace KVR::SlotEngine::Client {

SpinResultPtr SpinResults::ResultOf(int gameId) const {
    auto found = gameIdToSpinResults.find(gameId);
    return found == gameIdToSpinResults.end() ? nullptr : found->second;
}

// Null also when the game has a result but none of its games is being played.
GameResultPtr SpinResults::CurrentGameOf(int gameId) const {
    auto result = ResultOf(gameId);
    return result ? result->currentGameResult : nullptr;
}

std::string SpinResults::GetCurrentGameMode(int gameId) const {
    auto game = CurrentGameOf(gameId);
    return game ? game->game_mode_name : "main";
}

int64_t SpinResults::GetTotalWin() const {
    int64_t total = 0;
    // The coins of sub games are already in here, because SetSpinResult adds them to the stored
    // total.
    for (auto& [gameId, result] : gameIdToSpinResults)
        total += result->total_coins_won;
    return total;
}

bool SpinResults::HasGamesLeft() const {
    // Without results this is false.
    return std::any_of(gameIdToSpinResults.begin(), gameIdToSpinResults.end(),
                       [](auto& entry) { return !entry.second->CompletedAllGames(); });
}

std::shared_ptr<SDF::BonusPrize> SpinResults::MaybeWonFreeSpins(int gameId) const {
    auto result = ResultOf(gameId);
    return result ? result->MaybeWonFreeSpinsBonusPrize() : nullptr;
}

std::shared_ptr<SDF::BonusPrize> SpinResults::MaybeWonRetriggerFreeSpins(int gameId) const {
    auto result = ResultOf(gameId);
    auto prize = result ? result->GetActiveFreeSpinsBonusPrize() : nullptr;
    // An active bonus that was not extended gives null, although its free spins go on.
    return prize && prize->retrigger_rounds > 0 ? prize : nullptr;
}

std::shared_ptr<SDF::BonusTracker> SpinResults::GetBonusTracker(int gameId) const {
    auto result = ResultOf(gameId);
    return result ? result->GetBonusTracker() : nullptr;
}

std::optional<int> SpinResults::MaybeGetMultiplier(int gameId) const {
    auto game = CurrentGameOf(gameId);
    return game ? game->multiplier : std::nullopt;
}

std::optional<int64_t> SpinResults::MaybeScatterWon(int gameId) const {
    auto game = CurrentGameOf(gameId);
    // No scatter win and a win of 0 both give nothing.
    return game && game->scatter_coins_won > 0 ? game->scatter_coins_won : std::nullopt;
}

int SpinResults::GetPickemMultiplier(int gameId) const {
    auto result = ResultOf(gameId);
    return result ? result->GetFinalMultiplier() : 1;
}

SpinResults::FreeSpinsCompletedData SpinResults::GetFreeSpinsCompletedData(int gameId) const {
    auto result = ResultOf(gameId);
    if (!result) return {};
    auto coins = result->GetBonusCoinsEarned();
    auto played = result->GetMultiplierPlayed();
    // A multiplier of 0 counts as 1, which also keeps the division below from dividing by zero.
    // 1000 coins at 4 give a coinAmount of 250; without a result all fields are 0, the multiplier
    // too.
    int multiplier = played ? played : 1;
    return {coins, result->GetBonusRoundsPlayed(), multiplier, coins / multiplier};
}

int SpinResults::GetWonWheelSpinsCount(int gameId) const {
    auto result = ResultOf(gameId);
    return result ? result->GetWheelRoundsWon() : 0;
}

SpinResults::WheelCompletedData SpinResults::GetWheelCompletedData(int gameId) const {
    auto result = ResultOf(gameId);
    if (!result) return {};
    auto coins = result->GetBonusCoinsEarned();
    // Uses the final multiplier, where free spins use the one played: 600 coins at 3 give 200
    // before the multiplier.
    auto played = result->GetFinalMultiplier();
    int multiplier = played ? played : 1;
    return {coins / multiplier, multiplier, coins, result->GetFreeSpinRoundsWon(), result->GetBonusRoundsPlayed()};
}

// The pick'em games that were played last belong to one bonus. Those still to come are not given away.
int64_t SpinResults::GetPickemAllRoundsWinAmount(int gameId, bool withMultiplier) const {
    auto result = ResultOf(gameId);
    if (!result) return 0;
    int64_t amount = 0;
    auto& games = result->game_results;
    // Walks back from the game played last. With nextGameResultIndex 3 it starts at index 2, and
    // with 0 it does not run. For SLOT, PICKEM, PICKEM it adds indexes 2 and 1 and stops at the
    // slot game.
    for (auto game = games.rend() - result->nextGameResultIndex; game != games.rend(); ++game) {
        if ((*game)->type != SDF::GameType::PICKEM) break;
        // coins_won already contains the multiplier, so it is divided out on request: 300 coins at
        // 3 count as 100. A multiplier of 0 leaves the coins as they are.
        auto multiplier = withMultiplier || !(*game)->final_multiplier ? 1 : (*game)->final_multiplier;
        amount += (*game)->coins_won.value_or(0) / multiplier;
    }
    return amount;
}

}
