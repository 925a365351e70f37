/*
 * Enters the mask into the renderer's draw order while it is enabled and reports range changes
 * there.
 */
#include "runtime/draw/SpriteMask.h"

#include "runtime/draw/DrawOrder.h"
#include "runtime/draw/Renderer.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

void SpriteMask::OnEnable() {
    Renderer::Get().Order().Add(*this);
}

void SpriteMask::OnDisable() {
    Renderer::Get().Order().Remove(*this);
}

void SpriteMask::SetRange(std::string sortingLayer, int frontOrder, int backOrder) {
    _customRange = true;
    _sortingLayer = std::move(sortingLayer);
    _frontOrder = frontOrder;
    _backOrder = backOrder;
    // Without a place, which is how it starts out as -1, there is no order to refresh.
    if (_place >= 0) Renderer::Get().Order().Changed();
}

Box SpriteMask::LocalBounds() const {
    if (!_sprite) return {};
    // A sprite of 200 by 100 pixels with a centred pivot reaches from (-1, -0.5) to (1, 0.5).
    Vec2 size = _sprite->size / PixelsPerUnit;
    return Box::FromSize(-(size * _sprite->pivot), size);
}

EXPOSE(SpriteMask, Component, _sprite, _customRange, _sortingLayer, _frontOrder, _backOrder)

}
