// All that the lobby shows of machines, between its two bars.
#pragma once

#include "app/lobby/scene/ILobbyStateController.h"
#include "app/lobby/scene/LobbyViewBehavior.h"

namespace App {

class CategoriesView;

class LobbyMachinesView : public LobbyViewBehavior {
public:
    void SetActivePanel(LobbyType type);

    Ref<CategoriesView> Categories;
    Ref<SceneObject> DistanceTransform; // tiles further from the middle than this draw nothing
    LobbyType ActiveLobbyType = LobbyType::Tavrens;

private:
    std::vector<Ref<SceneObject>> _panels; // by LobbyType
};

}
