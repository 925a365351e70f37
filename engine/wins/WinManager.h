// Shows what a game has won, which the server has worked out. A win is a queue of celebrations: all lines together, one
// line after the other, a big win's own animation, and loops that go on until the player spins again. Others draw them;
// it waits until they are done, and holds the spin meanwhile.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/result/GameResult.h"
#include "engine/core/signals/Types.h"
#include "engine/wins/ModeOptions.h"
#include "runtime/core/Component.h"

#include <deque>
#include <set>

namespace KVR::SlotEngine::Client {

class WinManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    using Style = SDF::WinCelebrationStyle;
    using WinResultPtr = std::shared_ptr<SDF::WinResult>;
    enum WinDisplayType { PAYLINES, SYMBOLANIMATION, BIGWINANIMATION };

    struct CelebrationOptions {
        bool showPaylines, showAnimations, showBigWinAnimations;
        std::vector<Style> winCelebrationOrder;
        std::optional<std::vector<Style>> winCelebrationOrderAS; // in auto spins
        bool isAutoSpinning = false;
    };
    struct WinTextData {
        int fsCount = 0; // free spins that were just won
        int64_t coinsWon = 0;
        int winningPaylinesCount = 0;
        int64_t startingCoins = 0;
        int64_t textCoinsWon = 0, textScatterCoinsWon = 0, textBonusCoinsWon = 0;
    };

    CelebrationOptions OptionsOf(const SDF::SlotGameDefinition& mode) const;
    void OnSetReelData(const std::vector<Ref<Reel>>& stopped);
    void OnGameResult(const GameResultPtr& result);
    void DisplayMainGamesNextWins(const GameResultPtr& result, bool withTexts);
    void DisplayWin(bool withTexts);
    void FetchSymbolObjectsFromReels();

    // The queue. A style counts once, wherever it stands in the order.
    void WinCelebrationFlow();
    WinResultPtr CombineWinResults();
    bool Shows(Style style) const;
    void Add(Style style, const WinResultPtr& result) { celebrationQueue.emplace_back(style, result); }
    void TuneIfMultiWin(const SDF::WinResult& all);
    void QueueWins(const WinResultPtr& all);
    void QueueWinBeforeBonus(const WinResultPtr& all);
    void QueueBonusWin(const WinResultPtr& all);
    void QueueLoops(const WinResultPtr& all);
    WinTextData TextOfGame() const;
    int FreeSpinsWon() const;

    void ProcessCelebration();
    void SendText(const WinTextData& text);
    void ShowLinesAndSymbols(Style style, SDF::WinResult& result);
    void Complete(WinDisplayType type);
    void ReleaseTask();
    void OnStopDisplayingWins();
    void OnCleanUp();

    // For modes that say nothing. Templates set them.
    bool showPaylines = false, showAnimations = false, showBigWinAnimations = true;
    std::optional<std::vector<Style>> winCelebrationOrderAS;

    ModeOptions<CelebrationOptions> modeToCelebrationOptionsDict;
    CelebrationOptions current{}; // of the reels that stopped
    SDF::SlotType slotType = SDF::SlotType::PAYLINES;
    std::vector<Ref<Reel>> reels;
    SymbolGrid symbolObjects;
    GameResultPtr gameResult;
    WinResultPtr currentWinResult;

    std::deque<std::pair<Style, WinResultPtr>> celebrationQueue;
    std::deque<WinTextData> winTextDataQueue;
    std::set<WinDisplayType> winEvents; // that have begun and are not over
    bool _isMultiWin = false;
    bool _holdsSpin = false;
    SignalHub* signalHub = nullptr;
};

}
