/*
 * Turns the colliders on background pictures into margins and fits objects into the area that
 * these leave. BackgroundData measures once, in Awake, and sends a signal if it lies under a
 * ModeData. ScalerByBackgroundData takes that signal only as a prompt: Fit gathers the margins
 * anew from all BackgroundData of its mode under the same root. It fits again after a change of
 * scale, but not before the level is loaded.
 */
#include "engine/reels/stage/BackgroundData.h"

#include "engine/core/ModeData.h"
#include "engine/core/signals/DeviceManager.h"
#include "engine/core/signals/UI.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/input/Collider.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(BackgroundData, Component)
EXPOSE(ScalerByBackgroundData, Component)

void BackgroundData::Awake() {
    for (auto* background : Object().FindAllByTag("Background")) {
        auto* picture = background->Get<SpriteRenderer>();
        auto* collider = background->Get<Collider>();
        if (!picture || !collider) continue;
        // The collider's box is brought into world space, where the picture's bounds are, so that
        // the two can be compared.
        Box all = picture->WorldBounds(), safe = background->ToWorld().Apply(collider->LocalBounds());
        collider->SetEnabled(false); // it only marks the area
        if (all.Width() <= 0 || all.Height() <= 0) continue;
        // Margins are shares of the picture's size, so they hold at any scale. For a picture from
        // -5 to 5 in height and a collider that ends at 4, the top margin is 0.1.
        backgroundToSafeAreas[background] = {.top = std::abs(all.max.y - safe.max.y) / all.Height(),
                                             .bottom = std::abs(all.min.y - safe.min.y) / all.Height(),
                                             .left = std::abs(all.min.x - safe.min.x) / all.Width(),
                                             .right = std::abs(all.max.x - safe.max.x) / all.Width()};
    }
    if (Object().GetInParents<ModeData>())
        SignalHub::Global().Dispatch<Project::UI::SetBackgroundBoundsSignal>(ModeData::Of(*this),
                                                                             backgroundToSafeAreas);
}

BackgroundToSafeAreas BackgroundData::SafeAreasOf(const SceneObject& machine, const std::string& mode) {
    BackgroundToSafeAreas all;
    for (auto* data : machine.GetAllInChildren<BackgroundData>(true))
        if (ModeData::Of(*data) == mode)
            for (auto& [background, safeArea] : data->backgroundToSafeAreas)
                all[background] = safeArea;
    return all;
}

void ScalerByBackgroundData::Awake() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::UI::SetBackgroundBoundsSignal>(*this, &ScalerByBackgroundData::Fit);
    hub.AddListener<Project::UI::LevelLoadedSignal>(*this, [this] {
        _isLevelLoaded = true;
        Fit();
    });
    hub.AddListener<Project::DeviceManager::UpdatedScaleSignal>(*this, &ScalerByBackgroundData::Fit);
}

const SceneObject& ScalerByBackgroundData::Frame() {
    auto isFrame = [](const SceneObject& object) {
        return (object.Name() == "Frame" || object.Name() == "frame") && object.Get<SpriteRenderer>();
    };
    auto frames = Object().FindAll(isFrame);
    // Without such a picture, the object itself serves as the frame.
    return frames.empty() ? Object() : *frames.front();
}

void ScalerByBackgroundData::Fit() {
    // An inactive object skips the fit and catches up in OnEnable.
    if (!_isLevelLoaded || !Object().IsActiveInHierarchy()) return;
    // The parents are recorded at the first fit that finds anchors, and later fits reuse them.
    if (_anchorParentPair.empty())
        for (auto* anchor : Scene::FindAllByTag("ScalerByBackgroundDataAnchor"))
            _anchorParentPair[anchor] = anchor->Parent();
    auto safeAreas = BackgroundData::SafeAreasOf(Object().Root(), ModeData::Of(*this));
    FitIntoSafeArea(Object(), Frame(), safeAreas, _anchorParentPair);
}

}
