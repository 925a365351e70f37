/*
 * Offers a binding step that adds nothing to the container.
 */
#include "app/core/start/Bindings.h"

namespace App {

void BindChallengesV2(Container&) {}

}
