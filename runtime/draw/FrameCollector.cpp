/*
 * Fills a draw list with what one camera shows. Start resolves each scope node into the tint, clip
 * rectangle and shapes that hold inside it; Collect then goes through the ordered steps and draws
 * them into the shared data. The op, mask and clip set there apply to what is drawn next, so
 * Finish has to close what came before they change. Start has to run before Collect when the order
 * has changed, since steps name their nodes by index.
 */
#include "runtime/draw/FrameCollector.h"

#include "runtime/core/Log.h"
#include "runtime/draw/Camera.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/SpriteShapes.h"
#include "runtime/draw/View.h"

#include <algorithm>
#include <ranges>

namespace Runtime {

namespace {

bool IsAligned(const Affine& a) {
    return (a.b == 0 && a.c == 0) || (a.a == 0 && a.d == 0);
}

bool IsRectangle(const Sprite& sprite) { // without a clear part
    if (!sprite.texture) return false;
    const Vec2 page{float(sprite.texture->Width()), float(sprite.texture->Height())};
    return TilesOf(*sprite.texture).IsOpaque({sprite.uvMin * page, sprite.uvMax * page});
}

}

// Parents stand before their children in the nodes, so each finds its parent's scope already
// worked out.
void Renderer::FrameCollector::Start() {
    _order.Update();
    const auto& nodes = _order.Nodes();
    _scopes.resize(nodes.size());
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const DrawOrder::Node& node = nodes[i];
        Scope& scope = _scopes[i];
        const Scope* parent = node.parent == None ? nullptr : &_scopes[std::size_t(node.parent)];
        const DrawScope::Group* group = node.startsGroup ? node.scope->SortsAsGroup() : nullptr;
        bool leavesMasks = !parent || (group && group->independent);
        scope.tint = parent ? parent->tint : Color::White();
        scope.hasClip = !leavesMasks && parent->hasClip;
        scope.clip = scope.hasClip ? parent->clip : Box();
        scope.shapeCount = leavesMasks ? 0 : parent->shapeCount;
        if (scope.shapeCount > 0) std::copy_n(parent->shapes, scope.shapeCount, scope.shapes);
        // A node that cuts comes in addition to one of the same scope that does not, which has
        // already multiplied in the tint.
        if (!node.cuts) {
            Color tint = node.scope->ScopeTint();
            scope.tint = node.scope->LeavesTintsAbove() ? tint : scope.tint * tint;
            continue;
        }
        const Affine& toWorld = node.scope->Object().ToWorld();
        if (node.scope->Cuts() == DrawScope::Cut::Rectangle && IsAligned(toWorld)) {
            Box cut = toWorld.Apply(node.scope->CutRect());
            scope.clip = scope.hasClip ? Common(cut, scope.clip) : cut;
            scope.hasClip = true;
        } else if (scope.shapeCount < DrawList::Data::MaxShapes) {
            // At most 4 deep; a further one is not added, and what is below it is cut by those
            // around it.
            scope.shapes[scope.shapeCount++] = int(i);
        }
    }
}

void Renderer::FrameCollector::Collect(const Camera* camera, const View* filled) {
    data.Clear();
    _masksAreClips = AreMasksClips();
    // AreMasksClips has used the same list and may have left masks open in it.
    _clipMasks.clear();
    _currentNode = None;
    std::fill(std::begin(_activeShapes), std::end(_activeShapes), None);
    DrawList list(data);
    if (filled) {
        const Color color = camera ? camera->Background() : Color::Black();
        const Box all = filled->WorldBounds();
        auto corners = list.Quads({}, 1);
        std::size_t corner = 0;
        // The colour is multiplied by its alpha here: red 0.8 at alpha 0.5 goes in as 0.4.
        for (const Vec2 at : {all.min, Vec2{all.max.x, all.min.y}, all.max, Vec2{all.min.x, all.max.y}})
            corners[corner++] = {at.x, at.y, 0, 0, PackColor({color.r * color.a, color.g * color.a, color.b * color.a}),
                                 0};
    }
    const auto& steps = _order.Steps();
    for (const DrawOrder::Stretch& stretch : _order.Stretches()) {
        if (camera && !camera->Shows(stretch.camera, stretch.layer)) continue;
        for (std::size_t i = stretch.first; i < stretch.end; ++i) {
            try {
                Draw(list, steps[i]);
            } catch (...) {
                LogException(steps[i].kind == Kind::Drawable ? steps[i].drawable : nullptr, "drawing");
                // It may have left corners without a place, and whatever it was cut by.
                data.clip = nullptr;
                data.op = DrawList::Data::Op::Draw;
                data.Finish();
                // Makes the next drawable call Enter, which sets tint, clip and shape count anew.
                _currentNode = Unknown;
                // Room in the pool is not cleared; with zeros, what the failed step left behind
                // has no area.
                std::fill(data.vertices.Data() + _mark, data.vertices.Data() + data.vertices.Size(), Vertex{});
            }
        }
    }
    data.Finish();
}

