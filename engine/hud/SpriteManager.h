// The localised pictures of the HUD's buttons.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/Records.h"
#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class SpriteManager : public Component, public MachinePart {
public:
    virtual const OrderedMap<SpriteName, Asset<Sprite>>& GetSprites() const = 0;
};

}
