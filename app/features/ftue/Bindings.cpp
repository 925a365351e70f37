#include "app/core/start/Bindings.h"

#include "app/features/ftue/IFtueManager.h"

namespace App {

void BindFtueManager(Container& services) {
    services.BindNone<IFtueManager>();
}

}
