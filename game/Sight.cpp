/*
 * Finds objects in the running scene by the tail of their path, and tells their text, whether a
 * tap on their middle would reach them, and where that middle lies on the screen. Read and CanTap
 * start with Find, so each answer holds for the scene at the time of the call and nothing is kept
 * between calls. MiddleOf needs ViewOf, as a place in the world only becomes one on the screen
 * through a view.
 */
#include "game/Sight.h"

#include "runtime/draw/Camera.h"
#include "runtime/draw/Drawable.h"
#include "runtime/input/Input.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Control.h"

namespace Sight {

using namespace Runtime;

namespace {

// Whether the object's own name and those above it end in that path.
bool IsCalled(const SceneObject* object, std::string_view path) {
    // Goes from the last name upwards: for "SettingsPopup/Close" the object must be Close and its
    // direct parent SettingsPopup. Without a slash, npos + 1 wraps to 0 and the whole rest is
    // compared.
    for (;;) {
        auto slash = path.rfind('/');
        if (!object || object->Name() != path.substr(slash + 1)) return false;
        if (slash == path.npos) return true;
        path = path.substr(0, slash);
        object = object->Parent();
    }
}

}

SceneObject* Find(std::string_view path) {
    for (SceneObject* root : Scene::Roots()) {
        if (!root->IsActive()) continue;
        auto found = root->FindAll([&](SceneObject& o) { return !o.IsDestroying() && IsCalled(&o, path); });
        if (!found.empty()) return found.front();
    }
    return nullptr;
}

std::string Read(std::string_view path) {
    SceneObject* object = Find(path);
    const Text* text = object ? object->GetInChildren<Text>() : nullptr;
    if (!text) return {};
    TaggedText read;
    ReadTags(text->GetText(), true, read);
    return read.text;
}

bool CanTap(std::string_view path) {
    SceneObject* object = Find(path);
    if (!object) return false;
    SceneObject* hit = InputSystem::Get().WhatIsAt(MiddleOf(*object));
    auto* control = object->Get<Control>();
    // The hit may be a child, such as a label on a button. An object without a Control passes on
    // the hit alone.
    return hit && hit->IsChildOf(*object) && (!control || (control->IsEnabled() && control->IsInteractable()));
}

View ViewOf(const SceneObject& object) {
    // Cameras with a target are passed over; if none of the others shows the object, the main view
    // stands in.
    for (const Camera* camera : Camera::All())
        if (!camera->Target() && camera->Shows(object)) return camera->GetView();
    return Camera::MainView();
}

Vec2 MiddleOf(const SceneObject& object) {
    Vec2 place = object.Position().XY();
    if (object.HasRect()) {
        place = object.WorldRect().Center();
    } else if (auto* drawn = object.GetInChildren<Drawable>()) {
        place = drawn->WorldBounds().Center();
    }
    return ViewOf(object).WorldToScreen(place);
}

}
