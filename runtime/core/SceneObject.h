// The object tree: named objects with a place in the world, children and components.
#pragma once

#include "runtime/core/ClassInfo.h"
#include "runtime/core/Math.h"
#include "runtime/core/Owner.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

class Component;
class Container;
class SceneObject;

// Where a UI element lies in its parent's rectangle. Lengths are in the parent's units (reference pixels on a canvas).
struct RectLayout {
    Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f};
    Vec2 pivot{0.5f, 0.5f};
    Vec2 anchoredPosition;    // of the pivot, from the anchors' middle (weighted by the pivot)
    Vec2 sizeDelta{100, 100}; // added to the distance of the anchors

    friend bool operator==(const RectLayout&, const RectLayout&) = default;
};

// World frame: origin at the centre of the screen, y up, 100 reference pixels a unit. Positions, sizes and bounds are
// right in the same call that changed them, for hidden objects too; a transform is computed anew only after a change.
class SceneObject final : public Owner {
public:
    // A new object without a parent stands in the current scene.
    static SceneObject& Create(std::string name, SceneObject* parent = nullptr);

    // --- identity
    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag);
    int Layer() const { return _layer; } // for cameras, see LayerNamed; 0: that of its parent
    void SetLayer(int layer, bool wholeSubtree = false);
    std::string Path() const; // "Root/Child/Name", for logs

    // --- activity
    bool IsActive() const { return _active; }                       // its own flag
    bool IsActiveInHierarchy() const { return _activeInHierarchy; } // every ancestor's too
    void SetActive(bool active);

    // --- the tree. A destroyed object stays a child and counted until the frame ends (see IsDestroying).
    SceneObject* Parent() const { return _parent; }
    SceneObject& Root();
    std::span<SceneObject* const> Children() const { return _children; }
    int ChildCount() const { return int(_children.size()); }
    SceneObject& Child(int index) const; // throws std::out_of_range
    int SiblingIndex() const;
    void SetSiblingIndex(int index); // clamped
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(std::numeric_limits<int>::max()); }
    // Becomes the last child. None: a root of the current scene.
    void SetParent(SceneObject* parent, bool keepWorldPlace = true);
    bool IsChildOf(const SceneObject& ancestor) const; // itself included
    // "Panel/Title": by names, hidden objects included; "" is itself. None when missing.
    SceneObject* Find(std::string_view path) const;

    // Depth-first, itself first. Hidden objects are left out with all below them, except this one itself.
    SceneObject* FindByName(std::string_view name, bool includeHidden = false);
    SceneObject* FindByTag(std::string_view tag, bool includeHidden = false);
    std::vector<SceneObject*> FindAllByTag(std::string_view tag, bool includeHidden = false);
    template <class F> // F: bool(SceneObject&)
    std::vector<SceneObject*> FindAll(F matches, bool includeHidden = false) {
        std::vector<SceneObject*> all;
        Visit(includeHidden, [&](SceneObject& object) {
            if (matches(object)) all.push_back(&object);
            return false;
        });
        return all;
    }

    // Takes effect at the end of the frame, or after `delay` game seconds. Until then the object works as before,
    // except that layout and drawing skip it.
    void Destroy(float delay = 0);
    // Detached, unregistered and its hooks run at once; memory is freed at the end of the frame.
    void DestroyNow();
    bool IsDestroying() const { return _destroying; } // itself or an ancestor was destroyed

    // --- components
    // Awake and OnEnable run before the call returns when the object is active in the hierarchy, otherwise at its first
    // activation. Injected members are filled before.
    template <class T>
    T& Add() {
        return static_cast<T&>(AddComponent(ClassInfo::Of<T>()));
    }
    Component& AddComponent(const ClassInfo& type);
    // The first component that is a T (a class or an interface), or none.
    template <class T>
    T* Get() const;
    template <class T>
    T& GetOrAdd() {
        if (T* found = Get<T>()) return *found;
        return Add<T>();
    }
    template <class T>
    std::vector<T*> GetAll() const;
    Component* GetComponent(const ClassInfo& type) const;
    std::span<Component* const> Components() const { return _components; }

    // Depth-first, itself first.
    template <class T>
    T* GetInChildren(bool includeHidden = false) const;
    template <class T>
    std::vector<T*> GetAllInChildren(bool includeHidden = false) const;
    // Itself, then upwards.
    template <class T>
    T* GetInParents(bool includeHidden = true) const;

    // --- place. Rotations are in degrees; z reads 0 to 360. x and y only foreshorten what is drawn.
    Vec3 LocalPosition() const;
    void SetLocalPosition(Vec3 position);
    Vec3 LocalRotation() const { return _rotation; }
    void SetLocalRotation(Vec3 degrees);
    void SetLocalRotation(float z) { SetLocalRotation({_rotation.x, _rotation.y, z}); }
    Vec3 LocalScale() const { return _scale; } // negative mirrors
    void SetLocalScale(Vec3 scale);
    void SetLocalScale(float scale) { SetLocalScale({scale, scale, scale}); }
    Vec3 Position() const; // world
    void SetPosition(Vec3 world);
    float Rotation() const; // world z
    void SetRotation(float worldZ);
    Vec3 LossyScale() const; // accumulated
    const Affine& ToWorld() const {
        if (_worldDirty) UpdatePlace();
        return _world;
    }
    Affine ToLocal() const { return ToWorld().Inverse(); }
    // Changes whenever the world transform or the rectangle has changed: lets others keep what they derived from it.
    unsigned TransformVersion() const;

    // --- rectangle, for UI elements only
    bool HasRect() const { return _rect != nullptr; }
    const RectLayout& Rect() const;       // throws without one
    void SetRect(const RectLayout& rect); // gives it one
    Vec2 AnchoredPosition() const { return Rect().anchoredPosition; }
    void SetAnchoredPosition(Vec2 position);
    Vec2 Size() const;       // {0, 0} without a rectangle
    void SetSize(Vec2 size); // keeps anchors, changes sizeDelta
    Vec2 OffsetMin() const;  // from the anchors to the lower left corner
    Vec2 OffsetMax() const;
    void SetOffsets(Vec2 min, Vec2 max);
    Box LocalRect() const; // around the pivot, which is the local origin
    Box WorldRect() const { return ToWorld().Apply(LocalRect()); }

