#include "app/core/start/Bindings.h"

namespace App {

void BindTestToolManager(Container&) {}

}
