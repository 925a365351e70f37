#include "runtime/draw/Occlusion.h"

namespace Runtime {

namespace {

constexpr float WorthCutting = 0.8f;

// From the first up to the last.
uint64_t BitsOf(int first, int end) {
    return first >= end ? 0 : ~0ull >> (64 - (end - first)) << first;
}

}

Occlusion::Occlusion(const Box& screen) : _screen(screen), _cell(screen.Width() / Columns, screen.Height() / Rows) {}

Vec2 Occlusion::ToCells(Vec2 world) const {
    const Vec2 place = world - _screen.min;
    return {place.x / _cell.x, place.y / _cell.y};
}

void Occlusion::Hide(DrawList::Data& list) {
    for (std::size_t i = list.calls.size(); i-- > 0;) {
        auto& call = list.calls[i];
        if (call.op != DrawList::Data::Op::Draw || !call.quads) continue;
        Vertex* first = list.vertices.Data() + std::size_t(call.first) * DrawList::Data::VerticesPerQuad;
        bool isSeen = false;
        for (std::size_t quad = call.count; quad-- > 0;)
            isSeen |= Hide(list, call, first + quad * DrawList::Data::VerticesPerQuad);
        if (!isSeen) call.count = 0; // not even its page is needed
    }
}

bool Occlusion::Hide(DrawList::Data& list, DrawList::Data::Call& call, Vertex* quad) {
    auto leaveOut = [quad] {
        std::fill(quad + 1, quad + DrawList::Data::VerticesPerQuad, quad[0]);
        return false;
    };
    constexpr uint32_t Alpha = 0xff000000;
    if (((quad[0].color | quad[1].color | quad[2].color | quad[3].color) & Alpha) == 0) return leaveOut();

    Box box;
    for (int corner = 0; corner < 4; ++corner)
        box.Include(Vec2{quad[corner].x, quad[corner].y});
    if (call.clip >= 0) box = Common(box, list.clips[std::size_t(call.clip)]);
    const Box seen = Uncovered(box);
    if (seen.IsEmpty()) return leaveOut();
    const bool isCut = seen.Width() * seen.Height() < WorthCutting * box.Width() * box.Height();
    if (IsAligned(quad)) {
        if (call.isOpaque && call.state.mask == 0 && call.clip < 0) Cover(box);
        if (isCut) CutAligned(quad, seen);
    } else if (isCut && call.isTurned && call.count == 1) {
        call.clip = int(list.clips.size());
        list.clips.push_back(seen);
    }
    return true;
}

Box Occlusion::Uncovered(const Box& box) const {
    const Box inside = Common(box, _screen);
    if (inside.Width() <= 0 || inside.Height() <= 0) return {};
    const Vec2 from = ToCells(inside.min), to = ToCells(inside.max);
    const int bottom = int(from.y), top = std::min(int(std::ceil(to.y)), Rows);
    const uint64_t wanted = BitsOf(int(from.x), std::min(int(std::ceil(to.x)), Columns));
    uint64_t seen = 0;
    int lowest = Rows, highest = -1;
    for (int row = bottom; row < top; ++row) {
        const uint64_t here = wanted & ~_covered[row];
        if (here == 0) continue;
        seen |= here;
        lowest = std::min(lowest, row), highest = row;
    }
    if (seen == 0) return {};
    const Vec2 first{float(std::countr_zero(seen)), float(lowest)};
    const Vec2 end{float(Columns - std::countl_zero(seen)), float(highest + 1)};
    return Common(inside, {_screen.min + first * _cell, _screen.min + end * _cell});
}

void Occlusion::Cover(const Box& box) {
    constexpr float Rounding = 0.001f; // of a cell
    const Vec2 from = ToCells(box.min), to = ToCells(box.max);
    const int left = std::max(int(std::ceil(from.x - Rounding)), 0);
    const int right = std::min(int(std::floor(to.x + Rounding)), Columns);
    const int bottom = std::max(int(std::ceil(from.y - Rounding)), 0);
    const int top = std::min(int(std::floor(to.y + Rounding)), Rows);
    for (int row = bottom; row < top; ++row)
        _covered[row] |= BitsOf(left, right);
}

}
