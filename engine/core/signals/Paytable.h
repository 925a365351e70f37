// The paytable and its pages. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::Paytable {

class ActivatePanelSignal : public Signal<> {};
class DeactivatePanelSignal : public Signal<> {};
class ArrowLeftSignal : public Signal<> {};
class ArrowRightSignal : public Signal<> {};
class OnDeactivatedPanel : public Signal<> {};

}
