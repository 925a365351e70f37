/*
 * Takes a spin from the press through cleanup, bet and reel start to the stored result, and keeps
 * the state that the later stages share. A press first lets CleanupGames finish the last spin. It
 * then asks for a verified bet, answered by OnBetVerified or OnSpinCanceled, or goes straight to
 * OnBetVerifiedAPI when the app has paid. Steps that a new spin may cut off run through Present;
 * routines started directly outlive StopPresenting. The barrier tells which work is still open,
 * and so which stage OnStopPressed ends. The global hub reaches the app and the HUD, the hub of
 * each game its own components.
 */
#include "engine/core/spin/SignalManager.h"

#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/SlotMenu.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/TextManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/signals/Wheel.h"
#include "engine/reels/Reel.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SignalManager, Component)

SignalManager& SignalManager::Get() {
    // A tagged object without the component counts as no object at all.
    auto* object = Scene::FindByTag("SignalManager");
    auto* manager = object ? object->Get<SignalManager>() : nullptr;
    if (!manager) throw std::logic_error("no object tagged \"SignalManager\" carries the SignalManager");
    return *manager;
}

void SignalManager::Awake() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::UI::SpinCanceledSignal>(*this, &SignalManager::OnSpinCanceled);
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, &SignalManager::CleanUp);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, &SignalManager::CleanUp);
    hub.AddListener<Project::API::ChangeGameModeSignal>(*this, &SignalManager::ChangeGameModeAPI);
    hub.AddListener<Project::API::ChangeAllGameModesSignal>(*this, &SignalManager::ChangeAllGameModesAPI);
    hub.AddListener<Project::API::BetVerifiedSignal>(*this, &SignalManager::OnBetVerifiedAPI);
    hub.AddListener<Project::API::PauseSlotSignal>(*this, &SignalManager::OnPauseSlot);
    // The lambda picks the overload that takes a type, since a member template has the same name.
    hub.AddListener<Project::API::UnRegisterWaitEventSignal>(
        *this, [this](const SignalType& type) { UnRegisterWaitOnTask(type); });
    hub.AddListener<Project::API::SelectBonusChoiceSignal>(*this, &SignalManager::OnSelectBonusChoice);
    hub.AddListener<Project::API::OnRecoverSpinSignal>(*this, &SignalManager::OnRecoverSpinAPI);
    hub.AddListener<Project::API::MachineLoadedSignal>(*this, &SignalManager::OnMachineLoaded);
    hub.AddListener<Project::SDF::LockBetOnGameLoadSignal>(*this, &SignalManager::LockBetOnGameLoad);
}

SignalHub& SignalManager::GetSignalHub(int gameId) {
    // The hub is made on first use. It sits behind a pointer, so the returned reference stays
    // valid while the map grows, and from then on DispatchToGames reaches it too.
    auto& hub = gameIdToSignalHubDict[gameId];
    if (!hub) hub = std::make_unique<SignalHub>();
    return *hub;
}

// --- the press

void SignalManager::OnSpinPressed() {
    bool canSpin = signalManagerState == SignalManagerState::IDLE || signalManagerState == SignalManagerState::WINNING;
    if (!canSpin || _spinPressed) return;
    signalManagerState = SignalManagerState::BETTING;
    StartRoutine(CleanupGamesAndBet());
}

void SignalManager::OnSpinPressedAPI(std::function<void(bool)> whenSpinning) {
    StartRoutine(CleanupGamesAndSpin(std::move(whenSpinning)));
}

Routine SignalManager::CleanupGamesAndBet() {
    // Stays set until OnBetVerified or OnSpinCanceled answers, or the machine is cleaned up. Until
    // then OnSpinPressed ignores further presses.
    _spinPressed = true;
    co_await CleanupGames();
    Dispatch<Project::Bet::VerifyBetSignal>();
}

Routine SignalManager::CleanupGamesAndSpin(std::function<void(bool)> whenSpinning) {
    // Set before the wait: a result that arrives while CleanupGames is still waiting is then kept
    // by SetSpinResult in _earlyResults instead of being dropped.
    _spinPressed = true;
    co_await CleanupGames();
    OnBetVerifiedAPI();
    if (whenSpinning) whenSpinning(true);
}

