/*
 * Rewrites a draw list so that large textured quads are replaced by the parts of their picture
 * worth drawing. Take sorts out the calls it can treat, TakeQuads separates large quads from runs
 * of small ones, and Split tries SplitByPicture and falls back to copying the quad unchanged.
 * Results gather in _calls in the order of the input and are put into the list at the end.
 */
#include "runtime/draw/SeenParts.h"

#include "runtime/draw/Gpu.h"
#include "runtime/draw/Sprite.h"

namespace Runtime {

namespace {

constexpr std::size_t Corners = DrawList::Data::VerticesPerQuad;
constexpr float LeastShare = 0.005f; // of the screen: smaller ones are not worth it

// The cross product of two sides, so a turned or slanted quad is measured correctly: sides (4, 0)
// and (1, 3) give 12.
float AreaOf(const Vertex* quad) {
    const Vec2 across{quad[1].x - quad[0].x, quad[1].y - quad[0].y}, up{quad[3].x - quad[0].x, quad[3].y - quad[0].y};
    return std::abs(across.x * up.y - across.y * up.x);
}

}

void SeenParts::Take(DrawList::Data& list, const Box& screen, float leastOpaque) {
    // Shares become areas once per list. On a screen of 20 by 10, the least share of 0.005 means
    // that quads under an area of 1 are not split.
    _leastOpaque = leastOpaque * screen.Width() * screen.Height();
    const float leastArea = LeastShare * screen.Width() * screen.Height();
    for (const Call& call : list.calls)
        if (call.quads && call.op == DrawList::Data::Op::Draw && call.state.effect != Effect::Distance)
            TakeQuads(call, list.vertices.Data() + call.firstVertex, leastArea);
        else
            _calls.AddWhole(list, call);
    _calls.PutInto(list);
}

void SeenParts::TakeQuads(const Call& call, const Vertex* quads, float leastArea) {
    const Vertex* end = quads + call.count * Corners;
    const Vertex* small = quads; // those that are taken as they are
    // Copies the run of small quads waiting before `until`. It has to happen before a large quad
    // is added, or the drawing order would change.
    auto takeSmall = [&](const Vertex* until) {
        if (until > small) std::copy(small, until, Add(call, false, std::size_t(until - small) / Corners));
    };
    for (const Vertex* quad = quads; quad != end; quad += Corners) {
        if (AreaOf(quad) < leastArea) continue;
        takeSmall(quad);
        Split(call, quad);
        small = quad + Corners;
    }
    takeSmall(end);
}

// One that is turned gets a call of its own.
void SeenParts::Split(const Call& call, const Vertex* quad) {
    const bool isTurned = !IsAligned(quad);
    if (isTurned) _calls.EndLast();
    const bool isSplit = SplitByPicture(call, quad);
    if (!isSplit) std::copy(quad, quad + Corners, Add(call, false, 1));
    // SplitByPicture can succeed without adding a quad, when no part of the picture is found, so
    // there may be no call to mark.
    if (isTurned && _calls.Last()) _calls.Last()->isTurned = true;
    if (isTurned) _calls.EndLast();
}

// Across and up it are axes of the page, in this order.
bool SeenParts::SplitByPicture(const Call& call, const Vertex* quad) {
    const Vertex &from = quad[0], &to = quad[2];
    const bool isStraight = from.v == quad[1].v && from.u == quad[3].u && to.u == quad[1].u && to.v == quad[3].v;
    // The cut corners copy their colour from the first one, so a gradient could not survive the
    // cutting.
    const bool isEven = from.color == quad[1].color && from.color == to.color && from.color == quad[3].color;
    if (!isStraight || !isEven || !IsParallelogram(quad)) return false;
    // The top byte of a packed colour is its alpha; 255 leaves the picture's own pixels to decide.
    const bool isOpaque = from.color >> 24 == 255 && call.state.effect == Effect::Normal;
    if (!call.state.texture) {
        std::copy(quad, quad + Corners, Add(call, isOpaque, 1));
        return true;
    }
    const Vec2 page{float(call.state.texture->Width()), float(call.state.texture->Height())};
    Box picture;
    picture.Include(Vec2{from.u, from.v} * page), picture.Include(Vec2{to.u, to.v} * page);
    const PageTiles& tiles = TilesOf(*call.state.texture);
    // Returning false makes Split copy the quad as it is. The size tests also prevent a division
    // by zero below.
    if (!tiles.IsKnown() || picture.Width() <= 0 || picture.Height() <= 0) return false;
    tiles.FindParts(picture, _parts);
    if (!IsAligned(quad) && _parts.size() > 1) { // cuts that are not along the pixels would show
        Box seen;
        for (const auto& part : _parts)
            seen.Include(part.place);
        _parts.assign(1, {seen, false});
    }
    // Area on the screen of one page pixel. A quad of area 50 showing 100 by 50 pixels gives 0.01,
    // so a part of 20 by 10 pixels covers 2.
    const float pixel = AreaOf(quad) / (picture.Width() * picture.Height());
    for (auto& part : _parts)
        part.isOpaque &= isOpaque && part.place.Width() * part.place.Height() * pixel >= _leastOpaque;
    const Vec2 across{quad[1].x - from.x, quad[1].y - from.y}, up{quad[3].x - from.x, quad[3].y - from.y};
    // Opaque parts go first and the rest after them, so the two kinds form two runs instead of
    // alternating.
    for (const bool opaqueOnes : {true, false})
        for (const auto& part : _parts) {
            if (part.isOpaque != opaqueOnes) continue;
            auto place = [&](Vertex& corner, float u, float v) {
                corner = from;
                // How far the cut lies along the quad. With u from 0.5 to 1 on a page 200 wide,
                // pixel 150 is u 0.75 and x 0.5; a mirrored quad works too, as both differences
                // change sign.
                const float x = (u / page.x - from.u) / (to.u - from.u), y = (v / page.y - from.v) / (to.v - from.v);
                corner.x += across.x * x + up.x * y, corner.y += across.y * x + up.y * y;
                corner.u = u / page.x, corner.v = v / page.y;
            };
            // On a mirrored picture the part's larger coordinate lies at the quad's start.
            // Swapping the edges keeps the usual corner order.
            const bool turnsX = to.u < from.u, turnsY = to.v < from.v;
            const float left = turnsX ? part.place.max.x : part.place.min.x;
            const float right = turnsX ? part.place.min.x : part.place.max.x;
            const float low = turnsY ? part.place.max.y : part.place.min.y;
            const float high = turnsY ? part.place.min.y : part.place.max.y;
            Vertex* out = Add(call, opaqueOnes, 1);
            place(out[0], left, low), place(out[1], right, low), place(out[2], right, high), place(out[3], left, high);
        }
    return true;
}

}
