#include "app/core/start/Bindings.h"

namespace App {

void BindRoyalChestsManager(Container&) {}

void BindRoyalChestsControllers(Container&) {}

}
