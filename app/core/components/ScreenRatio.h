// The shape of the screen, and panels that fit themselves to it.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/draw/Window.h"

namespace App {

NAMED_ENUM(DeviceTypes, Phone, iPhoneX, OnePluse, Tablet, iPhoneMini, Unknown)

namespace ScreenRatioHelper {
// From square to wide: Tablet, Phone (up to 16:9), iPhoneMini, OnePluse, iPhoneX. Upright or not makes no difference.
DeviceTypes GetScreenRatio(Vec2 pixels = Screen::Size());
}

// At its start, and whenever the screen changes its size.
class OV_ScaleByResolution : public Component {
public:
    void stretchToScreen(); // so that it covers the screen, unless it does so closely already
    void stretchSmallPanelToScreen();
    void unstretchBigPanelToScreen() { stretchSmallPanelToScreen(); }

private:
    void Start() override;
    void Fit();
    Vec2 ScreenSize() const; // in the units of its rectangle, before its own scale
    void SetScale(float scale) { Object().SetLocalScale({scale, scale, 1}); }

    float m_TabletScale = 1, m_iPhoneXScale = 1, m_WideDeviceScale = 1, m_PhoneScale = 1;
    bool m_StretchToScreen = false;
};

}
