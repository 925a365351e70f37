// The bonus wheel. On its game's own hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::Wheel {

class SetWheelSignal : public Signal<Client::Wheel&> {};
class DisplayWinsSignal : public Signal<> {};
class SpinSignal : public Signal<> {};
class GameResultSignal : public Signal<GameResultPtr, std::optional<int64_t>> {}; // gameResult, lineBet

}
