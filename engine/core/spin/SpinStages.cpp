// The road of a spin's result: the reels land on it, stages of changes before the wins, the wins, and the spin's end.
#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/SpinButtonManager.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/signals/Wheel.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client {

namespace {

constexpr double FeatureWinSeconds = 2; // how long the texts of won jackpots and collections stay at least

}

// --- the first game

Routine SignalManager::PlaySpinResult() {
    // Goes on once the barrier is free, which for a spin of the app is after SetSpinResultAPI.
    co_await Job<Project::Job::GetSpinResultSignal>();
    // Without a game there is nothing that the reels could land on. The app is told all the same.
    SpinResultPtr empty;
    // Drops the results without a game and keeps the last of them for the report. If game 1 has
    // nothing to play and game 2 has, the spin goes on with game 2 alone. If no result came at
    // all, the report gets null.
    std::erase_if(gameIdToSpinResults, [&empty](auto& entry) {
        if (entry.second->HasNextGameResult()) return false;
        empty = entry.second;
        return true;
    });
    if (gameIdToSpinResults.empty()) {
        co_await TerminateAllReels();
        Dispatch<Project::UI::WinsCompletedSignal>();
        ReportAllGamesComplete(empty);
        StartRoutine(EndGameNotificationsResetToMain());
        co_return;
    }
    Dispatch<Project::UI::EnableStopButtonSignal>();
    Dispatch<Project::UI::SpinResultSignal>(gameIdToSpinResults);
    // Loops over a copy because listeners run inside the loop and may change the map, as CleanUp
    // does when it clears it. The copied pointers keep the results alive.
    for (auto& [gameId, result] : std::map(gameIdToSpinResults))
        DispatchToGame<Project::Slot::GameResultSignal>(gameId, result->ProcessGameResult());
    co_await GameLanded(GameKind::MAIN);
}

Routine SignalManager::TerminateAllReels() {
    DispatchToGames<Project::Slot::TerminateAllReelsSignal>();
    co_await Job<Project::Job::TerminateAllReelsSignal>();
    // Keeps EndSpinOnFailure from bringing the reels down again if a later step fails.
    _reelsSpinning = false;
}

// --- what every game goes through

Routine SignalManager::GameLanded(GameKind kind) {
    // The reels hold this job until the last one is down. Then the kind picks the road: reel games
    // pass the stages before the wins, a wheel just shows its wins, and a pick'em goes straight to
    // its completion.
    co_await Job<Project::Job::GameResultSignal>();
    switch (kind) {
    case GameKind::MAIN:
    case GameKind::FREESPIN:
        co_await AllReelsStoppedSpinning(kind);
        break;
    case GameKind::WHEEL:
        co_await WheelStoppedSpinning();
        break;
    case GameKind::PICKEM:
        co_await BonusGameCompleted();
        break;
    }
}

// A respin turns single reels, so these are switched off again in the mode of each game before the
// common road for landed reels begins.
Routine SignalManager::RespinLanded(GameKind kind) {
    co_await Job<Project::Job::DisableIndividualReelsSignal>();
    for (auto& [gameId, result] : std::map(gameIdToSpinResults))
        DispatchToGame<Project::Slot::EnableIndividualReelsSignal>(gameId, result->GetCurrentGameMode(), false);
    co_await AllReelsStoppedSpinning(kind);
}

