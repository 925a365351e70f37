#include "runtime/draw/LineRenderer.h"

#include "runtime/templates/Expose.h"

namespace Runtime {

namespace {

Vec2 Across(Vec2 from, Vec2 to) {
    Vec2 along = to - from;
    float length = along.Length();
    return length > 0 ? Vec2{-along.y / length, along.x / length} : Vec2{};
}

float Dot(Vec2 p, Vec2 q) {
    return p.x * q.x + p.y * q.y;
}

}

Box LineRenderer::LocalBounds() const {
    Box bounds;
    float reach = _width * _widthFactor / 2;
    for (Vec3 point : _points)
        bounds.Include(Box::Around(point.XY(), {reach * 2, reach * 2}));
    return _worldSpace ? Object().ToLocal().Apply(bounds) : bounds;
}

void LineRenderer::Draw(DrawList& list) {
    int count = int(_points.size());
    if (count < 2) return;
    const Affine identity;
    const Affine& toWorld = _worldSpace ? identity : Object().ToWorld();
    auto point = [&](int index) { return toWorld.Apply(_points[std::size_t(index)].XY()); };
    float half = _width * _widthFactor / 2;
    if (!_worldSpace) half *= std::sqrt(std::abs(toWorld.a * toWorld.d - toWorld.b * toWorld.c));
    bool closed = count > 2 && _points.front() == _points.back();

    float length = 0;
    for (int i = 1; i < count; ++i)
        length += (point(i) - point(i - 1)).Length();
    if (length <= 0 || half <= 0) return;

    DrawState state{_sprite ? _sprite->texture.get() : nullptr, _effect};
    Vec2 uvMin = _sprite ? _sprite->uvMin : Vec2{}, uvMax = _sprite ? _sprite->uvMax : Vec2{1, 1};
    Color start = _startColor * _color * list.tint, end = _endColor * _color * list.tint;
    auto vertex = [&](Vec2 place, float along, float across) {
        return Vertex{place.x,
                      place.y,
                      Lerp(uvMin.x, uvMax.x, along),
                      Lerp(uvMin.y, uvMax.y, across),
                      PackColor(Lerp(start, end, along)),
                      _effectAmount};
    };

    // At a corner both parts share the two points where their edges meet, so that nothing is drawn twice. Where the
    // line nearly turns back they would lie far away: there each part ends straight.
    constexpr float SharpestCorner = 0.25f;
    struct Corner {
        Vec2 in, out; // half the width across, at the end of the part before and the start of the part after
    };
    auto corner = [&](int index) -> Corner {
        bool first = index == 0, last = index == count - 1;
        Vec2 before = !first   ? Across(point(index - 1), point(index))
                      : closed ? Across(point(count - 2), point(0))
                               : Vec2{};
        Vec2 after = !last ? Across(point(index), point(index + 1)) : closed ? Across(point(0), point(1)) : Vec2{};
        if (before == Vec2{}) before = after;
        if (after == Vec2{}) after = before;
        Vec2 middle = (before + after) * 0.5f;
        float size = Dot(middle, middle);
        if (size < SharpestCorner) return {before * half, after * half};
        return {middle * (half / size), middle * (half / size)};
    };

    auto quads = list.Quads(state, count - 1);
    float along = 0;
    Corner from = corner(0);
    for (int i = 1; i < count; ++i) {
        Vec2 a = point(i - 1), b = point(i);
        Corner to = corner(i);
        float next = along + (b - a).Length() / length;
        Vertex* quad = &quads[std::size_t(i - 1) * 4];
        quad[0] = vertex(a - from.out, along, 1);
        quad[1] = vertex(b - to.in, next, 1);
        quad[2] = vertex(b + to.in, next, 0);
        quad[3] = vertex(a + from.out, along, 0);
        from = to;
        along = next;
    }
    if (!_round || closed) return;

    // Half a circle as a fan of quads.
    constexpr int Steps = 4;
    auto cap = [&](Vec2 center, Vec2 across, float at) {
        auto fan = list.Quads(state, Steps);
        auto rim = [&](int step) {
            float angle = Pi * float(step) / (2 * Steps);
            Vec2 turned{across.x * std::cos(angle) - across.y * std::sin(angle),
                        across.x * std::sin(angle) + across.y * std::cos(angle)};
            return vertex(center + turned, at, 0.5f - 0.5f * std::cos(angle));
        };
        for (int step = 0; step < Steps; ++step) {
            Vertex* quad = &fan[std::size_t(step) * 4];
            quad[0] = vertex(center, at, 0.5f);
            for (int i = 0; i < 3; ++i)
                quad[i + 1] = rim(step * 2 + i);
        }
    };
    cap(point(0), corner(0).out, 0);
    cap(point(count - 1), -corner(count - 1).in, 1);
}

EXPOSE(LineRenderer, Drawable, _points, _worldSpace, _sprite, _width, _widthFactor, _round, _startColor, _endColor)

}
