/*
 * Announces a newly opened machine, either as a toaster with a button or as part of a popup. Init
 * starts a delay and the loading of the icon side by side, both owned by _pendingShow, so that
 * disabling the object or another Init drops them together. While the button is active, Update
 * keeps its state in line with whether the player may leave the current machine.
 */
#include "app/features/levelup/MachineUnlockToaster.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(MachineUnlockToaster, Component, _animator, _icon, _goToMachineButton, GoToMachine)
ANIMATION_NEEDS(MachineUnlockToaster, "_animator", State("New_Machine_Popup"), State("New_Machine_Toaster"))

namespace {

constexpr double ShowDelay = 1.5;
constexpr float FadeSeconds = 0.05f;

std::string_view StateOf(bool isToaster) {
    return isToaster ? "New_Machine_Toaster" : "New_Machine_Popup";
}

}

// The machine must not be null, as its icon path is read here.
void MachineUnlockToaster::Init(MachinePtr machine, bool isToaster) {
    _machine = std::move(machine);
    _isToaster = isToaster;
    // The end is reckoned in advance from the delay and the clip's length: a clip of 2 s is over
    // 3.5 s after Init.
    _end = Time::Now() + ShowDelay + _animator->ClipLength(StateOf(isToaster));
    // Must come before the new delay and load are added, or it would end those too. It keeps an
    // earlier machine's icon from arriving late.
    _pendingShow.EndOwned();
    After(_pendingShow, ShowDelay, [this] { ShowAnimation(true); });
    Assets::Load<Sprite>(_machine->SmallIconAddressablesPath()).Then(_pendingShow, [this](const Asset<Sprite>& icon) {
        _icon->SetSprite(icon);
    });
}

void MachineUnlockToaster::ShowAnimation(bool showsButton) {
    // The popup form has no use for the button, whatever the caller asks.
    _goToMachineButton->Object().SetActive(_isToaster && showsButton);
    _animator->CrossFade(StateOf(_isToaster), FadeSeconds);
}

void MachineUnlockToaster::GoToMachine() {
    _animator->Rebind();
    _slotMachineManager->StartMachine(_machine);
}

// It leads out of the machine, as the way home does.
void MachineUnlockToaster::Update() {
    if (!_goToMachineButton->IsActiveAndEnabled()) return;
    const bool mayLeave =
        _preventMachineExitService->CanExitMachine.Value() && !_slotMachineManager->IsGamePlaying().Value();
    // Set on a change only, not at every update.
    if (mayLeave != _goToMachineButton->IsInteractable()) _goToMachineButton->SetInteractable(mayLeave);
}

void MachineUnlockToaster::OnDisable() {
    _pendingShow.EndOwned();
}

}
