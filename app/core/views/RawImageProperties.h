// How an image lay before a popup's template changed it.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Assets.h"
#include "runtime/core/SceneObject.h"
#include "runtime/draw/Sprite.h"

namespace App {

struct RawImageProperties {
    RectLayout Rect;
    Asset<Runtime::Sprite> Sprite;
};

}
