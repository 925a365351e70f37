// What views do to their objects again and again. SceneObject itself searches and sets layers.
#pragma once

#include "app/core/shortcuts/Numbers.h"
#include "runtime/core/Log.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/CanvasGroup.h"
#include "runtime/ui/ScrollView.h"

namespace App {

namespace Utils_GameObjects {
void KillAllChildren(SceneObject& parent); // they stay, and count, until the frame ends
SceneObject* RecursiveFindChild(const SceneObject& parent, std::string_view name); // depth-first, hidden ones too
int CountActiveChildren(const SceneObject& parent);                                // by their own flag
inline void ToggleActive(SceneObject& object) {
    object.SetActive(!object.IsActive());
}
}

namespace Utils_Canvas {
void State(CanvasGroup& group, bool visible);
void State(CanvasGroup& group, bool interactable, float alpha);
void Interactable(CanvasGroup& group, bool interactable);             // otherwise touches go through it
Vec2 UIClickPosition(const SceneObject& element, Vec3 worldPosition); // in its plane; 0 without a rectangle
}

namespace ButtonExtensions {
void DisableInteractibilityByDuration(Control& button, double seconds);
}

namespace ImageExtensions {
// With `async` the image is invisible until its sprite has come, and stays so if none does.
void SetImageFromAddressables(Image& image, std::string_view key, bool async = true);
}

// A particle system's emission, rates and start size are members of its own.
namespace Utils_ParticlesStartSize {
void AdjustStartSize(ParticleSystem& particles, ClampedFloat factors); // of its least and its greatest size
}

namespace Utils_ScrollViewPositioning {
Vec2 GetScrollPositionOfElement(ScrollView& view, const SceneObject& child, Vec2 offset = {});
}

namespace ObjectExtensions {
// Gives the condition, and logs when it is false.
bool Check(const Component& object, std::string_view variable, bool condition, Log::Level level = Log::Level::Error);
void CheckSerializeFields(const SceneObject& view); // warns of each reference in it that is not set
}

}
