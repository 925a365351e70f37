// The camera that shows the machine: the app's, or else the one that carries this component.
#pragma once

#include "runtime/draw/Camera.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class GameCamera : public Component {
public:
    static Camera* GetCamera();            // may be none
    static void SetCamera(Camera* camera); // none: the built-in one again
    // Whether the built-in camera is switched on when a machine is loaded.
    static void SetAutomaticActivation(bool autoActivate);

protected:
    void Awake() override;

private:
    void OnLevelLoaded();
};

}