private:
    friend class ObjectTree; // the world's side: scenes, hooks, destruction, copying
    friend class Component;
    friend class Renderer;
    SceneObject() = default;
    ~SceneObject() override = default;
    // Until `visit` returns true.
    template <class F>
    bool Visit(bool includeHidden, F&& visit) {
        if (visit(*this)) return true;
        for (SceneObject* child : _children)
            if ((includeHidden || child->_active) && child->Visit(includeHidden, visit)) return true;
        return false;
    }
    template <class F>
    SceneObject* FindFirst(F matches, bool includeHidden) {
        SceneObject* found = nullptr;
        Visit(includeHidden, [&](SceneObject& object) { return matches(object) && (found = &object); });
        return found;
    }
    void MarkMoved();
    void UpdatePlace() const; // _world, _size, and _position of a rectangle
    Vec2 ParentSize() const;

    // What every frame reads of a moving object lies together.
    mutable Affine _world;
    mutable Vec3 _position; // derived for a rectangle
    Vec3 _rotation, _scale{1, 1, 1};
    mutable bool _worldDirty = true;
    bool _active = true, _activeInHierarchy = false;
    bool _destroyed = false, _destroying = false, _gone = false; // by Destroy; it or an ancestor; by DestroyNow
    bool _survives = false;                                      // scene changes
    bool _isTemplate = false;                                    // never wakes, until it is copied
    mutable unsigned _version = 0;
    int _layer = 0;
    struct DrawPlace { // the renderer's notes
        int index = 0; // depth-first
        int node = -1; // the innermost scope
        int layer = 0; // its own, or the one that it inherits
        bool hasScopes = false;
    };
    mutable DrawPlace _drawPlace;
    SceneObject* _parent = nullptr;
    std::unique_ptr<RectLayout> _rect;
    std::vector<Component*> _components;
    std::vector<SceneObject*> _children;

    mutable Vec2 _size;
    mutable SceneObject* _copy = nullptr; // while its subtree is copied
    std::string _name, _tag;
};

// The current scene's objects (and those that survive scenes), hidden ones on request.
namespace Scene {
std::vector<SceneObject*> Roots();
SceneObject* FindByTag(std::string_view tag); // exact; active ones only
std::vector<SceneObject*> FindAllByTag(std::string_view tag);
SceneObject* FindByName(std::string_view name);
template <class T>
T* FindByType(bool includeHidden = false);
template <class T>
std::vector<T*> FindAllByType(bool includeHidden = false);
void KeepAlive(SceneObject& root); // survives scene changes
void Clear();                      // destroys all but those, now
}

// Where a copy goes. Without a parent it stands in the current scene.
struct Placement {
    SceneObject* parent = nullptr;
    const Vec3* position = nullptr; // world
    float rotation = 0;             // world, with a position
    Container* container = nullptr; // what injects it; otherwise the current one
};

// Copies a template or a live object with its subtree; the copy keeps its name. References inside the subtree point
// into the copy. Every component of the copy is injected, then awake (if active), when this returns.
SceneObject& Instantiate(const SceneObject& original, const Placement& placement = {});
inline SceneObject& Instantiate(const SceneObject& original, SceneObject& parent) {
    return Instantiate(original, Placement{&parent});
}
// The copy's component that matches the original.
template <class T>
T& Instantiate(const T& original, const Placement& placement = {});

}

#include "runtime/core/Component.h"
