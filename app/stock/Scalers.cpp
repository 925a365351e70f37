// Components that size their object by the shape of the screen.
#include "app/core/components/ScreenRatio.h"
#include "app/core/texts/LetterCase.h"
#include "runtime/draw/Camera.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/draw/Window.h"

namespace App {

// Picks one of four fixed scales by the screen's shape, once at the start; a later change of shape
// is not followed.
class NewUIScaler : public Component {
    void Start() override { Object().SetLocalScale(ScaleFor(ScreenRatioHelper::GetScreenRatio())); }
    float ScaleFor(DeviceTypes shape) const {
        if (shape == DeviceTypes::Tablet) return TabletScale;
        if (shape == DeviceTypes::OnePluse) return OnePluseScale;
        // Any shape without a scale of its own gets BaseScale.
        return shape == DeviceTypes::iPhoneX ? IphoneScale : BaseScale;
    }

    float BaseScale = 1, IphoneScale = 0.85f, OnePluseScale = 0.9f, TabletScale = 0.87f;
};
EXPOSE(NewUIScaler, Component, BaseScale, IphoneScale, OnePluseScale, TabletScale)

// Stretches a sprite over the screen and, unless it belongs to a preloader, somewhat beyond.
class SpriteScaler : public Component {
    static constexpr float Overfill = 1.2f; // world units

    void Update() override {
        // The exchange stores the new size while comparing the old one, so the sprite is fitted
        // once for each change and not every frame.
        if (std::exchange(resolution, Screen::Size()) != Screen::Size()) Resize();
    }
    void Resize() {
        const auto* sprite = Get<SpriteRenderer>();
        if (!sprite) return;
        const float margin = IsPreloader() ? 0 : Overfill;
        // Taking the margin from the sprite's size makes the scale larger: a screen 20 wide and a
        // sprite 6.2 wide give 20 / 5 = 4.
        const Vec2 screen = Camera::MainView().halfSize * 2, size = sprite->Size() - Vec2{margin, margin};
        Vec3 scale = Object().LocalScale();
        // A sprite no wider than the margin would give a division by zero or a negative scale, so
        // that axis is left alone.
        if (FitToScreenWidth && size.x > 0) scale.x = screen.x / size.x;
        if (FitToScreenHeight && size.y > 0) scale.y = screen.y / size.y;
        Object().SetLocalScale(scale);
    }
    bool IsPreloader() const {
        const SceneObject* parent = Object().Parent();
        // Only the direct parent's name is looked at, in any letter case.
        return parent && LowerCase(parent->Name()).find("preloader") != std::string::npos;
    }

    bool FitToScreenWidth = false, FitToScreenHeight = false;
    Vec2 resolution; // that it fits
};
EXPOSE(SpriteScaler, Component, FitToScreenWidth, FitToScreenHeight)

}
