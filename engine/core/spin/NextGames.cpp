// The further games of a spin's result: respins, free spins, the wheel and pick'em games, some of which the server
// evaluates only when the player gets there; and spins that were interrupted by leaving the machine.
#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/PickemMatch.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/TextManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/signals/Wheel.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/Reel.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client {

Routine SignalManager::PlayNextGame() {
    // Walks a copy of the map, because the routine is suspended while a game is prepared and
    // RecoverSpinResult can write to the map in the meantime.
    for (auto [gameId, result] : std::map(gameIdToSpinResults))
        if (!result->CompletedAllGames()) co_await PlayNextGameOf(gameId, result);
}

// Goes back to the main mode, shows the wins still due there and only then moves on. PlayNextGame
// returns as soon as the next game runs, so the total win is reset while that game is under way,
// not after it.
Routine SignalManager::WaitForWinFlowBeforePlayingNextGame() {
    constexpr double ModeChangeSeconds = 0.5;
    DispatchToGames<Project::SpinModeManager::ManageSpinModeSignal>("main");
    co_await Seconds(ModeChangeSeconds);
    DisplayMainGameNextWins(true);
    co_await Job<Project::Job::DisplayMainGameNextWins>();
    co_await PlayNextGame();
    Dispatch<Project::UI::ResetTotalWinSignal>();
}

// Ends when the game runs; what comes after it is a presentation of its own.
Routine SignalManager::PlayNextGameOf(int gameId, SpinResultPtr result) {
    auto next = result->GetNextGameData();
    if (!next.choices.empty()) {
        co_await ChooseBonus(gameId, result, next.choices);
        // Read again because the choice has changed the result: the data fetched before it still
        // describes the offer, not the game that was chosen.
        next = result->GetNextGameData();
    }
    switch (GameTypeOf(next.gameMode)) {
    case SDF::GameType::SLOT:
        // A respin takes its result straight from the list and never asks the server, so the
        // result must have come with the spin. The other games go through GetSpinResultSubGame
        // first.
        if (next.respinIndex > 0)
            co_await PlayRespin(gameId, result, next);
        else
            co_await PlaySlotGame(gameId, result, next);
        break;
    case SDF::GameType::WHEEL:
        co_await PlayWheel(gameId, result, next);
        break;
    case SDF::GameType::PICKEM:
    case SDF::GameType::MATCH:
        co_await PlayPickem(gameId, result, next);
        break;
    case SDF::GameType::UNDEFINED:
        throw std::runtime_error("the machine has no game mode \"" + next.gameMode + "\" that could be played");
    }
}

Routine SignalManager::ChooseBonus(int gameId, SpinResultPtr result, std::vector<SDF::SubGameChoice> choices) {
    // Reset before the request goes out, so that an earlier answer cannot count for this choice
    // and an answer given during the dispatch is not lost.
    bonusChoiceIndex = -1;
    Dispatch<Project::API::RequestBonusChoiceSignal>(gameId, choices);
    // An index outside the list is ignored and the wait goes on. With three choices, 0 to 2 end it
    // and 3 does not.
    co_await Until([this, &choices] { return bonusChoiceIndex >= 0 && bonusChoiceIndex < int(choices.size()); });
    result->sub_games.pop_front(); // it offered the choice
    result->ApplySubGameChoice(choices[std::size_t(bonusChoiceIndex)]);
    result->ApplyBonusChoice(bonusChoiceIndex);
}

