// What comes out of the indicators beside a machine: the component `RailFlyout`.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/SceneObject.h"

namespace App {

// None lies across that room. What comes out unasked waits for it, so that each is seen.
bool IsFreeOfFlyouts(const SceneObject& room);

}
