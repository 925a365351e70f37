/*
 * Shows the player's picture through one of two images, a raw one for the network and a plain one
 * for the game's own faces, and grays both with the button.
 */
#include "app/lobby/tophud/ProfilePhoto.h"

#include "app/ui/images/GuestFace.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(ProfilePhoto, HudButton, _image, _rawImage)

// The player's page would tell what a round wins.
ProfilePhoto::ProfilePhoto() {
    _disabledInProviders = _disabledInRounds = true;
}

void ProfilePhoto::Init(const std::string& source) {
    // An empty source leaves the present picture.
    if (source.empty()) return;
    // An avatar still loading could otherwise arrive over the newer choice.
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

// Off, the picture is gray, as the buttons beside it.
void ProfilePhoto::SetInteractable(bool interactable) {
    HudButton::SetInteractable(interactable);
    // Asks the button and not the argument, since the base class may have refused it.
    for (auto& picture : {_image, _rawImage})
        picture->SetEffect(_button->IsInteractable() ? Effect::Normal : Effect::Gray);
}

}
