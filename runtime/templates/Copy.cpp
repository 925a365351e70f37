/*
 * Copies each exposed field of one component into another of the same class, then relinks the
 * types that hold references, so that they can point into the copied tree.
 */
#include "runtime/core/ObjectTree.h"
#include "runtime/templates/Fields.h"
#include "runtime/templates/References.h"

namespace Runtime {

SceneObject* CopyOf(SceneObject* original) {
    return ObjectTree::Copied(original);
}
Component* CopyOf(Component* original) {
    return ObjectTree::Copied(original);
}

void CopyFields(const Component& from, Component& to) {
    for (const FieldInfo* field : from.Class().Fields()) {
        field->copy(field->In(to), field->In(from));
        if (field->type->relink) field->type->relink(field->In(to));
    }
}

}
