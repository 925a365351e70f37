#include "runtime/input/LateTaps.h"

#include "runtime/core/Routine.h"
#include "runtime/input/Input.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

EXPOSE(LateTaps, Component)
EXPOSE(LateTapsArea, Image)

namespace {

constexpr double Duration = 0.3;                   // seconds
constexpr Vec2 Near{1, 1}, Everywhere{1000, 1000}; // world units
constexpr int OnTop = 1000;

}

LateTapsArea::LateTapsArea() {
    SetAlpha(0);
    SetOrder(OnTop);
}

void LateTaps::Expect(const SceneObject& gone) {
    int layer = gone.Layer();
    SceneObject* around = gone.Parent();
    for (; around && !around->IsActiveInHierarchy(); around = around->Parent())
        if (layer == 0) layer = around->Layer();
    if (!around || around->IsDestroying()) return; // all of it has gone

    const auto tap = InputSystem::Get().LatestTap();
    SceneObject& area = SceneObject::Create("LateTaps", around);
    area.SetLayer(layer);
    area.SetRect({.sizeDelta = tap ? Near : Everywhere});
    area.SetLocalScale(1 / around->LossyScale().x);
    area.SetPosition(tap.value_or(Vec2()));
    area.Add<LateTapsArea>();
    After(area, Duration, [&area] { area.Destroy(); });
}

}