// Cuts off what is left of the last spin. One that is ending may end.
Routine SignalManager::CleanupGames() {
    if (signalManagerEndGameState == SignalManagerEndGameState::ENDINGGAME) {
        co_await Until([this] { return signalManagerEndGameState == SignalManagerEndGameState::IDLE; });
        StopPresenting(); // it would look for an automatic spin in the middle of this one
        // After a bonus game the results stay, and the main game's wins are shown again.
        if (gameIdToSpinResults.empty()) co_return;
    }
    // While this is set, EndGameNotificationsResetToMain returns at once, so a step set off by
    // OnStopPressed cannot run a second end. The presentation is stopped before the results are
    // cleared, because its steps read them.
    signalManagerEndGameState = SignalManagerEndGameState::ENDINGGAME;
    OnStopPressed();
    StopPresenting();
    DispatchToGames<Project::SpinModeManager::ManageSpinModeSignal>("main");
    gameIdToSpinResults.clear();
    signalManagerEndGameState = SignalManagerEndGameState::IDLE;
}

// Answers a bet that was refused after OnSpinPressed. Results kept for the spin that now does not
// happen must go, or the next spin would take them for its own.
void SignalManager::OnSpinCanceled() {
    signalManagerState = SignalManagerState::IDLE;
    _spinPressed = false;
    _earlyResults.clear();
}

// --- the reels start

template <class BetPlaced>
void SignalManager::StartReels() {
    signalManagerState = SignalManagerState::SPINNING;
    // EndSpinOnFailure reads this flag, so that a spin which fails after its report is not
    // reported twice.
    _allGamesReported = false;
    // Each DispatchToGames goes through all games before the next one starts, so every game has
    // prepared its reels before the first of them spins.
    DispatchToGames<Project::Slot::PrepareReelsForSpinningSignal>("main", 0, false);
    DispatchToGames<Project::Slot::SpinAllReelsSignal>();
    Dispatch<Project::TextManager::SetGameResultsIndexSignal>(0);
    Dispatch<Project::UI::DisplayMainModeSpinMessageSignal>();
    Dispatch<Project::UI::DisableStopButtonSignal>();
    Dispatch<Project::UI::SpinAllReelsSignal>();
    Dispatch<BetPlaced>();
    Dispatch<Project::UI::DecrementFlagsSignal>();
    SetReelsSpinning(true);
    Dispatch<Project::Audio::BackgroundMusicSignal>();
    Dispatch<Project::SlotMenu::DisablePaytableButtonSignal>();
}

void SignalManager::OnBetVerifiedAPI() {
    StartReels<Project::API::BetPlacedSignal>();
    // Must come before the early results are handed over, because SetSpinResult stores a result
    // only while this task is outstanding. PlaySpinResult waits for the same task.
    RegisterWaitOnTask<Project::SDF::GetSpinResultSignal>();
    _spinPressed = false;
    for (auto& [gameId, result] : std::exchange(_earlyResults, {}))
        SetSpinResultAPI(gameId, result);
    Present(PlaySpinResult());
}

// Unlike the path of the app, this registers no task itself. The presentation starts from the
// callback that goes out with the request.
void SignalManager::OnBetVerified() {
    StartReels<Project::Bet::BetPlacedSignal>();
    _spinPressed = false;
    for (auto& [gameId, hub] : gameIdToSignalHubDict)
        Dispatch<Project::SDF::GetSpinResultSignal>(gameId, Bound(*this, [this] { Present(PlaySpinResult()); }));
}

// Keeps the flag and the app in step. EndSpinOnFailure uses the flag to see whether the reels
// still have to be brought down.
void SignalManager::SetReelsSpinning(bool spinning) {
    _reelsSpinning = spinning;
    Dispatch<Project::API::ReelsSpinningSignal>(spinning);
}

// --- the result

void SignalManager::SetSpinResult(int gameId, const SpinResultPtr& result) {
    if (!result) return;
    // With no request open, a result is kept only between the press and the start of the reels,
    // one for each game, where a later one replaces the earlier. At any other time it is dropped.
    if (!_barrier.IsOutstanding<Project::SDF::GetSpinResultSignal>()) {
        // The app may ask for a result before its spin's reels can start.
        if (_spinPressed) _earlyResults[gameId] = result;
        return;
    }
    auto& stored = gameIdToSpinResults[gameId];
    if (!stored) {
        stored = result;
        return;
    }
    // The stored object itself grows. One game with 500 coins, joined by a result of 8 games with
    // 1200, becomes 9 games with 1700.
    stored->game_results.insert(stored->game_results.end(), result->game_results.begin(), result->game_results.end());
    stored->total_coins_won += result->total_coins_won;
    if (!result->sub_games.empty()) stored->MergeSubGames(*result);
}

