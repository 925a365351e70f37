/*
 * Declares the queue behind ISlotMachineInterruptService, with the services it asks whether the
 * machine is at rest and those it opens games through. The public methods pack their arguments
 * into a QueueItem; Run sees it through the queue and Process carries it out.
 */
#pragma once

#include "app/features/diro/DiroManager.h"
#include "app/features/minigames/IMiniGamesManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/IStateManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "app/ui/stage/Turns.h"

#include <list>

namespace App {

class SlotMachineInterruptService : public ISlotMachineInterruptService, public Owner {
public:
    void RunEventWhenSlotEngineIdle(std::string name, std::function<void()> action, std::function<bool()> isFinished,
                                    bool pauseMusic) override;
    void ShowMiniGamesWhenSlotEngineIdle(const std::vector<std::string>& miniGameIds) override;
    void ShowDiroWhenSlotEngineIdle(const std::string& diroId) override;

private:
    // The action is called once, the condition every frame after it until it holds. An item whose
    // condition holds at once finishes without waiting a frame.
    struct QueueItem {
        std::string name;
        std::function<void()> executeWhenIdle;
        std::function<bool()> finishedCondition;
        bool pauseMusic;
        // A game also waits for whoever holds the game's turn; other items do not.
        bool isGame = false;
    };
    // Over when `ended` has spoken; also when it is not running a good while after it was opened.
    void RunGame(std::string name, std::function<void()> open, const Observable<std::string>& ended,
                 std::function<bool()> isRunning);
    // Takes the item by value, because the routine goes on after its caller has returned.
    Routine Run(QueueItem item);
    Routine Process(QueueItem item);
    std::string_view WhatRuns() const;
    void Pause(bool pause);

    std::list<std::string> _queue; // the names of those that run or wait
    // The last state passed to the controller, which lets Pause ignore repeats.
    bool _isPaused = false;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<SlotEngineController> _slotEngineController;
    Injected<IStateManager> _stateManager;
    Injected<IMiniGamesManager> _miniGamesManager;
    Injected<DiroManager> _diroManager;
    Injected<IScreenManager> _screenManager;
    Injected<Turns> _turns;
};

}
