// Texts that follow the game being shown. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::TextManager {

class SetGameResultsIndexSignal : public Signal<int> {};
class StopDisplayingTextSignal : public Signal<> {};

}
