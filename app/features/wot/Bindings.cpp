#include "app/core/start/Bindings.h"

#include "app/features/wot/WOTManager.h"

namespace App {

void BindWOTManager(Container& services) {
    services.Bind<WOTManager>();
}

}
