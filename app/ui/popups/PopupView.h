// Where all popups appear, with the one dimmer behind them. It survives scenes.
#pragma once

#include "app/Runtime.h"
#include "runtime/draw/Camera.h"
#include "runtime/ui/Image.h"

namespace App {

class PopupView : public Component {
public:
    void SetCameraToObject(SceneObject& object) const; // to its first canvas
    void MoveDimmerBehind(SceneObject& popup) const;

    Ref<Runtime::Camera> Camera, CameraVfx;
    Ref<SceneObject> Container;
    Ref<Image> Dimmer;
};

}
