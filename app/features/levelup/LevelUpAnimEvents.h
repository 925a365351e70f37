// What the animations of a new level call.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Subject.h"

namespace App {

class LevelUpAnimEvents : public Component {
public:
    static inline Subject<> OnFinishedLevelUp;

    void CheckNextLevelUp();
    // Clips may call these, to no effect.
    void StopToaster() {}
    void ResetPlayStates() {}
    void ShowToasterAnim() {}
    void UnlockMachineAnim() {}
    void PopupClose() {}
    void ShowOriginalAssets() {}
    void PlayClosePopupSound() {}
    void ClosePopup() {}
};

}
