/*
 * Sorts screens by the ratio of their long side to their short one and scales a panel to suit. Fit
 * runs when the watched screen size is reported. It sets the scale for the shape first and
 * stretches second, so a stretch replaces that scale.
 */
#include "app/core/components/ScreenRatio.h"

#include "runtime/draw/Camera.h"
#include "runtime/ui/Canvas.h"

namespace App {

namespace {

constexpr float TooBig = 1.1f; // times the screen

}

DeviceTypes ScreenRatioHelper::GetScreenRatio(Vec2 pixels) {
    const float ratio = std::max(pixels.x, pixels.y) / std::min(pixels.x, pixels.y);
    // A screen of 0 by 0 gives NaN, which fails each comparison below and would pass for iPhoneX.
    if (std::isnan(ratio)) return DeviceTypes::Unknown;
    if (ratio < 1.4) return DeviceTypes::Tablet;
    // 1920 by 1080 is 1.7778, just under this limit; 2400 by 1080 is 2.22 and falls through to
    // iPhoneX.
    if (ratio < 1.778) return DeviceTypes::Phone;
    if (ratio < 1.8) return DeviceTypes::iPhoneMini;
    return ratio <= 2.09 ? DeviceTypes::OnePluse : DeviceTypes::iPhoneX;
}

void OV_ScaleByResolution::Start() {
    Streams::Watch([] { return Screen::Size(); }).Subscribe(*this, [this] { Fit(); });
}

void OV_ScaleByResolution::Fit() {
    const DeviceTypes shape = ScreenRatioHelper::GetScreenRatio();
    // iPhoneMini and Unknown have no entry, so they keep the scale they have.
    for (auto [type, scale] : {std::pair{DeviceTypes::Phone, m_PhoneScale},
                               {DeviceTypes::iPhoneX, m_iPhoneXScale},
                               {DeviceTypes::OnePluse, m_WideDeviceScale},
                               {DeviceTypes::Tablet, m_TabletScale}})
        if (type == shape) SetScale(scale);
    if (m_StretchToScreen) stretchToScreen();
}

void OV_ScaleByResolution::stretchToScreen() {
    const Vec2 screen = ScreenSize(), panel = Object().Size() * Object().LocalScale().XY();
    const bool isSmall = panel.x < screen.x || panel.y < screen.y;
    // One short side is enough to stretch, but both must be over a tenth too long to shrink. On a
    // screen of 1000 by 500, a panel of 1050 by 900 stays.
    if (isSmall || (screen.x * TooBig < panel.x && screen.y * TooBig < panel.y)) stretchSmallPanelToScreen();
}

void OV_ScaleByResolution::stretchSmallPanelToScreen() {
    const Vec2 screen = ScreenSize(), size = Object().Size();
    // The larger ratio covers both sides: a 500 by 500 panel on a 1000 by 500 screen gets 2, not
    // 1.
    if (size.x > 0 && size.y > 0) SetScale(std::max(screen.x / size.x, screen.y / size.y));
}

Vec2 OV_ScaleByResolution::ScreenSize() const {
    if (auto* canvas = Object().GetInParents<Canvas>()) canvas->FitScreen();
    const Vec2 world = Camera::MainView().halfSize * 2;
    const Vec2 unit = Object().Parent() ? Object().Parent()->LossyScale().XY() : Vec2{1, 1};
    // Dividing by the parent's scale turns world units into the panel's: 10 at 0.01 is 1000. A
    // zero scale cannot be divided by, so the panel's own size is returned.
    return unit.x != 0 && unit.y != 0 ? Vec2{world.x / std::abs(unit.x), world.y / std::abs(unit.y)} : Object().Size();
}

EXPOSE(OV_ScaleByResolution, Component, m_TabletScale, m_iPhoneXScale, m_WideDeviceScale, m_PhoneScale,
       m_StretchToScreen, stretchToScreen)

}
