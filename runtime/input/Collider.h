// Shapes that make objects of the world touchable. The top-most one below the pointer gets its events; elements of a
// canvas in front of it keep them away.
#pragma once

#include "runtime/core/Component.h"

#include <vector>

namespace Runtime {

class Collider : public Component {
public:
    bool Contains(Vec2 world) const;
    virtual Box LocalBounds() const = 0;

protected:
    virtual bool ContainsLocal(Vec2 local) const = 0;
    void OnEnable() override;
    void OnDisable() override;

    Vec2 _offset; // world units, like all sizes here; reference pixels on a canvas
};

class BoxCollider : public Collider {
public:
    void SetSize(Vec2 size) { _size = size; }
    Box LocalBounds() const override;

protected:
    bool ContainsLocal(Vec2 local) const override { return LocalBounds().Contains(local); }

    Vec2 _size; // none: that of what is drawn on the object
};

class CircleCollider : public Collider {
public:
    Box LocalBounds() const override { return Box::Around(_offset, {2 * _radius, 2 * _radius}); }

protected:
    bool ContainsLocal(Vec2 local) const override { return (local - _offset).Length() <= _radius; }

    float _radius = 0.5f;
};

}
