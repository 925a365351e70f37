// What draws on a canvas and can be touched.
#pragma once

#include "runtime/draw/Drawable.h"

namespace Runtime {

class Graphic : public Drawable {
public:
    // Whether pointers stop at it. Switch it off for glows and other things that lie over what is to be touched.
    void SetRaycastTarget(bool on) { _raycast = on; }
    bool IsTouchable() const override { return _raycast; }
    Box LocalBounds() const override { return Object().LocalRect(); }

protected:
    bool _raycast = true;
};

}
