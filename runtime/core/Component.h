// What gives an object looks and behaviour.
#pragma once

#include "runtime/core/Owner.h"
#include "runtime/core/Routine.h"
#include "runtime/core/SceneObject.h"

namespace Runtime {

class InjectedMember;

// Derived classes register with EXPOSE (runtime/templates/Expose.h); a default constructor is all they need.
//
// Hooks: Awake at the first activation, in the order added, parents before children; OnEnable and OnDisable follow
// "enabled and active in the hierarchy"; Start in the first frame; OnDestroy if it was awake. Hooks may hide, show or
// destroy their own object. A disabled or hidden component loses only Update and LateUpdate: what it owns goes on.
class Component : public Owner {
public:
    SceneObject& Object() const { return *_object; }
    const ClassInfo& Class() const { return *_class; }

    bool IsEnabled() const { return _enabled; } // its own flag
    void SetEnabled(bool enabled);
    bool IsDestroying() const { return _destroying || _object->IsDestroying(); }
    bool IsActiveAndEnabled() const { return _enabled && _object->IsActiveInHierarchy(); }

    // Removes this component alone.
    void Destroy();
    void DestroyNow();

    template <class T>
    T* Get() const {
        return _object->Get<T>();
    }

    // Routines of this component; they end with it.
    RoutineHandle StartRoutine(Routine routine) { return Runtime::StartRoutine(*this, std::move(routine)); }
    void StopRoutines() noexcept { Runtime::StopRoutines(*this); }

protected:
    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    // A class that does not override one of these costs nothing a frame. Overrides do not call the base's.
    virtual void FixedUpdate();
    virtual void Update();
    virtual void LateUpdate();
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    // The object's world transform, rectangle or parent is marked changed. Must be cheap, for drawing and layout. Not
    // called again before somebody has asked for the transform.
    virtual void OnTransformChanged();

private:
    friend class ObjectTree;
    friend class SceneObject;
    friend class InjectedMembers;
    SceneObject* _object = nullptr;
    const ClassInfo* _class = nullptr;
    InjectedMember* _injected = nullptr;                                    // the first one that waits to be filled
    mutable Component* _copy = nullptr;                                     // while its subtree is copied
    int _startSlot = -1, _fixedSlot = -1, _updateSlot = -1, _lateSlot = -1; // places in the frame's lists
    bool _enabled = true, _awake = false, _started = false, _active = false;
    bool _destroying = false, _gone = false;
    bool _fixedUpdates = true, _updates = true, _lateUpdates = true, _hearsTransform = true;
};

template <class T>
T* SceneObject::Get() const {
    for (Component* component : _components)
        if (T* found = dynamic_cast<T*>(component)) return found;
    return nullptr;
}

template <class T>
std::vector<T*> SceneObject::GetAll() const {
    std::vector<T*> all;
    for (Component* component : _components)
        if (T* found = dynamic_cast<T*>(component)) all.push_back(found);
    return all;
}

template <class T>
T* SceneObject::GetInChildren(bool includeHidden) const {
    if (!includeHidden && !_active) return nullptr;
    if (T* found = Get<T>()) return found;
    for (SceneObject* child : _children)
        if (T* found = child->GetInChildren<T>(includeHidden)) return found;
    return nullptr;
}

template <class T>
std::vector<T*> SceneObject::GetAllInChildren(bool includeHidden) const {
    std::vector<T*> all;
    auto visit = [&](auto& self, const SceneObject& object) -> void {
        if (!includeHidden && !object._active) return;
        for (Component* component : object._components)
            if (T* found = dynamic_cast<T*>(component)) all.push_back(found);
        for (SceneObject* child : object._children)
            self(self, *child);
    };
    visit(visit, *this);
    return all;
}

template <class T>
T* SceneObject::GetInParents(bool includeHidden) const {
    for (const SceneObject* object = this; object; object = object->_parent)
        if (includeHidden || object->_active)
            if (T* found = object->Get<T>()) return found;
    return nullptr;
}

template <class T>
T* Scene::FindByType(bool includeHidden) {
    for (SceneObject* root : Roots())
        if (T* found = root->GetInChildren<T>(includeHidden)) return found;
    return nullptr;
}

template <class T>
std::vector<T*> Scene::FindAllByType(bool includeHidden) {
    std::vector<T*> all;
    for (SceneObject* root : Roots()) {
        auto below = root->GetAllInChildren<T>(includeHidden);
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

Component& InstantiateComponent(const Component& original, const Placement& placement);
template <class T>
T& Instantiate(const T& original, const Placement& placement) {
    return dynamic_cast<T&>(InstantiateComponent(dynamic_cast<const Component&>(original), placement));
}

}
