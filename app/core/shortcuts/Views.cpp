/*
 * Gathers small operations on scene objects and interface elements, each working on what its
 * caller passes and keeping no state. Most act at once; re-enabling a button and loading an image
 * go on after the call has returned, through callbacks that hold a reference to the control or
 * image.
 */
#include "app/core/shortcuts/Views.h"

#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/Layout.h"

namespace App {

void Utils_GameObjects::KillAllChildren(SceneObject& parent) {
    for (SceneObject* child : parent.Children())
        child->Destroy();
}

SceneObject* Utils_GameObjects::RecursiveFindChild(const SceneObject& parent, std::string_view name) {
    // The search begins at the children, so the parent is not the result even if it bears the
    // name. Each child's whole branch is searched before the next child.
    for (SceneObject* child : parent.Children())
        if (SceneObject* found = child->FindByName(name, true)) return found;
    return nullptr;
}

int Utils_GameObjects::CountActiveChildren(const SceneObject& parent) {
    const auto children = parent.Children();
    return int(std::count_if(children.begin(), children.end(), [](auto* child) { return child->IsActive(); }));
}

void Utils_Canvas::State(CanvasGroup& group, bool visible) {
    State(group, visible, visible ? 1 : 0);
}

void Utils_Canvas::State(CanvasGroup& group, bool interactable, float alpha) {
    group.SetAlpha(alpha);
    Interactable(group, interactable);
}

void Utils_Canvas::Interactable(CanvasGroup& group, bool interactable) {
    group.SetInteractable(interactable);
    group.SetBlocksTouches(interactable);
}

Vec2 Utils_Canvas::UIClickPosition(const SceneObject& element, Vec3 worldPosition) {
    return element.HasRect() ? worldPosition.XY() : Vec2{}; // cameras look straight on
}

void ButtonExtensions::DisableInteractibilityByDuration(Control& button, double seconds) {
    button.SetInteractable(false);
    After(button, seconds, [&button] { button.SetInteractable(true); });
}

void ImageExtensions::SetImageFromAddressables(Image& image, std::string_view key, bool async) {
    if (!async) return image.SetSprite(Assets::LoadNow<Sprite>(key));
    // Leaves before the alpha is touched, so with an empty key the image keeps its sprite and
    // stays as visible as it was.
    if (key.empty()) return;
    // The alpha is read before it is set to 0, and comes back with the sprite: 0.5 returns to 0.5.
    // An image already at 0, as during an earlier load, gets 1, or it would stay invisible after
    // its sprite has come.
    const float alpha = image.Alpha() > 0 ? image.Alpha() : 1;
    image.SetAlpha(0);
    auto show = [&image, alpha](const Asset<Sprite>& sprite) {
        image.SetSprite(sprite);
        image.SetAlpha(alpha);
    };
    Assets::Load<Sprite>(key).Then(
        image, show, [&image](auto&) { Log::Error("error addressable image - {}", image.Object().Name()); });
}

void Utils_ParticlesStartSize::AdjustStartSize(ParticleSystem& particles, ClampedFloat factors) {
    // Multiplies the present sizes, so repeated calls add up: factors of 0.5 and 2 turn sizes 1 to
    // 3 into 0.5 to 6, and a second call into 0.25 to 12.
    particles.startSize.low *= factors.Min;
    particles.startSize.high *= factors.Max;
}

Vec2 Utils_ScrollViewPositioning::GetScrollPositionOfElement(ScrollView& view, const SceneObject& child, Vec2 offset) {
    // The layout has to run before the positions are read, or they could be those from before the
    // latest change.
    Layout::Now(view.Object());
    return view.Object().AnchoredPosition() + child.AnchoredPosition() + offset;
}

bool ObjectExtensions::Check(const Component& object, std::string_view variable, bool condition, Log::Level level) {
    if (!condition)
        Log::Write(level, fmt::format("'{} ({})' has invalid '{}' value", object.Object().Path(), object.Class().Name(),
                                      variable));
    return condition;
}

void ObjectExtensions::CheckSerializeFields(const SceneObject& view) {
    for (const std::string& unset : UnsetReferences(view))
        Log::Warning("{}", unset);
}

}
