// Gives the canvas on or below its object one of the app's cameras, which then draws it whatever its layer.
#pragma once

#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/CamerasManager.h"

namespace App {

class CanvasCameraSetter : public Component {
public:
    Runtime::Camera* Camera() const; // of the first flag that is set

private:
    void Start() override;
    Routine SetCamera();

    bool UICam = false, UICamVFX = false, ScreensCam = false, PopupsCam = false, HighestOrder = false;
    Injected<CamerasManager> _camerasManager;
    Injected<IPopupsCamera> _popupsCamera;
};

}
