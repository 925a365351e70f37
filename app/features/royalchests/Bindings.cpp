#include "app/core/start/Bindings.h"

#include "app/features/royalchests/RoyalChestsManager.h"

namespace App {

void BindRoyalChestsManager(Container& services) {
    services.Bind<RoyalChestsManager>();
}

void BindRoyalChestsControllers(Container&) {}

}
