// The player's face: one of the game's own, or their Facebook picture.
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/streams/Container.h"
#include "runtime/ui/Image.h"

namespace App {

class AvatarPicture : public Component {
public:
    void SetUserImage(int avatar); // what cannot be loaded leaves it as it was

private:
    void Choose(bool downloaded);

    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IImageDownloadManager> _imageDownloadManager;

    Ref<Image> _image, _rawImage; // the second one lies in a round mask
    Owner _load;
};

}
