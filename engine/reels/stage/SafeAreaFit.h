// Fits what frames the game into the part of the background that every screen shows.
#pragma once

#include "engine/core/Records.h"
#include "runtime/core/SceneObject.h"

namespace KVR::SlotEngine::Client {

using BackgroundToSafeAreas = OrderedMap<Ref<SceneObject>, SafeArea>;
using ObjectToParent = OrderedMap<Ref<SceneObject>, Ref<SceneObject>>;

// Centres the object and scales it until its frame fits. The anchored objects move and grow along, and stay children of
// their own parents. Nothing happens while no background is shown, or without a camera.
void FitIntoSafeArea(SceneObject& object, const SceneObject& frame, const BackgroundToSafeAreas& backgrounds,
                     const ObjectToParent& anchored);

// World size of the object's picture; none without one.
Vec2 PictureSize(const SceneObject& object);

}
