#include "app/core/start/Bindings.h"

#include "app/net/login/ILoginManager.h"

namespace App {

void BindStartupValidationService(Container&) {}

void BindLoginManager(Container& services) {
    services.BindNone<ILoginManager>();
}

}
