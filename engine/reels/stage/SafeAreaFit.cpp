/*
 * Shrinks the camera's view by the margins of the background on display, then centres an object
 * there and scales it evenly until its frame fits. Anchored objects become its children for the
 * duration.
 */
#include "engine/reels/stage/SafeAreaFit.h"

#include "engine/reels/stage/GameCamera.h"
#include "runtime/draw/SpriteRenderer.h"

namespace KVR::SlotEngine::Client {

Vec2 PictureSize(const SceneObject& object) {
    auto* picture = object.Get<SpriteRenderer>();
    return picture ? picture->WorldBounds().Size() : Vec2{};
}

void FitIntoSafeArea(SceneObject& object, const SceneObject& frame, const BackgroundToSafeAreas& backgrounds,
                     const ObjectToParent& anchored) {
    // The first active background in the map's order decides.
    auto shown = std::find_if(backgrounds.begin(), backgrounds.end(),
                              [](auto& entry) { return entry.first && entry.first->IsActiveInHierarchy(); });
    auto* camera = GameCamera::GetCamera();
    if (shown == backgrounds.end() || !camera) return;
    auto& [background, margins] = *shown;
    Box area = camera->GetView().WorldBounds();
    Vec2 size = PictureSize(*background);
    // Margins are fractions of the background's size: 0.1 on the left of one 20 units wide moves
    // the edge in by 2.
    area.min += Vec2{size.x * margins.left, size.y * margins.bottom};
    area.max -= Vec2{size.x * margins.right, size.y * margins.top};

    for (auto& [follower, parent] : anchored)
        if (follower) follower->SetParent(&object);
    object.SetPosition(area.Center());
    // The frame is measured at scale 1, so that an earlier fit doesn't count. A 20 by 10 frame in
    // a 16 by 9 area then gets min(0.8, 0.9) = 0.8.
    object.SetLocalScale(1);
    if (Vec2 unscaled = PictureSize(frame); unscaled.x > 0 && unscaled.y > 0) {
        float scale = std::min(std::abs(area.Width()) / unscaled.x, std::abs(area.Height()) / unscaled.y);
        object.SetLocalScale({scale, scale, 1});
    }
    for (auto& [follower, parent] : anchored)
        if (follower) follower->SetParent(parent.Get());
}

}
