// Where the processor draws, loops move in the steps of Sway.h, unless they move so fast that the eye would see them
// leap.
#pragma once

namespace Runtime {

class SceneObject;
struct AnimationClip;

bool Leaps(const AnimationClip& clip, float time);

// What only goes round and round may be too large to be drawn that often, as the light behind a popup: there it turns
// at this share of its speed, so that its rim does not leap either.
float TurningPace(const AnimationClip& clip, float time, const SceneObject& root);

}
