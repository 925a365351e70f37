// The animation that a skeleton is made for: the first of its data. None when it has none.
#pragma once

#include "runtime/animation/Skeleton.h"

namespace KVR::SlotEngine::Client {

inline const Runtime::AnimationClip* FirstAnimation(const Runtime::Skeleton* skeleton) {
    if (!skeleton || !skeleton->Data() || skeleton->Data()->animations.empty()) return nullptr;
    return skeleton->Data()->animations.front().clip.get();
}

}
