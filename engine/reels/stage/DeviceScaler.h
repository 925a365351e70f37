// On the common parent of a machine's objects: scales them so that the background fills the screen, whatever its shape.
// The HUD is as large as the app's canvases instead, and fits at once, while the reels must stand before they can.
#pragma once

#include "runtime/draw/Camera.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class DeviceScaler : public Component {
public:
    // What the machine was last fitted to, in world units; 0 before.
    static Vec2 ScreenSize();
    static Vec2 SizeOf(const Camera& camera);

protected:
    void Awake() override;
    void Update() override;

private:
    void OnLevelExited();
    void UpdateScale(float backgroundWidth);
    void ScaleHud(Vec2 screen);

    Vec2 hudScreenSize; // what the HUD was last fitted to
    bool isInLevel = false;
    bool canUpdateScale = true; // not while the reels spin
};

// Keep a machine's objects at the edge of the screen: moves `root`, whose picture touches it, and the others with it. A
// root without a picture lies on the edge itself. Left and right leave out what a phone's notch covers. Without a
// camera nothing happens.
enum class ScreenEdge { Top, Bottom, Left, Right };
void AnchorTo(ScreenEdge edge, SceneObject& root, const std::vector<SceneObject*>& followers);

}
