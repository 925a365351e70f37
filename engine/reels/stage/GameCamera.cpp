/*
 * Keeps two cameras in file-level state: one handed over by the app, which takes precedence, and
 * the one beside this component. Awake switches the built-in camera off and waits for the level to
 * load; it comes on then unless the app has set its own or turned automatic activation off.
 */
#include "engine/reels/stage/GameCamera.h"

#include "engine/core/signals/UI.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(GameCamera, Component)

namespace {

Ref<Camera> builtInCamera, overridenCamera;
bool automaticActivation = true;

}

Camera* GameCamera::GetCamera() {
    return overridenCamera ? overridenCamera.Get() : builtInCamera.Get();
}

void GameCamera::SetCamera(Camera* camera) {
    overridenCamera = camera;
    if (!builtInCamera || !builtInCamera->IsEnabled()) return;
    builtInCamera->SetEnabled(false);
    Log::Warning("This is most likely a bug, GameCamera.OnSetCamera shouldn't have been called if the default camera "
                 "is already active");
}

void GameCamera::SetAutomaticActivation(bool autoActivate) {
    automaticActivation = autoActivate;
}

void GameCamera::Awake() {
    builtInCamera = Get<Camera>();
    automaticActivation = true; // whatever was asked of the engine before this one
    if (builtInCamera) builtInCamera->SetEnabled(false);
    SignalHub::Global().AddListener<Project::UI::LevelLoadedSignal>(*this, &GameCamera::OnLevelLoaded);
}

void GameCamera::OnLevelLoaded() {
    // An app that wants its own camera must set it before the machine is loaded; afterwards
    // SetCamera finds the built-in one running, switches it off and logs a warning.
    if (overridenCamera || !automaticActivation || !builtInCamera) return;
    Object().SetActive(true);
    builtInCamera->SetEnabled(true);
}

}
