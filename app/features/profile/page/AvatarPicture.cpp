/*
 * Switches between a downloaded Facebook picture and a guest face drawn by number.
 */
#include "app/features/profile/page/AvatarPicture.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/ui/images/GuestFace.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(AvatarPicture, Component, _image, _rawImage)

void AvatarPicture::SetUserImage(int avatar) {
    // Whatever an earlier guest face tied to _load ends first, even when the return below leaves
    // the picture unchanged.
    _load.EndOwned();
    if (avatar == IPlayerProfileManager::FacebookAvatar) {
        const std::string& link = _playerProfileManager->FBImage.Value();
        if (link.empty() || !PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedToFacebook)) return;
        Choose(true);
        return _imageDownloadManager->LoadImage(
            link, _rawImage, [](const std::string&) {}, true);
    }
    Choose(false);
    ShowGuestFace(*_image, std::to_string(avatar), _load);
}

void AvatarPicture::Choose(bool downloaded) {
    // The raw image's parent is switched, so its round mask goes with it.
    _rawImage->Object().Parent()->SetActive(downloaded);
    _image->SetEnabled(!downloaded);
}

}
