/*
 * Reads an object's place into a plain struct and writes it back, to the same object or to
 * another. The transformation setters write all but one ignored part, the rect setter only the
 * parts that are listed. The clone functions chain a getter and a setter with their defaults, so
 * they copy everything.
 */
#include "app/stock/Transformations.h"

namespace App {

namespace Utils_Transformation {

Transformation GetGlobalTransformation(const SceneObject& object) {
    // Only the z angle is global here; x and y come from the local rotation, and the scale is
    // local too.
    return {object.Position(), {object.LocalRotation().XY(), object.Rotation()}, object.LocalScale()};
}

Transformation GetLocalTransformation(const SceneObject& object) {
    return {object.LocalPosition(), object.LocalRotation(), object.LocalScale()};
}

void SetGlobalTransformation(SceneObject& object, const Transformation& saved, IgnoreVector ignored) {
    if (ignored != IgnoreVector::Position) object.SetPosition(saved.Position);
    if (ignored != IgnoreVector::Rotation) {
        // This sets x and y, and z only for the moment: SetRotation then puts the global angle in
        // its place. Under a parent turned by 30, a saved z of 90 first gives 120 in the world,
        // then 90. In the other order the global angle would end up as a local one.
        object.SetLocalRotation(saved.Rotation);
        object.SetRotation(saved.Rotation.z);
    }
    if (ignored != IgnoreVector::Scale) object.SetLocalScale(saved.Scale);
}

void SetLocalTransformation(SceneObject& object, const Transformation& saved, IgnoreVector ignored) {
    if (ignored != IgnoreVector::Position) object.SetLocalPosition(saved.Position);
    if (ignored != IgnoreVector::Rotation) object.SetLocalRotation(saved.Rotation);
    if (ignored != IgnoreVector::Scale) object.SetLocalScale(saved.Scale);
}

void CloneOtherTransform(SceneObject& object, const SceneObject& other) {
    // Local values are copied, so under different parents the two objects can end up in different
    // places.
    SetLocalTransformation(object, GetLocalTransformation(other));
}

}

namespace Utils_RectTransformation {

RectTransformation GetRectTransformation(const SceneObject& object) {
    return {object.Rect(), object.LocalPosition().z, object.LocalRotation(), object.LocalScale()};
}

void SetRectTransformation(SceneObject& object, const RectTransformation& saved,
                           std::span<const VectorType> listedVectors) {
    auto isListed = [&](VectorType type) { return std::count(listedVectors.begin(), listedVectors.end(), type) > 0; };
    // Starts from the object's present layout, so that parts that are not listed keep their
    // values.
    RectLayout layout = object.Rect();
    // The depth goes with AnchoredPosition but is no part of the layout, so it takes the way
    // through the local position, with x and y unchanged. SetRect then places those.
    if (isListed(VectorType::AnchoredPosition)) object.SetLocalPosition({object.LocalPosition().XY(), saved.Depth});
    for (auto [type, part] : {std::pair{VectorType::AnchoredPosition, &RectLayout::anchoredPosition},
                              {VectorType::SizeDelta, &RectLayout::sizeDelta},
                              {VectorType::AnchorMin, &RectLayout::anchorMin},
                              {VectorType::AnchorMax, &RectLayout::anchorMax},
                              {VectorType::Pivot, &RectLayout::pivot}})
        if (isListed(type)) layout.*part = saved.Layout.*part;
    object.SetRect(layout);
    if (isListed(VectorType::LocalEuler)) object.SetLocalRotation(saved.Rotation);
    if (isListed(VectorType::LocalScale)) object.SetLocalScale(saved.Scale);
}

void CloneOtherRectTransform(SceneObject& object, const SceneObject& other) {
    SetRectTransformation(object, GetRectTransformation(other));
}

}

}
