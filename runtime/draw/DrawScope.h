// What applies to everything drawn on and below its object, in one place: an order of its own, a tint, a mask.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/draw/DrawList.h"

#include <string>

namespace Runtime {

class Camera;
class Drawable;

// The base of sorting groups, canvases, canvas groups and masks. A class says which parts it has; when its answer to a
// question marked * changes, it calls ScopeChanged.
class DrawScope : public Component {
public:
    struct Group {
        int layer = 0; // see SortingLayer
        int order = 0;
        // Sorts among the outermost things instead of inside the group around it, and leaves the masks above.
        bool independent = false;
    };

    // Whether its mask, if it is one, leaves this place of what is below the object to be seen and touched.
    bool Shows(Vec2 world) const;
    // * The only one that draws and picks what is on and below the object, unless a scope below names another.
    virtual Camera* GetCamera() const { return nullptr; }

protected:
    virtual const Group* SortsAsGroup() const { return nullptr; } // *
    virtual Color ScopeTint() const { return Color::White(); }    // multiplies everything below, nested ones too
    virtual bool LeavesTintsAbove() const { return false; }

    // Masks cut what is below the object, not what is on it.
    enum class Cut { None, Rectangle, Shape };
    virtual Cut Cuts() const { return Cut::None; }               // *
    virtual Box CutRect() const { return Object().LocalRect(); } // for Rectangle, local
    virtual Drawable* CutShape() const { return nullptr; }       // for Shape: where it is opaque, things show

    void ScopeChanged();
    void OnEnable() override; // classes that override these two call them
    void OnDisable() override;

private:
    friend class Renderer;
    int _place = -1;
};

}
