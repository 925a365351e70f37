// Open the machine's popups at the right moments of a spin, which waits until they are closed.
#pragma once

#include "runtime/core/Owner.h"

#include <memory>
#include <vector>

namespace KVR::SlotEngine::Client::Popups {

class PopupManager;

// One for each feature: free spins, paytable, respins, wheel, pick'em, jackpot and choices. They work as long as they
// are kept.
std::vector<std::shared_ptr<Runtime::Owner>> MakePopupEventsHandlers(PopupManager& manager);

}
