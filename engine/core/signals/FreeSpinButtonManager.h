// The free-spin buttons. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::FreeSpinButtonManager {

class SpinButtonDownEvent : public Signal<> {};
class SpinButtonUpEvent : public Signal<> {};
class SpinButtonUpAsButtonEvent : public Signal<> {};
class SetSpinButtonEvent : public Signal<std::string, Client::FreeSpinButton&> {}; // mode, freeSpinButton

}
