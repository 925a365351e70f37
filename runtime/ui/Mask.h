// Cut what is below their objects. Nothing that is cut away can be touched.
#pragma once

#include "runtime/draw/DrawScope.h"
#include "runtime/ui/Image.h"

namespace Runtime {

// To its rectangle.
class RectMask : public DrawScope {
protected:
    Cut Cuts() const override { return Cut::Rectangle; }
    Box CutRect() const override;

    Vec2 _margin; // further in on both sides; below 0: further out
};

// To where its object's image is opaque.
class Mask : public DrawScope {
protected:
    Cut Cuts() const override { return Cut::Shape; }
    Drawable* CutShape() const override { return Get<Image>(); }
    void Awake() override;

    bool _showsImage = true; // whether the image is seen itself
};

}
