// The machine that a level has opened: over the reels with a button that leads there, or as a part of the popup.
#pragma once

#include "app/machine/ISlotMachineManager.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/net/models/LobbyData.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Clock.h"
#include "runtime/ui/Button.h"

namespace App {

class MachineUnlockToaster : public Component {
public:
    void Init(MachinePtr machine, bool isToaster);
    void ShowAnimation(bool showsButton);
    void GoToMachine();
    bool IsOver() const { return Time::Now() >= _end; }

private:
    void Update() override;
    void OnDisable() override;

    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<PreventMachineExitService> _preventMachineExitService;

    Ref<Animator> _animator;
    Ref<Image> _icon;
    Ref<Button> _goToMachineButton;

    MachinePtr _machine;
    bool _isToaster = false;
    double _end = 0;
    Owner _pendingShow;
};

}
