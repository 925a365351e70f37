/*
 * Leaves an unseen area above everything when something goes without a tap having closed it, so
 * that picking meets this area for 0.3 seconds and nothing below.
 */
#include "runtime/input/LateTaps.h"

#include "runtime/core/Routine.h"
#include "runtime/input/Input.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

EXPOSE(LateTaps, Component)
EXPOSE(LateTapsArea, Image)

namespace {

constexpr double Duration = 0.3;       // seconds
constexpr Vec2 Everywhere{1000, 1000}; // world units
constexpr int OnTop = 1000;

}

LateTapsArea::LateTapsArea() {
    SetAlpha(0);
    SetOrder(OnTop);
}

void LateTaps::Expect(const SceneObject& gone) {
    int layer = gone.Layer();
    SceneObject* around = gone.Parent();
    // The object itself may be inactive or ending, so the area hangs from the nearest active
    // ancestor; a layer of 0 is replaced by the next one on the way.
    for (; around && !around->IsActiveInHierarchy(); around = around->Parent())
        if (layer == 0) layer = around->Layer();
    if (!around || around->IsDestroying()) return; // all of it has gone

    if (InputSystem::Get().WasClosedByTap()) return;
    SceneObject& area = SceneObject::Create("LateTaps", around);
    area.SetLayer(layer);
    area.SetRect({.sizeDelta = Everywhere});
    // Undoes the scale around it: under a scale of 0.01 the area gets 100 and stays 1000 world
    // units wide.
    area.SetLocalScale(1 / around->LossyScale().x);
    area.SetPosition(Vec2());
    area.Add<LateTapsArea>();
    After(area, Duration, [&area] { area.Destroy(); });
}

}
