// Where a mode's grid of reels lies.
#pragma once

#include "runtime/core/SceneObject.h"
#include "runtime/data/OrderedMap.h"

#include <map>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

struct ReelFramePair {
    Ref<SceneObject> reelFrame;        // its picture's size is the grid's
    Ref<SceneObject> reelFrameOverlay; // the frame itself when a mode has none of its own
    // What moves and grows along with the overlay, and its own parent.
    OrderedMap<Ref<SceneObject>, Ref<SceneObject>> anchoredObjToDefaultParent;
};
using ModeToReelFrames = std::map<std::string, ReelFramePair>; // modes without a frame have no entry

}
