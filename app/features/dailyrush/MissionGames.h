// The mini games that missions pay. One starts only while no popup is shown, so the daily rush popup goes for it, and
// is brought back here afterwards.
#pragma once

#include "app/features/minigames/IMiniGamesManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/Turns.h"
#include "runtime/streams/Container.h"

namespace App {

class MissionGames : public Owner {
public:
    void PlayAndReturn(const std::string& id);

private:
    Injected<IMiniGamesManager> _miniGamesManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ISlotMachineInterruptService> _interruptService;
    Injected<IPopupManager> _popupManager;
    Injected<Turns> _turns;
};

}