void SignalManager::SetSpinResultAPI(int gameId, const SpinResultPtr& result) {
    SetSpinResult(gameId, result);
    // Done even when the result was null. PlaySpinResult then goes on, finds no game and ends the
    // spin, instead of waiting with turning reels.
    UnRegisterWaitOnTask<Project::SDF::GetSpinResultSignal>();
}

// --- stop, pause and leaving

bool SignalManager::IsDiplayingWins() const {
    return _barrier.IsOutstanding<Project::Slot::DisplayWinsSignal, Project::Job::DisplayWinsSignal,
                                  Project::Job::DisplayLastWinSignal, Project::UI::DisplayWinsSignal>();
}

void SignalManager::OnStopPressed() {
    Dispatch<Project::Audio::BackgroundMusicSignal>();
    // At most one branch runs for each call, so a press ends the reels or one stage of the show,
    // not both. Reels that are already being stopped get no second signal.
    if (_barrier.IsOutstanding<Project::Slot::GameResultSignal>()) {
        if (!_barrier.IsOutstanding<Project::Slot::StopAllReelsSignal>())
            DispatchToGames<Project::Slot::StopAllReelsSignal>();
    } else if (IsDiplayingWins()) {
        DispatchToGames<Project::Slot::StopDisplayingWinsSignal>();
        Dispatch<Project::TextManager::StopDisplayingTextSignal>();
        Dispatch<Project::UI::StopDisplayingAnimationSignal>();
    } else if (_barrier.IsOutstanding<Project::Slot::DisplayPreWinsStage1Signal>()) {
        DispatchToGames<Project::Slot::StopDisplayingPreWinsSignal>();
    } else if (_barrier.IsOutstanding<Project::Slot::DisplayPreWinsStage2Signal>()) {
        DispatchToGames<Project::Slot::StopDisplayingPreWins2Signal>();
    } else if (_barrier.IsOutstanding<Project::Slot::DisplayPreWinsStage3Signal>()) {
        DispatchToGames<Project::Slot::StopDisplayingPreWins3Signal>();
    }
}

void SignalManager::OnSpinWheel() {
    DispatchToGames<Project::Wheel::SpinSignal>();
}

// Callers await this right after a signal to the app, so a listener can ask for the pause while it
// handles that signal. Without a pause it returns at once.
Routine SignalManager::PauseGame() {
    if (pauseSlot) co_await Until([this] { return !pauseSlot; });
}

// Forgets the handles of finished routines, then keeps the new one so that StopPresenting can find
// it. The wrapper makes an exception in the steps end the spin.
void SignalManager::Present(Routine steps) {
    std::erase_if(_presentation, [](auto& routine) { return !routine.IsRunning(); });
    _presentation.push_back(StartRoutine(EndSpinOnFailure(std::move(steps))));
}

void SignalManager::StopPresenting() {
    for (auto& routine : std::exchange(_presentation, {}))
        routine.Stop();
}

// Routines are stopped before the barrier is cleared. The other way round, a routine waiting for
// its tasks could go on with the results of the old machine. The hubs, the symbol positions and
// the types of the modes stay.
void SignalManager::CleanUp() {
    Dispatch<Project::UI::BonusModeSignal>(false);
    DispatchToGames<Project::SpinModeManager::ManageSpinModeSignal>("main");
    StopPresenting();
    StopRoutines();
    _barrier.Clear();
    gameIdToSpinResults.clear();
    _earlyResults.clear();
    _spinPressed = _reelsSpinning = false;
    signalManagerEndGameState = SignalManagerEndGameState::IDLE;
    signalManagerState = SignalManagerState::IDLE;
    pauseSlot = false;
    // The next machine starts without this one's features.
    recoveredMachine = _recoveryFailed = false;
    bonusChoiceIndex = -1;
    // Asks for the locks before they are reset in the next line; afterwards the HUD would never be
    // told to unlock.
    if (IsBetLockedBySpecialFeature()) Dispatch<Project::UI::UnlockBetControls>();
    betLockedByStuckSymbols = betLockedByFlags = false;
}

