/*
 * Starts a won mini game, by way of the machine's interrupts or directly, and queues the daily
 * rush popup again when that game completes.
 */
#include "app/features/dailyrush/MissionGames.h"

#include "app/core/start/Services.h"
#include "app/features/dailyrush/DailyRushPopup.h"

namespace App {

REGISTER_SERVICE(Lobby, MissionGames)

void MissionGames::PlayAndReturn(const std::string& id) {
    // Subscribed before the game is started, so its end cannot be missed. Only the same id counts,
    // and only once.
    _miniGamesManager->OnMinigameCompleted.WhereEquals(id).Take(1).Subscribe(
        *this, [this] { DailyRushPopup::OpenInTurn(*this, *_turns, *_popupManager); });
    if (_slotMachineManager->IsInMachine().Value())
        _interruptService->ShowMiniGamesWhenSlotEngineIdle({id}); // which holds the reels meanwhile
    else
        _miniGamesManager->FetchMiniGamesAndActivateWhenReady({id});
}

}
