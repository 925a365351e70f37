// Asks the player, inside the game, to rate it in the store.
#pragma once

#include "runtime/core/Async.h"

namespace Runtime::Reviews {

using Form = std::shared_ptr<const void>;

Async<Form> Prepare(); // takes a while, so ask early; serves one Show
// Done when the form is closed. Nobody learns whether the player rated, or whether the store showed it at all.
Async<bool> Show(const Form& form);

}
