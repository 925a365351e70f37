#include "engine/reels/stage/DeviceScaler.h"

#include "engine/core/signals/API.h"
#include "engine/core/signals/DeviceManager.h"
#include "engine/core/signals/UI.h"
#include "engine/hud/HudManager.h"
#include "engine/reels/stage/GameCamera.h"
#include "engine/reels/stage/SafeAreaFit.h"
#include "runtime/core/Log.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/Canvas.h"

namespace KVR::SlotEngine::Client {

EXPOSE(DeviceScaler, Component)

namespace {

Vec2 screenSize;

}

Vec2 DeviceScaler::ScreenSize() {
    return screenSize;
}

Vec2 DeviceScaler::SizeOf(const Camera& camera) {
    return camera.GetView().ViewportToWorld({1, 1}) * 2;
}

void DeviceScaler::Awake() {
    screenSize = {};
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, &DeviceScaler::OnLevelExited);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, &DeviceScaler::OnLevelExited);
    hub.AddListener<Project::UI::LevelLoadedSignal>(*this, [this] { isInLevel = true; });
    hub.AddListener<Project::API::ReelsSpinningSignal>(*this, [this](bool spinning) { canUpdateScale = !spinning; });
}

void DeviceScaler::OnLevelExited() {
    isInLevel = false;
    canUpdateScale = true;
    screenSize = hudScreenSize = {};
    Object().SetLocalScale(1);
}

void DeviceScaler::Update() {
    auto* camera = isInLevel ? GameCamera::GetCamera() : nullptr;
    if (!camera || !camera->IsActiveAndEnabled()) return;
    Vec2 size = SizeOf(*camera);
    if (canUpdateScale && size != screenSize) {
        screenSize = size;
        Object().SetLocalScale(1);
        SignalHub::Global().Dispatch<Project::DeviceManager::ResolutionChangedSignal>(
            size.x, size.y, Bound(*this, [this](float backgroundWidth) { UpdateScale(backgroundWidth); }));
    }
    if (size != hudScreenSize) {
        ScaleHud(size);
        SignalHub::Global().Dispatch<Project::DeviceManager::HudScaledSignal>();
    }
}

void DeviceScaler::UpdateScale(float backgroundWidth) {
    if (backgroundWidth <= 0) return;
    Object().SetLocalScale(screenSize.x / backgroundWidth);
    ScaleHud(screenSize);
    SignalHub::Global().Dispatch<Project::DeviceManager::UpdatedScaleSignal>();
    Vec2 pixels = GameCamera::GetCamera()->GetView().pixels;
    Log::Info("changed resolution to width: {} height: {} AspectRatio: {}", pixels.x, pixels.y,
              std::max(pixels.x, pixels.y) / std::min(pixels.x, pixels.y));
}

void DeviceScaler::ScaleHud(Vec2 screen) {
    hudScreenSize = screen;
    auto* hud = Object().GetInChildren<HudManager>(true);
    if (!hud) return;
    // What belongs to the frame stays with it.
    const auto followers = hud->Object().FindAllByTag("AnchorReelFrameOverlay", true);
    std::vector<SceneObject*> parents;
    for (auto* follower : followers) {
        parents.push_back(follower->Parent());
        follower->SetParent(&Object());
    }
    const Vec2 canvas = Canvas::DefaultReference / PixelsPerUnit;
    hud->Object().SetLocalScale(std::min(screen.x / canvas.x, screen.y / canvas.y) / Object().LossyScale().x);
    for (std::size_t i = 0; i < followers.size(); ++i)
        followers[i]->SetParent(parents[i]);
}

void AnchorTo(ScreenEdge edge, SceneObject& root, const std::vector<SceneObject*>& followers) {
    auto* camera = GameCamera::GetCamera();
    if (!camera) return;
    std::vector<SceneObject*> parents;
    for (auto* follower : followers) {
        parents.push_back(follower->Parent());
        follower->SetParent(&root);
    }
    const View view = camera->GetView();
    const Box screen = view.WorldBounds(), safe = Screen::SafeArea();
    Vec2 half = PictureSize(root) / 2, place = root.Position().XY();
    switch (edge) {
    case ScreenEdge::Top:
        place.y = screen.max.y - half.y;
        break;
    case ScreenEdge::Bottom:
        place.y = screen.min.y + half.y;
        break;
    case ScreenEdge::Left:
        place.x = view.ScreenToWorld(safe.min).x + half.x;
        break;
    case ScreenEdge::Right:
        place.x = view.ScreenToWorld(safe.max).x - half.x;
        break;
    }
    root.SetPosition(place);
    for (std::size_t i = 0; i < followers.size(); ++i)
        followers[i]->SetParent(parents[i]);
}

}
