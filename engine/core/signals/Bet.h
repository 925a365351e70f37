// The player's bet. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::Bet {

class VerifyBetSignal : public Signal<> {}; // a spin was pressed
class BetPlacedSignal : public Signal<> {};
class BetIncreaseSignal : public Signal<> {};
class BetDecreaseSignal : public Signal<> {};
class MaxBetSignal : public Signal<bool> {}; // displayMaxBetToolTip
class NewMaxBetSignal : public Signal<> {};
class NewBetStepsSignal : public Signal<> {};
class SetBetStepsSignal : public Signal<std::vector<int64_t>> {};
class SetBetIndexSignal : public Signal<int> {};
class SetBetAmountSignal : public Signal<int64_t> {};
class GetSelectedBetSignal : public Signal<std::function<void(int64_t, int)>> {}; // answers the bet and its index

}
