/*
 * Registers the profile manager behind its interface and the tier celebration as itself, both for
 * initialization at start.
 */
#include "app/core/start/Bindings.h"

#include "app/features/profile/PlayerProfileManager.h"
#include "app/features/profile/TierCelebration.h"

namespace App {

void BindPlayerProfileManager(Container& services) {
    services.Bind<PlayerProfileManager>().As<IPlayerProfileManager, IInitializable>();
    services.Bind<TierCelebration>().As<TierCelebration, IInitializable>();
}

}
