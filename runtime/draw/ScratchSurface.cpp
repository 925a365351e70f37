/*
 * Rubs a picture away, or back in, by keeping an opacity for each corner of a grid laid over it.
 * Update turns pointer movement into world segments and hands them to Scratch, which adjusts the
 * corners near a segment and calls Changed if one differs. Changed turns the average into progress
 * and signals completion; Fill takes the same way for the whole grid. Draw looks at progress
 * first, so the grid goes out as a mesh only while the cover is partly gone.
 */
#include "runtime/draw/ScratchSurface.h"

#include "runtime/draw/Camera.h"
#include "runtime/draw/SpriteShapes.h"
#include "runtime/input/Picking.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/Canvas.h"

#include <numeric>

namespace Runtime {

namespace {

constexpr int Cells = 40, Corners = Cells + 1;
constexpr float SoftEdge = 0.25f; // of the brush
constexpr float Whole = 0.995f;   // the last crumbs count as gone

float DistanceToWay(Vec2 point, Vec2 from, Vec2 to) {
    Vec2 way = to - from, there = point - from;
    float length = way.x * way.x + way.y * way.y;
    // Clamping keeps the nearest point between the two ends. A press without movement has length 0
    // and is measured as a distance to one point.
    float along = length > 0 ? Clamp01((there.x * way.x + there.y * way.y) / length) : 0;
    return (there - way * along).Length();
}

// Built once and shared by all covers. The 41 * 41 = 1681 corners fit 16-bit indices; the first
// cell gives 0, 1, 42 and 0, 42, 41.
const std::vector<uint16_t>& GridTriangles() {
    static const auto indices = [] {
        std::vector<uint16_t> all;
        for (int y = 0; y < Cells; ++y)
            for (int x = 0; x < Cells; ++x) {
                int corner = y * Corners + x;
                for (int index :
                     {corner, corner + 1, corner + Corners + 1, corner, corner + Corners + 1, corner + Corners})
                    all.push_back(uint16_t(index));
            }
        return all;
    }();
    return indices;
}

}

Box ScratchSurface::LocalBounds() const {
    if (Object().HasRect()) return Object().LocalRect();
    if (!_sprite) return {};
    Vec2 size = _sprite->size / PixelsPerUnit;
    return Box::FromSize(-(size * _sprite->pivot), size);
}

// Strokes are followed from anywhere on the same canvas, so that they may start beside a cover and cross others.
void ScratchSurface::Update() {
    if (Input::WentDown()) {
        auto pressed = Picking::At(Input::PointerPosition());
        bool isCovered = pressed.object && pressed.object->GetInParents<Canvas>() != Object().GetInParents<Canvas>();
        View view = pressed.object ? pressed.view : Camera::MainView();
        // The view of the press is kept for the whole stroke, so a drag that leaves that object is
        // still mapped the same way.
        if (!isCovered) _stroke = Stroke{view, view.ScreenToWorld(Input::PointerPosition())};
    }
    if (!_stroke) return;
    // The new place is stored and the old one returned, so successive segments join without gaps
    // however fast the finger moves.
    Vec2 from = std::exchange(_stroke->place, _stroke->view.ScreenToWorld(Input::PointerPosition()));
    Scratch(from, _stroke->place);
    // Ending comes after Scratch, so the last movement before release still counts.
    if (!Input::IsDown()) _stroke.reset();
}

void ScratchSurface::Scratch(Vec2 from, Vec2 to) {
    Box area = LocalBounds();
    Affine toLocal = Object().ToLocal();
    from = toLocal.Apply(from);
    to = toLocal.Apply(to);
    float radius = _brush * std::min(area.Width(), area.Height()) / 2;
    Box reached;
    for (Vec2 end : {from, to})
        reached.Include(Box::Around(end, {radius * 2, radius * 2}));
    // The radius test also protects the division by radius below.
    if (radius <= 0 || !reached.Overlaps(area)) return;
    // Only an empty grid gets filled with 1 here; one that has its full size keeps its values.
    _cover.resize(Corners * Corners, 1);
    bool erases = _mode == ScratchMode::Erase, changed = false;
    for (int y = 0; y < Corners; ++y)
        for (int x = 0; x < Corners; ++x) {
            Vec2 corner = area.min + area.Size() * Vec2{float(x) / Cells, float(y) / Cells};
            // 0 in the core, rising to 1 at the rim. With radius 1, a distance of 0.75 gives 0,
            // 0.875 gives 0.5 and 1 gives 1.
            float away = Clamp01((DistanceToWay(corner, from, to) / radius - 1) / SoftEdge + 1);
            float& left = _cover[std::size_t(y * Corners + x)];
            // Taking the minimum or maximum means that passing a place again never undoes earlier
            // work in the same mode.
            float next = erases ? std::min(left, away) : std::max(left, 1 - away);
            changed |= next != left;
            left = next;
        }
    if (changed) Changed();
}

void ScratchSurface::Fill() {
    _cover.assign(Corners * Corners, _mode == ScratchMode::Erase ? 0.0f : 1.0f);
    Changed();
}

void ScratchSurface::Changed() {
    float off = 1 - std::accumulate(_cover.begin(), _cover.end(), 0.0f) / float(_cover.size());
    bool erases = _mode == ScratchMode::Erase;
    auto isWhole = [erases](float progress) { return (erases ? progress : 1 - progress) >= Whole; };
    // Snapping to exactly 1 or 0 lets Draw skip the cover or use a single quad, though a few
    // corners may still hold crumbs.
    if (isWhole(off)) off = erases ? 1 : 0;
    // Compared with the progress before this change, so completion is signalled on reaching the
    // end and not again while staying there.
    bool completes = isWhole(off) && !isWhole(_progress.Value());
    _progress.Set(off);
    if (completes) _completed.OnNext();
}

void ScratchSurface::Draw(DrawList& list) {
    if (!_sprite || _progress.Value() >= 1) return;
    SpriteShape shape{.toWorld = Object().ToWorld(),
                      .area = LocalBounds(),
                      .color = _color * list.tint,
                      .effect = _effect,
                      .effectAmount = _effectAmount};
    // This also handles a cover never touched, whose grid is still empty and could not be indexed
    // below.
    if (_progress.Value() <= 0) return DrawWhole(list, *_sprite, shape);
    auto corners = list.Mesh({_sprite->texture.get(), _effect}, Corners * Corners, GridTriangles());
    for (int y = 0; y < Corners; ++y)
        for (int x = 0; x < Corners; ++x) {
            Vec2 at{float(x) / Cells, float(y) / Cells};
            Vec2 place = shape.toWorld.Apply(shape.area.min + shape.area.Size() * at);
            std::size_t index = std::size_t(y * Corners + x);
            corners[index] = {place.x,
                              place.y,
                              Lerp(_sprite->uvMin.x, _sprite->uvMax.x, at.x),
                              Lerp(_sprite->uvMax.y, _sprite->uvMin.y, at.y),
                              PackColor(shape.color.WithAlpha(shape.color.a * _cover[index])),
                              _effectAmount};
        }
}

EXPOSE(ScratchSurface, Drawable, _sprite, _mode, _brush)

}
