// The menu inside a machine. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::SlotMenu {

class ActivateMenuSignal : public Signal<> {};
class DeactivateMenuSignal : public Signal<> {};
class DisablePaytableButtonSignal : public Signal<> {};

}
