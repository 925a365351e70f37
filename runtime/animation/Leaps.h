// Where the processor draws, loops move in the steps of Sway.h, unless they move so fast that the eye would see them
// leap.
#pragma once

namespace Runtime {

struct AnimationClip;

bool Leaps(const AnimationClip& clip, float time);

}
