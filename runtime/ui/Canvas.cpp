/*
 * Keeps an outermost canvas as large as its camera's view, and decides how a canvas sorts. Setters
 * that affect sorting or the camera announce a scope change; those that affect the size fit the
 * rectangle again at once.
 */
#include "runtime/ui/Canvas.h"

#include "runtime/draw/Camera.h"
#include "runtime/draw/Drawable.h"
#include "runtime/input/Input.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace Runtime {

void Canvas::SetSortingLayer(std::string name) {
    _sortingLayer = std::move(name);
    ScopeChanged();
}

void Canvas::SetOrder(int order) {
    _order = order;
    ScopeChanged();
}

void Canvas::SetOverridesOrder(bool overrides) {
    _overrideOrder = overrides;
    ScopeChanged();
}

// Starts at the parent, so a canvas never counts as its own surroundings. The class must match
// exactly: one derived from Canvas is not found.
bool Canvas::IsNested() const {
    const ClassInfo& canvas = ClassInfo::Of<Canvas>(); // asked in every frame, so without casts
    for (const SceneObject* around = Object().Parent(); around; around = around->Parent())
        for (const Component* component : around->Components())
            if (component->Class() == canvas) return true;
    return false;
}

void Canvas::SetReference(Vec2 pixels) {
    _reference = pixels;
    FitScreen();
}

void Canvas::SetFit(CanvasFit fit) {
    _fit = fit;
    FitScreen();
}

void Canvas::SetCamera(Camera* camera) {
    _camera = camera;
    ScopeChanged();
    FitScreen();
}

Camera* Canvas::GetCamera() const {
    return _camera.Get();
}

void Canvas::OnEnable() {
    DrawScope::OnEnable();
    InputSystem::Get(); // elements can be touched from now on
    FitScreen();
}

void Canvas::FitScreen() {
    if (IsNested()) return;
    const View view = _camera ? _camera->GetView() : Camera::MainView();
    const Vec2 seen = view.halfSize * 2;
    // World units per reference pixel. A view of 12 by 9 with a reference of 1920 by 1080 gives
    // 0.00625 and 0.00833; Inside takes the smaller, so the rectangle becomes 1920 by 1440.
    const float byWidth = seen.x / _reference.x, byHeight = seen.y / _reference.y;
    const float scale = _fit == CanvasFit::Width    ? byWidth
                        : _fit == CanvasFit::Height ? byHeight
                                                    : std::min(byWidth, byHeight);
    SceneObject& object = Object();
    RectLayout rect;
    rect.sizeDelta = seen / scale;
    // This runs every frame, so rectangle, scale and position are set only when they differ.
    if (!object.HasRect() || object.Rect() != rect) object.SetRect(rect);
    const Vec3 fitting{scale, scale, scale}, center{view.center.x, view.center.y, object.Position().z};
    if (object.LocalScale() != fitting) object.SetLocalScale(fitting);
    if (object.Position() != center) object.SetPosition(center);
}

const DrawScope::Group* Canvas::SortsAsGroup() const {
    const bool nested = IsNested();
    if (nested && !_overrideOrder) return nullptr;
    // Filled anew on each call and kept in a member, so the returned pointer outlives the call.
    _group = {SortingLayer(_sortingLayer), _order, nested};
    return &_group;
}

EXPOSE(Canvas, DrawScope, _sortingLayer, _order, _overrideOrder, _raycaster, _reference, _fit, _camera, SetOrder)
OPTIONAL_REFERENCES(Canvas, _camera)

}
