#include "app/core/start/Bindings.h"

namespace App {

void BindCamerasManager(Container&) {}

void BindEventSystemManager(Container&) {}

void BindGlobalDimmerManager(Container&) {}

}
