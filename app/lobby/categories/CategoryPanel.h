// A category's strip of tiles in its scroll view, after the promo boxes.
#pragma once

#include "app/lobby/tiles/SEMachinesContainer.h"
#include "runtime/ui/ScrollView.h"

namespace App {

class CategoryHandler;

class CategoryPanel : public Component {
public:
    void Init(const LobbyData& data, std::shared_ptr<CategoryHandler> handler);
    CategoryHandler* Handler() const { return _handler.get(); } // none for a category without tiles
    void SetActive(bool active) { Object().SetActive(active); }
    // Until the tile is in the screen's middle, the strip is at its end, or a finger takes over.
    void ScrollToMachine(const Component& tile);

    Ref<SEMachinesContainer> SeMachinesContainer;
    Ref<SceneObject> PromosContainer; // hidden, except in the first category

protected:
    void OnDestroy() override { _handler.reset(); }

private:
    Routine ScrollTo(Ref<const SceneObject> tile);

    Ref<ScrollView> _scrollRect;
    std::shared_ptr<CategoryHandler> _handler;
    RoutineHandle _scrolling;
};

}
