// A sprite as quads: whole, stretched with its corners kept, or repeated. For sprite renderers and UI images.
#pragma once

#include "runtime/draw/DrawList.h"
#include "runtime/draw/Sprite.h"

namespace Runtime {

// `area` is where it goes in local units; `pixel` is the size of a reference pixel there (1 on a canvas, 1 /
// PixelsPerUnit in the world), for the parts that keep their size.
struct SpriteShape {
    const Affine& toWorld;
    Box area;
    float pixel = 1;
    Color color;
    Effect effect = Effect::Normal;
    float effectAmount = 0;
    bool flipX = false, flipY = false;
};
void DrawWhole(DrawList& list, const Sprite& sprite, const SpriteShape& shape);
// The middle is left out on request, for frames.
void DrawSliced(DrawList& list, const Sprite& sprite, const SpriteShape& shape, bool middle = true);
void DrawTiled(DrawList& list, const Sprite& sprite, const SpriteShape& shape);

}
