/*
 * Gathers quads and meshes as vertices and indices, with calls that say how to draw which range of
 * them. StartQuads and Mesh open a call and hand out room for the caller to fill. Open notes where
 * that room starts, and Cut later removes or trims what came after that point to fit the clip.
 * Drawings of the same state share a call, and MakeBatches joins neighboring calls further, even
 * across textures.
 */
#include "runtime/draw/DrawListData.h"

#include <array>

namespace Runtime {

namespace {

enum class Place { Inside, Outside, Across };

// Judged by bounds alone: a turned quad may count as Across though only its empty corner touches
// the clip. That costs work but loses nothing.
Place PlaceOf(const Vertex* vertices, std::size_t count, const Box& clip) {
    Box bounds;
    for (std::size_t i = 0; i < count; ++i)
        bounds.Include(Vec2{vertices[i].x, vertices[i].y});
    if (clip.IsEmpty() || !bounds.Overlaps(clip)) return Place::Outside;
    bool inside = clip.Contains(bounds.min) && clip.Contains(bounds.max);
    return inside ? Place::Inside : Place::Across;
}

uint32_t MixColors(uint32_t p, uint32_t q, float t) {
    if (p == q) return p;
    uint32_t mixed = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        float part = Lerp(float(p >> shift & 255), float(q >> shift & 255), t);
        // Half is added because the conversion cuts off: halfway between 0 and 255 is 127.5, which
        // becomes 128.
        mixed |= uint32_t(part + 0.5f) << shift;
    }
    return mixed;
}

Vertex Between(const Vertex& p, const Vertex& q, float t) {
    return {Lerp(p.x, q.x, t),
            Lerp(p.y, q.y, t),
            Lerp(p.u, q.u, t),
            Lerp(p.v, q.v, t),
            MixColors(p.color, q.color, t),
            Lerp(p.effect, q.effect, t)};
}

// Moves the edge p-q's ends into the range from low to high of one coordinate.
void CutEdge(Vertex& p, Vertex& q, float Vertex::*axis, float low, float high) {
    float from = p.*axis, to = q.*axis;
    // An edge along the other axis has nothing to cut here, and would divide by zero.
    if (from == to) return;
    // Both are shares of the way from p to q. From 0 to 10 with a range of 2 to 6, a is 0.2 and b
    // 0.6; from 10 to 0 they are 0.4 and 0.8. An edge wholly outside shrinks to a point.
    float a = Clamp01(((from < to ? low : high) - from) / (to - from));
    float b = Clamp01(((from < to ? high : low) - from) / (to - from));
    // Kept aside, since q has to be found from the old p as well.
    Vertex first = a > 0 ? Between(p, q, a) : p;
    if (b < 1) q = Between(p, q, b);
    p = first;
}

struct Polygon {
    std::array<Vertex, 8> corners; // a quad's, and one more for each side of a box
    std::size_t count = 0;

    void Add(const Vertex& corner) {
        constexpr float Same = 1e-4f; // far less than a pixel
        const Vertex* last = count > 0 ? &corners[count - 1] : nullptr;
        // A corner that lies on an edge would otherwise come twice, as itself and as the crossing.
        if (!last || std::abs(last->x - corner.x) + std::abs(last->y - corner.y) > Same) corners[count++] = corner;
    }

    // Keeps what lies on one side of an edge: above it for 1, below for -1.
    Polygon Beside(float Vertex::*axis, float edge, float side) const {
        Polygon kept;
        for (std::size_t i = 0; i < count; ++i) {
            const Vertex &p = corners[i], &q = corners[(i + 1) % count];
            // Distances from the edge, positive on the side that is kept. From 3 to -1 the
            // crossing lies at 3 / 4 of the way.
            const float from = (p.*axis - edge) * side, to = (q.*axis - edge) * side;
            if (from >= 0) kept.Add(p);
            if ((from < 0) == (to < 0)) continue;
            Vertex crossing = Between(p, q, from / (from - to));
            // Set exactly, so that rounding leaves no corner slightly beyond the edge.
            crossing.*axis = edge;
            kept.Add(crossing);
        }
        return kept;
    }
};

}

