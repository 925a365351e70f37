/*
 * Answers in the object's own space whether a point of the world lies in a shape, and keeps
 * enabled colliders in Picking's list.
 */
#include "runtime/input/Collider.h"

#include "runtime/draw/Drawable.h"
#include "runtime/input/Picking.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

bool Collider::Contains(Vec2 world) const {
    const Affine& toWorld = Object().ToWorld();
    // An object scaled to nothing has no inverse: with a = 0, d = 1 and b = c = 0 both products
    // are 0, and no point is inside.
    return toWorld.a * toWorld.d != toWorld.b * toWorld.c && ContainsLocal(toWorld.Inverse().Apply(world));
}

void Collider::OnEnable() {
    InputSystem::Get();
    Picking::Colliders().push_back(this);
}

void Collider::OnDisable() {
    std::erase(Picking::Colliders(), this);
}

Box BoxCollider::LocalBounds() const {
    if (_size != Vec2{}) return Box::Around(_offset, _size);
    auto* drawn = Get<Drawable>();
    const Box bounds = drawn ? drawn->LocalBounds() : Object().LocalRect();
    return {bounds.min + _offset, bounds.max + _offset};
}

EXPOSE(Collider, Component, _offset)
EXPOSE(BoxCollider, Collider, _size)
EXPOSE(CircleCollider, Collider, _radius)

}
