// The wheel's spin buttons. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::WheelSpinButtonManager {

class SpinButtonDownEvent : public Signal<> {};
class SpinButtonUpEvent : public Signal<> {};
class SpinButtonUpAsButtonEvent : public Signal<> {};
class SetSpinButtonEvent : public Signal<Client::WheelSpinButton&> {};
class SpinWheelSignal : public Signal<> {};

}
