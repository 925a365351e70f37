// The tray that pops up over a machine between its spins.
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/royalchests/RoyalChestsTrayController.h"
#include "app/ui/stage/Turns.h"

namespace App {

class SlotEngineController;

class RoyalChestsMachineTrayController : public RoyalChestsTrayController, public IInitializable {
public:
    void Initialize() override;
    // Pop sets _isViewUp at its end, so a second tap during the movement asks for the same
    // direction again and is ignored.
    void ToggleTrayIfNotSpinning() { PopTrayIfNotSpinning(!_isViewUp); }

private:
    void OnMachineOpened(bool isOpen);
    void LoadView();
    void SetupBehavior();
    void ProcessMachineClosed();
    void PopTrayIfNotSpinning(bool up);
    void Pop(bool up);

    Injected<Container> _container;
    Injected<SlotEngineController> _slotEngineController;
    Injected<Turns> _turns;
    Injected<IPlayerProfileManager> _profile;
    Ref<RoyalChestsMachineTrayContainerView> _containerView;
    // Kept beside its container view because the win popup may have taken it out of there.
    Ref<RoyalChestsMachineTrayView> _view;
    // During a pop _isInPopAnimation is true and _isViewUp still tells the old position.
    bool _isViewUp = false, _isInPopAnimation = false;
};

}
