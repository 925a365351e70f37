// The base of the lobby's views, which come and go with the game's state.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

class LobbyViewBehavior : public Component {
public:
    virtual void SetActive(bool active) { Object().SetActive(active); }
    virtual void SetVisible(bool visible); // at once; ends a fade that is under way
    virtual void SetCanvasAlpha(float alpha) { _canvasGroup->SetAlpha(alpha); }

protected:
    Ref<CanvasGroup> _canvasGroup;
    float _showHideTime = 0.25f;
};

}
