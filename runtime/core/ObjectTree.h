// The world's side of the object tree: hooks, destruction, copying. For the runtime's own parts; features use
// SceneObject and Component.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/core/World.h"

namespace Runtime {

class ObjectTree : public FrameSystem {
public:
    ObjectTree();
    static ObjectTree& Get() { return World::Get().System<ObjectTree>(); }

    // The root of a tree that never wakes, until it is copied: a loaded template. Needs no world; ends by DestroyNow.
    // Objects and components are added to it as to any other.
    static SceneObject& CreateTemplate(std::string name);

    // For CopyFields: what a reference becomes. Inside the copied subtree its copy, otherwise the same.
    static SceneObject* Copied(SceneObject* original) {
        return original && original->_copy ? original->_copy : original;
    }
    static Component* Copied(Component* original) { return original && original->_copy ? original->_copy : original; }

    // Changes with every object that comes, goes, moves in the tree, is shown or hidden.
    unsigned Version() const { return _version; }

    // Root objects of all scenes.
    const std::vector<SceneObject*>& Roots() const { return _roots; }
    static bool Survives(const SceneObject& root) { return root._survives; }
    static void SetSurvives(SceneObject& root) { root._survives = true; }

    void OnStep(FrameStep step) override;

private:
    friend class SceneObject;
    friend class Component;
    friend SceneObject& Instantiate(const SceneObject&, const Placement&);
    friend Component& InstantiateComponent(const Component&, const Placement&);

    // Components that get one of the hooks of every frame, in the order they started.
    struct HookList {
        std::vector<Component*> components; // none where one has left
        bool hasGaps = false;
        int Component::*slot;

        void Add(Component& component);
        void Remove(Component& component);
        void Compact();
    };

    static std::vector<SceneObject*>* Siblings(const SceneObject& object); // none for a template's root
    static void Place(SceneObject& object, SceneObject* parent); // last among its siblings, with the flags it inherits
    static void Unplace(SceneObject& object);
    static void UpdateActivity(SceneObject& object);
    static void UpdateDestroying(SceneObject& object);
    static void DestroyNow(SceneObject& object);
    static void DestroyNow(Component& component);
    static Component& CreateComponent(SceneObject& object, const ClassInfo& type);
    static void Inject(Component& component, Container* container);

    static void Collect(SceneObject& object, std::vector<SceneObject*>& objects, std::vector<Component*>& components);
    void CollectPass(SceneObject& object, bool active);
    void Follow(Component& component); // runs the hooks that its state asks for
    void Deactivate(Component& component);
    void StartNew();
    template <class F>
    void RunHooks(HookList& list, std::string_view name, bool Component::*overrides, F hook);
    void DestroyDelayed();
    void DestroyMarked();

    static SceneObject* CopyStructure(const SceneObject& original, SceneObject* parent);
    static void CopyAllFields(const SceneObject& original);
    static void ForgetCopies(const SceneObject& original) noexcept;
    static SceneObject& Copy(const SceneObject& original, const Placement& placement, const Component* wanted = nullptr,
                             Component** found = nullptr);

    std::vector<SceneObject*> _roots;
    std::vector<Component*> _pass; // what UpdateActivity works through; nested calls use its end
    HookList _starts{{}, false, &Component::_startSlot};
    HookList _fixedUpdates{{}, false, &Component::_fixedSlot};
    HookList _updates{{}, false, &Component::_updateSlot};
    HookList _lateUpdates{{}, false, &Component::_lateSlot};
    std::vector<Ref<Owner>> _marked; // objects and components that go at this frame's end
    struct Delayed {
        Ref<SceneObject> object;
        double time;
    };
    std::vector<Delayed> _delayed;
    unsigned _version = 0;
};

// Copies what templates may set (runtime/templates).
void CopyFields(const Component& from, Component& to);
// Remembers its injected members, for InjectMembers (runtime/streams).
Component* ConstructComponent(const ClassInfo& type);
// Fills the injected members. Without a container: from the current one.
void InjectMembers(Component& component, Container* container);

}
