// The pointer of a prize wheel: the edge of each slice knocks it aside, and it swings back.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/SceneObject.h"
#include "runtime/sound/SoundClip.h"

namespace App::WheelPointer {

inline constexpr float ReturnTime = 0.22f;

void Knock(SceneObject& pointer, bool toTheLeft, const Asset<SoundClip>& tick); // a missing clip is not heard
// To that angle, less than half a turn away. At 0 the pointer is in the middle of a slice.
void TurnWheel(SceneObject& wheel, float degrees, float sliceAngle, SceneObject& pointer, const Asset<SoundClip>& tick);

}
