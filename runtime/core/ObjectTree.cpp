/*
 * Runs the hooks of all components frame by frame, and carries out activation, destruction and
 * copying in the tree of objects. OnStep maps the steps of a frame to this work. Follow brings one
 * component in line with the state of its object: it wakes it and enters it in the start list,
 * from which StartNew moves it to the update lists. Hooks may change the tree in the middle of all
 * this, so loops go by index, removal leaves gaps in the lists, and destroyed objects are handed
 * to World::FreeAtFrameEnd instead of being deleted on the spot.
 */
#include "runtime/core/ObjectTree.h"

#include <fmt/format.h>

namespace Runtime {

void ObjectTree::HookList::Add(Component& component) {
    // The component keeps its own place in the list, -1 for none. So a second Add does nothing,
    // and Remove needs no search.
    if (component.*slot >= 0) return;
    component.*slot = int(components.size());
    components.push_back(&component);
}

void ObjectTree::HookList::Remove(Component& component) {
    if (component.*slot < 0) return;
    // A null stays behind, so a loop that is running over the list keeps its indices.
    components[std::size_t(std::exchange(component.*slot, -1))] = nullptr;
    hasGaps = true;
}

void ObjectTree::HookList::Compact() {
    if (!std::exchange(hasGaps, false)) return;
    std::erase(components, nullptr);
    // Places have shifted: in [A, null, C], C moves from 2 to 1. With its old slot, a later Remove
    // would clear the wrong entry.
    for (std::size_t i = 0; i < components.size(); ++i)
        components[i]->*slot = int(i);
}

ObjectTree::ObjectTree() {
    for (auto step : {FrameStep::Start, FrameStep::FixedStep, FrameStep::Update, FrameStep::Timers,
                      FrameStep::LateUpdate, FrameStep::Destroy})
        World::Get().Join(step, *this);
}

void ObjectTree::OnStep(FrameStep step) {
    switch (step) {
    case FrameStep::Start:
        return StartNew();
    case FrameStep::FixedStep:
        return RunHooks(_fixedUpdates, "FixedUpdate", &Component::_fixedUpdates, [](auto& c) { c.FixedUpdate(); });
    case FrameStep::Update:
        return RunHooks(_updates, "Update", &Component::_updates, [](auto& c) { c.Update(); });
    case FrameStep::Timers:
        return DestroyDelayed();
    case FrameStep::LateUpdate:
        return RunHooks(_lateUpdates, "LateUpdate", &Component::_lateUpdates, [](auto& c) { c.LateUpdate(); });
    case FrameStep::Destroy:
        return DestroyMarked();
    default:
        return;
    }
}

// --- places in the tree

SceneObject& ObjectTree::CreateTemplate(std::string name) {
    auto* root = new SceneObject;
    root->_name = std::move(name);
    root->_isTemplate = true;
    return *root;
}

// Null for the root of a template, which stands in no list. The roots of the scene are siblings of
// each other.
std::vector<SceneObject*>* ObjectTree::Siblings(const SceneObject& object) {
    if (object._parent) return &object._parent->_children;
    return object._isTemplate ? nullptr : &Get()._roots;
}

void ObjectTree::Place(SceneObject& object, SceneObject* parent) {
    object._parent = parent;
    bool isTemplate = parent && parent->_isTemplate;
    // The whole subtree takes its template mark from the new parent; without a parent it is part
    // of the scene. This has to come before Siblings, which reads the mark.
    if (object._isTemplate != isTemplate) {
        auto mark = [&](auto& self, SceneObject& marked) -> void {
            marked._isTemplate = isTemplate;
            for (SceneObject* child : marked._children)
                self(self, *child);
        };
        mark(mark, object);
    }
    Siblings(object)->push_back(&object);
    // A new parent may be on its way out, or the old one may have been.
    UpdateDestroying(object);
    object.MarkMoved();
    if (!isTemplate) ++Get()._version;
}

void ObjectTree::Unplace(SceneObject& object) {
    if (auto* siblings = Siblings(object)) std::erase(*siblings, &object);
}

// --- hooks

void ObjectTree::UpdateActivity(SceneObject& object) {
    // An object that is gone counts as inactive; DestroyNow relies on this to get OnDisable
    // called.
    bool active = object._active && !object._isTemplate && !object._gone &&
                  (!object._parent || object._parent->_activeInHierarchy);
    if (active == object._activeInHierarchy) return;
    World::CallScope scope;
    ObjectTree& tree = Get();
    ++tree._version;
    // Nested calls share _pass: each one appends its components and cuts the vector back to
    // `first` at the end, so the part of an outer call stays as it was. The vector may grow
    // meanwhile, which is why the loop holds no iterators.
    std::size_t first = tree._pass.size();
    tree.CollectPass(object, active);
    // Hooks may change anything: each component gets what its state asks for when its turn comes.
    for (std::size_t i = first, end = tree._pass.size(); i < end; ++i)
        tree.Follow(*tree._pass[i]);
    tree._pass.resize(first);
}

// Sets the state of the whole subtree before the first hook runs, and lists parents before
// children, which gives the order of Awake.
void ObjectTree::CollectPass(SceneObject& object, bool active) {
    object._activeInHierarchy = active;
    _pass.insert(_pass.end(), object._components.begin(), object._components.end());
    // A child that is itself switched off stays inactive whatever its parent does, so its branch
    // is left out.
    for (SceneObject* child : object._children)
        if (child->_active && child->_activeInHierarchy != active) CollectPass(*child, active);
}

void ObjectTree::Follow(Component& component) {
    if (component._gone) return;
    const SceneObject& object = *component._object;
    if (object._activeInHierarchy && !component._awake) {
        // Set before the call, so that a Follow from inside Awake does not wake it again.
        component._awake = true;
        Guarded(&component, "Awake", [&] { component.Awake(); });
    }
    // Read after Awake, which may have disabled, hidden or destroyed the component.
    bool active = component._enabled && object._activeInHierarchy && !component._gone;
    if (active == component._active) return;
    if (!active) return Deactivate(component);
    component._active = true;
    // One that has not started waits in _starts and gets no updates until StartNew has reached it.
    if (component._started) {
        if (component._fixedUpdates) _fixedUpdates.Add(component);
        if (component._updates) _updates.Add(component);
        if (component._lateUpdates) _lateUpdates.Add(component);
    } else {
        _starts.Add(component);
    }
    // Comes last: if OnEnable disables the component, Deactivate finds it in the lists and takes
    // it out.
    Guarded(&component, "OnEnable", [&] { component.OnEnable(); });
}

void ObjectTree::Deactivate(Component& component) {
    // The flag falls before OnDisable runs, so a nested call ends here and the hook is not called
    // twice.
    if (!std::exchange(component._active, false)) return;
    // Remove ignores lists that the component is not in, so there is no need to know which ones
    // hold it.
    for (HookList* list : {&_starts, &_fixedUpdates, &_updates, &_lateUpdates})
        list->Remove(component);
    Guarded(&component, "OnDisable", [&] { component.OnDisable(); });
}

void ObjectTree::StartNew() {
    // Those that come to life meanwhile start too, before their first Update.
    for (std::size_t i = 0; i < _starts.components.size(); ++i) {
        Component* component = _starts.components[i];
        if (!component) continue;
        _starts.Remove(*component);
        component->_started = true;
        // Entered in all three lists, whatever the class overrides: RunHooks drops it after the
        // first call that ends in the base's hook. This happens before Start, so that a Start that
        // disables its component takes it out again.
        _fixedUpdates.Add(*component);
        _updates.Add(*component);
        _lateUpdates.Add(*component);
        Guarded(component, "Start", [&] { component->Start(); });
    }
    // Only gaps are left by now, so no component loses a slot that it still needs.
    _starts.components.clear();
    _starts.hasGaps = false;
}

template <class F>
void ObjectTree::RunHooks(HookList& list, std::string_view name, bool Component::*overrides, F hook) {
    // Gaps are closed here, before the loop begins to count.
    list.Compact();
    // Those that join meanwhile begin in the next frame.
    for (std::size_t i = 0, end = list.components.size(); i < end; ++i) {
        Component* component = list.components[i];
        if (!component) continue;
        Guarded(component, name, [&] { hook(*component); });
        // The base's hook has cleared the flag, so the class has no override. Follow checks the
        // same flag and does not add it again.
        if (!(component->*overrides)) list.Remove(*component);
    }
}

// --- destruction

void ObjectTree::UpdateDestroying(SceneObject& object) {
    // _destroyed is the object's own mark, _destroying also counts its parents. Moved out of a
    // doomed parent, an object without a mark of its own is spared.
    bool destroying = object._destroyed || (object._parent && object._parent->_destroying);
    if (destroying == object._destroying) return;
    object._destroying = destroying;
    for (SceneObject* child : object._children)
        UpdateDestroying(*child);
}

void ObjectTree::DestroyDelayed() {
    for (std::size_t i = 0; i < _delayed.size();) {
        // Something due at 1.0 goes at 0.9999995 already, thanks to Rounding. An entry whose
        // object is null does not wait for its time but is dropped below.
        if (_delayed[i].object && _delayed[i].time > Time::Now() + Time::Rounding) {
            ++i;
            continue;
        }
        Ref<SceneObject> object = std::move(_delayed[i].object);
        // The next entry moves to index i, so i stays.
        _delayed.erase(_delayed.begin() + std::ptrdiff_t(i));
        if (object) object->Destroy();
    }
}

void ObjectTree::DestroyMarked() {
    // Hooks may mark more.
    for (std::size_t i = 0; i < _marked.size(); ++i) {
        // A null here fails both casts and is passed over.
        Owner* marked = _marked[i].Get();
        if (auto* object = dynamic_cast<SceneObject*>(marked))
            DestroyNow(*object);
        else if (auto* component = dynamic_cast<Component*>(marked))
            DestroyNow(*component);
    }
    _marked.clear();
}

// Takes a snapshot of the subtree, parents first, so that hooks can change the tree while
// DestroyNow works through it. Whatever is already gone is left to the call that is destroying it.
void ObjectTree::Collect(SceneObject& object, std::vector<SceneObject*>& objects, std::vector<Component*>& components) {
    object._gone = object._destroying = true;
    objects.push_back(&object);
    for (Component* component : object._components)
        if (!component->_gone) components.push_back(component);
    for (SceneObject* child : object._children)
        if (!child->_gone) Collect(*child, objects, components);
}

// Goes through the subtree in rounds: OnDisable for the active components, OnDestroy for those
// that were awake, then the end of what they own, and only then the freeing. So an OnDestroy runs
// before this call has ended anything that the rest of the subtree owns.
void ObjectTree::DestroyNow(SceneObject& object) {
    World::CallScope scope;
    Unplace(object); // at once, also from inside its own hooks; those still see its parent
    // Stops a second call from a hook, and also one for a child that the Collect of its parent has
    // already taken.
    if (std::exchange(object._gone, true)) return;
    // With _gone set the object becomes inactive, which calls OnDisable below it.
    UpdateActivity(object);

    std::vector<SceneObject*> objects;
    std::vector<Component*> components;
    Collect(object, objects, components);
    for (Component* component : components)
        if (component->_active) Get().Deactivate(*component); // from an OnDisable whose pass has not come this far
    for (Component* component : components) {
        if (std::exchange(component->_gone, true)) continue; // by an earlier one's hook
        if (component->_awake) Guarded(component, "OnDestroy", [&] { component->OnDestroy(); });
    }
    for (Component* component : components)
        component->EndOwned();
    for (SceneObject* ended : objects)
        ended->EndOwned();
    if (!object._isTemplate) ++Get()._version;
    for (Component* component : components) {
        // Those that have ended already must not be handed over for freeing again.
        if (component->HasEnded()) continue;
        component->EndTracking();
        World::FreeAtFrameEnd(component);
    }
    for (SceneObject* ended : objects) {
        ended->EndTracking();
        World::FreeAtFrameEnd(ended);
    }
}

void ObjectTree::DestroyNow(Component& component) {
    if (component._gone) return;
    World::CallScope scope;
    SceneObject& object = *component._object;
    // Components of templates are not activated, so there is nothing to undo.
    if (!object._isTemplate) Get().Deactivate(component);
    // Asked again, because OnDisable may have destroyed the component itself.
    if (std::exchange(component._gone, true)) return;
    if (component._awake) Guarded(&component, "OnDestroy", [&] { component.OnDestroy(); });
    component.EndOwned();
    // Until here the object still lists it, so OnDestroy can find it there.
    std::erase(object._components, &component);
    component.EndTracking();
    World::FreeAtFrameEnd(&component);
}

// --- copying

Component& ObjectTree::CreateComponent(SceneObject& object, const ClassInfo& type) {
    // Thrown before anything is made, so the object stays unchanged.
    if (type.IsAbstract()) throw std::logic_error(fmt::format("{} cannot be added: it is abstract", type.Name()));
    Component* component = ConstructComponent(type);
    // Set after construction: constructors cannot use Object() or Class() yet, Awake can.
    component->_object = &object;
    component->_class = &type;
    object._components.push_back(component);
    return *component;
}

void ObjectTree::Inject(Component& component, Container* container) {
    Guarded(&component, "injection", [&] { InjectMembers(component, container); });
}

// The first of two passes. It makes all objects and components and notes in each original's _copy
// which one is its double. Fields follow in CopyAllFields, when every double exists.
SceneObject* ObjectTree::CopyStructure(const SceneObject& original, SceneObject* parent) {
    auto* copy = new SceneObject;
    original._copy = copy;
    copy->_parent = parent;
    copy->_name = original._name;
    copy->_tag = original._tag;
    copy->_layer = original._layer;
    copy->_active = original._active;
    copy->_position = original._position;
    copy->_rotation = original._rotation;
    copy->_scale = original._scale;
    if (original._rect) copy->_rect = std::make_unique<RectLayout>(*original._rect);
    copy->_components.reserve(original._components.size());
    for (const Component* component : original._components) {
        component->_copy = &CreateComponent(*copy, *component->_class);
        // Sets the flag directly, as SetEnabled is not needed for a component that is not awake.
        component->_copy->_enabled = component->_enabled;
    }
    copy->_children.reserve(original._children.size());
    for (const SceneObject* child : original._children)
        copy->_children.push_back(CopyStructure(*child, copy));
    return copy;
}

void ObjectTree::CopyAllFields(const SceneObject& original) {
    for (const Component* component : original._components)
        CopyFields(*component, *component->_copy);
    for (const SceneObject* child : original._children)
        CopyAllFields(*child);
}

// The notes hold for one copy only; left in place, they would point to doubles of an earlier one.
void ObjectTree::ForgetCopies(const SceneObject& original) noexcept {
    original._copy = nullptr;
    for (const Component* component : original._components)
        component->_copy = nullptr;
    for (const SceneObject* child : original._children)
        ForgetCopies(*child);
}

SceneObject& ObjectTree::Copy(const SceneObject& original, const Placement& placement, const Component* wanted,
                              Component** found) {
    // Checked first, so a failure leaves nothing half made.
    if (placement.parent && placement.parent->_gone) throw DestroyedError("the parent of a copy is destroyed");
    World::CallScope scope;
    SceneObject* copy = CopyStructure(original, nullptr);
    CopyAllFields(original);
    // Must come before ForgetCopies. `wanted` has to be a component of the original's subtree, or
    // it has no double.
    if (wanted) *found = wanted->_copy;
    ForgetCopies(original);

    // The copy enters the tree only when it is complete, so it can be placed below its own
    // original without being copied itself.
    Place(*copy, placement.parent);
    // Without a position the copy keeps the original's place, and the placement's rotation is not
    // used.
    if (placement.position) {
        copy->SetPosition(*placement.position);
        copy->SetRotation(placement.rotation);
    }
    // Below a template the copy is one too: no injection and no hooks.
    if (copy->_isTemplate) return *copy;

    // All of them, hidden ones too, before the first one wakes.
    auto& pass = Get()._pass;
    std::size_t first = pass.size();
    auto collect = [&](auto& self, const SceneObject& object) -> void {
        pass.insert(pass.end(), object._components.begin(), object._components.end());
        for (const SceneObject* child : object._children)
            self(self, *child);
    };
    collect(collect, *copy);
    for (std::size_t i = first, end = pass.size(); i < end; ++i)
        Inject(*pass[i], placement.container);
    // Cut back before UpdateActivity, which uses the same vector for its own pass.
    pass.resize(first);
    UpdateActivity(*copy);
    return *copy;
}

SceneObject& Instantiate(const SceneObject& original, const Placement& placement) {
    return ObjectTree::Copy(original, placement);
}

// Copies the whole object with its children, not the component alone, and returns the double of
// the one given.
Component& InstantiateComponent(const Component& original, const Placement& placement) {
    Component* found = nullptr;
    ObjectTree::Copy(original.Object(), placement, &original, &found);
    return *found;
}

// --- the scene

namespace Scene {

std::vector<SceneObject*> Roots() {
    return ObjectTree::Get().Roots();
}

void KeepAlive(SceneObject& root) {
    // The mark goes to the topmost parent, so any object of a tree can be given.
    ObjectTree::SetSurvives(root.Root());
}

void Clear() {
    World::CallScope scope;
    // Roots returns its list by value, so DestroyNow can take roots out of the tree's own list
    // during the loop.
    for (SceneObject* root : Roots())
        if (!ObjectTree::Survives(*root)) root->DestroyNow();
}

// The first match in the order of the roots, or null. A root that is switched off is skipped with
// everything below it.
SceneObject* FindByTag(std::string_view tag) {
    for (SceneObject* root : Roots())
        if (root->IsActive())
            if (SceneObject* found = root->FindByTag(tag)) return found;
    return nullptr;
}

SceneObject* FindByName(std::string_view name) {
    for (SceneObject* root : Roots())
        if (root->IsActive())
            if (SceneObject* found = root->FindByName(name)) return found;
    return nullptr;
}

// Matches come root by root; the list is empty when there are none.
std::vector<SceneObject*> FindAllByTag(std::string_view tag) {
    std::vector<SceneObject*> all;
    for (SceneObject* root : Roots()) {
        if (!root->IsActive()) continue;
        auto below = root->FindAllByTag(tag);
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

}

}
