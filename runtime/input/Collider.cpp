#include "runtime/input/Collider.h"

#include "runtime/draw/Drawable.h"
#include "runtime/input/Picking.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

bool Collider::Contains(Vec2 world) const {
    const Affine& toWorld = Object().ToWorld();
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

Box PolygonCollider::LocalBounds() const {
    Box box;
    for (Vec2 point : _points)
        box.Include(point + _offset);
    return box;
}

bool PolygonCollider::ContainsLocal(Vec2 local) const {
    Vec2 p = local - _offset;
    bool inside = false;
    for (std::size_t i = 0, j = _points.size() - 1; i < _points.size(); j = i++) {
        Vec2 a = _points[i], b = _points[j];
        if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
    }
    return inside;
}

EXPOSE(Collider, Component, _offset)
EXPOSE(BoxCollider, Collider, _size)
EXPOSE(CircleCollider, Collider, _radius)
EXPOSE(PolygonCollider, Collider, _points)

}
