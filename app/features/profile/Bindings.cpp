#include "app/core/start/Bindings.h"

#include "app/features/profile/PlayerProfileManager.h"

namespace App {

void BindPlayerProfileManager(Container& services) {
    services.Bind<PlayerProfileManager>().As<IPlayerProfileManager, IInitializable>();
}

}
