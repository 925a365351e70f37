// A picture in the world.
#pragma once

#include "runtime/draw/Drawable.h"
#include "runtime/draw/Sprite.h"

namespace Runtime {

class SpriteRenderer : public Drawable {
public:
    const std::shared_ptr<Sprite>& GetSprite() const { return _sprite; }
    void SetSprite(std::shared_ptr<Sprite> sprite) { _sprite = std::move(sprite); }
    // World units before the object's scale. {0, 0}: the sprite's own size. Otherwise the sprite is stretched, its
    // sliced parts keeping their size, or tiled.
    Vec2 Size() const { return _size == Vec2{} ? NativeSize() : _size; }
    void SetSize(Vec2 size) { _size = size; }
    Vec2 NativeSize() const { return _sprite ? _sprite->size / PixelsPerUnit : Vec2{}; }

    Box LocalBounds() const override;

protected:
    void Draw(DrawList& list) override;

    std::shared_ptr<Sprite> _sprite;
    Vec2 _size;
    bool _flipX = false, _flipY = false, _tiled = false;

private:
    void DrawPlain(DrawList& list);
};

}
