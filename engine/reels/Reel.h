// One reel of the grid: a column, or a single cell where a mode has individual reels.
#pragma once

#include "runtime/core/Component.h"

#include <string>
#include <vector>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class Reel : public Component {
public:
    virtual std::vector<Ref<SceneObject>> GetVisibleSymbols() const = 0; // from the top
    virtual void ChangeDisplayedSymbols(const std::string& symbols) = 0; // a symbol id a character
    virtual int ReelHeight() const = 0;                                  // visible rows
};

}
