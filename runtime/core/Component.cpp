/*
 * Passes changes of a component's state on to the ObjectTree, which calls the hooks and destroys
 * marked components in its Destroy step. The base hooks do nothing but clear a flag.
 */
#include "runtime/core/Component.h"

#include "runtime/core/ObjectTree.h"

namespace Runtime {

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled) return;
    _enabled = enabled;
    // Before Awake the flag alone is enough, as Follow reads it at the first activation.
    if (_awake) ObjectTree::Get().Follow(*this);
}

void Component::Destroy() {
    if (_object->_isTemplate) return DestroyNow();
    // The exchange keeps a second call from queueing it twice.
    if (!std::exchange(_destroying, true)) ObjectTree::Get()._marked.emplace_back(this);
}

void Component::DestroyNow() {
    ObjectTree::DestroyNow(*this);
}

// Whoever gets here does not override it, and is not called again.
void Component::FixedUpdate() {
    _fixedUpdates = false;
}
void Component::Update() {
    _updates = false;
}
void Component::LateUpdate() {
    _lateUpdates = false;
}
void Component::OnTransformChanged() {
    _hearsTransform = false;
}

}
