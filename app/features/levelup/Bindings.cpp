/*
 * Binds LevelUpController as both ILevelUpController and IInitializable in the container.
 */
#include "app/core/start/Bindings.h"

#include "app/features/levelup/LevelUpController.h"

namespace App {

void BindLevelUpController(Container& services) {
    services.Bind<LevelUpController>().As<ILevelUpController, IInitializable>();
}

}
