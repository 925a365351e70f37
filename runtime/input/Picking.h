// Finds what a pointer meets: the top-most thing that is drawn there and can be touched.
#pragma once

#include "runtime/core/SceneObject.h"
#include "runtime/draw/View.h"
#include "runtime/input/Input.h"

#include <vector>

namespace Runtime {

class Collider;

namespace Picking {
struct Hit {
    SceneObject* object = nullptr;
    bool isUi = false;
    View view; // of the camera that shows it
};
// What was pressed counts as a little larger, since buttons shrink below the finger. Its release is no late tap.
Hit At(Vec2 screen, const SceneObject* pressed = nullptr);
Hit BelowLateTaps(Vec2 screen);

std::vector<Collider*>& Colliders(); // active ones
}

}
