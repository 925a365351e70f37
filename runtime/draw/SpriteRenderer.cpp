#include "runtime/draw/SpriteRenderer.h"

#include "runtime/draw/SpriteShapes.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

Box SpriteRenderer::LocalBounds() const {
    if (!_sprite) return {};
    Vec2 size = Size();
    return Box::FromSize(-(size * _sprite->pivot), size);
}

void SpriteRenderer::Draw(DrawList& list) {
    if (!_sprite) return;
    SpriteShape shape{Object().ToWorld(),
                      LocalBounds(),
                      1 / PixelsPerUnit,
                      _color * list.tint,
                      _effect,
                      _effectAmount,
                      _flipX,
                      _flipY};
    bool stretched = _size != Vec2{};
    if (stretched && _tiled)
        DrawTiled(list, *_sprite, shape);
    else if (stretched && _sprite->IsSliced())
        DrawSliced(list, *_sprite, shape);
    else
        DrawWhole(list, *_sprite, shape);
}

EXPOSE(SpriteRenderer, Drawable, _sprite, _size, _flipX, _flipY, _tiled)

}