// The common road of all reel games. Each stage goes to every game and is awaited before the next
// starts, so games shown together stay in step. It ends either in PlayNextGame or in the end of
// the spin.
Routine SignalManager::AllReelsStoppedSpinning(GameKind kind) {
    for (auto& [gameId, result] : std::map(gameIdToSpinResults))
        if (auto game = result->currentGameResult; game && !game->bonus_prizes.empty())
            Dispatch<Project::API::OnGameWillStart>(gameId, game->bonus_prizes.front()->game_type);
    // From here on OnSpinPressed accepts a press again, which cuts off the rest of these steps.
    signalManagerState = SignalManagerState::WINNING;
    SetReelsSpinning(false);
    Dispatch<Project::UI::DisplayPreWinsSignal>();

    DispatchToGames<Project::Slot::DisplayPreWinsStage1Signal>();
    co_await Job<Project::Job::DisplayPreWinsStage1Signal>();
    DispatchToGames<Project::Slot::DisplayPreWinsStage2Signal>();
    co_await Job<Project::Job::DisplayPreWinsStage2Signal>();
    DispatchToGames<Project::Slot::DisplayPreWinsStage3Signal>();
    co_await Job<Project::Job::DisplayPreWinsStage3Signal>();
    co_await CheckForJackpotAndCollectionAPIEvents();
    co_await CheckForPatternAPIEvents();
    Dispatch<Project::UI::PrewinsCompletedSignal>();
    Dispatch<Project::UI::DisplayWinsSignal>();

    SpinResultPtr last;
    bool allComplete = true;
    for (auto& [gameId, result] : std::map(gameIdToSpinResults)) {
        DispatchToGame<Project::Slot::DisplayWinsSignal>(gameId);
        // One game with something left keeps the whole spin going: if game 1 is complete and game
        // 2 still has free spins, both take the branch to PlayNextGame.
        allComplete &= result->CompletedAllGames();
        last = result;
    }
    if (!allComplete) {
        co_await Job<Project::Job::DisplayWinsSignal>();
        co_await EndGameAPINotifications();
        co_await PlayNextGame();
        co_return;
    }
    // After a free spin, EndGameNotificationsAndShowMainWins sends this signal itself.
    if (kind == GameKind::MAIN) Dispatch<Project::UI::WinsCompletedSignal>();
    ReportAllGamesComplete(last);
    co_await _barrier.Wait(SignalType::Of<Project::Job::DisplayLastWinSignal>(),
                           true); // wins may show until the next spin
    // Started on its own and not through Present, so StopPresenting does not cut it off. After the
    // main game the results are cleared; after a free spin they stay, because the main wins are
    // shown again.
    StartRoutine(kind == GameKind::MAIN ? EndGameNotificationsResetToMain() : EndGameNotificationsAndShowMainWins());
}

Routine SignalManager::WheelStoppedSpinning() {
    Dispatch<Project::UI::DisplayWinsSignal>();
    DispatchToGames<Project::Wheel::DisplayWinsSignal>();
    co_await Job<Project::Job::DisplayWinsSignal>();
    co_await BonusGameCompleted();
}

// Decides whether a wheel or pick'em was the last game. Of several results the one with the
// highest game id goes into the report, as the map is sorted by id.
Routine SignalManager::BonusGameCompleted() {
    SpinResultPtr last;
    bool allComplete = true;
    for (auto& [gameId, result] : gameIdToSpinResults) {
        allComplete &= result->CompletedAllGames();
        last = result;
    }
    if (allComplete) {
        StartRoutine(EndBonusGames(last));
        co_return;
    }
    co_await EndGameAPINotifications();
    co_await PlayNextGame();
}

// --- what a game won beside coins

Routine SignalManager::CheckForJackpotAndCollectionAPIEvents() {
    std::vector<SDF::JackpotEvent> jackpots;
    std::vector<SDF::CollectionEvent> collections;
    for (auto& [gameId, result] : std::map(gameIdToSpinResults)) {
        auto game = result->currentGameResult;
        if (!game) continue;
        for (auto& jackpot : game->jackpot_events) {
            if (!jackpot.won_jackpot) continue;
            Dispatch<Project::API::JackpotWonSignal>(jackpot.event_name, jackpot.won_amount);
            jackpots.push_back(jackpot);
        }
        for (auto& collection : game->collection_events) {
            if (!collection.won_collection) continue;
            Dispatch<Project::API::CollectionWonSignal>(collection.event_name, collection.collection_val2);
            collections.push_back(collection);
        }
    }
    if (!jackpots.empty()) Dispatch<Project::UI::JackpotWonTextSignal>(jackpots);
    if (!collections.empty()) Dispatch<Project::UI::CollectionWonTextSignal>(collections);
    // Taken before the pause, so the pause counts towards the two seconds. After a pause of 0.5
    // seconds 1.5 are left, after one of 3 seconds none.
    double shown = Time::Now();
    // Awaited even without a win, so a pause asked for earlier is kept here too.
    co_await PauseGame();
    if (jackpots.empty() && collections.empty()) co_return;
    if (double rest = shown + FeatureWinSeconds - Time::Now(); rest > 0) co_await Seconds(rest);
    if (!jackpots.empty()) Dispatch<Project::UI::SetJackpotTextSignal>(jackpots, collections);
    if (!collections.empty()) Dispatch<Project::UI::SetCollectionTextSignal>(collections);
}

