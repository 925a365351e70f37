#include "app/features/dailyrush/MissionGames.h"

#include "app/core/start/Services.h"
#include "app/features/dailyrush/DailyRushPopup.h"

namespace App {

REGISTER_SERVICE(Lobby, MissionGames)

void MissionGames::PlayAndReturn(const std::string& id) {
    _miniGamesManager->OnMinigameCompleted.WhereEquals(id).Take(1).Subscribe(*this,
                                                                             [this] { StartRoutine(*this, Return()); });
    if (_slotMachineManager->IsInMachine().Value())
        _interruptService->ShowMiniGamesWhenSlotEngineIdle({id}); // which holds the reels meanwhile
    else
        _miniGamesManager->FetchMiniGamesAndActivateWhenReady({id});
}

Routine MissionGames::Return() {
    co_await NextFrame(); // a game that was played before completes while the popup still goes
    DailyRushPopup::Open(*_popupManager);
}

}
