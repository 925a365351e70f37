/*
 * Makes popups inside a machine wait for the end of a spin by replacing the popup manager's
 * presenter on entry and restoring the default on leaving. A popup that can interrupt a spin is
 * shown at once. The others stand in _waiting until their turn comes or they are hidden, whichever
 * is first.
 */
#include "app/machine/interrupts/SlotMachinePopupInterruptService.h"

#include "app/core/start/Services.h"
#include "app/ui/popups/Popup.h"

namespace App {

REGISTER_SERVICE(Lobby, SlotMachinePopupInterruptService)

void SlotMachinePopupInterruptService::Initialize() {
    _slotMachineManager->IsInMachine().Subscribe(*this, [this](bool isInMachine) {
        if (isInMachine)
            _popupManager->SetPresenter(Bound(*this, &SlotMachinePopupInterruptService::InterruptedPopupPresenter));
        else
            _popupManager->SetDefaultPresenter();
    });
}

void SlotMachinePopupInterruptService::Dispose() {
    if (!_popupManager) return; // the app ends
    _popupManager->SetDefaultPresenter();
    // The list is emptied before the loop, since hiding a popup calls endWait, which erases from
    // _waiting.
    for (auto& popup : std::exchange(_waiting, {}))
        if (popup) popup->Hide(); // its turn will never come
}

void SlotMachinePopupInterruptService::InterruptedPopupPresenter(Popup& popup, std::function<void()> show) {
    if (popup.CanInterruptSpin()) return show();
    auto isHidden = std::make_shared<bool>(false); // some stay, to be shown again
    const std::function<void()> endWait = Bound(*this, [this, waits = Ref(&popup)] { std::erase(_waiting, waits); });
    popup.OnHide.Subscribe(popup, [isHidden, endWait] {
        *isHidden = true;
        endWait();
    });
    // A popup that was destroyed counts as gone too, so it cannot block the queue.
    auto isGone = [isHidden, alive = Ref(&popup)] { return !alive || *isHidden; };
    _waiting.emplace_back(&popup);
    _interruptService->RunEventWhenSlotEngineIdle(
        popup.Class().Name(),
        [isGone, endWait, show] {
            // Struck off before it is shown, so that Dispose hides only those still waiting.
            endWait();
            if (!isGone()) show();
        },
        isGone);
}

}
