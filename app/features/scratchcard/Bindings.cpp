/*
 * Binds ScratchMiniGameManager in the container, so that others can have it injected.
 */
#include "app/core/start/Bindings.h"

#include "app/features/scratchcard/ScratchMiniGameManager.h"

namespace App {

void BindScratchMiniGameManager(Container& services) {
    services.Bind<ScratchMiniGameManager>();
}

}
