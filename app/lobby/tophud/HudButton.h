// A button of the bars and rails. It rests while the player may not leave the machine.
#pragma once

#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/IStateManager.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"
#include "runtime/ui/Button.h"

namespace App {

class HudButton : public Component {
public:
    virtual void SetActive(bool active) { Object().SetActive(active); }
    virtual void SetInteractable(bool interactable);
    void SetButtonEnable(bool enabled) { _button->SetEnabled(enabled); } // off: it looks as always and does nothing

    Command<> OnClick;

protected:
    void Awake() override; // overrides call it

    Ref<Button> _button;
    bool _disabledInProviders = false;
    bool _disabledInRounds = false;  // also between free spins, for what waits until the round ends
    bool _disabledUntilRest = false; // also while a win is celebrated, for what comes after that
    Injected<SlotEngineController> _slotEngineController;

private:
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<PreventMachineExitService> _preventMachineExitService;
    Injected<IStateManager> _stateManager;
};

}
