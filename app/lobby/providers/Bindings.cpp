#include "app/core/start/Bindings.h"

namespace App {

void BindProvidersManager(Container&) {}

}