// Where the two do not meet, min lies beyond max on some axis, so the result has to be tested
// before use.
Box Common(const Box& p, const Box& q) {
    return {{std::max(p.min.x, q.min.x), std::max(p.min.y, q.min.y)},
            {std::min(p.max.x, q.max.x), std::min(p.max.y, q.max.y)}};
}

// Either the side from corner 0 to 1 is level, or it is upright as after a quarter turn. The
// comparison is exact: a quad that is turned ever so slightly does not count.
bool IsAligned(const Vertex* v) {
    bool upright = v[0].y == v[1].y && v[2].y == v[3].y && v[0].x == v[3].x && v[1].x == v[2].x;
    bool quarter = v[0].x == v[1].x && v[2].x == v[3].x && v[0].y == v[3].y && v[1].y == v[2].y;
    return upright || quarter;
}

void CutAligned(Vertex* quad, const Box& box) {
    // Opposite sides are cut as pairs, both alike, so the quad stays aligned. Page coordinates
    // move along: if x runs from 0 to 10 and u from 0 to 1, a box that starts at 2 gives u 0.2
    // there.
    for (auto [p, q] : {std::pair{0, 1}, {3, 2}, {0, 3}, {1, 2}}) {
        CutEdge(quad[p], quad[q], &Vertex::x, box.min.x, box.max.x);
        CutEdge(quad[p], quad[q], &Vertex::y, box.min.y, box.max.y);
    }
}

bool IsParallelogram(const Vertex* quad) {
    constexpr float Rounding = 0.001f;
    return std::abs(quad[0].x + quad[2].x - quad[1].x - quad[3].x) < Rounding &&
           std::abs(quad[0].y + quad[2].y - quad[1].y - quad[3].y) < Rounding;
}

// Cuts at one side of the box after the other and writes what is left as a fan of quads around its
// first corner. Eight corners make three quads, so out needs room for 12 vertices. Returns 0 if
// nothing is left.
std::size_t CutTurned(const Vertex* quad, const Box& box, Vertex* out) {
    Polygon shape;
    for (std::size_t corner = 0; corner < DrawList::Data::VerticesPerQuad; ++corner)
        shape.Add(quad[corner]);
    shape = shape.Beside(&Vertex::x, box.min.x, 1).Beside(&Vertex::x, box.max.x, -1);
    shape = shape.Beside(&Vertex::y, box.min.y, 1).Beside(&Vertex::y, box.max.y, -1);
    std::size_t quads = 0;
    // An odd number of corners leaves a triangle, whose last corner is doubled: five give the
    // quads 0 1 2 3 and 0 3 4 4.
    for (std::size_t next = 1; next + 1 < shape.count; next += 2, ++quads)
        for (const std::size_t corner : {std::size_t(0), next, next + 1, std::min(next + 2, shape.count - 1)})
            *out++ = shape.corners[corner];
    return quads;
}

DrawList::DrawList(Data& data) : _data(data), _run(data.run) {}

// The size is in vertices, four a quad. The room has to be filled before the list grows again, as
// growing may move it.
std::span<Vertex> DrawList::StartQuads(const DrawState& state, std::size_t size) {
    _data.Open(state, true).count += uint32_t(size / Data::VerticesPerQuad);
    Vertex* first = _data.vertices.Grow(size);
    // What is cut is looked at call by call.
    if (!_data.clip)
        _run = {state.texture, state.effect, first + size, _data.vertices.Data() + _data.vertices.Capacity()};
    return {first, size};
}

void DrawList::Data::EndRun() {
    // The vertices up to Size are counted already. With a size of 8 and 20 written, the last call
    // gets 12 / 4 = 3 more quads.
    auto size = std::size_t(run.next - vertices.Data());
    calls.back().count += uint32_t((size - vertices.Size()) / VerticesPerQuad);
    vertices.SetSize(size);
    // Emptied so that the same quads are not counted again.
    run = {};
}

std::span<Vertex> DrawList::Mesh(const DrawState& state, int vertexCount, std::span<const uint16_t> indices) {
    _data.Open(state, false).count += uint32_t(indices.size());
    auto first = uint32_t(_data.vertices.Size());
    uint32_t* out = _data.indices.Grow(indices.size());
    // The caller's indices start at 0 for each mesh, those of the list go through all vertices.
    for (uint16_t index : indices)
        *out++ = first + index;
    // Without the padding, whose vertices are never filled and would spoil the bounds in Cut.
    _data._openCount = std::size_t(vertexCount);
    // Quads find their vertices by number, so the next one has to start at a multiple.
    std::size_t padded = (std::size_t(vertexCount) + Data::VerticesPerQuad - 1) / Data::VerticesPerQuad;
    return {_data.vertices.Grow(padded * Data::VerticesPerQuad), std::size_t(vertexCount)};
}

