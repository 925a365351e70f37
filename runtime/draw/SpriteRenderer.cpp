/*
 * Draws a sprite by the cheapest way that fits. Without a size of its own, or with one but neither
 * tiling nor sliced borders, the picture is a single quad written by DrawPlain. Otherwise Draw
 * fills a SpriteShape and leaves the cutting to DrawTiled or DrawSliced.
 */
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
    bool stretched = _size != Vec2{};
    // Tiling without a set size also goes the plain way, since the area then holds exactly one
    // tile.
    if (!stretched || (!_tiled && !_sprite->IsSliced())) return DrawPlain(list);
    SpriteShape shape{.toWorld = Object().ToWorld(),
                      .area = LocalBounds(),
                      .pixel = 1 / PixelsPerUnit,
                      .color = _color * list.tint,
                      .effect = _effect,
                      .effectAmount = _effectAmount,
                      .flipX = _flipX,
                      .flipY = _flipY};
    if (_tiled)
        DrawTiled(list, *_sprite, shape);
    else
        DrawSliced(list, *_sprite, shape);
}

// Most of what is on the screen comes this way.
void SpriteRenderer::DrawPlain(DrawList& list) {
    const Sprite& sprite = *_sprite;
    const Affine& m = Object().ToWorld();
    Vec2 size = _size == Vec2{} ? sprite.size * (1 / PixelsPerUnit) : _size, corner = -(size * sprite.pivot);
    // The matrix columns scaled by the size are the quad's sides, so one transformed corner and a
    // few additions give all four.
    Vec2 across{m.a * size.x, m.b * size.x}, up{m.c * size.y, m.d * size.y};
    Vec2 from = m.Apply(corner), to = from + up;
    float left = sprite.uvMin.x, right = sprite.uvMax.x, top = sprite.uvMin.y, bottom = sprite.uvMax.y;
    // Flipping swaps texture coordinates and leaves the positions alone, so the bounds stay the
    // same even with a pivot off centre.
    if (_flipX) std::swap(left, right);
    if (_flipY) std::swap(top, bottom);
    uint32_t color = PackColor(_color * list.tint);
    Vertex* out = list.Quads({sprite.texture.get(), _effect}, 1).data();
    // Corners run lower left, lower right, upper right, upper left. The lower ones take the larger
    // v, because v grows downwards in the page.
    out[0] = {from.x, from.y, left, bottom, color, _effectAmount};
    out[1] = {from.x + across.x, from.y + across.y, right, bottom, color, _effectAmount};
    out[2] = {to.x + across.x, to.y + across.y, right, top, color, _effectAmount};
    out[3] = {to.x, to.y, left, top, color, _effectAmount};
}

EXPOSE(SpriteRenderer, Drawable, _sprite, _size, _flipX, _flipY, _tiled)

}
