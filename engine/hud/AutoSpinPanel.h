// The choice of automatic spins, which slides open from behind a mask, and the number of those that are left.
#pragma once

#include "engine/hud/AutoSpinTextToSprite.h"

namespace KVR::SlotEngine::Client {

// How the number that is left is shown: as "AUTO SPIN 25", or alone in a frame.
NAMED_ENUM(PanelStyle, DEFAULT, POPUP)

class AutoSpinPanel : public Component {
protected:
    void Awake() override;
    void Update() override;

private:
    enum class PanelStates { INACTIVE, SHOWING, HIDING };

    template <class S, class F>
    void ListenInOwnMode(F method);
    void Open();
    void Close();
    void SetActiveAndEnabled(bool active);
    void OnTapBeside();
    void OnAutoSpinButtonPressed(int count);
    Routine StartWhenClosed(int count);
    void OnCounterUpdate(int count);
    void ShowCount(int count);

    PanelStyle panelStyle = PanelStyle::DEFAULT;
    Ref<SceneObject> autoSpinMask, endMaskPosition, maskedObjects;
    Ref<SceneObject> autoSpinCountPanel, autoSpinLabels; // may be absent, like the text
    Ref<Text> autoSpinCountText;
    float fRevealSpeed = 4; // units a second
    PanelStates panelState = PanelStates::SHOWING;
    float startingMaskPos = 0;
};

}