inline void Renderer::FrameCollector::Draw(DrawList& list, const Step& step) {
    if (step.kind != Kind::Drawable) return DrawMask(list, *step.mask, step.kind);
    if (_currentNode != step.node) Enter(list, step.node);
    if (list.tint.a <= 0) return;
    if (_masksAreClips && step.drawable->_mask == MaskMode::Inside) return DrawInMasks(list, *step.drawable);
    // The cast needs MaskMode and Sprites to list their values in the same order.
    auto sprites = MaskState::Sprites(step.drawable->_mask);
    if (data.mask.sprites != sprites) {
        data.Finish();
        data.mask.sprites = sprites;
    }
    _mark = data.VertexCount();
    if (step.drawable->_smear == Vec2{})
        step.drawable->Draw(list);
    else
        DrawSmeared(list, *step.drawable);
}

// Several times along its way, from the middle to the ends, each as visible as the others where they overlap.
void Renderer::FrameCollector::DrawSmeared(DrawList& list, Drawable& drawable) {
    const Color tint = list.tint;
    const std::size_t original = data.VertexCount();
    drawable.Draw(list);
    const std::size_t count = data.VertexCount() - original;
    // An open run holds only quads of one state, and if its call began no later than this
    // drawable, all of the drawable's vertices are in it.
    const bool isOneRun = data.run.next && data.calls.back().firstVertex <= original; // so that copies will do
    float copies = 1;
    for (float place : {1 / 6.0f, -1 / 6.0f, 1 / 3.0f, -1 / 3.0f, 0.5f, -0.5f}) {
        // The copy numbered n is laid over the others at 1/n: the second at 1/2 leaves both at
        // 1/2, the third at 1/3 leaves 2/3 of that, so 1/3 for each, and after the seventh all
        // have 1/7.
        const float share = 1 / ++copies;
        const Vec2 offset = drawable._smear * place;
        if (isOneRun) {
            Vertex* to = list.Quads({data.run.texture, data.run.effect}, int(count / 4)).data();
            // Looked up in data only after Quads, since making room can move the vertices.
            for (Vertex vertex : std::span(data.vertices.Data() + original, count)) {
                vertex.x += offset.x, vertex.y += offset.y;
                vertex.color = (vertex.color & 0xffffff) | uint32_t(float(vertex.color >> 24) * share + 0.5f) << 24;
                *to++ = vertex;
            }
            continue;
        }
        data.Finish(); // what is cut off the last one makes room for this one
        const std::size_t first = data.VertexCount();
        list.tint.a = tint.a * share;
        drawable.Draw(list);
        for (std::size_t vertex = first; vertex < data.VertexCount(); ++vertex) {
            data.vertices.Data()[vertex].x += offset.x;
            data.vertices.Data()[vertex].y += offset.y;
        }
    }
    list.tint = tint;
}

// Shapes are kept from the outermost down to the first that differs. With 2 and 5 active, a scope
// with 2 and 7 draws only 7 anew, inside 2; one with 2 alone draws nothing, and 5 stays active for
// a way back.
void Renderer::FrameCollector::Enter(DrawList& list, int index) {
    data.Finish();
    _currentNode = index;
    if (index == None) {
        list.tint = Color::White();
        data.clip = nullptr;
        data.mask.shapes = 0;
        return;
    }
    const Scope& scope = _scopes[std::size_t(index)];
    list.tint = scope.tint;
    for (int depth = 0; depth < scope.shapeCount; ++depth) {
        if (_activeShapes[depth] == scope.shapes[depth]) continue;
        std::fill(_activeShapes + depth, std::end(_activeShapes), None);
        _activeShapes[depth] = scope.shapes[depth];
        MaskState mask = data.mask;
        data.clip = nullptr;
        // The shape is itself cut by the shapes around it, as many as depth says, and by no sprite
        // mask.
        data.mask = {MaskState::Ignore, uint8_t(depth)};
        data.calls.push_back({.state = {nullptr, Effect::Normal, data.mask.Pack()},
                              .op = DrawList::Data::Op::ShapeClear,
                              .firstVertex = uint32_t(data.vertices.Size())});
        data.op = DrawList::Data::Op::ShapeAdd;
        _mark = data.VertexCount();
        // A faded scope would otherwise draw its shape faded, though a shape counts where it is
        // opaque.
        list.tint = Color::White();
        DrawShape(list, *_order.Nodes()[std::size_t(scope.shapes[depth])].scope);
        data.Finish();
        data.op = DrawList::Data::Op::Draw;
        data.mask = mask;
        list.tint = scope.tint;
    }
    data.mask.shapes = uint8_t(scope.shapeCount);
    // Points into _scopes, which must keep its size while a list is collected.
    data.clip = scope.hasClip ? &scope.clip : nullptr;
}

