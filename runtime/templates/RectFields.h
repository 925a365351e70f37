// How templates say where a UI element lies.
#pragma once

#include "runtime/core/SceneObject.h"
#include "runtime/data/ValueType.h"

namespace Runtime {

// Changes the parts of `rect` that the object names.
void ReadRect(RectLayout& rect, JsonView json, JsonReader& reader);

}
