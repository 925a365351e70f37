/*
 * Makes popups wait for the end of a spin while the player is in a machine. Entering a machine
 * installs a presenter that queues them with the interrupt service; leaving it or disposing brings
 * back the default one.
 */
#include "app/net/interrupts/SlotMachinePopupInterruptService.h"

#include "app/ui/popups/Popup.h"

namespace App {

void SlotMachinePopupInterruptService::Initialize() {
    _slotMachineManager->IsInMachine().Subscribe(*this, [this](bool isInMachine) {
        if (isInMachine)
            _popupManager->SetPresenter(Bound(*this, &SlotMachinePopupInterruptService::InterruptedPopupPresenter));
        else
            _popupManager->SetDefaultPresenter();
    });
}

void SlotMachinePopupInterruptService::Dispose() {
    if (_popupManager) _popupManager->SetDefaultPresenter();
}

void SlotMachinePopupInterruptService::InterruptedPopupPresenter(Popup& popup, std::function<void()> show) {
    if (popup.CanInterruptSpin()) return show();
    auto isHidden = std::make_shared<bool>(false); // some stay, to be shown again
    popup.OnHide.Subscribe(popup, [isHidden] { *isHidden = true; });
    // Holds no ownership of the popup, which may be destroyed while it waits.
    auto isGone = [isHidden, alive = Ref<Popup>(&popup)] { return !alive || *isHidden; };
    _interruptService->RunEventWhenSlotEngineIdle(
        [isGone, show] {
            // A popup that has gone in the meantime is not shown, and the same test lets the queue
            // move on.
            if (!isGone()) show();
        },
        isGone);
}

}
