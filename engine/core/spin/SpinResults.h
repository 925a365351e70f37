// The results of the spin in progress, by game, and what popups and the HUD ask about them.
#pragma once

#include "engine/core/result/SpinResult.h"
#include "engine/core/signals/Types.h"

#include <map>
#include <memory>
#include <optional>
#include <string>

namespace KVR::SlotEngine::Client {

class SpinResults {
public:
    // What a finished bonus won, before and after its multiplier.
    struct FreeSpinsCompletedData {
        int64_t totalCoins = 0;
        int rounds = 0;
        int multiplier = 0;
        int64_t coinAmount = 0;
    };
    struct WheelCompletedData {
        int64_t coinAmount = 0;
        int multiplier = 0;
        int64_t totalWin = 0;
        int freeSpinRoundsWon = 0;
        int spinsCount = 0;
    };

    std::string GetCurrentGameMode(int gameId) const; // "main" when no game is played
    int64_t GetTotalWin() const;                      // of all games
    bool HasGamesLeft() const;                        // free spins, respins, ... that are still to be played
    std::shared_ptr<SDF::BonusPrize> MaybeWonFreeSpins(int gameId) const;
    std::shared_ptr<SDF::BonusPrize> MaybeWonRetriggerFreeSpins(int gameId) const;
    std::shared_ptr<SDF::BonusTracker> GetBonusTracker(int gameId) const;
    std::optional<int> MaybeGetMultiplier(int gameId) const;
    std::optional<int64_t> MaybeScatterWon(int gameId) const;
    int GetPickemMultiplier(int gameId) const;
    FreeSpinsCompletedData GetFreeSpinsCompletedData(int gameId) const;
    int GetWonWheelSpinsCount(int gameId) const;
    WheelCompletedData GetWheelCompletedData(int gameId) const;
    int64_t GetPickemAllRoundsWinAmount(int gameId, bool withMultiplier) const;

protected:
    SpinResultPtr ResultOf(int gameId) const; // none: it has none
    GameResultPtr CurrentGameOf(int gameId) const;

    std::map<int, SpinResultPtr> gameIdToSpinResults;
};

}
