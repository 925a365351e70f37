/*
 * Queues actions that must wait for the machine to rest, and runs them one after another with
 * spinning, controls and win animations held back. Each request becomes its own routine: it takes
 * a place in _queue, waits until it is at the front and nothing runs, pauses the machine, and
 * polls its condition once a frame. Mini games and Diro screens go the same way through RunGame,
 * which makes their end signal into such a condition. The pause is kept from one item to the next
 * where possible.
 */
#include "app/machine/interrupts/SlotMachineInterruptService.h"

#include "app/core/start/Services.h"
#include "app/core/waits/Waits.h"
#include "runtime/core/Clock.h"

namespace App {

REGISTER_SERVICE(Lobby, SlotMachineInterruptService, ISlotMachineInterruptService)

namespace {

constexpr std::string_view DiroScreen = "DiroScreen";
constexpr double OpeningTimeout = 30; // seconds

}

void SlotMachineInterruptService::RunEventWhenSlotEngineIdle(std::string name, std::function<void()> action,
                                                             std::function<bool()> isFinished, bool pauseMusic) {
    StartRoutine(*this, Run({std::move(name), std::move(action), std::move(isFinished), pauseMusic}));
}

void SlotMachineInterruptService::ShowMiniGamesWhenSlotEngineIdle(const std::vector<std::string>& miniGameIds) {
    // All are fetched at once, while each opens only when its turn in the queue comes.
    _miniGamesManager->FetchMiniGames(miniGameIds);
    for (const std::string& id : miniGameIds)
        RunGame(
            "The mini game " + id, [this, id] { _miniGamesManager->ActivateMiniGameWhenFetched(id); },
            _miniGamesManager->OnMinigameCompleted.WhereEquals(id),
            [this] { return _miniGamesManager->IsMinigameActive(); });
}

void SlotMachineInterruptService::ShowDiroWhenSlotEngineIdle(const std::string& diroId) {
    RunGame(
        std::string(DiroScreen), [this, diroId] { _diroManager->OpenDiro(diroId); },
        _screenManager->ScreenClosed.WhereEquals(std::string(DiroScreen)),
        [this] { return _screenManager->IsProcessingScreen(DiroScreen); });
}

void SlotMachineInterruptService::RunGame(std::string name, std::function<void()> open,
                                          const Observable<std::string>& ended, std::function<bool()> isRunning) {
    struct Game : Owner {
        bool hasEnded = false;
        double openedAt = 0;
    };
    const auto game = MakeOwner<Game>();
    // Listening starts before the game opens, so an early end is not missed. The callback takes
    // only the flag: holding `game` in a subscription that belongs to it would keep it alive
    // through itself.
    ended.Subscribe(*game, [&hasEnded = game->hasEnded] { hasEnded = true; });
    const auto begin = [game, open] {
        // Counted from the opening, so that time spent waiting in the queue does not use up the
        // timeout.
        game->openedAt = Time::RealNow();
        open();
    };
    const auto isOver = [game, isRunning] {
        // After 10 seconds a game that is not running may still be loading, so the wait goes on.
        // After 31 it counts as over, but one that is running then may take as long as it likes.
        return game->hasEnded || (Time::RealNow() - game->openedAt > OpeningTimeout && !isRunning());
    };
    StartRoutine(*this, Run({std::move(name), begin, isOver, true, true}));
}

Routine SlotMachineInterruptService::Run(QueueItem item) {
    auto hold = _turns->Hold(item.name, TurnKind::Game);
    // A list's iterators stay valid while others come and go, so the place identifies this item
    // even if two share a name.
    const auto place = _queue.insert(_queue.end(), item.name);
    // Returns the name of what is in the way, or nothing when the item may run.
    co_await UntilFree(item.name, [this, place, isGame = item.isGame]() -> std::string_view {
        if (place != _queue.begin()) return _queue.front();
        const std::string_view levels = isGame ? _turns->WhoHolds(TurnKind::Game) : ""; // nobody is kept from playing
        return levels.empty() ? WhatRuns() : levels;
    });
    hold.reset();
    Pause(true);
    co_await Process(std::move(item));
    _queue.erase(place);
    // Not while the next one waits for a win to be celebrated, which a pause would hold back.
    if (_queue.empty() || !WhatRuns().empty()) Pause(false);
}

Routine SlotMachineInterruptService::Process(QueueItem item) {
    const auto silence = item.pauseMusic ? _slotMachineManager->HoldSilence() : nullptr;
    // A failure must end here: if it left this routine, Run would neither give up its place nor
    // lift the pause, and those behind would wait for good.
    try {
        item.executeWhenIdle();
        while (!item.finishedCondition()) // nobody's press is dropped for what takes no time
            co_await NextFrame();
    } catch (const std::exception& error) {
        Log::Error("what waited for the end of a spin has failed: {}", error.what());
    }
}

std::string_view SlotMachineInterruptService::WhatRuns() const {
    if (_stateManager->MachineCurrentState().Value() != MachineState::Idle) return "the round to end";
    return _slotMachineManager->WhatRuns();
}

void SlotMachineInterruptService::Pause(bool pause) {
    // Only a change is passed on, so that several items in a row share one pause and the
    // controller gets no repeated calls.
    if (std::exchange(_isPaused, pause) == pause) return;
    _slotEngineController->PauseSpin(pause);
    _slotEngineController->EnableMachineUI(!pause);
    _slotEngineController->BlockWinAnimations(pause);
}

}