// The result is known before the reels move here, so the reels can be switched to individual ones,
// if the result asks for it, before they are prepared and spun. In PlaySlotGame the reels turn
// first and the result follows.
Routine SignalManager::PlayRespin(int gameId, SpinResultPtr result, SDF::NextGameData next) {
    Log::Info("Playing Respin {}/{}", next.respinIndex, next.respinCount);
    Dispatch<Project::API::RespinStartSignal>(next.respinIndex, next.respinCount);
    co_await PauseGame();
    auto game = ProcessGameResult(result);
    if (game->individual_reels) DispatchToGame<Project::Slot::EnableIndividualReelsSignal>(gameId, next.gameMode, true);
    SetReelsSpinning(true);
    Dispatch<Project::Audio::RespinBackgroundMusicSignal>();
    DispatchToGame<Project::Slot::PrepareReelsForSpinningSignal>(gameId, next.gameMode, next.reelStripSet, true);
    DispatchToGame<Project::Slot::SpinAllReelsSignal>(gameId);
    Dispatch<Project::TextManager::SetGameResultsIndexSignal>(result->GetGameResultIndex());
    Dispatch<Project::UI::DisplayRespinMessageSignal>(next.respinIndex, next.respinCount);
    Dispatch<Project::UI::SpinAllReelsSignal>();
    // Comes before Present because ReelControllerManager answers it by registering a task, which
    // it releases when the last reel has stopped. The presentation must find that task in place,
    // or it could start over turning reels.
    DispatchToGame<Project::Slot::GameResultSignal>(gameId, game);
    Present(RespinLanded(game->is_free_spin ? GameKind::FREESPIN : GameKind::MAIN));
}

Routine SignalManager::PlaySlotGame(int gameId, SpinResultPtr result, SDF::NextGameData next) {
    bool isMain = next.gameMode == "main";
    // Has to run before GetSpinResultSubGame, which clears recoveredMachine. The free spins of a
    // recovered machine are recognised by that flag.
    if (!isMain) FreeSpinBeginOrRetriggerAPI(gameId, *result);
    co_await PauseGame();
    if (!isMain) Dispatch<Project::UI::BonusModeSignal>(true);
    DispatchToGame<Project::SpinModeManager::ManageSpinModeSignal>(gameId, next.gameMode);
    // Symbols carried over from the game before must be in place before the spin signal, since
    // ReelControllerManager then hands the visible symbols and their positions to the sticky
    // symbols.
    if (!next.transferredSymbols.empty())
        DispatchToGame<Project::Slot::LoadStickySymbolsSignal>(gameId, next.gameMode, next.transferredSymbols);
    co_await DisplayApiEvent(next.apiEvent);
    SetReelsSpinning(true);
    Dispatch<Project::Audio::BackgroundMusicSignal>();
    Dispatch<Project::UI::DecrementFlagsSignal>();
    DispatchToGame<Project::Slot::PrepareReelsForSpinningSignal>(gameId, next.gameMode, next.reelStripSet, false);
    DispatchToGame<Project::Slot::SpinAllReelsSignal>(gameId);
    // The reels are already turning while the server is asked, so the player sees the spin start
    // without delay. They get their result to land on further down.
    co_await GetSpinResultSubGame(gameId, result);
    auto game = ProcessGameResult(result);
    Dispatch<Project::TextManager::SetGameResultsIndexSignal>(result->GetGameResultIndex());
    // Decided by the result just processed, not by the data from before the spin. A respin message
    // takes precedence over those for the main game and free spins.
    if (game->respin_index > 0)
        Dispatch<Project::UI::DisplayRespinMessageSignal>(game->respin_index, game->respin_count);
    else if (isMain)
        Dispatch<Project::UI::DisplayMainModeSpinMessageSignal>();
    else
        Dispatch<Project::UI::DisplayFreeSpinModeSpinMessageSignal>();
    Dispatch<Project::UI::SpinAllReelsSignal>();
    DispatchToGame<Project::Slot::GameResultSignal>(gameId, game);
    Present(GameLanded(GameKind::FREESPIN));
}

Routine SignalManager::PlayWheel(int gameId, SpinResultPtr result, SDF::NextGameData next) {
    Dispatch<Project::API::OnEnterWheelSignal>(gameId, next.gameMode, next.prizeCount);
    co_await PauseGame();
    EnterBonusMode(gameId, next.gameMode);
    Dispatch<Project::UI::DecrementFlagsSignal>();
    co_await DisplayApiEvent(next.apiEvent);
    // The mode is entered before the server is asked, so the wheel is set up while the result is
    // on its way. The result must be there before the wheel hears of it, since ProcessGameResult
    // throws without one.
    co_await GetSpinResultSubGame(gameId, result);
    auto game = ProcessGameResult(result);
    DispatchToGame<Project::Wheel::GameResultSignal>(gameId, game, result->line_bet);
    Dispatch<Project::TextManager::SetGameResultsIndexSignal>(result->GetGameResultIndex());
    Present(GameLanded(GameKind::WHEEL));
}

