/*
 * Shows the panel whose index equals the lobby type's number and hides the others, so the order of
 * _panels must match LobbyType.
 */
#include "app/lobby/machines/LobbyMachinesView.h"

#include "app/lobby/categories/CategoriesView.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(LobbyMachinesView, LobbyViewBehavior, Categories, DistanceTransform, _panels)

void LobbyMachinesView::SetActivePanel(LobbyType type) {
    ActiveLobbyType = type;
    for (std::size_t i = 0; i < _panels.size(); ++i)
        _panels[i]->SetActive(i == std::size_t(type));
}

}
