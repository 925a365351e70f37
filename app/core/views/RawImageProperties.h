// How an image lay before a popup's template changed it.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Assets.h"
#include "runtime/core/Math.h"

namespace App {

struct RawImageProperties {
    Vec2 SizeDelta, AnchorMin, AnchorMax;
    Asset<Runtime::Texture> Texture;
};

}