Routine SignalManager::PlayPickem(int gameId, SpinResultPtr result, SDF::NextGameData next) {
    Dispatch<Project::API::OnEnterPickemSignal>(gameId, next.gameMode, next.prizeCount);
    co_await PauseGame();
    EnterBonusMode(gameId, next.gameMode);
    // Sent after the mode change and before the request, so that the game knows its number of
    // prizes before its result arrives.
    DispatchToGame<Project::PickemMatch::SetInitDataSignal>(gameId, next.prizeCount, 1);
    Dispatch<Project::UI::DecrementFlagsSignal>();
    co_await DisplayApiEvent(next.apiEvent);
    co_await GetSpinResultSubGame(gameId, result);
    auto game = ProcessGameResult(result);
    DispatchToGame<Project::PickemMatch::GameResultSignal>(gameId, game);
    Dispatch<Project::TextManager::SetGameResultsIndexSignal>(result->GetGameResultIndex());
    Present(GameLanded(GameKind::PICKEM));
}

void SignalManager::EnterBonusMode(int gameId, const std::string& mode) {
    Dispatch<Project::UI::BonusModeSignal>(true);
    DispatchToGame<Project::SpinModeManager::ManageSpinModeSignal>(gameId, mode);
}

// The app can pause the slot to show something between the games.
Routine SignalManager::DisplayApiEvent(std::optional<std::string> eventName) {
    // Without an event there is no pause either, and the caller goes straight on.
    if (!eventName) co_return;
    Dispatch<Project::API::EventSignal>(*eventName);
    co_await PauseGame();
}

// Has the server evaluate the next game, if any is left to evaluate. A recovered game has its result already.
Routine SignalManager::GetSpinResultSubGame(int gameId, SpinResultPtr result) {
    // The flag is cleared by the first call whether or not a result is there, because the exchange
    // stands on the left of the &&. Only the first game after a recovery can therefore skip the
    // request on its account.
    bool isHere = std::exchange(recoveredMachine, false) && result->HasNextGameResult();
    if (isHere || result->sub_games.empty()) co_return;
    // Counted before the request, so that a result which arrives during the dispatch is noticed.
    auto count = result->game_results.size();
    Dispatch<Project::SDF::GetSpinResultSubGameSignal>(gameId, result);
    // Ends when a result has been added, so with one in the list it waits for the second. It also
    // ends when the task of the request is gone without a new result; ProcessGameResult then
    // throws if there is no next game to play.
    co_await Until([this, count, &result] {
        return result->game_results.size() > count || !_barrier.IsOutstanding<Project::SDF::GetSpinResultSignal>();
    });
}

GameResultPtr SignalManager::ProcessGameResult(const SpinResultPtr& result) {
    if (!result->HasNextGameResult()) throw std::runtime_error("the server sent no result for the next game");
    return result->ProcessGameResult();
}

void SignalManager::FreeSpinBeginOrRetriggerAPI(int gameId, SDF::SpinResult& result) {
    auto mode = result.GetNextGameMode();
    // The cases exclude each other, in this order: newly won free spins, a retrigger, then free
    // spins that are resumed after a recovery or after being on hold.
    if (auto won = MaybeWonFreeSpins(gameId)) {
        Dispatch<Project::UI::FreeSpinsWonSignal>(won->rounds);
        Dispatch<Project::API::OnEnterFreeSpinsSignal>(gameId, mode, won->rounds);
    } else if (auto more = MaybeWonRetriggerFreeSpins(gameId)) {
        Dispatch<Project::UI::FreeSpinsRetriggerSignal>(more->retrigger_rounds);
        Dispatch<Project::API::FreeSpinsRetriggerSignal>(gameId, mode, more->retrigger_rounds);
    } else if (auto tracker = GetBonusTracker(gameId);
               tracker && (recoveredMachine || tracker == result.FreeSpinsOnHoldTracker)) {
        Dispatch<Project::UI::RecoverFreeSpinsSignal>(tracker);
        // Cleared once reported, so that the next free spin does not match the tracker on hold and
        // announce it again.
        result.FreeSpinsOnHoldTracker = nullptr;
    }
}

// --- recovery

