// The tool tip about new bets. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::BetTip {

class ActivatePanelSignal : public Signal<> {};
class DeactivatePanelSignal : public Signal<> {};
class ActivateUpArrowsSignal : public Signal<bool> {}; // active
class BetToolTip1Signal : public Signal<std::string> {};
class BetToolTip2Signal : public Signal<std::string> {};

}
