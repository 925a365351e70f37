// What draws on a canvas and can be touched.
#pragma once

#include "runtime/draw/Drawable.h"

namespace Runtime {

class Graphic : public Drawable {
public:
    // Whether pointers stop at it. Most pictures are only looked at, so it is off unless something below needs it.
    bool IsRaycastTarget() const { return _raycast; }
    void SetRaycastTarget(bool on) { _raycast = on; }
    bool IsTouchable() const override { return _raycast; }
    Box LocalBounds() const override { return Object().LocalRect(); }

protected:
    bool _raycast = true;
};

}
