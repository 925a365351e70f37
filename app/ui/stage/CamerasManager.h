// The app's cameras, for its whole life. What lies above what: content/kit/layers.json.
#pragma once

#include "app/ui/stage/LastingView.h"
#include "runtime/draw/Camera.h"

namespace App {

class CamerasView : public Component {
public:
    Ref<Camera> MainCamera; // the lobby's and the machine's
    Ref<Camera> ScreenCamera, UiCamera, UiVfxCamera, HighestOrderCamera;
};

class CamerasManager : public IInitializable, public Owner {
public:
    void Initialize() override;

    LastingView<CamerasView> View;
};

}
