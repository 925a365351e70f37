// Runs the spins of the loaded machine: from the press of the button through the verified bet, the reels and the
// server's result with all its games, until the player can spin again. The engine's components do the work. They hear
// of each step through signals, and hold the next one with tasks (see JobBarrier).
//
// There is one, on the object tagged "SignalManager". It also owns the signal hub of every game.
#pragma once

#include "engine/core/signals/Job.h"
#include "engine/core/spin/JobBarrier.h"
#include "engine/core/spin/SpinResults.h"
#include "runtime/core/Component.h"

#include <map>

namespace KVR::SlotEngine::Client {

enum class SignalManagerEndGameState { IDLE, ENDINGGAME };
enum class SignalManagerState { IDLE, BETTING, SPINNING, WINNING };

class SignalManager : public Component, public SpinResults {
public:
    static SignalManager& Get(); // throws when the engine is not there

    SignalHub& GetSignalHub(int gameId);
    SignalManagerState State() const { return signalManagerState; }
    void SetModeToGameTypes(OrderedMap<std::string, SDF::GameType> types) { modeToGameType = std::move(types); }

    // --- a spin
    void OnSpinPressed();
    // The app pressed spin, and has paid for it.
    void OnSpinPressedAPI(std::function<void(bool)> whenSpinning);
    void OnBetVerified(); // by the HUD; the engine asks for the result itself
    void OnStopPressed(); // stops what is being shown, one stage at a time
    void OnSpinWheel();
    // For a flow that shows the main game's next win between two games of a result. The spin cycle's own does not.
    Routine WaitForWinFlowBeforePlayingNextGame();
    void CleanUp(); // the machine is left or replaced: forgets all about it

    // A result for a game that already has one is added to it: it is a sub game's.
    void SetSpinResult(int gameId, const SpinResultPtr& result);
    void SetSpinResultAPI(int gameId, const SpinResultPtr& result); // and the request is done
    void RecoverSpinResult(int gameId, const SpinResultPtr& result);
    bool HasRecoveredSpin() const { return recoveredMachine; } // one that goes on when the machine is loaded
    bool HasRecoveryFailed() const { return _recoveryFailed; }

    // --- tasks that the spin waits for, by the type of the signal whose work it is
    void RegisterWaitOnTask(SignalType type) { _barrier.Register(type); }
    void UnRegisterWaitOnTask(SignalType type) { _barrier.UnRegister(type); }
    template <class S>
    void RegisterWaitOnTask() {
        _barrier.Register(SignalType::Of<S>());
    }
    template <class S>
    void UnRegisterWaitOnTask() {
        _barrier.UnRegister(SignalType::Of<S>());
    }
    bool IsNotWaiting() const { return _barrier.IsFree(); }
    bool IsDiplayingWins() const;
    const JobBarrier& Barrier() const { return _barrier; }

    // --- a feature that runs over several spins holds the bet
    bool IsBetLockedBySpecialFeature() const { return betLockedByStuckSymbols || betLockedByFlags; }
    void LockBetOnGameLoad(int64_t lockedBet, bool byStuckSymbols, bool byFlags);
    void SetBetLockedByFlags(bool locked);
    void SymbolsStuck(const std::string& mode, const std::vector<Box>& symbols, bool isFinalSpin);
    void SymbolsStuckForNextMainSpin();
    void StuckSymbolsEnding(const std::string& mode);
    void AllSymbolsUnstuck(const std::string& mode) { StuckSymbolsEnding(mode); }

    // World positions of the visible symbols, a list a reel, since the reels last stopped.
    void SetSymbolPositions(int gameId, const std::vector<Ref<Reel>>& reels);
    std::vector<std::vector<Vec3>> GetSymbolPositions(int gameId) const;

protected:
    void Awake() override;

private:
    // What kind of game the reels, the wheel or the picks belong to.
    enum class GameKind { MAIN, FREESPIN, WHEEL, PICKEM };

    void OnSpinCanceled();
    void OnBetVerifiedAPI();
    void OnPauseSlot(bool pause) { pauseSlot = pause; }
    void OnMachineLoaded();
    void ChangeGameModeAPI(int gameId, const std::string& mode);
    void ChangeAllGameModesAPI(const std::string& mode);
    void OnSelectBonusChoice(int, int index) { bonusChoiceIndex = index; }

    Routine CleanupGames();
    Routine CleanupGamesAndBet();
    Routine CleanupGamesAndSpin(std::function<void(bool)> whenSpinning);
    template <class BetPlaced>
    void StartReels();
    void SetReelsSpinning(bool spinning);
    Routine PauseGame(); // while the app wants it

