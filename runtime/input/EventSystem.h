// Switches pointer events on and off: without any in the game they are on, otherwise while one is enabled.
#pragma once

#include "runtime/core/Component.h"

namespace Runtime {

class EventSystem : public Component {
public:
    static EventSystem* Current(); // the one that was enabled first, or none

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
};

}
