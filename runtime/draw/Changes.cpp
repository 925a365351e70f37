/*
 * Finds the parts of a picture that differ from the last one, and cuts a draw list down to them.
 * Start sets up a grid of cells, Add mixes a number for each shape into the cells that it touches,
 * and Find compares them with those of the last frame and joins the changed ones into boxes. Cut
 * then rewrites a list so that it draws within these boxes alone. The calls have to come in that
 * order, and Cut needs the view that its list was added with.
 */
#include "runtime/draw/Changes.h"

#include "runtime/core/Clock.h"
#include "runtime/draw/Gpu.h"

#include <bit>

namespace Runtime {

namespace {

using Op = DrawList::Data::Op;
using Quad = std::array<Vec2, 4>;
constexpr std::size_t Corners = DrawList::Data::VerticesPerQuad;

// The order counts: the same two shapes drawn the other way round give another number. A product
// carries bits upwards only, so the upper half is folded back into the lower one.
uint64_t Mix(uint64_t number, uint64_t more) {
    number = (number ^ more) * 0x9e3779b97f4a7c15;
    return number ^ number >> 32;
}

// Compares bits, not values: 0 and -0 count as different, which costs a redraw but misses no
// change. The size of T has to be a multiple of 8 bytes, or the cast does not compile.
template <class T>
uint64_t MixAll(uint64_t number, const T* items, std::size_t count) {
    using Words = std::array<uint64_t, sizeof(T) / sizeof(uint64_t)>;
    for (const T* item = items; item != items + count; ++item)
        for (const uint64_t word : std::bit_cast<Words>(*item))
            number = Mix(number, word);
    return number;
}

Quad CornersOf(const Box& box) {
    return {box.min, {box.max.x, box.min.y}, box.max, {box.min.x, box.max.y}};
}

bool HasArea(const Box& box) {
    return box.Width() > 0 && box.Height() > 0;
}

// Whether all of its corners can be found from three of them.
bool IsEven(const Vertex* quad) {
    constexpr float Rounding = 1e-5f; // of a page
    // The opposite corners of a parallelogram have equal sums, here in the page: with u of 0, 1, 1
    // and 0, both sums are 1.
    const bool isStraight = std::abs(quad[0].u + quad[2].u - quad[1].u - quad[3].u) < Rounding &&
                            std::abs(quad[0].v + quad[2].v - quad[1].v - quad[3].v) < Rounding;
    const auto isAlike = [quad](int corner) {
        return quad[corner].color == quad[0].color && quad[corner].effect == quad[0].effect;
    };
    return isStraight && isAlike(1) && isAlike(2) && isAlike(3) && IsParallelogram(quad);
}

// How far a quad's two triangles reach to the left and right between two heights.
std::pair<float, float> Reach(const Quad& corners, float low, float high) {
    constexpr float Rounding = 1;
    Box reach;
    // The four sides and the diagonal that the triangles share. A side from (0, 0) to (10, 10)
    // between the heights 2 and 4 gives x from 2 to 4, and 1 to 5 with the rounding.
    for (const auto& [start, end] : {std::pair{0u, 1u}, {1u, 2u}, {2u, 3u}, {3u, 0u}, {0u, 2u}}) {
        Vec2 from = corners[start], to = corners[end];
        if (from.y > to.y) std::swap(from, to);
        if (to.y < low || from.y > high) continue;
        // A level side would divide by zero. With this least length both of its ends are included.
        const float length = std::max(to.y - from.y, 0.001f);
        reach.Include(Lerp(from, to, Clamp01((low - from.y) / length)));
        reach.Include(Lerp(from, to, Clamp01((high - from.y) / length)));
    }
    return {reach.min.x - Rounding, reach.max.x + Rounding};
}

}

void Changes::Start(Vec2 pixels, const Changes* behind) {
    // Cells of another size cannot be compared, so Find will answer false once.
    _knowsLast &= pixels == _pixels;
    _pixels = pixels;
    // Rounded up, so that the grid covers the whole picture and no shape inside it gets an index
    // beyond the last cell: 1366 pixels in 64 columns make cells of 22, which reach to 1408.
    _cell = {std::ceil(pixels.x / Columns), std::ceil(pixels.y / Rows)};
    if (behind)
        _now = behind->_now;
    else
        _now = {};
}

void Changes::Add(const DrawList::Data& list, const View& view) {
    _knowsLast &= view.rotation == 0; // parts lie along the axes
    const Box all = Box::FromSize({}, _pixels);
    // Vertices are in world units, so the same ones look different once the camera has moved. The
    // view is therefore part of each number.
    const Vec2 seenFrom[]{view.center, view.halfSize, {view.rotation, 0}};
    // Masks of one list do not cut what the next one draws.
    for (auto& row : _stencil)
        row.fill(0);
    auto toPixels = [&](const Vertex& at) { return view.WorldToViewport({at.x, at.y}) * _pixels; };
    for (const Call& call : list.calls) {
        uint64_t state =
            MixAll(uint64_t(call.op) << 16 | uint64_t(call.state.mask) << 8 | uint64_t(call.state.effect), seenFrom, 3);
        // It has no corners of its own and concerns the whole picture.
        if (call.op == Op::ShapeClear) {
            AddShape(call, CornersOf(all), all, state);
            continue;
        }
        if (call.state.texture) state = Mix(state, ContentOf(*call.state.texture));
        Box clip = all;
        if (call.clip >= 0) {
            const Box& world = list.clips[std::size_t(call.clip)];
            state = MixAll(state, &world, 1);
            clip = Common(all, {view.WorldToViewport(world.min) * _pixels, view.WorldToViewport(world.max) * _pixels});
        }
        if (!call.quads) {
            Box bounds;
            // A mesh has one number for all of its bounds: if one vertex moves, every cell below
            // them changes.
            for (const uint32_t index : std::span(list.indices.Data() + call.first, call.count)) {
                state = MixAll(state, list.vertices.Data() + index, 1);
                bounds.Include(toPixels(list.vertices.Data()[index]));
            }
            AddShape(call, CornersOf(bounds), clip, state);
            continue;
        }
        // Behind a mask, what lies below may still be seen. A turned quad does not fill its
        // bounds, so neither may hide a cell.
        const bool isOpaque = call.isOpaque && call.state.mask == 0;
        const Vertex* quad = list.vertices.Data() + std::size_t(call.first) * Corners;
        for (const Vertex* end = quad + std::size_t(call.count) * Corners; quad != end; quad += Corners) {
            const Quad corners{toPixels(quad[0]), toPixels(quad[1]), toPixels(quad[2]), toPixels(quad[3])};
            AddShape(call, corners, clip, MixAll(state, quad, Corners), isOpaque && IsAligned(quad));
        }
    }
}

void Changes::AddShape(const Call& call, const Quad& corners, const Box& clip, uint64_t what, bool isOpaque) {
    const Vec2 rounding{0.01f, 0.01f};
    Box bounds;
    for (const Vec2 corner : corners)
        bounds.Include(corner);
    const Box seen = Common(bounds, clip);
    if (!HasArea(seen)) return;
    const Box hides = isOpaque ? Box{seen.min - rounding, seen.max + rounding} : Box();
    const bool isTurned = corners[0].x != corners[1].x && corners[0].y != corners[1].y;
    // With cells 30 high, a shape from 45 to 100 touches the rows 1 to 3; row 4 starts at 120,
    // beyond its end.
    for (int row = int(seen.min.y / _cell.y); float(row) * _cell.y < seen.max.y; ++row) {
        float left = seen.min.x, right = seen.max.x;
        if (isTurned) {
            // The bounds of a turned quad have empty corners. Each row takes only what the quad
            // reaches there, so that fewer cells change.
            const auto [from, to] = Reach(corners, float(row) * _cell.y, float(row + 1) * _cell.y);
            left = std::max(left, from), right = std::min(right, to);
        }
        for (int column = int(left / _cell.x); float(column) * _cell.x < right; ++column) {
            const Box cell = Box::FromSize(Vec2{float(column), float(row)} * _cell, _cell);
            uint64_t& number = _now[std::size_t(row)][std::size_t(column)];
            uint64_t& stencil = _stencil[std::size_t(row)][std::size_t(column)];
            if (call.op == Op::Draw) {
                // Masks are not seen themselves. They go into the stencil's number, and from there
                // into what they cut, so that a moved mask changes those cells too.
                if (call.state.mask != 0) number = Mix(number, stencil);
                // A cell that is wholly covered starts anew with this quad, so changes beneath it
                // no longer count.
                number = hides.Contains(cell.min) && hides.Contains(cell.max) ? what : Mix(number, what);
            } else if (call.op != Op::ShapeClear || stencil != 0) {
                stencil = Mix(stencil, what);
            }
        }
    }
}

bool Changes::Find(bool muchMayWait) {
    constexpr float Much = 0.03f; // of the picture
    constexpr double Pause = 0.25;
    std::array<uint64_t, Rows> changed{}; // one bit a cell
    for (std::size_t row = 0; row < Rows; ++row)
        for (std::size_t column = 0; column < Columns; ++column)
            changed[row] |= uint64_t(_now[row][column] != _last[row][column]) << column;
    _changed.clear();
    for (std::size_t row = 0; row < Rows; ++row)
        while (changed[row] != 0) {
            // The lowest run of changed cells: for the bits 0110, left is 1 and width 2, and cells
            // is 0110 again. The width is at least 1, so the shift below stays under 64.
            const int left = std::countr_zero(changed[row]), width = std::countr_one(changed[row] >> left);
            const uint64_t cells = ~0ull >> (Columns - width) << left;
            std::size_t end = row;
            // The box grows down as long as a row has changed in all of these columns. Their bits
            // are cleared on the way, so no cell gets into two boxes and the outer loop ends.
            for (; end < Rows && (changed[end] & cells) == cells; ++end)
                changed[end] &= ~cells;
            _changed.push_back({Vec2{float(left), float(row)} * _cell, Vec2{float(left + width), float(end)} * _cell});
        }
    if (Share() > Much) {
        if (muchMayWait && _knowsLast && Time::RealNow() < _muchFound + Pause) {
            // The picture keeps showing the last frame, so that one stays what the next is
            // compared with. The postponed changes are found again then.
            _now = _last;
            _changed.clear();
            return true;
        }
        _muchFound = Time::RealNow();
    }
    _last = _now;
    // False for a first frame, and after Forget, another size or a turned view. From now on this
    // frame is the known one.
    return std::exchange(_knowsLast, true);
}

float Changes::Share() const {
    float area = 0;
    for (const Box& part : _changed)
        area += part.Width() * part.Height();
    return area / (_pixels.x * _pixels.y);
}

void Changes::Cut(DrawList::Data& list, const View& view) {
    _parts.clear();
    auto toWorld = [&](Vec2 pixel) { return view.ViewportToWorld({pixel.x / _pixels.x, pixel.y / _pixels.y}); };
    // Parts become world boxes since the list's vertices and clips are in world units.
    for (const Box& part : _changed)
        _parts.push_back({toWorld(part.min), toWorld(part.max)});
    for (const Call& call : list.calls)
        if (call.op == Op::ShapeClear)
            _calls.AddWhole(list, call);
        else if (call.quads)
            CutQuads(list, call);
        else
            CutMesh(list, call);
    _calls.PutInto(list);
}

void Changes::CutMesh(DrawList::Data& list, const Call& call) {
    const Box bounds = list.BoundsOf(call);
    bool isAdded = false;
    for (const Box& part : _parts) {
        const Box clip = call.clip < 0 ? part : Common(part, list.clips[std::size_t(call.clip)]);
        if (!HasArea(Common(clip, bounds))) continue;
        // A mesh is not cut itself: it is drawn once for each part that it touches, with that part
        // as its clip. The parts do not overlap, so nothing is blended twice.
        if (std::exchange(isAdded, true))
            _calls.AddAgain();
        else
            _calls.AddWhole(list, call);
        _calls.Last()->clip = int(list.clips.size());
        list.clips.push_back(clip);
    }
}

void Changes::CutQuads(DrawList::Data& list, const Call& call) {
    const Vec2 rounding{0.001f, 0.001f}; // no pixel's middle is that close to the edge of a part
    if (call.count == 0) _calls.AddQuads(call, 0, call.isOpaque, call.clip); // its page is expected to be seen soon
    auto add = [&](std::span<const Vertex> corners, int clip) {
        if (corners.empty()) return;
        std::ranges::copy(corners, _calls.AddQuads(call, corners.size() / Corners, call.isOpaque, clip));
    };
    const Vertex* quad = list.vertices.Data() + std::size_t(call.first) * Corners;
    for (const Vertex* end = quad + std::size_t(call.count) * Corners; quad != end; quad += Corners) {
        Box bounds;
        for (std::size_t corner = 0; corner < Corners; ++corner)
            bounds.Include(Vec2{quad[corner].x, quad[corner].y});
        const bool isAligned = IsAligned(quad), isEven = IsEven(quad);
        for (const Box& part : _parts) {
            const Box shown = Common(part, bounds);
            if (!HasArea(Common(shown, {part.min + rounding, part.max - rounding}))) continue;
            std::array<Vertex, MostCutTurned * Corners> pieces;
            if (shown == bounds) {
                add({quad, Corners}, call.clip);
            } else if (isAligned) {
                // Works on a copy, since the next part needs the whole quad again.
                std::copy_n(quad, Corners, pieces.data());
                CutAligned(pieces.data(), part);
                add({pieces.data(), Corners}, call.clip);
            } else if (isEven) {
                add({pieces.data(), CutTurned(quad, part, pieces.data()) * Corners}, call.clip);
            } else {
                // Corners that differ in color, or are not even, would look different once cut
                // into other triangles. These stay whole behind a clip.
                const Box clip = call.clip < 0 ? part : Common(part, list.clips[std::size_t(call.clip)]);
                if (!HasArea(clip)) continue;
                list.clips.push_back(clip); // the driver has more work with these, for each of them
                add({quad, Corners}, int(list.clips.size()) - 1);
            }
        }
    }
}

}