void SignalManager::OnMachineLoaded() {
    pauseSlot = false;
    if (!recoveredMachine) {
        // A round that was over when the player left is not played again, but the HUD says what it has won.
        if (!gameIdToSpinResults.empty()) Dispatch<Project::UI::AllGamesPlayedSignal>();
        return;
    }
    // OnSpinPressed accepts a press in IDLE and WINNING, hence SPINNING already before the next
    // game starts.
    if (HasGamesLeft()) signalManagerState = SignalManagerState::SPINNING; // a press would cut the round off
    Present(PlayNextGame());
}

// --- modes

SDF::GameType SignalManager::GameTypeOf(const std::string& mode) const {
    auto found = modeToGameType.find(mode);
    return found == modeToGameType.end() ? SDF::GameType::UNDEFINED : found->second;
}

void SignalManager::ChangeGameModeAPI(int gameId, const std::string& mode) {
    // DispatchToGame would make a hub for an unknown id, so such an id ends here.
    if (!gameIdToSignalHubDict.contains(gameId)) return;
    // Only "main" of type SLOT counts as no bonus. A mode without a known type is UNDEFINED and
    // therefore a bonus.
    Dispatch<Project::UI::BonusModeSignal>(GameTypeOf(mode) != SDF::GameType::SLOT || mode != "main");
    DispatchToGame<Project::SpinModeManager::ManageSpinModeSignal>(gameId, mode);
}

void SignalManager::ChangeAllGameModesAPI(const std::string& mode) {
    for (auto& [gameId, hub] : gameIdToSignalHubDict)
        ChangeGameModeAPI(gameId, mode);
}

// --- bet locks

void SignalManager::LockBetOnGameLoad(int64_t lockedBet, bool byStuckSymbols, bool byFlags) {
    // The HUD refuses every amount while a feature holds the bet, this one too.
    byStuckSymbols |= std::exchange(betLockedByStuckSymbols, false);
    byFlags |= std::exchange(betLockedByFlags, false);
    Dispatch<Project::Bet::SetBetAmountSignal>(lockedBet);
    // A lock that was lifted for the new amount comes back together with the new ones: held by
    // flags before and loaded with stuck symbols, the bet is now held by both.
    betLockedByStuckSymbols = byStuckSymbols;
    betLockedByFlags = byFlags;
    if (IsBetLockedBySpecialFeature()) Dispatch<Project::UI::LockBetControls>();
}

void SignalManager::SetBetLockedByFlags(bool locked) {
    betLockedByFlags = locked;
    // Clearing the flags does not free the bet while stuck symbols still hold it.
    if (IsBetLockedBySpecialFeature())
        Dispatch<Project::UI::LockBetControls>();
    else
        Dispatch<Project::UI::UnlockBetControls>();
}

void SignalManager::SymbolsStuck(const std::string& mode, const std::vector<Box>& symbols, bool isFinalSpin) {
    // Symbols of the final spin do not hold the bet for another one. An empty list still locks it
    // in "main"; just the signal to the app is left out.
    if (mode == "main" && !betLockedByStuckSymbols && !isFinalSpin) SymbolsStuckForNextMainSpin();
    if (!symbols.empty()) Dispatch<Project::API::StuckSymbolsSignal>(symbols);
}

void SignalManager::SymbolsStuckForNextMainSpin() {
    Dispatch<Project::UI::LockBetControls>();
    betLockedByStuckSymbols = true;
}

// The counterpart of SetBetLockedByFlags: each reason ends by itself, and the controls are freed
// when neither is left.
void SignalManager::StuckSymbolsEnding(const std::string& mode) {
    if (mode != "main" || !betLockedByStuckSymbols) return;
    betLockedByStuckSymbols = false;
    if (!betLockedByFlags) Dispatch<Project::UI::UnlockBetControls>();
}

// --- where the symbols are

void SignalManager::SetSymbolPositions(int gameId, const std::vector<Ref<Reel>>& reels) {
    // The first index is the reel, the second the place in GetVisibleSymbols.
    // CheckForPatternAPIEvents reads the cells of a winning pattern with the same two indexes.
    auto& positions = gameIdToSymbolPositions[gameId];
    positions.clear();
    for (auto& reel : reels) {
        auto& places = positions.emplace_back();
        for (auto& symbol : reel->GetVisibleSymbols())
            places.push_back(symbol->Position());
    }
}

std::vector<std::vector<Vec3>> SignalManager::GetSymbolPositions(int gameId) const {
    auto found = gameIdToSymbolPositions.find(gameId);
    return found == gameIdToSymbolPositions.end() ? std::vector<std::vector<Vec3>>() : found->second;
}

}
