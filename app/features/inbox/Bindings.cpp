#include "app/core/start/Bindings.h"

namespace App {

void BindInboxManager(Container&) {}

void BindInboxActionStarter(Container&) {}

}
