// Auto spin, from its panel to its end. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::AutoSpin {

class AutoSpinPanelOpenSignal : public Signal<> {};
class AutoSpinPanelCloseSignal : public Signal<> {};
class AutoSpinPanelPressedSignal : public Signal<> {};
class AutoSpinButtonPressedSignal : public Signal<int> {}; // spinCount
class AutoSpinSignal : public Signal<int> {};              // count
class AutoSpinCounterUpdateSignal : public Signal<int> {}; // spins left
class AutoSpinningSignal : public Signal<bool> {};

}
