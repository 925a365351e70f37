// An object's place, saved to be put back later or given to another. `{}` is the default of each.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/SceneObject.h"

#include <span>

namespace App {

// Holds either a global or a local reading and does not say which, so pair each getter with the
// setter of the same kind.
struct Transformation {
    Vec3 Position, Rotation, Scale{1, 1, 1}; // the scale is always the local one
};

// One part at most can be left out. None comes first and is therefore what `{}` means.
enum class IgnoreVector { None, Position, Rotation, Scale };

namespace Utils_Transformation {
Transformation GetGlobalTransformation(const SceneObject& object);
Transformation GetLocalTransformation(const SceneObject& object);
void SetGlobalTransformation(SceneObject& object, const Transformation& saved, IgnoreVector ignored = {});
void SetLocalTransformation(SceneObject& object, const Transformation& saved, IgnoreVector ignored = {});
void CloneOtherTransform(SceneObject& object, const SceneObject& other);
}

// Of a UI element.
struct RectTransformation {
    RectLayout Layout;
    // The local z, which is set together with AnchoredPosition.
    float Depth = 0;
    Vec3 Rotation, Scale{1, 1, 1};
};

// Names the parts to set, whereas IgnoreVector names the one to leave.
enum class VectorType { LocalEuler, LocalScale, SizeDelta, AnchoredPosition, AnchorMin, AnchorMax, Pivot };

namespace Utils_RectTransformation {
// Moves and turns an element but keeps its size, anchors, pivot and scale. It has to be passed
// explicitly, as SetRectTransformation falls back on AllVectors.
inline constexpr VectorType DefaultListedVectors[] = {VectorType::AnchoredPosition, VectorType::LocalEuler};
// A new VectorType has to be added here too, or cloning will skip it.
inline constexpr VectorType AllVectors[] = {VectorType::AnchoredPosition, VectorType::SizeDelta, VectorType::AnchorMin,
                                            VectorType::AnchorMax,        VectorType::Pivot,     VectorType::LocalEuler,
                                            VectorType::LocalScale};

RectTransformation GetRectTransformation(const SceneObject& object);
// Order and duplicates in the list do not matter.
void SetRectTransformation(SceneObject& object, const RectTransformation& saved,
                           std::span<const VectorType> listedVectors = AllVectors);
void CloneOtherRectTransform(SceneObject& object, const SceneObject& other);
}

}
