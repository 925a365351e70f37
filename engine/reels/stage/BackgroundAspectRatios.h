// The shapes of a machine's backgrounds, to find the best one for a screen.
#pragma once

#include "runtime/core/SceneObject.h"
#include "runtime/data/OrderedMap.h"

#include <map>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

using Backgrounds = OrderedMap<std::string, Ref<SceneObject>>; // by name

class BackgroundAspectRatios {
public:
    struct BackgroundAspectRatio {
        std::string backgroundName;
        Vec2 size; // world units

        float AspectRatio() const { return size.x / size.y; }
    };

    void Initialize(const std::map<std::string, Backgrounds>& spinModeToBackgrounds);
    // In world units. "" when the mode has none.
    std::string FindClosestBackground(Vec2 screen, const std::string& mode) const;

private:
    std::map<std::string, std::vector<BackgroundAspectRatio>> spinModeToDeviceBackground;
};

}
