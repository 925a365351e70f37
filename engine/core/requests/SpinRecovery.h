// Rounds that were interrupted by leaving the machine.
#pragma once

#include "engine/core/Records.h"
#include "engine/core/result/SpinResult.h"

namespace KVR::SlotEngine::Client {

// One result out of all that the server sent for the round, at the game where the player left, with its bonuses open.
// None, with a line in the log, when they do not belong together.
std::shared_ptr<SDF::SpinResult> RecoverSpin(const RecoveryData& data);

}
