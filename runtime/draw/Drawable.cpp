/*
 * Keeps a drawable in the renderer's order while it is enabled, and has that order rebuilt when a
 * setter changes what it depends on.
 */
#include "runtime/draw/Drawable.h"

#include "runtime/draw/DrawOrder.h"
#include "runtime/draw/Renderer.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

void Drawable::OnEnable() {
    // The order sorts by this number alone, so it is looked up before Add.
    _layer = SortingLayer(_sortingLayer);
    Renderer::Get().Order().Add(*this);
}

void Drawable::OnDisable() {
    Renderer::Get().Order().Remove(*this);
}

void Drawable::SetVisible(bool visible) {
    if (visible == _visible) return;
    _visible = visible;
    // Without a place it is not in the order, and Add will mark the change.
    if (_place >= 0) Renderer::Get().Order().Changed();
}

void Drawable::SetSortingLayer(std::string name) {
    if (name == _sortingLayer) return;
    _sortingLayer = std::move(name);
    _layer = SortingLayer(_sortingLayer);
    if (_place >= 0) Renderer::Get().Order().Changed();
}

void Drawable::SetOrder(int order) {
    if (order == _order) return;
    _order = order;
    if (_place >= 0) Renderer::Get().Order().Changed();
}

EXPOSE(Drawable, Component, _visible, _color, _sortingLayer, _order, _mask, _effect, _effectAmount)

}
