// Switches for trying things out with the engine's own spin client. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::APITester {

class PlayDefaultFreeSpinsSignal : public Signal<bool> {};
class PlayForceScatterPrizeSignal : public Signal<bool> {};
class PlayDefaultMysterySymbolSpinsSignal : public Signal<bool> {};
class PlayDefaultBigSymbolSpinsSignal : public Signal<bool> {};
class PlayDefaultExpandingWildSpinsSignal : public Signal<bool> {};

}
