// Where full screens appear, above the scene and below the popups. It survives scenes.
#pragma once

#include "app/Runtime.h"
#include "runtime/ui/Image.h"

namespace App {

class ScreensView : public Component {
public:
    Ref<SceneObject> Container; // of the frames
};

// Each screen comes in a frame of its own, on a canvas or in the world.
class ScreenFrame : public Component {
public:
    void SetTintColor(Color color) const {
        if (_screenBlockingTint) _screenBlockingTint->SetColor(color);
    }

    Ref<SceneObject> Container;

private:
    Ref<Image> _screenBlockingTint; // keeps what is behind the screen from being seen and touched
};

}
