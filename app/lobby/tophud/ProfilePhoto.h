// The player's picture in the top bar: one of the game's own, or one from the network.
#pragma once

#include "app/lobby/tophud/HudButton.h"
#include "app/ui/images/IImageDownloadManager.h"

namespace App {

class ProfilePhoto : public HudButton {
public:
    ProfilePhoto();
    void Init(const std::string& source); // an address, or the number of an avatar
    void SetRawImage(bool isFromNetwork);
    void SetInteractable(bool interactable) override;

private:
    Injected<IImageDownloadManager> _imageDownloadManager;

    Ref<Image> _image, _rawImage; // the second one lies in a round mask
    Owner _avatarLoad;
};

}
