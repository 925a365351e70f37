#include "app/lobby/tophud/ProfilePhoto.h"

#include "app/ui/images/GuestFace.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(ProfilePhoto, Component, _image, _rawImage, _button)

void ProfilePhoto::Awake() {
    const Property<bool>& canExit = _preventMachineExitService->CanExitMachine;
    auto refresh = [this, &canExit] { SetInteractable(canExit.Value()); };
    canExit.Subscribe(*this, refresh);
    _stateManager->GameCurrentState().Subscribe(*this, refresh);
    _slotMachineManager->IsGamePlaying().Subscribe(*this, refresh);
}

void ProfilePhoto::Start() {
    _button->onClick.Add(*this, [this] { OnClick.Execute(); });
}

void ProfilePhoto::Init(const std::string& source) {
    if (source.empty()) return;
    _avatarLoad.EndOwned();
    const bool isFromNetwork = source.find("http") != std::string::npos;
    SetRawImage(isFromNetwork);
    if (isFromNetwork) return _imageDownloadManager->LoadImage(source, _rawImage, [](const std::string&) {});
    ShowGuestFace(*_image, source, _avatarLoad);
}

void ProfilePhoto::SetRawImage(bool isFromNetwork) {
    _rawImage->Object().Parent()->SetActive(isFromNetwork);
    _image->SetEnabled(!isFromNetwork);
}

// The player's page would tell what a round wins. The picture is gray then, as the buttons beside it.
void ProfilePhoto::SetInteractable(bool interactable) {
    const bool isInProvider = _stateManager->GameCurrentState().Value() == GameState::ProviderMachine;
    const bool isOn = interactable && !isInProvider && !_slotMachineManager->IsGamePlaying().Value();
    _button->SetInteractable(isOn);
    for (auto& picture : {_image, _rawImage})
        picture->SetEffect(isOn ? Effect::Normal : Effect::Gray);
}

}
