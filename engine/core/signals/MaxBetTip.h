// The tool tip of the max-bet button. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::MaxBetTip {

class ActivatePanelSignal : public Signal<> {};
class DeactivatePanelSignal : public Signal<> {}; // unused: the next press hides the panel
class MaxBetToolTip1Signal : public Signal<std::string> {};
class MaxBetToolTip2Signal : public Signal<std::string> {};
class MaxBetToolTip3Signal : public Signal<std::string> {};

}
