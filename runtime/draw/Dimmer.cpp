/*
 * Looks through the calls of a list from the top down for quads that cover the whole screen
 * without being opaque. The colors of all of them go into one number, and the uppermost that can
 * be drawn without the masks below it becomes the place to split the list.
 */
#include "runtime/draw/Dimmer.h"

#include "runtime/draw/Gpu.h"

namespace Runtime {

namespace {

using Data = DrawList::Data;

// 0 if the call draws none.
uint32_t ColorOfDimmer(const Data& list, const Data::Call& call, const Box& screen) {
    if (call.op != Data::Op::Draw || !call.quads || call.isOpaque || call.clip >= 0 || call.state.mask != 0) return 0;
    const Vertex* quad = list.vertices.Data() + std::size_t(call.first) * Data::VerticesPerQuad;
    for (uint32_t i = 0; i < call.count; ++i, quad += Data::VerticesPerQuad) {
        Box covered;
        // Two opposite corners are enough, as IsAligned is asked for below.
        covered.Include(Vec2{quad[0].x, quad[0].y}), covered.Include(Vec2{quad[2].x, quad[2].y});
        const bool coversAll = covered.Contains(screen.min) && covered.Contains(screen.max);
        if (coversAll && IsAligned(quad) && quad->color >> 24 != 0) return quad->color;
    }
    return 0;
}

// Whether they need nothing that those before them have left in the stencil.
bool HaveOwnMasks(std::span<const Data::Call> calls) {
    int shapes = 0;
    for (const Data::Call& call : calls) {
        const MaskState mask = MaskState::Unpack(call.state.mask);
        // A call that counts on more shapes than were added since the start of the span needs some
        // from below it.
        if (mask.sprites != MaskState::Ignore || mask.shapes > shapes) return false;
        if (call.op == Data::Op::MaskBegin || call.op == Data::Op::MaskEnd) return false;
        if (call.op == Data::Op::ShapeAdd) shapes = mask.shapes + 1;
    }
    return true;
}

}

Dimmers Dimmers::Find(const Data& list, const Box& screen) {
    Dimmers found;
    for (std::size_t i = list.calls.size(); i-- > 0;) {
        const uint32_t color = ColorOfDimmer(list, list.calls[i], screen);
        if (color == 0) continue;
        found.colors = found.colors * 31 + color;
        if (found.topmost || !HaveOwnMasks(std::span(list.calls).subspan(i))) continue;
        found.topmost = i;
        const Texture* page = list.calls[i].state.texture;
        // Alpha is the top byte: without a page, 128 or more is dark, and 127 is not.
        found.isDark = page ? color >> 24 == 255 && TilesOf(*page).IsHalfOpaque() : color >> 31 == 1;
    }
    return found;
}

}
