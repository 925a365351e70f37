#include "app/lobby/tophud/ProfilePhoto.h"

#include "app/ui/images/GuestFace.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(ProfilePhoto, Component, _image, _rawImage, _button)

void ProfilePhoto::Awake() {
    const Property<bool>& canExit = _preventMachineExitService->CanExitMachine;
    canExit.Subscribe(*this, &ProfilePhoto::SetInteractable);
    _stateManager->GameCurrentState().Subscribe(*this, [this, &canExit] { SetInteractable(canExit.Value()); });
}

void ProfilePhoto::Start() {
    _button->onClick.Add(*this, [this] { OnClick.Execute(); });
    _slotMachineManager->IsGamePlaying().Subscribe(*this, [this](bool plays) { _button->SetInteractable(!plays); });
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

void ProfilePhoto::SetInteractable(bool interactable) {
    _button->SetInteractable(interactable && _stateManager->GameCurrentState().Value() != GameState::ProviderMachine);
}

}
