// Keeps its object inside the part of the screen that no notch or rounded corner covers. An object of the world keeps
// its size, and what is below it moves to where it would stand if the object had shrunk.
#pragma once

#include "runtime/core/Component.h"

namespace Runtime {

class SafeArea : public Component {
public:
    enum class SimDevice { None, iPhoneX, iPhoneXsMax, Pixel3XL_LSL, Pixel3XL_LSR };
    static inline SimDevice Sim = SimDevice::None; // to see a view as on that phone

private:
    void Awake() override;
    void Update() override;
    static Box GetSafeArea();
    void ApplySafeArea(Box area);
    void MoveChildren(Box area);

    bool _is3D = false; // also when the object has no rectangle
    bool _conformX = true, _conformY = true;
    bool _logging = false;
    // The width that the screen loses, divided by these, moves it to the left and widens it. 0: off.
    float _deltaXFactorLeft = 0, _deltaXFactorRight = 0;

    std::vector<std::pair<Ref<SceneObject>, Vec3>> _sourcePositions; // local, parents first
    Box _lastSafeArea;
    Vec2 _lastScreenSize;
};

}
