/*
 * The setters store a value and report it through ScopeChanged; SortsAsGroup looks the layer's
 * name up anew whenever asked, so it follows a replaced layer list.
 */
#include "runtime/draw/SortingGroup.h"

#include "runtime/draw/Drawable.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

void SortingGroup::SetSortingLayer(std::string name) {
    _layer = std::move(name);
    ScopeChanged();
}

void SortingGroup::SetOrder(int order) {
    _order = order;
    ScopeChanged();
}

const DrawScope::Group* SortingGroup::SortsAsGroup() const {
    _group.layer = SortingLayer(_layer);
    _group.order = _order;
    return &_group;
}

EXPOSE(SortingGroup, DrawScope, _layer, _order)

}
