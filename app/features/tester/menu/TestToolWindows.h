// The windows of the tester's menu, on its root.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"

namespace App {

class TestToolWindows : public Component {
public:
    Ref<SceneObject> SimulateResponseWindow, MiniGameTriggerWindow, WotMissedDaysWindow,
        RoyalChestsGetChestByTypeWindow, UpdateUserDataWindow, UserSegmentsWindow, ToggleTesterWindow,
        GoldRushSkipToEnd, Leaderboards, JackpotPopupsWindow, UpdateWabWtbTestToolWindow, EconomyDataWindow;
};

}
