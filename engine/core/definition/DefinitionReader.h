// Reads slot definitions, whose modes share what they have in common.
#pragma once

#include "engine/core/definition/SlotGameDefinition.h"

namespace KVR::SlotEngine::Client::SDF {

// What a mode does not say, the mode "main" says; what that does not say, the settings, the last ones first. Objects
// are completed member by member, everything else (null, lists) counts as it stands. Throws JsonError for a definition
// that no machine can be built from.
std::shared_ptr<Root> ReadDefinition(JsonView document, const std::vector<Json>& settings = {});

// Gives every reel, and every cell that is a reel, a value in each list that has too few.
void CompleteReelLists(SlotGameDefinition& definition);

}
