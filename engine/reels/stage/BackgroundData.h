// On what holds a mode's backgrounds: measures how much of each must stay visible, which their colliders mark.
#pragma once

#include "engine/reels/stage/SafeAreaFit.h"
#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class BackgroundData : public Component {
public:
    // Of all backgrounds of the mode, in this object tree.
    static BackgroundToSafeAreas SafeAreasOf(const SceneObject& machine, const std::string& mode);

protected:
    void Awake() override;

private:
    BackgroundToSafeAreas backgroundToSafeAreas;
};

// On an object with a picture "Frame": fits it into the safe area of its mode's background.
class ScalerByBackgroundData : public Component {
protected:
    void Awake() override;
    void OnEnable() override { Fit(); }

private:
    void Fit();
    const SceneObject& Frame();

    ObjectToParent _anchorParentPair;
    bool _isLevelLoaded = false;
};

}
