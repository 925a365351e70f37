/*
 * Draws a line through points as one quad for each section, with arcs at its corners and, if
 * wanted, at its ends. Draw brings the points into world space and measures the whole length,
 * since colour and texture run along it from 0 to 1. For each point, corner works out where the
 * sections on both sides end, and arc fills the gap that is left on the outer side.
 */
#include "runtime/draw/LineRenderer.h"

#include "runtime/templates/Expose.h"

namespace Runtime {

namespace {

// The unit vector to the left of the way from one point to the other, or zero if they are the
// same.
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
    // Points in world space are brought back into the object's own, which is what the caller
    // expects.
    return _worldSpace ? Object().ToLocal().Apply(bounds) : bounds;
}

void LineRenderer::Draw(DrawList& list) {
    int count = int(_points.size());
    if (count < 2) return;
    const Affine identity;
    const Affine& toWorld = _worldSpace ? identity : Object().ToWorld();
    auto point = [&](int index) { return toWorld.Apply(_points[std::size_t(index)].XY()); };
    float half = _width * _widthFactor / 2;
    // The root of the area's growth, a mean where the scale is uneven: 2 by 8 makes the line
    // sqrt(16) = 4 times as wide.
    if (!_worldSpace) half *= std::sqrt(std::abs(toWorld.a * toWorld.d - toWorld.b * toWorld.c));
    // The last point must repeat the first exactly.
    bool closed = count > 2 && _points.front() == _points.back();

    float length = 0;
    for (int i = 1; i < count; ++i)
        length += (point(i) - point(i - 1)).Length();
    // Both are divided by below.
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

    // At a corner both parts share the inner point, so that nothing is drawn twice; the gap on the outer side is filled
    // by an arc. Where the parts are too short for that, or turn right back, they overlap.
    struct Corner {
        Vec2 left, right; // from the point: ends of the part before
        Vec2 nextLeft, nextRight;
        Vec2 pivot;   // of the arc
        int side = 0; // of the arc: 1 left, -1 right, 0 none
        float turn = 0;
    };
    auto corner = [&](int index) -> Corner {
        bool first = index == 0, last = index == count - 1;
        // A closed line goes on past its ends, skipping the repeated point. At the end of an open
        // one a neighbour is the point itself, so Across gives zero and the other side's direction
        // is taken.
        Vec2 here = point(index), previous = first ? point(closed ? count - 2 : 0) : point(index - 1),
             next = last ? point(closed ? 1 : index) : point(index + 1);
        Vec2 before = Across(previous, here), after = Across(here, next);
        if (before == Vec2{}) before = after;
        if (after == Vec2{}) after = before;
        before = before * half;
        after = after * half;
        Corner out{before, -before, after, -after, {}};
        Vec2 middle = (before + after) * 0.5f;
        // The squared cosine of half the turn: 1 for straight on, 0.5 for a right angle, 0 for
        // right back. Above 0.999, a turn below about 3.6 degrees, both sections simply share
        // their ends.
        float size = Dot(middle, middle) / (half * half);
        constexpr float NearlyStraight = 0.999f;
        if (before == after || size > NearlyStraight) {
            out.left = out.nextLeft = middle;
            out.right = out.nextRight = -middle;
            return out;
        }
        bool turnsLeft = before.x * after.y - before.y * after.x > 0;
        out.side = turnsLeft ? -1 : 1;
        out.turn = std::atan2(before.x * after.y - before.y * after.x, Dot(before, after));
        float shorter = std::min((here - previous).Length(), (next - here).Length());
        // The inner point lies half / sqrt(size) from the corner, for a right angle 1.41 times
        // half. If a section is shorter than that, the pivot stays at the corner itself.
        if (size <= 0 || half / std::sqrt(size) > shorter) return out;
        // Going right and then up, middle is (-half / 2, half / 2) and size 0.5, so the pivot is
        // (-half, half), where the inner edges meet.
        out.pivot = middle * (float(-out.side) / size);
        (turnsLeft ? out.left : out.right) = (turnsLeft ? out.nextLeft : out.nextRight) = out.pivot;
        return out;
    };

    // An arc around a point, from a place on the rim.
    constexpr int Steps = 4;
    // Each of the four quads is the pivot and three places on the rim, so it covers two of eight
    // slices. In a quarter turn a slice is 11.25 degrees. Of from only the direction counts.
    auto arc = [&](Vec2 center, Vec2 pivot, Vec2 from, float turn, float at, float pivotAcross, float across) {
        auto fan = list.Quads(state, Steps);
        float first = std::atan2(from.y, from.x);
        auto rim = [&](int step) {
            float angle = first + turn * float(step) / (2 * Steps);
            return vertex(center + Vec2{std::cos(angle), std::sin(angle)} * half, at, across);
        };
        for (int step = 0; step < Steps; ++step) {
            Vertex* quad = &fan[std::size_t(step) * 4];
            quad[0] = vertex(center + pivot, at, pivotAcross);
            for (int i = 0; i < 3; ++i)
                quad[i + 1] = rim(step * 2 + i);
        }
    };

    float along = 0;
    Corner from = corner(0);
    for (int i = 1; i < count; ++i) {
        Vec2 a = point(i - 1), b = point(i);
        Corner to = corner(i);
        float next = along + (b - a).Length() / length;
        auto quad = list.Quads(state, 1);
        // Starts with the ends that the last corner left for its next section and stops at those
        // before this corner. Across is 0 on the left and 1 on the right.
        quad[0] = vertex(a + from.nextRight, along, 1);
        quad[1] = vertex(b + to.right, next, 1);
        quad[2] = vertex(b + to.left, next, 0);
        quad[3] = vertex(a + from.nextLeft, along, 0);
        // In a closed line the last point gets its arc here too; it is the same corner as the
        // first, whose next ends the first section used.
        if (to.side != 0) {
            bool isLeft = to.side > 0;
            // Across the line the pivot lies on the side opposite the rim, or in the middle if it
            // is the corner itself.
            float rim = isLeft ? 0 : 1, pivot = to.pivot == Vec2{} ? 0.5f : 1 - rim;
            arc(b, to.pivot, isLeft ? to.left : to.right, to.turn, next, pivot, rim);
        }
        from = to;
        along = next;
    }
    if (!_round || closed) return;
    // Half a turn counterclockwise from the left leads around behind the start; from the right,
    // around the front of the end.
    arc(point(0), {}, corner(0).left, Pi, 0, 0.5f, 0);
    arc(point(count - 1), {}, corner(count - 1).right, Pi, 1, 0.5f, 0);
}

EXPOSE(LineRenderer, Drawable, _points, _worldSpace, _sprite, _width, _widthFactor, _round, _startColor, _endColor)

}
