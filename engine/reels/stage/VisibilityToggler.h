// Lets the app show and hide groups of a machine's objects by name, or stop drawing them.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/text/Text.h"

#include <map>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

// Says which group its object belongs to.
class VisibilityId : public Component {
public:
    std::string visibilityId;
};

class VisibilityToggler : public Component {
protected:
    void Awake() override;

private:
    void OnLevelLoaded();
    void SetActive(const std::string& visibilityId, bool active);
    void SetRendererEnabled(const std::string& visibilityId, bool enabled);

    std::map<std::string, std::vector<Ref<SceneObject>>> idToObjects;
};

// Shows the average frame rate since it started.
class FPSRate : public Component {
protected:
    void Update() override;

private:
    Ref<Text> fpsDisplay;
    float fpsTotal = 0;
    int framesPassed = 0;
};

}