void DrawList::Data::Clear() {
    vertices.SetSize(0);
    indices.SetSize(0);
    calls.clear();
    clips.clear();
    op = Op::Draw;
    mask = {};
    clip = nullptr;
    run = {};
    _open = false;
}

DrawList::Data::Call& DrawList::Data::Open(DrawState state, bool quads) {
    Finish();
    _open = true;
    _openVertex = vertices.Size();
    _openIndex = indices.Size();
    // The list's current mask counts, whatever the caller's state holds.
    state.mask = mask.Pack();
    if (!calls.empty()) {
        Call& last = calls.back();
        // A call with a clip is not continued, since its scissor would cut the new drawing too.
        if (last.state == state && last.op == op && last.quads == quads && last.clip < 0) return last;
    }
    // Counted in quads for quads, and in indices for meshes.
    auto first = quads ? _openVertex / VerticesPerQuad : _openIndex;
    return calls.emplace_back(
        Call{.state = state, .op = op, .quads = quads, .first = uint32_t(first), .firstVertex = uint32_t(_openVertex)});
}

void DrawList::Data::MakeBatches(int mostPages) {
    batches.clear();
    styles.SetSize(0);
    uint32_t* style = styles.Grow(vertices.Size());
    for (std::size_t i = 0; i < calls.size(); ++i) {
        const Call& call = calls[i];
        if (call.op == Op::Draw && call.count == 0) continue;
        Batch* batch = batches.empty() ? nullptr : &batches.back();
        // A batch is one unbroken range, so a call has to start just where the batch ends.
        const bool joins = batch && call.first == batch->first + batch->count && call.op == Op::Draw &&
                           batch->op == Op::Draw && batch->quads == call.quads && batch->isOpaque == call.isOpaque &&
                           batch->isTurned == call.isTurned && batch->clip == call.clip &&
                           batch->state.mask == call.state.mask;
        int page = 0;
        // Looks for the call's texture among the batch's pages. If it is not there, page ends at
        // pageCount, the next free place.
        while (joins && page < batch->pageCount && batch->pages[page] != call.state.texture)
            ++page;
        if (joins && page < mostPages) {
            batch->count += call.count;
        } else {
            batch = &batches.emplace_back(Batch{call});
            page = 0;
        }
        if (page == batch->pageCount) batch->pages[batch->pageCount++] = call.state.texture;
        batch->hasEffects |= call.state.effect != Effect::Normal && call.state.effect != Effect::Additive;
        const std::size_t end = i + 1 < calls.size() ? calls[i + 1].firstVertex : vertices.Size();
        // Each vertex gets its page in the lower four bits and its effect above them: page 2 with
        // effect 1 is 18. The same byte fills all four of its style, and pages have to stay below
        // 16.
        if (end > call.firstVertex)
            std::memset(style + call.firstVertex, page | int(call.state.effect) << 4,
                        (end - call.firstVertex) * sizeof *style);
    }
}

void DrawList::Data::MoveCalls(std::size_t first, Data& to) {
    // All vertices and indices are copied, not only those of the moved calls, so that their
    // numbers still fit. For that, the other list has to be empty.
    std::copy_n(vertices.Data(), vertices.Size(), to.vertices.Grow(vertices.Size()));
    std::copy_n(indices.Data(), indices.Size(), to.indices.Grow(indices.Size()));
    to.clips = clips;
    const auto moved = calls.begin() + std::ptrdiff_t(first);
    to.calls.assign(moved, calls.end());
    calls.erase(moved, calls.end());
}

Box DrawList::Data::BoundsOf(const Call& call) const {
    Box bounds;
    for (uint32_t i = 0; i < call.count * (call.quads ? VerticesPerQuad : 1); ++i) {
        const Vertex& at =
            vertices.Data()[call.quads ? call.first * VerticesPerQuad + i : indices.Data()[call.first + i]];
        bounds.Include(Vec2{at.x, at.y});
    }
    return bounds;
}

