#include "app/core/start/Bindings.h"

namespace App {

void BindConnectionManager(Container&) {}

void BindRecoveryManager(Container&) {}

}
