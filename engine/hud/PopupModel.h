// A machine's description of one of its popups: pictures, sounds and texts. Its object carries the name under which it
// is asked for.
#pragma once

#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class PopupModel : public Runtime::Component {};

}