// Of a triangle across the edge it counts the part that its bounds have inside.
double DrawList::Data::AreaInside(const Box& view) const {
    constexpr uint32_t ofQuad[] = {0, 1, 2, 0, 2, 3};
    double area = 0;
    for (const Call& call : calls) {
        const Box shown = call.clip < 0 ? view : Common(view, clips[std::size_t(call.clip)]);
        auto corner = [&](uint32_t i) {
            // Six corners make the two triangles of a quad: i = 7 is corner 1 of the second quad.
            const Vertex& at =
                vertices.Data()[call.quads ? (call.first + i / 6) * 4 + ofQuad[i % 6] : indices.Data()[call.first + i]];
            return Vec2{at.x, at.y};
        };
        for (uint32_t i = 0; i < call.count * (call.quads ? 6 : 1); i += 3) {
            const Vec2 p = corner(i), q = corner(i + 1) - p, r = corner(i + 2) - p;
            Box bounds = Box::FromSize(p, {});
            bounds.Include(p + q), bounds.Include(p + r);
            const Vec2 inside = Common(bounds, shown).Size(), whole = bounds.Size();
            // The cross product halved is the triangle's area. If it is 8 within bounds of 4 by 4,
            // of which 2 by 4 are inside, 4 is added. What overlaps counts each time.
            if (whole.x > 0 && whole.y > 0)
                area += double(std::abs(q.x * r.y - q.y * r.x) / 2 * inside.x * inside.y / (whole.x * whole.y));
        }
    }
    return area;
}

void DrawList::Data::Cut() {
    Call& call = calls.back();
    if (call.quads) return CutQuads(call);
    const Place place = PlaceOf(vertices.Data() + _openVertex, _openCount, *clip);
    hasCut |= place != Place::Inside;
    switch (place) {
    case Place::Inside:
        return;
    case Place::Across:
        return UseScissor(call);
    case Place::Outside:
        // Takes back only what was drawn since Open. The call may hold earlier meshes, so it goes
        // only when nothing is left in it.
        call.count -= uint32_t(indices.Size() - _openIndex);
        indices.SetSize(_openIndex);
        vertices.SetSize(_openVertex);
        if (call.count == 0) calls.pop_back();
    }
}

void DrawList::Data::CutQuads(Call& call) {
    Vertex* out = vertices.Data() + _openVertex;
    Vertex* end = vertices.Data() + vertices.Size();
    bool scissor = false;
    // Kept quads move down over the dropped ones. If the second of three lies outside, the third
    // takes its place, and the call loses one.
    for (Vertex* quad = out; quad != end; quad += VerticesPerQuad) {
        Place place = PlaceOf(quad, VerticesPerQuad, *clip);
        hasCut |= place != Place::Inside;
        if (place == Place::Outside) continue;
        if (out != quad) std::copy(quad, quad + VerticesPerQuad, out);
        if (place == Place::Across) {
            // Cutting the corners leaves the call without a clip, so that later quads can still
            // join it.
            if (IsAligned(out)) {
                CutAligned(out, *clip);
            } else {
                scissor = true;
            }
        }
        out += VerticesPerQuad;
    }
    call.count -= uint32_t(end - out) / VerticesPerQuad;
    vertices.SetSize(std::size_t(out - vertices.Data()));
    if (call.count == 0)
        calls.pop_back();
    else if (scissor)
        UseScissor(call);
}

// What was just drawn gets a call of its own, cut by the card.
void DrawList::Data::UseScissor(Call& call) {
    auto first = uint32_t(call.quads ? _openVertex / VerticesPerQuad : _openIndex);
    if (clips.empty() || clips.back() != *clip) clips.push_back(*clip);
    int scissor = int(clips.size()) - 1;
    // The call holds nothing older, so it can take the clip itself.
    if (call.first == first) {
        call.clip = scissor;
        return;
    }
    Call cut = call;
    // With 10 quads from 0 and the new ones from 7, the old call keeps 7 and the new one gets 3.
    cut.count = call.first + call.count - first;
    cut.first = first;
    cut.firstVertex = uint32_t(_openVertex);
    cut.clip = scissor;
    call.count = first - call.first;
    // Has to come last: it may move the calls in memory, and the reference to the old one would
    // then be invalid.
    calls.push_back(cut);
}

}
