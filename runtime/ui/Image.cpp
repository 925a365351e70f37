/*
 * Draws a sprite, or a plain area without one, into a canvas rectangle. Draw takes its area from
 * LocalBounds, which shrinks it where the aspect is kept, and its picture from Shown, where an
 * override comes before the image's own sprite. Full images go on to the shared shape functions.
 * Partly filled ones become a shorter sliced shape, one quad or a fan of triangles, depending on
 * the sprite and the fill method.
 */
#include "runtime/ui/Image.h"

#include "runtime/draw/SpriteShapes.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

namespace {

constexpr int TurnSteps = 8; // a corner or an edge's middle each, from the top clockwise

// The point of a rectangle's edge that lies in this direction; 0 to 1 is one turn clockwise from the top.
Vec2 EdgePoint(float turn) {
    const float angle = turn * 2 * Pi;
    const Vec2 direction{std::sin(angle), std::cos(angle)};
    // Dividing by the longer side moves the point from the circle out to the square: an eighth of
    // a turn is (0.71, 0.71), becomes (1, 1) and ends as the corner (1, 1) after halving and
    // shifting.
    const float longest = std::max(std::abs(direction.x), std::abs(direction.y));
    return direction / longest * 0.5f + Vec2{0.5f, 0.5f};
}

}

void Image::SetNativeSize() {
    if (_sprite) Object().SetSize(_sprite->size);
}

Box Image::LocalBounds() const {
    Box area = Object().LocalRect();
    const Sprite* sprite = Shown().get();
    if (!_keepAspect || !sprite || sprite->size.x <= 0 || sprite->size.y <= 0) return area;
    // The smaller scale lets the whole picture fit: 200 by 100 in an area of 100 by 100 gets 0.5
    // and is 100 by 50, centred.
    const float scale = std::min(area.Width() / sprite->size.x, area.Height() / sprite->size.y);
    return Box::Around(area.Center(), sprite->size * scale);
}

void Image::Draw(DrawList& list) {
    if (_color.a <= 0 && _effect == Effect::Normal) return; // it is there to be touched
    const SpriteShape shape{.toWorld = Object().ToWorld(),
                            .area = LocalBounds(),
                            .color = _color * list.tint,
                            .effect = _effect,
                            .effectAmount = _effectAmount};
    static const Sprite Plain;
    const Sprite& sprite = Shown() ? *Shown() : Plain;

    // Tiling counts only here; a partly filled image ignores it.
    if (_fill == FillMethod::None || _amount >= 1) {
        if (_tiled) return DrawTiled(list, sprite, shape);
        if (sprite.IsSliced()) return DrawSliced(list, sprite, shape, _middle);
        return DrawWhole(list, sprite, shape);
    }
    if (_amount <= 0) return;

    // Texture coordinates run against y, so the lower edge takes uvMax.y.
    auto vertexAt = [&](Vec2 part) { // of the picture, from the lower left
        const Vec2 place = shape.toWorld.Apply(shape.area.min + shape.area.Size() * part);
        return Vertex{place.x,
                      place.y,
                      Lerp(sprite.uvMin.x, sprite.uvMax.x, part.x),
                      Lerp(sprite.uvMax.y, sprite.uvMin.y, part.y),
                      PackColor(shape.color),
                      shape.effectAmount};
    };
    const DrawState state{sprite.texture.get(), shape.effect};
    if (_fill != FillMethod::Turn && _fill != FillMethod::TurnBack) {
        float amount = _amount;
        if (sprite.IsSliced()) { // a bar's ends stay round, so its filling is as long as thick at least
            const Vec2 size = shape.area.Size();
            const bool isLevel = _fill == FillMethod::Right || _fill == FillMethod::Left;
            // A level bar of 200 by 20 is drawn at 0.1 at least, even when filled to 0.05. Since
            // _amount is below 1 here, the bounds of the clamp are in order.
            amount = std::clamp(isLevel ? size.y / size.x : size.x / size.y, _amount, 1.0f);
        }
        Vec2 from{0, 0}, to{1, 1};
        if (_fill == FillMethod::Right) to.x = amount;
        if (_fill == FillMethod::Left) from.x = 1 - amount;
        if (_fill == FillMethod::Up) to.y = amount;
        if (_fill == FillMethod::Down) from.y = 1 - amount;
        if (sprite.IsSliced()) {
            // The whole sprite is sliced into the smaller area instead of being cut off, so the
            // far end keeps its border.
            SpriteShape part = shape;
            part.area = {shape.area.min + shape.area.Size() * from, shape.area.min + shape.area.Size() * to};
            return DrawSliced(list, sprite, part, _middle);
        }
        // Place and texture come from the same part, so the picture is uncovered, not squeezed.
        auto quad = list.Quads(state, 1);
        quad[0] = vertexAt(from);
        quad[1] = vertexAt({to.x, from.y});
        quad[2] = vertexAt(to);
        quad[3] = vertexAt({from.x, to.y});
        return;
    }
    // A fan around the middle, with a point at each corner that it passes.
    Vertex points[TurnSteps + 3];
    int count = 0;
    points[count++] = vertexAt({0.5f, 0.5f});
    const float sign = _fill == FillMethod::Turn ? 1 : -1;
    for (int step = 0; step <= TurnSteps; ++step) {
        // An amount of 0.3 gives edge points at 0, 0.125, 0.25 and 0.3: with the middle, 5 points
        // and 3 triangles. Without the steps in between, a straight line would cut off the
        // corners.
        const float turn = std::min(float(step) / TurnSteps, _amount);
        points[count++] = vertexAt(EdgePoint(sign * turn));
        if (turn >= _amount) break;
    }
    uint16_t indices[3 * TurnSteps];
    for (int i = 0; i + 2 < count; ++i) {
        indices[3 * i] = 0;
        indices[3 * i + 1] = uint16_t(i + 1);
        indices[3 * i + 2] = uint16_t(i + 2);
    }
    auto mesh = list.Mesh(state, count, {indices, std::size_t(3 * (count - 2))});
    std::copy(points, points + count, mesh.begin());
}

EXPOSE(Graphic, Drawable, _raycast)
EXPOSE(Image, Graphic, _sprite, _fill, _amount, _keepAspect, _tiled, _middle, SetNativeSize, SetFillAmount)

}
