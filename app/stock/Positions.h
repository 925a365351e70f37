// One axis of an object's place or of a vector, changed alone.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/SceneObject.h"
#include "runtime/draw/Camera.h"

namespace App {

// What becomes of the coordinates that a setter is not given: (3, 4) with x set to 7 becomes (7,
// 4) with LeaveAsIs and (7, 0) with Reset.
enum class OtherAxes { LeaveAsIs, Reset };

namespace Utils_Positions {

enum class Axis { X, Y, Z };

void SetAnchoredPositionX(SceneObject& object, float x, OtherAxes others = OtherAxes::LeaveAsIs);
void SetAnchoredPositionY(SceneObject& object, float y, OtherAxes others = OtherAxes::LeaveAsIs);
void SetPosition(SceneObject& object, Axis axis, float value, OtherAxes others = OtherAxes::LeaveAsIs);
void SetLocalPosition(SceneObject& object, Axis axis, float value, OtherAxes others = OtherAxes::LeaveAsIs);
// These make z 0 too.
void Set2DPosition(SceneObject& object, Axis axis, float value, OtherAxes others = OtherAxes::LeaveAsIs);
void Set2DLocalPosition(SceneObject& object, Axis axis, float value, OtherAxes others = OtherAxes::LeaveAsIs);

// Seen from the camera's own object; as it is without a camera.
Vec3 ConvertScreenToLocalPosition(const Camera* camera, Vec3 screenPosition);

}

namespace VectorExtensions {

// Takes the vector by value and returns the changed copy, so the caller's own stays as it was. It
// works for any type with a public x.
template <class V>
V SetX(V vector, float x) {
    return vector.x = x, vector;
}
template <class V>
V SetY(V vector, float y) {
    return vector.y = y, vector;
}
// No template, as it builds a Vec3 from the first two coordinates and the new z.
inline Vec3 SetZ(Vec3 vector, float z) {
    return {vector.XY(), z};
}
inline Vec3 Multiply(Vec3 a, Vec3 b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
// Each axis is held in its own range, from min's coordinate to max's.
Vec3 Clamp(Vec3 vector, Vec3 min, Vec3 max);

}

// A flag for each axis. In a Vector2Bool, Z counts for nothing.
template <int Axes>
struct VectorBool {
    // Z exists for two axes as well, so that both sizes share the code; the checks below leave it
    // out there.
    bool X = false, Y = false, Z = false;

    static VectorBool AllTrue() { return {true, true, true}; }
    static VectorBool AllFalse() { return {}; }
    static VectorBool NoX() { return {false, true, true}; }
    static VectorBool NoY() { return {true, false, true}; }
    // For a Vector2Bool this counts as all true.
    static VectorBool NoZ() { return {true, true, false}; }
    void SetAll(bool value) { X = Y = Z = value; }
    // With two axes the second half of the test is true whatever Z holds.
    bool IsAllTrue() const { return X && Y && (Z || Axes == 2); }
    // Here Z must be masked the other way: in a Vector2Bool a set Z alone does not count.
    bool IsAtLeastOneAxisTrue() const { return X || Y || (Z && Axes == 3); }
    bool IsAllFalse() const { return !IsAtLeastOneAxisTrue(); }
    bool IsAtLeastOneAxisFalse() const { return !IsAllTrue(); }
};
using Vector2Bool = VectorBool<2>;
using Vector3Bool = VectorBool<3>;

}