void Renderer::FrameCollector::DrawShape(DrawList& list, const DrawScope& scope) {
    if (scope.Cuts() == DrawScope::Cut::Shape) {
        if (Drawable* shape = scope.CutShape()) shape->Draw(list);
        return;
    }
    // A turned rectangle.
    const Affine& toWorld = scope.Object().ToWorld();
    Box area = scope.CutRect();
    auto corners = list.Quads({}, 1);
    Vec2 points[] = {area.min, {area.max.x, area.min.y}, area.max, {area.min.x, area.max.y}};
    for (std::size_t i = 0; i < 4; ++i) {
        Vec2 at = toWorld.Apply(points[i]);
        corners[i] = {at.x, at.y, 0, 0, ~0u, 0};
    }
}

void Renderer::FrameCollector::OpenOrClose(const SpriteMask& mask, Kind kind) {
    if (kind == Kind::MaskBegin)
        _clipMasks.emplace_back(&mask, mask.WorldBounds());
    else
        std::erase_if(_clipMasks, [&](const auto& open) { return open.first == &mask; });
}

// Rehearses the mask steps to learn whether clip rectangles can stand in for masks. They can if no
// drawable asks for Outside, and each mask with a sprite is an opaque rectangle along the axes
// that overlaps none open with it: DrawInMasks may draw a thing once for each mask, which would
// show twice in an overlap.
bool Renderer::FrameCollector::AreMasksClips() {
    if (_order.MaskSteps().empty()) return false;
    if (std::ranges::any_of(_order.Drawables(), [](const Drawable* one) { return one->_mask == MaskMode::Outside; }))
        return false;
    _clipMasks.clear();
    for (const std::size_t index : _order.MaskSteps()) {
        const Step& step = _order.Steps()[index];
        const auto& sprite = step.mask->GetSprite();
        if (!sprite) continue;
        OpenOrClose(*step.mask, step.kind);
        if (step.kind == Kind::MaskEnd) continue;
        const auto& [mask, box] = _clipMasks.back();
        auto overlaps = [&box = box](const auto& other) {
            // Neighbours may share an edge: 0 to 10 and 10 to 20 have a common width of 0.
            constexpr float Rounding = 0.001f;
            const Box common = Common(other.second, box);
            return common.Width() > Rounding && common.Height() > Rounding;
        };
        if (!IsAligned(mask->Object().ToWorld()) || !IsRectangle(*sprite) ||
            std::any_of(_clipMasks.begin(), _clipMasks.end() - 1, overlaps))
            return false;
    }
    return true;
}

// Most lie in one mask as a whole.
void Renderer::FrameCollector::DrawInMasks(DrawList& list, Drawable& drawable) {
    data.Finish();
    data.mask.sprites = MaskState::Ignore;
    const Box* around = data.clip;
    for (const auto& [mask, box] : _clipMasks) {
        const Box clip = around ? Common(*around, box) : box;
        data.clip = &clip;
        data.hasCut = false;
        _mark = data.VertexCount();
        if (drawable._smear == Vec2{})
            drawable.Draw(list);
        else
            DrawSmeared(list, drawable);
        data.Finish();
        data.clip = around;
        // Finish does the cutting, so hasCut is known only now. If nothing was left out, the thing
        // lies wholly in this mask, and the others do not overlap it.
        if (!data.hasCut) break;
    }
}

void Renderer::FrameCollector::DrawMask(DrawList& list, SpriteMask& mask, Kind kind) {
    if (!mask.GetSprite()) return;
    if (_masksAreClips) return OpenOrClose(mask, kind);
    data.Finish();
    // The mask is drawn whole: the clip and shapes of the last drawable do not apply to it, but
    // are put back afterwards, as _currentNode stays the same.
    const Box* clip = std::exchange(data.clip, nullptr);
    MaskState state = std::exchange(data.mask, MaskState{});
    data.op = kind == Kind::MaskBegin ? DrawList::Data::Op::MaskBegin : DrawList::Data::Op::MaskEnd;
    DrawWhole(list, *mask.GetSprite(), {.toWorld = mask.Object().ToWorld(), .area = mask.LocalBounds()});
    data.Finish();
    data.op = DrawList::Data::Op::Draw;
    data.mask = state;
    data.clip = clip;
}

}
