#include "runtime/draw/Occlusion.h"

#include "runtime/draw/Gpu.h"

namespace Runtime {

namespace {

constexpr float LeastCover = 0.04f; // of the screen: smaller ones hide little
constexpr float WorthCutting = 0.8f;

float AreaOf(const Box& box) {
    return box.Width() * box.Height();
}

// What is left of a box is a box again where the cover reaches over it from side to side.
Box Without(Box box, const Box& cover) {
    const bool isAcross = cover.min.x <= box.min.x && cover.max.x >= box.max.x;
    const bool isUpright = cover.min.y <= box.min.y && cover.max.y >= box.max.y;
    if (isAcross && cover.min.y <= box.min.y) box.min.y = std::max(box.min.y, cover.max.y);
    if (isAcross && cover.max.y >= box.max.y) box.max.y = std::min(box.max.y, cover.min.y);
    if (isUpright && cover.min.x <= box.min.x) box.min.x = std::max(box.min.x, cover.max.x);
    if (isUpright && cover.max.x >= box.max.x) box.max.x = std::min(box.max.x, cover.min.x);
    return box;
}

}

void Occlusion::Hide(DrawList::Data& list) {
    for (std::size_t i = list.calls.size(); i-- > 0;) {
        auto& call = list.calls[i];
        if (call.op != DrawList::Data::Op::Draw || !call.quads) continue;
        Vertex* first = list.vertices.Data() + std::size_t(call.first) * DrawList::Data::VerticesPerQuad;
        for (std::size_t quad = call.count; quad-- > 0;)
            Hide(call, first + quad * DrawList::Data::VerticesPerQuad);
    }
}

void Occlusion::Hide(const DrawList::Data::Call& call, Vertex* quad) {
    auto leaveOut = [quad] { std::fill(quad + 1, quad + DrawList::Data::VerticesPerQuad, quad[0]); };
    constexpr uint32_t Alpha = 0xff000000;
    if (((quad[0].color | quad[1].color | quad[2].color | quad[3].color) & Alpha) == 0) return leaveOut();

    Box box;
    for (int corner = 0; corner < 4; ++corner)
        box.Include(Vec2{quad[corner].x, quad[corner].y});
    const Box seen = Uncovered(box);
    if (seen.max.x <= seen.min.x || seen.max.y <= seen.min.y) return leaveOut();
    if (AreaOf(box) < LeastCover * AreaOf(_screen)) return;
    const bool isAligned = IsAligned(quad);
    if (isAligned) Add(call, quad);
    if (isAligned && AreaOf(seen) < WorthCutting * AreaOf(box)) CutAligned(quad, seen);
}

Box Occlusion::Uncovered(Box box) const {
    box = Common(box, _screen);
    for (int i = 0; i < _count && !box.IsEmpty(); ++i)
        box = Without(box, _covers[i]);
    return box;
}

void Occlusion::Add(const DrawList::Data::Call& call, const Vertex* quad) {
    const bool isPlain = call.state.effect == Effect::Normal && call.state.mask == 0 && call.clip < 0;
    if (!isPlain || _count == Most) return;
    for (int corner = 0; corner < 4; ++corner)
        if (quad[corner].color >> 24 != 255) return;
    const Vertex &first = quad[0], &last = quad[2];
    auto between = [](Vec2 p, Vec2 q) {
        return Box{{std::min(p.x, q.x), std::min(p.y, q.y)}, {std::max(p.x, q.x), std::max(p.y, q.y)}};
    };
    Box cover = between({first.x, first.y}, {last.x, last.y});
    if (call.state.texture) {
        const Box inPage = between({first.u, first.v}, {last.u, last.v});
        const Box part = OpaquePart(*call.state.texture, inPage);
        const bool isTurned = first.y != quad[1].y;
        if (part.IsEmpty() || (isTurned && part != inPage)) return;
        auto place = [&](Vec2 at) {
            return Vec2{Lerp(first.x, last.x, (at.x - first.u) / (last.u - first.u)),
                        Lerp(first.y, last.y, (at.y - first.v) / (last.v - first.v))};
        };
        if (part != inPage) cover = between(place(part.min), place(part.max));
    }
    if (AreaOf(Common(cover, _screen)) < LeastCover * AreaOf(_screen)) return;
    for (Box& other : std::span(_covers, std::size_t(_count))) // two halves of a curtain are one
        if (other.min.y == cover.min.y && other.max.y == cover.max.y && other.Overlaps(cover))
            return other.Include(cover);
    _covers[_count++] = cover;
}

}
