// The machine's HUD: it owns the bet and the engine's own view of the balance, and says which message shows where at
// which moment of a spin. TextManager words the messages; what it has ready comes back here and goes to the texts of
// the game mode on show.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/hud/OverlayElements.h"
#include "engine/wins/TextManager.h"

#include <map>

namespace KVR::SlotEngine::Client {

class HudManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

    bool showWinnerTextForCollections = false;

protected:
    void Awake() override;

private:
    using Overlays = std::vector<Ref<OverlayElements>>; // a bonus game brings its own beside those of the controls

    void LoadedLevel();
    void OnCleanUp();

    // --- the bet (HudBets.cpp)
    void ListenToBets();
    void InitializeBets(const SDF::SlotGameDefinition& definition);
    int64_t CurrentBet() const;
    void SelectBet(int index); // by the player, whom the app hears of
    void ShowBet();
    void BetChanged();
    void InitializeQualifyingBet();
    void OnBetIncreaseSignal();
    void OnBetDecreaseSignal();
    void OnMaxBetSignal(bool displayMaxBetToolTip);
    bool CanSetBet(std::string_view operation) const;
    void OnSetBetIndex(int index);
    void OnSetBetAmount(int64_t amount);
    void OnSetBetSteps(const std::vector<int64_t>& newSteps);
    void OnVerifyBetSignal();
    void OnBetPlacedSignal();

    // --- where texts show (HudTexts.cpp)
    void ListenToTexts();
    void FindTexts();
    void OnDisplayText(TextLocationId location, const std::string& text);
    void OnRefreshText(TextLocationId location, const std::string& text);
    void RegisterOverlayElements(OverlayElements& overlayElements, const std::string& mode);
    Overlays& ShownOverlays(); // of the mode on show, or else of "main"
    void OnSetSpinMode();
    void OnUpdateTurboSpeed(); // the next option

    // --- what they say (HudMessages.cpp)
    void ListenToMessages();
    void InitializeMessages(const SDF::SlotGameDefinition& definition);
    void OnUpdateCoinBalanceSignal(int64_t balance, bool updateDisplay);
    void OnDisplayCoinsSignal();
    void OnSetCoinsSignal(int64_t coinsWon);
    void OnAddCoinsSignal();
    void OnSetWinAmount(int wins);
    void DisplayWinMessage(int64_t amount, int64_t scatterAmount, int64_t bonusAmount, int64_t freeSpinAmount);
    void OnSetTotalWin(int64_t value);
    void OnResetTotalWin();
    void OnDisplayTotalWin();
    void SetPaylineWinInfo(const OrderedMap<int, int64_t>& winAmounts);
    void DisplayPerPaylineWinInfo(int paylineIndex);
    void DisplayReelsFilledInfo(const std::vector<int>& reels);
    void DisplayMainModeSpinMessage();
    void DisplayFreeSpinModeSpinMessage();
    void SetFreeSpinsText();
    void FreeSpinsWon(int rounds);
    void FreeSpinsRetrigger(int rounds);
    void RecoverFreeSpins(const std::shared_ptr<SDF::BonusTracker>& tracker);
    void DisplayRespinsAwardedMessage(int amount);
    void DisplayRespinMessage(int respinIndex, int respinCount);

    // --- jackpots, and the meters that collect symbols (jackpots/HudJackpots.cpp)
    using Jackpots = std::vector<SDF::JackpotEvent>;
    using Meters = std::vector<SDF::CollectionEvent>;
    struct JackpotData {
        RoutineHandle jackpotCoroutine;
        SDF::JackpotEvent jackpotEvent;
        int64_t curjackpotValue = 0, finalValue = 0;
        int64_t leftToWin = 0; // as it was said last
    };
    void ListenToJackpots();
    void StopJackpots();
    void OnReelsStopped();
    double BonusPercentageOf(const SDF::JackpotEvent& jackpot) const;
    int64_t CalculateDisplayedJackpotValue(const SDF::JackpotEvent& jackpot) const;      // with the share of the bet
    JackpotData& TakeJackpot(TextLocationId location, const SDF::JackpotEvent& jackpot); // and stops its count
    void ShowJackpot(TextLocationId location, int64_t value);
    void OnProcessJackpotEvent(const SDF::GameResult& game);
    Routine JackpotCoroutine(TextLocationId location, std::optional<int64_t> leftToWin);
    void RefreshDisplayedJackpots();
    void SetJackpotText(const Jackpots& jackpots, const Meters& meters);
    Routine JackpotWonText(Jackpots won);
    void ProcessCollectionDataAPI(int gameId, const Meters& meters, bool updateState);
    void ShowMetersOfTheBet();
    void SetCollectionText(const Meters& meters);
    void CollectionWonText(const Meters& meters);

    template <class... A>
    void Enqueue(TextLocationId location, const char* localizationId, const A&... arguments) {
        textManager->EnqueueText(location, localizationId, {FormatValue(arguments)...});
    }
    template <class... A>
    void EnqueueFor(int milliseconds, TextLocationId location, const char* localizationId, const A&... arguments) {
        textManager->EnqueueTextWithDuration(milliseconds, location, localizationId, {FormatValue(arguments)...});
    }
    // The spin goes on when the message queued last was shown.
    void WaitForLastMessage();

    std::vector<int64_t> betSteps;
    int betIndex = 0;
    bool betWrapAround = false;
    int64_t previousBet = 0;                       // before the last change
    std::vector<SDF::PrizeData> betQualifications; // prizes that need a bet of some height
    bool useAPIVerification = false;               // the app decides whether a bet can be paid
    int64_t coinsNumber = 3000;
    Ref<TextManager> textManager;

    Ref<Text> turboLabelTextMesh, clientVersionTextMesh, serverVersionTextMesh;
    std::map<std::string, Overlays> modeToOverlayElementsDict;
    std::vector<float> turboOptions;
    int turboIndex = 0;

    SDF::SlotType slotType = SDF::SlotType::PAYLINES;
    bool paysBothWays = false;
    int waysCount = 1;
    int lineCount = 0;
    int64_t winAmount = 0;
    int64_t currentFreeSpinCount = 0;
    int64_t currentFreeSpinNumber = 0; // 0 outside free spins
    int64_t coinsWonInFreeSpins = 0;
    OrderedMap<int, int64_t> paylineWinAmounts;
    int currentPaylineInWinMessage = 0;
    std::map<std::string, int64_t> spinModeToTotalWon; // the total that each mode has shown last
    bool recoveredMachine = false;                     // until the level is loaded: it goes on with free spins
    std::map<int, SpinResultPtr> gameIdToSpinResults;

    // Jackpots say how many symbols are left to win them, and the app shows the meters.
    bool showJackpotPrizeAndProgress = false;
    int gameResultsIndex = 0;
    OrderedMap<std::string, SDF::Jackpot> jackpotConfigDict;
    std::map<TextLocationId, JackpotData> countingJackpotData;
    RoutineHandle _winnerTexts;
    bool waitingForCollection = false; // symbols fly to their meters
    int _meterChanges = 0;
    Meters _meters;         // as the server has told them last
    int64_t _metersBet = 0; // whose meters are on show
};

}
