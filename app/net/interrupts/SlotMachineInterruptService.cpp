/*
 * Holds back actions until the slot machine is idle and then runs them one after another. Requests
 * go into a queue; ProcessIfIdle starts ProcessQueue when the machine state changes or a request
 * comes in. While the queue is worked off the machine is paused, and each action must report its
 * end before the next one starts.
 */
#include "app/net/interrupts/SlotMachineInterruptService.h"

#include "runtime/core/Clock.h"

namespace App {

namespace {

constexpr std::string_view DiroScreen = "DiroScreen";
constexpr double OpeningTimeout = 30; // seconds

}

void SlotMachineInterruptService::Initialize() {
    _stateManager->MachineCurrentState().Subscribe(*this, &SlotMachineInterruptService::ProcessIfIdle);
}

void SlotMachineInterruptService::RunEventWhenSlotEngineIdle(std::function<void()> action,
                                                             std::function<bool()> isFinished, bool pauseMusic) {
    _queue.push_back({std::move(action), std::move(isFinished), pauseMusic});
    ProcessIfIdle();
}

void SlotMachineInterruptService::ShowMiniGamesWhenSlotEngineIdle(const std::vector<std::string>& miniGameIds) {
    _miniGamesManager->FetchMiniGames(miniGameIds);
    for (const std::string& id : miniGameIds)
        RunGame([this, id] { _miniGamesManager->ActivateMiniGameWhenFetched(id); },
                _miniGamesManager->OnMinigameCompleted.WhereEquals(id),
                [this] { return _miniGamesManager->IsMinigameActive(); });
}

void SlotMachineInterruptService::ShowDiroWhenSlotEngineIdle(const std::string& diroId) {
    RunGame([this, diroId] { _diroManager->OpenDiro(diroId); },
            _screenManager->ScreenClosed.WhereEquals(std::string(DiroScreen)),
            [this] { return _screenManager->IsProcessingScreen(DiroScreen); });
}

void SlotMachineInterruptService::RunGame(std::function<void()> open, const Observable<std::string>& ended,
                                          std::function<bool()> isRunning) {
    struct Game : Owner {
        bool hasEnded = false;
        double openedAt = 0;
    };
    const auto game = MakeOwner<Game>();
    // Captures the field and not the shared pointer: otherwise the game would own a subscription
    // that keeps the game alive, and neither would ever be freed.
    ended.Subscribe(*game, [&hasEnded = game->hasEnded] { hasEnded = true; });
    RunEventWhenSlotEngineIdle(
        [game, open] {
            game->openedAt = Time::RealNow();
            open();
        },
        [game, isRunning] {
            // Past the timeout, a game that is not running counts as over, so one that never
            // opened cannot block the queue. At 31 seconds a running game goes on, and one that is
            // not running ends.
            return game->hasEnded || (Time::RealNow() - game->openedAt > OpeningTimeout && !isRunning());
        },
        true);
}

void SlotMachineInterruptService::ProcessIfIdle() {
    // What is added during processing needs no second routine, as the loop in ProcessQueue picks
    // it up.
    if (_queue.empty() || _duringProcessing) return;
    if (_stateManager->MachineCurrentState().Value() == MachineState::Idle) StartRoutine(*this, ProcessQueue());
}

Routine SlotMachineInterruptService::ProcessQueue() {
    Pause(true);
    while (!_queue.empty()) {
        // Taken out before it runs, because the action may itself add to the queue.
        const QueueItem item = std::move(_queue.front());
        _queue.pop_front();
        _slotMachineManager->ForceMuteAudio().Execute(item.pauseMusic);
        // An item that throws, in its action or its condition, is logged and dropped. The rest
        // still run, and the machine is released at the end.
        try {
            item.executeWhenIdle();
            // At least one frame passes before the condition is asked for the first time.
            do
                co_await NextFrame();
            while (!item.finishedCondition());
        } catch (const std::exception& error) {
            Log::Error("what waited for the end of a spin has failed: {}", error.what());
        }
        _slotMachineManager->ForceMuteAudio().Execute(false);
    }
    Pause(false);
}

void SlotMachineInterruptService::Pause(bool pause) {
    _duringProcessing = pause;
    _slotEngineController->PauseSpin(pause);
    _slotEngineController->EnableMachineUI(!pause);
    _slotEngineController->BlockWinAnimations(pause);
}

}
