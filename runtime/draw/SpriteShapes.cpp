/*
 * Builds the quads for a sprite that is whole, sliced into nine or repeated. Edges pairs the
 * shape's sides with texture coordinates and settles flipping, so later steps cut along each axis
 * without caring about direction. Slice, Edge and the tiling then derive inner cuts from those,
 * and Writer transforms them and fills in the vertices. Quads are counted before space is asked of
 * the list, so counting and writing must agree.
 */
#include "runtime/draw/SpriteShapes.h"

namespace Runtime {

namespace {

// Rectangles of the picture, on the axes along which it is cut: where a column or row starts on the shape and in the
// page.
struct Cut {
    float place, uv;
};

class Writer {
public:
    // The shape is held by reference and must outlive the writer; its colour is packed once for
    // all quads.
    Writer(const SpriteShape& shape) : _shape(shape), _color(PackColor(shape.color)) {}

    void Quad(Vertex* out, Cut left, Cut bottom, Cut right, Cut top) const {
        const Affine& m = _shape.toWorld;
        auto corner = [&](Vertex& vertex, Cut x, Cut y) {
            vertex = {m.a * x.place + m.c * y.place + m.tx,
                      m.b * x.place + m.d * y.place + m.ty,
                      x.uv,
                      y.uv,
                      _color,
                      _shape.effectAmount};
        };
        corner(out[0], left, bottom);
        corner(out[1], right, bottom);
        corner(out[2], right, top);
        corner(out[3], left, top);
    }

private:
    const SpriteShape& _shape;
    uint32_t _color;
};

DrawState StateOf(const Sprite& sprite, const SpriteShape& shape) {
    return {sprite.texture.get(), shape.effect};
}

// The picture's edges on the shape: a flipped one shows its right side on the left.
void Edges(const Sprite& sprite, const SpriteShape& shape, Cut& left, Cut& bottom, Cut& right, Cut& top) {
    left = {shape.area.min.x, sprite.uvMin.x};
    right = {shape.area.max.x, sprite.uvMax.x};
    // The bottom takes uvMax.y, because the page's rows run from the top while local y grows
    // upwards.
    bottom = {shape.area.min.y, sprite.uvMax.y};
    top = {shape.area.max.y, sprite.uvMin.y};
    if (shape.flipX) std::swap(left.uv, right.uv);
    if (shape.flipY) std::swap(bottom.uv, top.uv);
}

// Four lines that keep the outer parts' size, or shrink them together where there is no room.
void Slice(Cut (&lines)[4], float first, float last, float pictureSize, float pixel) {
    float length = lines[3].place - lines[0].place, uvLength = lines[3].uv - lines[0].uv;
    // Borders of 20 and 20 pixels at 0.01 need 0.4 units. With a length of 0.2, fit is 0.5 and
    // each border gets 0.1, leaving a middle of no width.
    float fit = first + last > 0 ? std::min(1.0f, length / ((first + last) * pixel)) : 1;
    // Only the place shrinks with fit; the texture coordinate still marks the full border, so a
    // tight border is squeezed and not cropped.
    lines[1] = {lines[0].place + first * pixel * fit, lines[0].uv + uvLength * first / pictureSize};
    lines[2] = {lines[3].place - last * pixel * fit, lines[3].uv - uvLength * last / pictureSize};
}

// An edge between two corners. Squeezed it would blur, and a strip of it looks the same.
std::pair<Cut, Cut> Edge(const Cut (&lines)[4], float pictureSize, float pixel) {
    constexpr float MostSqueezed = 1.5f;
    Cut from = lines[1], to = lines[2];
    const float middle = (from.uv + to.uv) / 2;
    // The stretch of texture that would fill the edge at its natural scale. It is negative on a
    // flipped axis, which keeps the direction right below and is why sizes are compared without
    // sign.
    const float strip = (to.place - from.place) / pixel * (lines[3].uv - lines[0].uv) / pictureSize;
    // Take a picture 100 wide with borders of 20, its middle spanning 0.2 to 0.8. Over 30 pixels
    // strip is 0.3, and 0.45 is less than 0.6, so 0.35 to 0.65 is shown. Over 50 pixels 0.75 is
    // not less, and the whole middle stays.
    if (std::abs(strip) * MostSqueezed < std::abs(to.uv - from.uv)) {
        from.uv = middle - strip / 2;
        to.uv = middle + strip / 2;
    }
    return {from, to};
}

}

void DrawWhole(DrawList& list, const Sprite& sprite, const SpriteShape& shape) {
    Cut left, bottom, right, top;
    Edges(sprite, shape, left, bottom, right, top);
    Writer(shape).Quad(list.Quads(StateOf(sprite, shape), 1).data(), left, bottom, right, top);
}

void DrawSliced(DrawList& list, const Sprite& sprite, const SpriteShape& shape, bool middle) {
    Cut x[4], y[4];
    Edges(sprite, shape, x[0], y[0], x[3], y[3]);
    float left = sprite.left, right = sprite.right, bottom = sprite.bottom, top = sprite.top;
    // Edges has already swapped the coordinates, so the border widths must follow or the cuts
    // would fall in the wrong places.
    if (shape.flipX) std::swap(left, right);
    if (shape.flipY) std::swap(bottom, top);
    Slice(x, left, right, sprite.size.x, shape.pixel);
    Slice(y, bottom, top, sprite.size.y, shape.pixel);

    // Parts without an area are left out.
    auto isThere = [&](int column, int row) {
        return x[column + 1].place > x[column].place && y[row + 1].place > y[row].place &&
               (middle || column != 1 || row != 1);
    };
    // The same test decides here and in the writing loop, so `out` ends exactly at the end of the
    // reserved quads.
    int count = 0;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            count += isThere(column, row);
    if (count == 0) return;
    Vertex* out = list.Quads(StateOf(sprite, shape), count).data();
    Writer writer(shape);
    const auto edgeX = Edge(x, sprite.size.x, shape.pixel), edgeY = Edge(y, sprite.size.y, shape.pixel);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            if (isThere(column, row)) {
                // Only the top and bottom edges use the shortened strip across; the centre keeps
                // the full cut, as its picture may differ from place to place.
                const auto& [from, to] = column == 1 && row != 1 ? edgeX : std::pair(x[column], x[column + 1]);
                const auto& [low, high] = row == 1 && column != 1 ? edgeY : std::pair(y[row], y[row + 1]);
                writer.Quad(out, from, low, to, high);
                out += 4;
            }
}

void DrawTiled(DrawList& list, const Sprite& sprite, const SpriteShape& shape) {
    constexpr float MostTiles = 4096; // a mistake in a size should not fill the memory
    Vec2 tile = sprite.size * shape.pixel, size = shape.area.Size();
    if (tile.x <= 0 || tile.y <= 0 || size.x <= 0 || size.y <= 0) return;
    // The small allowance stops rounding from adding a sliver: 3.0001 tiles stay 3, while 2.5
    // become 3 with the last one cut.
    Vec2 tiles{std::ceil(size.x / tile.x - 0.001f), std::ceil(size.y / tile.y - 0.001f)};
    // Beyond the limit the picture is stretched over the area as one quad instead.
    if (tiles.x * tiles.y > MostTiles) return DrawWhole(list, sprite, shape);
    Cut left, bottom, right, top;
    Edges(sprite, shape, left, bottom, right, top);

    Vertex* out = list.Quads(StateOf(sprite, shape), int(tiles.x * tiles.y)).data();
    Writer writer(shape);
    // The last tile of a row or column is cut off.
    auto cut = [](Cut first, Cut last, float tile, float index, Cut& from, Cut& to) {
        from = {first.place + tile * index, first.uv};
        // For a width of 2.5 and tiles of 1, the tile at index 2 gets part 0.5 and ends halfway
        // through the picture, so it is cropped and not squeezed.
        float part = std::min(1.0f, (last.place - from.place) / tile);
        to = {from.place + tile * part, Lerp(first.uv, last.uv, part)};
    };
    for (float row = 0; row < tiles.y; ++row)
        for (float column = 0; column < tiles.x; ++column) {
            Cut x[2], y[2];
            cut(left, right, tile.x, column, x[0], x[1]);
            cut(bottom, top, tile.y, row, y[0], y[1]);
            writer.Quad(out, x[0], y[0], x[1], y[1]);
            out += 4;
        }
}

}