    // --- stages of a game (SpinStages.cpp)
    Routine PlaySpinResult();
    Routine TerminateAllReels();
    Routine GameLanded(GameKind kind);
    Routine RespinLanded(GameKind kind);
    Routine AllReelsStoppedSpinning(GameKind kind);
    Routine WheelStoppedSpinning();
    Routine BonusGameCompleted();
    Routine CheckForJackpotAndCollectionAPIEvents();
    Routine CheckForPatternAPIEvents();
    void ReportAllGamesComplete(const SpinResultPtr& result);

    // --- the end of a spin (SpinStages.cpp)
    Routine EndGameAPINotifications();
    Routine ReportFinishedBonuses(int gameId, SpinResultPtr result);
    Routine EndGames();
    Routine EndGameNotificationsResetToMain();
    Routine EndGameNotificationsAndShowMainWins();
    Routine EndBonusGames(SpinResultPtr result);
    Routine CheckForAutoSpin();
    void DisplayMainWins();
    void DisplayMainGameNextWins(bool withTexts);

    // --- the further games of a result (NextGames.cpp)
    Routine PlayNextGame();
    Routine PlayNextGameOf(int gameId, SpinResultPtr result);
    Routine ChooseBonus(int gameId, SpinResultPtr result, std::vector<SDF::SubGameChoice> choices);
    Routine PlayRespin(int gameId, SpinResultPtr result, SDF::NextGameData next);
    Routine PlaySlotGame(int gameId, SpinResultPtr result, SDF::NextGameData next);
    Routine PlayWheel(int gameId, SpinResultPtr result, SDF::NextGameData next);
    Routine PlayPickem(int gameId, SpinResultPtr result, SDF::NextGameData next);
    void EnterBonusMode(int gameId, const std::string& mode);
    Routine DisplayApiEvent(std::optional<std::string> eventName);
    Routine GetSpinResultSubGame(int gameId, SpinResultPtr result);
    GameResultPtr ProcessGameResult(const SpinResultPtr& result);
    void FreeSpinBeginOrRetriggerAPI(int gameId, SDF::SpinResult& result);
    SDF::GameType GameTypeOf(const std::string& mode) const;

    // --- a spin that was interrupted by leaving the machine (NextGames.cpp)
    void OnRecoverSpinAPI(const std::function<void()>& whenDone, int gameId, const RecoveryData& data,
                          const OrderedMap<std::string, std::string>& additionalData);
    void RestoreGame(int gameId);
    std::vector<std::string> RestoreStuckSymbols(int gameId, const SDF::SpinResult& result);

    // Starts steps that a new spin may cut off. If they fail, the spin ends early and the player can go on.
    void Present(Routine steps);
    Routine EndSpinOnFailure(Routine steps);
    void StopPresenting();

    // The next step: once no task is left.
    template <class J>
    Routine Job() {
        return _barrier.Wait(SignalType::Of<J>());
    }
    template <class S, class... A>
    void Dispatch(const A&... args) {
        SignalHub::Global().Dispatch<S>(args...);
    }
    template <class S, class... A>
    void DispatchToGames(const A&... args) {
        for (auto& [gameId, hub] : gameIdToSignalHubDict)
            hub->Dispatch<S>(args...);
    }
    template <class S, class... A>
    void DispatchToGame(int gameId, const A&... args) {
        GetSignalHub(gameId).Dispatch<S>(args...);
    }

    SignalManagerEndGameState signalManagerEndGameState = SignalManagerEndGameState::IDLE;
    SignalManagerState signalManagerState = SignalManagerState::IDLE;
    std::map<int, std::unique_ptr<SignalHub>> gameIdToSignalHubDict;
    std::map<int, std::vector<std::vector<Vec3>>> gameIdToSymbolPositions;
    OrderedMap<std::string, SDF::GameType> modeToGameType;
    bool pauseSlot = false;
    bool betLockedByStuckSymbols = false;
    bool betLockedByFlags = false;
    bool recoveredMachine = false;
    int bonusChoiceIndex = -1; // none

    JobBarrier _barrier;
    std::vector<RoutineHandle> _presentation;
    bool _spinPressed = false;                  // and its reels do not turn yet
    std::map<int, SpinResultPtr> _earlyResults; // that came meanwhile
    bool _reelsSpinning = false;
    bool _recoveryFailed = false;
    bool _allGamesReported = false; // of this spin: the app has credited the win
};

}
