// The language changed. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::Localization {

class SpritesChangedSignal : public Signal<OrderedMap<SpriteName, Asset<Sprite>>> {};
class ChangedSignal : public Signal<> {};

}
