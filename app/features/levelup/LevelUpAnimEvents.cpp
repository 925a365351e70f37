/*
 * Exposes the handlers of the level-up animations, of which only CheckNextLevelUp acts: it fires
 * the static OnFinishedLevelUp.
 */
#include "app/features/levelup/LevelUpAnimEvents.h"

#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(LevelUpAnimEvents, Component, CheckNextLevelUp, StopToaster, ResetPlayStates, ShowToasterAnim, UnlockMachineAnim,
       PopupClose, ShowOriginalAssets, PlayClosePopupSound, ClosePopup)

void LevelUpAnimEvents::CheckNextLevelUp() {
    Log::Info("Check Anim Event");
    OnFinishedLevelUp.OnNext();
}

}
