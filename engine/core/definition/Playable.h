// Whether reels can be built from a definition, and every spin of theirs comes to an end.
#pragma once

#include "engine/core/definition/SlotDefinition.h"

namespace KVR::SlotEngine::Client::SDF {

// Throws JsonError, which names the mode and the key.
void CheckPlayable(const Root& root);

}
