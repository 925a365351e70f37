/*
 * Turns the object tree and the lists of enabled components into one flat list of steps, lowest
 * first. Update walks the tree to number its objects and build nodes, gives drawables, masks and
 * groups sortable items, sorts these together and then unrolls the groups into steps. The walk has
 * to come before the items, which take their node and tree index from the places it writes into
 * the objects. Nothing is done again until Changed is called or the tree's version differs.
 */
#include "runtime/draw/DrawOrder.h"

#include "runtime/core/ObjectTree.h"

#include <algorithm>
#include <limits>

namespace Runtime {

namespace {

bool IsShown(const SceneObject& object) {
    return object.IsActive() && !object.IsDestroying();
}

// At the same layer and order, things come first, then masks that end, then masks that begin. So a
// mask from back order 2 to front order 5 holds orders 3 to 5, and one that ends at 5 closes
// before another opens there.
enum Phase : uint64_t { Things, MaskEnds, MaskBegins };
// From the top: 16 bits of group, 12 of layer, 32 of order, 4 of phase. Layer and order are
// shifted up from below zero, so that whole keys compare rightly: order -1 becomes 2147483647 and
// 0 becomes 2147483648.
uint64_t Key(int group, int layer, int order, Phase phase) {
    return uint64_t(group) << 48 | uint64_t(layer + 1) << 36 | uint64_t(int64_t(order) + (int64_t(1) << 31)) << 4 |
           phase;
}
// The highest that fits: with 1 added it is 4095, which fills the 12 bits.
constexpr int LastLayer = 4094;

}

void Renderer::DrawOrder::Update() {
    if (_isCurrent && _treeVersion == ObjectTree::Get().Version()) return;
    _isCurrent = true;
    _treeVersion = ObjectTree::Get().Version();
    ++_version;

    _nodes.clear();
    _items.clear();
    _groupCount = 1;
    _treeIndex = 0;
    for (DrawScope* scope : _scopes)
        scope->Object()._drawPlace.hasScopes = true;
    for (SceneObject* root : ObjectTree::Get().Roots())
        if (IsShown(*root)) Visit(*root, None, 0);

    auto groupAt = [this](int node) { return node == None ? 0 : _nodes[std::size_t(node)].group; };
    for (uint32_t i = 0; i < _drawables.size(); ++i) {
        Drawable& drawable = *_drawables[i];
        const SceneObject& object = drawable.Object();
        if (!drawable._visible || !object.IsActiveInHierarchy() || object.IsDestroying()) continue;
        auto& place = drawable.Object()._drawPlace;
        _items.push_back({Key(groupAt(place.node), drawable._layer, drawable._order, Things), uint32_t(place.index),
                          Kind::Drawable, i});
    }
    for (uint32_t i = 0; i < _masks.size(); ++i)
        if (!_masks[i]->Object().IsDestroying()) AddMask(*_masks[i], i);
    std::sort(_items.begin(), _items.end());

    // Going backwards, the lowest index of a group is written last and stays. With 5 items, three
    // in group 0, none in group 1 and two in group 2, this gives 0, 5, 3, 5; the next loop turns
    // the 5 of group 1 into 3, an empty range.
    _groupStarts.assign(std::size_t(_groupCount) + 1, uint32_t(_items.size()));
    for (std::size_t i = _items.size(); i-- > 0;)
        _groupStarts[std::size_t(_items[i].key >> 48)] = uint32_t(i);
    for (std::size_t group = std::size_t(_groupCount); group-- > 0;) // those without items
        _groupStarts[group] = std::min(_groupStarts[group], _groupStarts[group + 1]);
    _steps.clear();
    _stretches.clear();
    _maskSteps.clear();
    Flatten(0);
}

// Depth-first, so that a place in the tree is a number, and every object knows the scopes that it is in.
void Renderer::DrawOrder::Visit(SceneObject& object, int node, int layer) {
    auto& place = object._drawPlace;
    place.index = _treeIndex++;
    place.layer = object.Layer() != 0 ? object.Layer() : layer;
    int below = node;
    if (place.hasScopes) {
        place.hasScopes = false;
        // Nodes that cut are added after the object's others, and only its children get them: what
        // is on the object itself keeps the node without cuts.
        for (Component* component : object.Components())
            if (DrawScope* scope = AsScope(component)) node = AddNode(*scope, node, false);
        below = node;
        for (Component* component : object.Components())
            if (DrawScope* scope = AsScope(component); scope && scope->Cuts() != DrawScope::Cut::None)
                below = AddNode(*scope, below, true);
    }
    place.node = node;
    for (SceneObject* child : object.Children())
        if (IsShown(*child)) Visit(*child, below, place.layer);
}

// An enabled one; there are few, and a cast takes longer.
DrawScope* Renderer::DrawOrder::AsScope(const Component* component) const {
    const auto found = std::find(_scopes.begin(), _scopes.end(), component);
    return found == _scopes.end() ? nullptr : *found;
}

int Renderer::DrawOrder::AddNode(DrawScope& scope, int parent, bool cuts) {
    int group = parent == None ? 0 : _nodes[std::size_t(parent)].group;
    const DrawScope::Group* own = cuts ? nullptr : scope.SortsAsGroup();
    if (own) {
        // The group is one item among the things around it, and its own number is higher than that
        // of the group it lies in, so Flatten cannot go round in a circle.
        int around = own->independent ? 0 : group;
        group = _groupCount++;
        _items.push_back({Key(around, own->layer, own->order, Things), uint32_t(scope.Object()._drawPlace.index),
                          Kind::Group, uint32_t(group)});
    }
    Node node{};
    node.scope = &scope;
    node.parent = parent;
    node.group = group;
    node.cuts = cuts;
    node.startsGroup = own != nullptr;
    node.camera = scope.GetCamera();
    if (!node.camera && parent != None) node.camera = _nodes[std::size_t(parent)].camera;
    _nodes.push_back(node);
    return int(_nodes.size()) - 1;
}

void Renderer::DrawOrder::AddMask(SpriteMask& mask, uint32_t index) {
    auto& place = mask.Object()._drawPlace;
    int group = place.node == None ? 0 : _nodes[std::size_t(place.node)].group;
    int layer = mask._customRange ? SortingLayer(mask._sortingLayer) : 0;
    uint64_t begin = mask._customRange ? Key(group, layer, mask._backOrder, MaskBegins)
                                       : Key(group, -1, std::numeric_limits<int>::min(), MaskBegins);
    uint64_t end = mask._customRange ? Key(group, layer, mask._frontOrder, MaskEnds)
                                     : Key(group, LastLayer, std::numeric_limits<int>::max(), MaskEnds);
    // A range whose back and front are equal holds nothing, as ends sort before begins; a reversed
    // one is left out too.
    if (begin >= end) return;
    _items.push_back({begin, uint32_t(place.index), Kind::MaskBegin, index});
    _items.push_back({end, uint32_t(place.index), Kind::MaskEnd, index});
}

void Renderer::DrawOrder::Flatten(uint32_t group) {
    for (uint32_t i = _groupStarts[group]; i < _groupStarts[group + 1]; ++i) {
        const Item& item = _items[i];
        if (item.kind == Kind::Group) {
            Flatten(item.index);
            continue;
        }
        Step step{};
        const Component* component;
        if (item.kind == Kind::Drawable)
            component = step.drawable = _drawables[item.index];
        else
            component = step.mask = _masks[item.index];
        step.kind = item.kind;
        step.node = component->Object()._drawPlace.node;
        const int layer = component->Object()._drawPlace.layer;
        const Camera* camera = step.node == None ? nullptr : _nodes[std::size_t(step.node)].camera;
        if (_stretches.empty() || _stretches.back().camera != camera || _stretches.back().layer != layer)
            _stretches.push_back({camera, layer, _steps.size(), _steps.size()});
        ++_stretches.back().end;
        if (step.kind != Kind::Drawable) _maskSteps.push_back(_steps.size());
        _steps.push_back(step);
    }
}

}