Routine SignalManager::CheckForPatternAPIEvents() {
    std::vector<int64_t> prizes;
    std::vector<std::vector<Vec3>> patterns;
    for (auto& [gameId, result] : gameIdToSpinResults) {
        if (!result->currentGameResult) continue;
        auto positions = GetSymbolPositions(gameId);
        for (auto& win : result->currentGameResult->win_results) {
            // A win needs both groups and prizes to count. Both lists grow win by win in the same
            // order, which lets a listener match them by position when a win has as many prizes as
            // groups.
            if (win->winning_grid_pattern_groups.empty() || win->winning_grid_pattern_groups_prizes.empty()) continue;
            for (auto& group : win->winning_grid_pattern_groups) {
                auto& cells = patterns.emplace_back();
                // Stops at the shorter of pattern and grid, so a pattern larger than the stored
                // positions reads nothing beyond them. A 'G' in reel 1, row 0 adds
                // positions[1][0].
                for (std::size_t reel = 0; reel < std::min(group.size(), positions.size()); ++reel)
                    for (std::size_t row = 0; row < std::min(group[reel].size(), positions[reel].size()); ++row)
                        if (group[reel][row] == 'G') cells.push_back(positions[reel][row]);
            }
            prizes.insert(prizes.end(), win->winning_grid_pattern_groups_prizes.begin(),
                          win->winning_grid_pattern_groups_prizes.end());
        }
    }
    if (patterns.empty() || prizes.empty()) co_return;
    Dispatch<Project::API::GridPatternWonSignal>(prizes, patterns);
    co_await PauseGame();
}

void SignalManager::ReportAllGamesComplete(const SpinResultPtr& result) {
    // Set even without a result, when no signal goes out: the spin then counts as reported.
    _allGamesReported = true;
    if (result) Dispatch<Project::API::AllGamesCompleteSignal>(result);
}

// --- the end. Only steps of the presentation are cut off by a new spin; it waits for these.

Routine SignalManager::EndGameAPINotifications() {
    // The copy and the values taken from it keep each result alive across the waits, during which
    // the map may be cleared.
    for (auto [gameId, result] : std::map(gameIdToSpinResults)) {
        if (!result->currentGameResult || !gameIdToSignalHubDict.contains(gameId)) continue;
        Dispatch<Project::API::GameCompleteSignal>(gameId, result->GetGameResultIndex(), result->currentGameResult);
        co_await PauseGame();
        co_await ReportFinishedBonuses(gameId, result);
    }
}

// Needs a current game, which both callers check. The local pointer to it also keeps the mode's
// name valid while the routine is paused.
Routine SignalManager::ReportFinishedBonuses(int gameId, SpinResultPtr result) {
    auto game = result->currentGameResult;
    auto& mode = game->game_mode_name;
    while (auto bonus = result->ProcessedBonus()) {
        Dispatch<Project::UI::BonusModeSignal>(false);
        if (bonus->game_type == "freespins") {
            Dispatch<Project::API::OnExitFreeSpinsSignal>(gameId, mode, result);
        } else if (bonus->game_type == "wheel") {
            Dispatch<Project::API::OnExitWheelSignal>(gameId, mode);
        } else if (bonus->game_type == "pickem") {
            // Tells the app whether the game just finished leads into another pick'em.
            bool another = !game->bonus_prizes.empty() && game->bonus_prizes.front()->game_type == "pickem";
            Dispatch<Project::API::OnExitPickemSignal>(gameId, mode,
                                                       PickemExitData{another, game->coins_won.value_or(0)});
        }
        co_await PauseGame();
        // The loop relies on this to move ProcessedBonus on to the next bonus, and at last to
        // null.
        result->ClearLastBonus();
    }
}

