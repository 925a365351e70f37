// Inside a machine, popups wait for the end of the spin, unless they can interrupt one.
#pragma once

#include "app/machine/ISlotMachineManager.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/streams/Container.h"

namespace App {

class SlotMachinePopupInterruptService : public IInitializable, public IDisposable, public Owner {
public:
    void Initialize() override;
    void Dispose() override;

private:
    void InterruptedPopupPresenter(Popup& popup, std::function<void()> show);

    std::vector<Ref<Popup>> _waiting;
    Injected<ISlotMachineInterruptService> _interruptService;
    Injected<IPopupManager> _popupManager;
    Injected<ISlotMachineManager> _slotMachineManager;
};

}
