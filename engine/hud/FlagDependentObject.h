// Shows some objects while a flag of the game is on and others while it is off, and how many spins are left of it.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/text/Text.h"

#include <optional>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class FlagDependentObject : public Component {
public:
    std::string flagName;
    bool currentState = false;
    int currentSpins = 0;

protected:
    void Update() override;

private:
    Ref<Text> remainingSpinsCounter; // may be absent
    std::vector<Ref<SceneObject>> objectsWhenFlagOn, objectsWhenFlagOff;
    bool lastState = false;
    std::optional<int> lastSpins; // none before the first frame
};

}
