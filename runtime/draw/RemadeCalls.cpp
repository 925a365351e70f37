/*
 * Builds a second set of calls and vertices beside the list being read, then swaps the two.
 * `_from` remembers the source of the last call, so quads that arrive in several lots extend it;
 * while it is null, the next quads open a new call.
 */
#include "runtime/draw/RemadeCalls.h"

namespace Runtime {

namespace {

constexpr std::size_t Corners = DrawList::Data::VerticesPerQuad;

}

Vertex* RemadeCalls::AddQuads(const Call& of, std::size_t count, bool isOpaque, int clip) {
    if (_from != &of || _calls.back().isOpaque != isOpaque || _calls.back().clip != clip) {
        _from = &of;
        _calls.push_back(of);
        _calls.back().isOpaque = isOpaque;
        _calls.back().clip = clip;
        _calls.back().count = 0;
        _calls.back().firstVertex = uint32_t(_vertices.Size());
        _calls.back().first = uint32_t(_vertices.Size() / Corners);
    }
    _calls.back().count += uint32_t(count);
    return _vertices.Grow(count * Corners);
}

void RemadeCalls::AddWhole(DrawList::Data& list, const Call& call) {
    const bool isLast = &call == &list.calls.back();
    // Vertices lie in the order of the calls, so a call's end where the next one's begin.
    const std::size_t count = (isLast ? list.vertices.Size() : (&call)[1].firstVertex) - call.firstVertex;
    _from = &call;
    Call& moved = _calls.emplace_back(call);
    moved.firstVertex = uint32_t(_vertices.Size());
    // Indices are shifted in place, as PutInto leaves them in the list. Unsigned wrap-around
    // serves a move down: from 12 to 8, index 14 becomes 10.
    if (call.quads)
        moved.first = uint32_t(moved.firstVertex / Corners);
    else
        for (uint32_t& index : std::span(list.indices.Data() + call.first, call.count))
            index += moved.firstVertex - call.firstVertex;
    std::copy_n(list.vertices.Data() + call.firstVertex, count, _vertices.Grow(count));
}

void RemadeCalls::AddAgain() {
    _calls.push_back(Call(_calls.back()));
}

void RemadeCalls::PutInto(DrawList::Data& list) {
    std::swap(list.vertices, _vertices);
    std::swap(list.calls, _calls);
    _vertices.SetSize(0);
    _calls.clear();
    _from = nullptr;
}

}
