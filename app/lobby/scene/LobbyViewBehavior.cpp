/*
 * Shows or hides a lobby view through SetActive, stopping the canvas group's tweens beforehand
 * where a show-hide time and a group are set.
 */
#include "app/lobby/scene/LobbyViewBehavior.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(LobbyViewBehavior, Component, _canvasGroup, _showHideTime)

void LobbyViewBehavior::SetVisible(bool visible) {
    if (_showHideTime != 0 && _canvasGroup) Tween::StopAll(*_canvasGroup);
    SetActive(visible);
}

}
