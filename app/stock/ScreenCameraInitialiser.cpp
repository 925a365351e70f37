#include "app/ui/stage/CamerasManager.h"
#include "runtime/ui/Canvas.h"

namespace App {

// Gives every canvas below it to the camera of the screens.
class ScreenCameraInitialiser : public Component {
    void Start() override {
        for (Canvas* canvas : Object().GetAllInChildren<Canvas>(true))
            canvas->SetCamera(_camerasManager->View->ScreenCamera.Get());
    }

    Injected<CamerasManager> _camerasManager;
};

EXPOSE(ScreenCameraInitialiser, Component)

}
