/*
 * Changes one coordinate of a place by reading the whole, passing it through With and writing it
 * back. The setters differ only in which position they use, anchored, world or local, and in
 * whether z is kept.
 */
#include "app/stock/Positions.h"

#include "app/core/shortcuts/Numbers.h"

namespace App {

namespace Utils_Positions {

namespace {

Vec3 With(Vec3 place, Axis axis, float value, OtherAxes others) {
    // Clears the place before the axis is written, so the new value survives: (3, 4, 5) with Y set
    // to 9 becomes (0, 9, 0).
    if (others == OtherAxes::Reset) place = {};
    (axis == Axis::X ? place.x : axis == Axis::Y ? place.y : place.z) = value;
    return place;
}

}

void SetAnchoredPositionX(SceneObject& object, float x, OtherAxes others) {
    object.SetAnchoredPosition(With(object.AnchoredPosition(), Axis::X, x, others).XY());
}

void SetAnchoredPositionY(SceneObject& object, float y, OtherAxes others) {
    object.SetAnchoredPosition(With(object.AnchoredPosition(), Axis::Y, y, others).XY());
}

void SetPosition(SceneObject& object, Axis axis, float value, OtherAxes others) {
    object.SetPosition(With(object.Position(), axis, value, others));
}

void SetLocalPosition(SceneObject& object, Axis axis, float value, OtherAxes others) {
    object.SetLocalPosition(With(object.LocalPosition(), axis, value, others));
}

void Set2DPosition(SceneObject& object, Axis axis, float value, OtherAxes others) {
    // XY() drops z after the change, so a value given for Axis::Z has no effect but to leave z at
    // 0.
    object.SetPosition(With(object.Position(), axis, value, others).XY());
}

void Set2DLocalPosition(SceneObject& object, Axis axis, float value, OtherAxes others) {
    object.SetLocalPosition(With(object.LocalPosition(), axis, value, others).XY());
}

Vec3 ConvertScreenToLocalPosition(const Camera* camera, Vec3 screenPosition) {
    if (!camera) return screenPosition;
    // Only x and y are converted; z passes through as it came.
    return {camera->GetView().ScreenToLocal(camera->Object(), screenPosition.XY()), screenPosition.z};
}

}

Vec3 VectorExtensions::Clamp(Vec3 vector, Vec3 min, Vec3 max) {
    return {ClampedFloat{min.x, max.x}.Clamped(vector.x), ClampedFloat{min.y, max.y}.Clamped(vector.y),
            ClampedFloat{min.z, max.z}.Clamped(vector.z)};
}

}
