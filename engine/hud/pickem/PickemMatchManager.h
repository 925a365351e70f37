// Plays a pick'em game back. The server has decided it all: wherever the player taps, the next prize of the result lies
// there. The spin waits until the game is over.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/result/GameResult.h"
#include "engine/core/signals/Types.h"
#include "engine/hud/pickem/PickemMatchGameMidgroundElements.h"

#include <set>

namespace KVR::SlotEngine::Client {

class PickemMatchManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    using Board = PickemMatchGameMidgroundElementsBase;
    struct PickemMatchData {
        std::shared_ptr<SDF::MatchPickemGameDefinition> definition;
        Ref<Board> midgroundElements;
        Ref<PickemMatchGameOverlayElements> overlayElements;
    };
    struct Pick {
        std::string location;
        const SDF::PrizePool* prize; // none: the pool lacks it
        int64_t amount;
        bool winning;
    };

    void RegisterMidgroundElements(const std::string& mode, Board& board);
    void RegisterOverlayElements(const std::string& mode, PickemMatchGameOverlayElements& labels);
    void OnSetSpinMode(const std::string& mode);
    void OnSetInitData(int initialPicks, int64_t initialMultiplier);
    void OnGameResult(const GameResultPtr& result);
    void OnPrizeSelected(const std::string& location);
    void OnCleanUp();

    Pick TakePick(const std::string& location, int prizeNumber);
    Routine RevealNextPrize(Pick pick);
    Routine RevealPrize(Pick pick, bool isWinAll);
    void ApplySpecial(const SDF::BonusPrize& special);
    void UpdateMultiplier(int64_t value, SDF::MultiplierMode mode);
    void ShowValue(const Pick& pick);
    int64_t Award(const SDF::PrizePool& prize, bool withSound); // the coins of the sets that it completes

    Routine EndGame(bool winsAll);
    Routine RevealAllPicks();
    Routine RevealMissedPrizes();

    int64_t WonSoFar(bool withMultipliers) const; // by the levels that have begun
    PickemMatchData* Data(const std::string& mode);
    const SDF::PrizePool* PrizeOf(int number) const; // from 1
    bool HasPicksLeft() const;
    std::vector<std::string> UnopenedLocations() const;
    std::optional<std::string> GetLabelForPrize(const SDF::PrizePool& prize, int64_t amount) const;
    void ShowCounters() const;

    std::map<std::string, PickemMatchData> modeToPickemMatchDataDict;
    PickemMatchData _game; // of the game under way
    GameResultPtr gameResult;
    bool _takesPicks = false;
    int _reveals = 0; // under way
    int currentPick = 0;
    std::size_t nextSetPrizeIndex = 0;
    int64_t displayedPickCount = 0;
    int prizeLocationCount = 0;
    int64_t currentMultiplier = 0; // 0: none yet
    int64_t winDivisor = 1;        // a multiplier that comes at the end is taken out of what is shown
    std::map<std::string, int> setCounts;
    std::set<std::string> _opened;
    int64_t coinsWon = 0; // with that of the levels before this one
    int64_t coinsWonThisRound = 0;
};

}
