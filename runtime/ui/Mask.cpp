/*
 * Works out the box that a rectangle mask cuts to, and switches off an image that only lends its
 * shape.
 */
#include "runtime/ui/Mask.h"

#include "runtime/templates/Expose.h"

namespace Runtime {

Box RectMask::CutRect() const {
    Box box = Object().LocalRect();
    return {box.min + _margin, box.max - _margin};
}

void Mask::Awake() {
    if (auto* image = Get<Image>(); image && !_showsImage) image->SetEnabled(false);
}

EXPOSE(RectMask, DrawScope, _margin)
EXPOSE(Mask, DrawScope, _showsImage)

}
