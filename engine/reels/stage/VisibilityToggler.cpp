/*
 * Collects a machine's tagged objects by group once it is loaded, and then lets two signals switch
 * a group's objects or their drawables. The groups are dropped when the level is exited, so a
 * signal that comes before loading or after the exit finds nothing and has no effect. A separate
 * component averages the frame rate.
 */
#include "engine/reels/stage/VisibilityToggler.h"

#include "engine/core/signals/API.h"
#include "engine/core/signals/UI.h"
#include "runtime/core/Clock.h"
#include "runtime/draw/Drawable.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

EXPOSE(VisibilityId, Component, visibilityId)
EXPOSE(VisibilityToggler, Component)
EXPOSE(FPSRate, Component, fpsDisplay)

void VisibilityToggler::Awake() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::UI::LevelLoadedSignal>(*this, &VisibilityToggler::OnLevelLoaded);
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, [this] { idToObjects.clear(); });
    hub.AddListener<Project::API::LevelExitedSignal>(*this, [this] { idToObjects.clear(); });
    hub.AddListener<Project::UI::VisibilityIdActiveSignal>(*this, &VisibilityToggler::SetActive);
    hub.AddListener<Project::UI::VisibilityIdRendererEnabledSignal>(*this, &VisibilityToggler::SetRendererEnabled);
}

void VisibilityToggler::OnLevelLoaded() {
    // Adds to the lists instead of replacing them, so the exit signals have to empty them between
    // two machines.
    for (auto* id : Object().Root().GetAllInChildren<VisibilityId>(true))
        idToObjects[id->visibilityId].push_back(&id->Object());
}

void VisibilityToggler::SetActive(const std::string& visibilityId, bool active) {
    if (auto found = idToObjects.find(visibilityId); found != idToObjects.end())
        for (auto& object : found->second)
            if (object) object->SetActive(active);
}

// The objects stay as active as they were; just the drawables below them change.
void VisibilityToggler::SetRendererEnabled(const std::string& visibilityId, bool enabled) {
    if (auto found = idToObjects.find(visibilityId); found != idToObjects.end())
        for (auto& object : found->second)
            if (object)
                for (auto* renderer : object->GetAllInChildren<Drawable>())
                    renderer->SetVisible(enabled);
}

void FPSRate::Update() {
    // A delta of zero can't be turned into a rate.
    if (Time::RealDelta() <= 0) return;
    // Averages the rates of the frames, not frames over time: frames of 0.01 s and 0.1 s show (100
    // + 10) / 2 = 55.
    fpsTotal += 1 / Time::RealDelta();
    ++framesPassed;
    if (fpsDisplay) fpsDisplay->SetText(std::to_string(int(std::nearbyint(fpsTotal / float(framesPassed)))));
}

}
