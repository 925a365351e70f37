// What lies behind the lobby: its own picture, and over that the one the server names, if it does.
#pragma once

#include "app/features/ftue/IFtueManager.h"
#include "app/lobby/scene/LobbyViewBehavior.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/data/ClientConfigDataManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/ui/Image.h"

namespace App {

class BackgroundView : public LobbyViewBehavior {
public:
    void SetDynamicBg();

protected:
    void Start() override;

private:
    void UpdateCover() { _cover->SetEnabled(_ftueManager->IsActive()); }

    Injected<IStateManager> _stateManager;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<IFtueManager> _ftueManager;
    Injected<IClientConfigDataManager> _clientConfigDataManager;

    Ref<Image> _image; // clear until the server's picture is there
    Ref<Image> _cover;
    bool _handleDynamicBackground = false;
};

}