// The caller has made sure that no other end is under way, and sets the states to IDLE in the end.
Routine SignalManager::EndGames() {
    signalManagerEndGameState = SignalManagerEndGameState::ENDINGGAME;
    for (auto& [gameId, result] : gameIdToSpinResults)
        result->CloseBonuses();
    co_await EndGameAPINotifications();
    DispatchToGames<Project::SpinModeManager::ManageSpinModeSignal>("main");
    Dispatch<Project::UI::AllGamesPlayedSignal>();
    // The only part of the end that a press may cut off. The caller does not wait for it and can
    // set the states to IDLE meanwhile.
    Present(CheckForAutoSpin());
}

Routine SignalManager::CheckForAutoSpin() {
    co_await Job<Project::Job::AllGamesPlayedSignal>();
    Dispatch<Project::SpinButtonManager::CheckForAutoSpinSignal>();
}

Routine SignalManager::EndGameNotificationsResetToMain() {
    if (signalManagerEndGameState == SignalManagerEndGameState::ENDINGGAME) co_return;
    co_await EndGames();
    // Must come before IDLE, on which a waiting CleanupGames goes on. It sees by the empty map
    // that nothing is left to cut off.
    gameIdToSpinResults.clear();
    signalManagerEndGameState = SignalManagerEndGameState::IDLE;
    signalManagerState = SignalManagerState::IDLE;
}

Routine SignalManager::EndGameNotificationsAndShowMainWins() {
    Dispatch<Project::UI::WinsCompletedSignal>();
    Dispatch<Project::UI::DisplayingFinalWinSignal>();
    // If another end is under way, it is left to finish and to set the states; the main wins are
    // shown all the same.
    if (signalManagerEndGameState != SignalManagerEndGameState::ENDINGGAME) {
        co_await EndGames();
        signalManagerEndGameState = SignalManagerEndGameState::IDLE;
        signalManagerState = SignalManagerState::IDLE;
    }
    // Gives a press that waited for IDLE the chance to start its reels first. DisplayMainWins then
    // sees SPINNING and shows nothing.
    co_await EndOfFrame();
    DisplayMainWins();
}

Routine SignalManager::EndBonusGames(SpinResultPtr result) {
    Dispatch<Project::UI::WinsCompletedSignal>();
    Dispatch<Project::UI::DisplayingFinalWinSignal>();
    // Awaited, so the app hears of the completed games after the end and the main wins, whereas
    // reel games report before their end.
    co_await EndGameNotificationsAndShowMainWins();
    co_await EndOfFrame();
    if (result) Dispatch<Project::API::AllGamesCompleteSignal>(result);
}

void SignalManager::DisplayMainWins() {
    if (signalManagerState == SignalManagerState::SPINNING) return; // the results are already the next spin's
    DisplayMainGameNextWins(false);
}

void SignalManager::DisplayMainGameNextWins(bool withTexts) {
    for (auto& [gameId, result] : std::map(gameIdToSpinResults))
        if (auto main = result->GetMainGameResult())
            DispatchToGame<Project::Slot::DisplayMainGameNextWinsSignal>(gameId, main, withTexts);
}

// --- results that cannot be played

Routine SignalManager::EndSpinOnFailure(Routine steps) {
    try {
        co_await std::move(steps);
        // C++ allows no co_await inside a catch handler, so the handler just logs, success returns
        // here, and the recovery follows below the block.
        co_return;
    } catch (const std::exception& error) {
        Log::Error("The spin ends early: {}", error.what());
    }
    // If the failure came before the reels landed, they would otherwise turn on without a result.
    if (_reelsSpinning) co_await TerminateAllReels();
    SpinResultPtr last;
    for (auto& [gameId, result] : gameIdToSpinResults) {
        result->sub_games.clear();
        last = result;
    }
    Dispatch<Project::UI::BonusModeSignal>(false);
    Dispatch<Project::UI::WinsCompletedSignal>();
    if (!_allGamesReported) ReportAllGamesComplete(last);
    for (auto [gameId, result] : std::map(gameIdToSpinResults)) {
        result->CloseBonuses();
        // Bonuses that had begun are still reported as left, so that the app does not stay in
        // them.
        if (result->currentGameResult) co_await ReportFinishedBonuses(gameId, result);
        // Without a current game, EndGameAPINotifications skips the result when the end below
        // runs.
        result->currentGameResult = nullptr; // it was reported, or never shown
    }
    // Clears the results and sets the states to IDLE, after which the player can press again.
    StartRoutine(EndGameNotificationsResetToMain());
}

}
