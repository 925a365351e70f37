// What of a new level is seen over the machine. It is hidden together with that.
#pragma once

#include "app/features/levelup/LevelUpToaster.h"
#include "app/features/levelup/MachineUnlockToaster.h"

namespace App {

struct ILevelUpController;

class LevelUpView : public Component {
public:
    Ref<LevelUpToaster> Toaster;
    Ref<App::MachineUnlockToaster> MachineUnlockToaster;
    Subject<> OnHidden;

private:
    void Awake() override;
    void OnEnable() override { ProfileAnimator->SetTrigger("StartProfileAnim"); }
    void OnDisable() override;

    Injected<ILevelUpController> _controller;
    Ref<Animator> ProfileAnimator;
};

struct ILevelUpController {
    virtual ~ILevelUpController() = default;
    Property<Ref<LevelUpView>> View; // none until its place is filled
};

}
