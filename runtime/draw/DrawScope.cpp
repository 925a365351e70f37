/*
 * Keeps a scope in the renderer's order while it is enabled, and tests points against its mask.
 */
#include "runtime/draw/DrawScope.h"

#include "runtime/draw/DrawOrder.h"
#include "runtime/draw/Renderer.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

bool DrawScope::Shows(Vec2 world) const {
    if (Cuts() == Cut::None) return true;
    const Drawable* shape = Cuts() == Cut::Shape ? CutShape() : nullptr;
    return (shape ? shape->LocalBounds() : CutRect()).Contains(Object().ToLocal().Apply(world));
}

void DrawScope::OnEnable() {
    Renderer::Get().Order().Add(*this);
}

void DrawScope::OnDisable() {
    Renderer::Get().Order().Remove(*this);
}

void DrawScope::ScopeChanged() {
    // One without a place is not in the order; Add marks the change once it is enabled.
    if (_place >= 0) Renderer::Get().Order().Changed();
}

EXPOSE(DrawScope, Component)

}
