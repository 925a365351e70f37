// What is drawn, lowest first. It is put in order anew when something that decides that has changed.
#pragma once

#include "runtime/draw/DrawScope.h"
#include "runtime/draw/Drawable.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/SpriteMask.h"

#include <cstdint>
#include <vector>

namespace Runtime {

class Renderer::DrawOrder {
public:
    static constexpr int None = -1;

    // What a scope does to the things in it, parents first.
    struct Node {
        DrawScope* scope;
        int parent; // the node around it
        int group;  // in which things here sort
        bool cuts;
        bool startsGroup;
        const Camera* camera; // that alone draws things here, if there is one
    };
    enum class Kind : uint32_t { Drawable, Group, MaskBegin, MaskEnd };
    // With all that is asked of a component before it draws.
    struct Step {
        union {
            Drawable* drawable;
            SpriteMask* mask;
        };
        Kind kind;
        int node;
    };
    // Neighbouring steps that the same cameras show.
    struct Stretch {
        const Camera* camera;
        int layer;
        std::size_t first, end;
    };

    // Components register while they are enabled.
    void Add(Drawable& drawable) { AddTo(_drawables, drawable); }
    void Add(DrawScope& scope) { AddTo(_scopes, scope); }
    void Add(SpriteMask& mask) { AddTo(_masks, mask); }
    void Remove(Drawable& drawable) { RemoveFrom(_drawables, drawable); }
    void Remove(DrawScope& scope) { RemoveFrom(_scopes, scope); }
    void Remove(SpriteMask& mask) { RemoveFrom(_masks, mask); }
    // Something that decides the order has changed: a layer, an order, a group. The tree's changes it sees itself.
    void Changed() { _isCurrent = false; }

    void Update();                                // before any of these is read
    unsigned Version() const { return _version; } // another one whenever something has come, gone or moved in it
    const std::vector<Drawable*>& Drawables() const { return _drawables; }
    const std::vector<Node>& Nodes() const { return _nodes; }
    const std::vector<Step>& Steps() const { return _steps; }
    const std::vector<Stretch>& Stretches() const { return _stretches; }
    const std::vector<std::size_t>& MaskSteps() const { return _maskSteps; } // where one begins or ends

private:
    // Each knows its place in the list.
    template <class T>
    void AddTo(std::vector<T*>& list, T& component) {
        Changed();
        if (component._place != None) return;
        component._place = int(list.size());
        list.push_back(&component);
    }
    template <class T>
    void RemoveFrom(std::vector<T*>& list, T& component) {
        Changed();
        if (component._place == None) return;
        T* last = list.back();
        list[std::size_t(component._place)] = last;
        last->_place = component._place;
        component._place = None;
        list.pop_back();
    }

    struct Item {
        uint64_t key; // group, layer, order, phase
        uint32_t tree;
        Kind kind : 2;
        uint32_t index : 30;
        friend bool operator<(const Item& p, const Item& q) {
            if (p.key != q.key) return p.key < q.key;
            if (p.tree != q.tree) return p.tree < q.tree;
            return p.index < q.index;
        }
    };
    void Visit(SceneObject& object, int node, int layer);
    DrawScope* AsScope(const Component* component) const;
    int AddNode(DrawScope& scope, int parent, bool cuts);
    void AddMask(SpriteMask& mask, uint32_t index);
    void Flatten(uint32_t group);

    std::vector<Drawable*> _drawables;
    std::vector<DrawScope*> _scopes;
    std::vector<SpriteMask*> _masks;

    bool _isCurrent = false;
    unsigned _treeVersion = 0, _version = 0;
    std::vector<Node> _nodes;
    std::vector<Item> _items;
    std::vector<Step> _steps;
    std::vector<Stretch> _stretches;
    std::vector<std::size_t> _maskSteps;
    std::vector<uint32_t> _groupStarts;
    int _groupCount = 0;
    int _treeIndex = 0;
};

}
