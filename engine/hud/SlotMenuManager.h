// Shows and hides the machine's menu and the button that opens it. The paytable takes its place for a while.
#pragma once

#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class SlotMenuManager : public Component {
protected:
    void Awake() override;

private:
    void ShowMenu(bool show);

    Ref<SceneObject> slotMenuPanel, openMenuButton; // either may be absent
};

}