void SignalManager::OnRecoverSpinAPI(const std::function<void()>& whenDone, int gameId, const RecoveryData& data,
                                     const OrderedMap<std::string, std::string>& additionalData) {
    // The callback may run after this call has returned, so it copies the two facts it needs from
    // data instead of keeping the reference. More than one raw entry means that the spin had been
    // played beyond its first game.
    auto recovered = [this, whenDone, gameId, isOver = data.IsReadyToCollect,
                      wasPlayedOn = data.recoveryRawData.size() > 1](bool success) {
        _recoveryFailed = !success;
        if (isOver) {
            // A spin that only waits to be collected has nothing left to show: its result is moved
            // to the end and the closing notifications are sent. Neither recoveredMachine nor the
            // reels are touched.
            if (auto result = ResultOf(gameId)) result->SkipToEnd();
            StartRoutine(EndGameAPINotifications());
        } else {
            // After a failure the flag is false, so the next game is requested from the server as
            // usual.
            recoveredMachine = success;
            if (success && wasPlayedOn) RestoreGame(gameId);
        }
        // Called after a failure too, so the caller is not left waiting.
        if (whenDone) whenDone();
    };
    Dispatch<Project::SDF::RecoverAndSetGameResultSignal>(gameId, data, additionalData, Bound(*this, recovered));
}

void SignalManager::RecoverSpinResult(int gameId, const SpinResultPtr& result) {
    gameIdToSpinResults[gameId] = result;
    _allGamesReported = false;
    // Listeners get the results of all games, not just the one recovered.
    Dispatch<Project::UI::SpinResultSignal>(gameIdToSpinResults);
}

// Shows the machine as it was when the player left it.
void SignalManager::RestoreGame(int gameId) {
    auto result = ResultOf(gameId);
    if (!result || !gameIdToSignalHubDict.contains(gameId)) return;
    auto stuckSymbols = RestoreStuckSymbols(gameId, *result);
    if (!result->HasNextGameResult()) {
        Log::Error("Recovery failed, game result index is out of bounds");
        return;
    }
    auto& mode = result->game_results[std::size_t(result->nextGameResultIndex)]->game_mode_name;
    ChangeGameModeAPI(gameId, mode);
    // The symbols were collected on the reels of the first game's mode but are loaded into the
    // mode of the next game, hence after the change of mode.
    if (!stuckSymbols.empty()) DispatchToGame<Project::Slot::LoadStickySymbolsSignal>(gameId, mode, stuckSymbols);
}

// Shows the first game's symbols on the reels. Gives those that the games until now stuck on them, a text a reel.
std::vector<std::string> SignalManager::RestoreStuckSymbols(int gameId, const SDF::SpinResult& result) {
    if (result.game_results.empty()) return {};
    auto& first = *result.game_results.front();
    std::vector<Ref<Reel>> reels;
    // The listener fills the vector during the dispatch. It stays empty if the mode has no reels,
    // and the size check below then gives up, as it does when the result and the machine differ in
    // their number of reels.
    GetSignalHub(gameId).Dispatch<Project::Slot::GetReelsSignal>(first.game_mode_name, reels);
    if (first.reel_symbols.empty() || first.reel_symbols.size() != reels.size()) return {};

    std::vector<std::string> stuck;
    for (std::size_t reel = 0; reel < reels.size(); ++reel) {
        reels[reel]->ChangeDisplayedSymbols(first.reel_symbols[reel]);
        // One character a row, where '.' stands for a cell without a stuck symbol.
        auto& column = stuck.emplace_back(std::size_t(reels[reel]->ReelHeight()), '.');
        // Only games already played count: with a next index of 2, those at 0 and 1. A later game
        // adds to the column or overwrites it, so "..A" followed by "B.." gives "B.A".
        for (int i = 0; i < result.nextGameResultIndex; ++i) {
            auto& newlyStuck = result.game_results[std::size_t(i)]->newly_stuck_symbols;
            // A game that stuck nothing, or whose list is too short for this reel, leaves the
            // column as it is.
            if (!newlyStuck || reel >= newlyStuck->size()) continue;
            auto& ids = (*newlyStuck)[reel];
            for (std::size_t row = 0; row < std::min(column.size(), ids.size()); ++row)
                if (ids[row] != '.') column[row] = ids[row];
        }
    }
    return stuck;
}

}
