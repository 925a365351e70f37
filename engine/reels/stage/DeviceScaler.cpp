/*
 * Scales the stage to the camera's view and the HUD along with it. Update compares the view's size
 * with the last one handled and sends ResolutionChangedSignal with a callback; whoever knows the
 * background's width answers through it, and UpdateScale does the rest. While the reels spin, only
 * the HUD follows a new size. The size last used for the stage is shared by the whole program
 * through ScreenSize and is zero outside a level.
 */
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

// With these objects in another one: they move along with it, and with nothing else.
void WhileIn(SceneObject& parent, const std::vector<SceneObject*>& objects, const std::function<void()>& action) {
    std::vector<SceneObject*> parents;
    for (auto* object : objects) {
        parents.push_back(object->Parent());
        object->SetParent(&parent);
    }
    action();
    for (std::size_t i = 0; i < objects.size(); ++i)
        objects[i]->SetParent(parents[i]);
}

}

Vec2 DeviceScaler::ScreenSize() {
    return screenSize;
}

Vec2 DeviceScaler::SizeOf(const Camera& camera) {
    // The upper right corner, doubled, is the whole size only for a camera centred on the origin:
    // a corner at (8, 4.5) gives 16 by 9.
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
    // Zero sizes make the first Update of the next level see a change.
    screenSize = hudScreenSize = {};
    Object().SetLocalScale(1);
}

void DeviceScaler::Update() {
    auto* camera = isInLevel ? GameCamera::GetCamera() : nullptr;
    if (!camera || !camera->IsActiveAndEnabled()) return;
    Vec2 size = SizeOf(*camera);
    // A change during a spin is not recorded in screenSize, so it is still noticed once the reels
    // have stopped.
    if (canUpdateScale && size != screenSize) {
        screenSize = size;
        // The scale is set back before anyone is asked, because UpdateScale needs the background's
        // width at scale 1.
        Object().SetLocalScale(1);
        SignalHub::Global().Dispatch<Project::DeviceManager::ResolutionChangedSignal>(
            size.x, size.y, Bound(*this, [this](float backgroundWidth) { UpdateScale(backgroundWidth); }));
    }
    // If the callback has already run, ScaleHud has recorded this size and the HUD is not scaled
    // twice.
    if (size != hudScreenSize) {
        ScaleHud(size);
        SignalHub::Global().Dispatch<Project::DeviceManager::HudScaledSignal>();
    }
}

void DeviceScaler::UpdateScale(float backgroundWidth) {
    if (backgroundWidth <= 0) return;
    // A background 20 wide on a screen 16 wide gives a scale of 0.8. This has to precede ScaleHud,
    // which divides by it.
    Object().SetLocalScale(screenSize.x / backgroundWidth);
    ScaleHud(screenSize);
    SignalHub::Global().Dispatch<Project::DeviceManager::UpdatedScaleSignal>();
    Vec2 pixels = GameCamera::GetCamera()->GetView().pixels;
    Log::Info("changed resolution to width: {} height: {} AspectRatio: {}", pixels.x, pixels.y,
              std::max(pixels.x, pixels.y) / std::min(pixels.x, pixels.y));
}

void DeviceScaler::ScaleHud(Vec2 screen) {
    // The size is recorded even without a HUD, so that Update does not try again each frame.
    hudScreenSize = screen;
    auto* hud = Object().GetInChildren<HudManager>(true);
    if (!hud) return;
    const Vec2 canvas = Canvas::DefaultReference / PixelsPerUnit;
    // The smaller ratio keeps the whole canvas on the screen. Dividing by this object's scale
    // cancels what the HUD inherits: a ratio of 1.2 under a scale of 0.8 gives 1.5.
    const float scale = std::min(screen.x / canvas.x, screen.y / canvas.y) / Object().LossyScale().x;
    // What belongs to the frame stays with it.
    WhileIn(Object(), hud->Object().FindAllByTag("AnchorReelFrameOverlay", true),
            [&] { hud->Object().SetLocalScale(scale); });
}

void AnchorTo(ScreenEdge edge, SceneObject& root, const std::vector<SceneObject*>& followers) {
    auto* camera = GameCamera::GetCamera();
    if (!camera) return;
    const View view = camera->GetView();
    const Box screen = view.WorldBounds(), safe = Screen::SafeArea();
    // Half the picture's size puts its border, not its centre, on the edge: with the screen's top
    // at 5 and a picture 2 high, the root goes to 4. Left and right keep to the device's safe
    // area, while top and bottom use the full screen.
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
    WhileIn(root, followers, [&] { root.SetPosition(place); });
}

}
