// The player's picture in the top bar: one of the game's own, or one from the network.
#pragma once

#include "app/machine/ISlotMachineManager.h"
#include "app/machine/state/IStateManager.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/ui/Button.h"

namespace App {

class ProfilePhoto : public Component {
public:
    void Init(const std::string& source); // an address, or the number of an avatar
    void SetRawImage(bool isFromNetwork);
    void SetInteractable(bool interactable);

    Command<> OnClick;

protected:
    void Awake() override;
    void Start() override;

private:
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IStateManager> _stateManager;
    Injected<PreventMachineExitService> _preventMachineExitService;

    Ref<Image> _image, _rawImage; // the second one lies in a round mask
    Ref<Button> _button;
    Owner _avatarLoad;
};

}
