// The mode that a game plays in. On that game's own hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::SpinModeManager {

class ManageSpinModeSignal : public Signal<std::string> {}; // change to this mode
class SetSpinModeSignal : public Signal<std::string> {};    // this is the mode now
class SetPopupModeSignal : public Signal<bool> {};          // whether the mode is shown as a popup
class SetGameTypeSignal : public Signal<Client::SDF::GameType> {};

}
