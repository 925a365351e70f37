// The pick'em game. On its game's own hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::PickemMatch {

class PickemMatchManagerInitializedSignal : public Signal<> {};
class SetInitDataSignal : public Signal<int, int64_t> {}; // initialPicks, initialMultiplier
// mode, pickemMatchMidgroundElements
class RegisterMidgroundElementsSignal : public Signal<std::string, PickemMatchGameMidgroundElementsBase&> {};
// mode, pickemMatchGameOverlayElements
class RegisterOverlayElementsSignal : public Signal<std::string, PickemMatchGameOverlayElements&> {};
class PrizeSelectedSignal : public Signal<std::string> {}; // id
class GameResultSignal : public Signal<GameResultPtr> {};

}
