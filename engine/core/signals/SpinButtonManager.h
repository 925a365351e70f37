// The spin buttons, those of the app too. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::SpinButtonManager {

class SpinButtonDownEvent : public Signal<> {};
class SpinButtonUpEvent : public Signal<> {};
class SpinButtonUpAsButtonEvent : public Signal<> {};
class SetSpinButtonEvent : public Signal<std::string, Client::SpinButton&> {}; // mode, spinButton
class CheckForAutoSpinSignal : public Signal<> {};

}
