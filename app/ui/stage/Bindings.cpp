/*
 * Puts the stage's services into the container, with a function for each group. The managers and
 * Turns are also bound as IInitializable, under which they can be found for their start; Covers
 * has nothing to initialize and is bound alone.
 */
#include "app/core/start/Bindings.h"

#include "app/ui/stage/CamerasManager.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/EventSystemManager.h"
#include "app/ui/stage/GlobalDimmerManager.h"
#include "app/ui/stage/Turns.h"

namespace App {

void BindCovers(Container& services) {
    services.Bind<Covers>();
    services.Bind<Turns>().As<Turns, IInitializable>();
}

void BindCamerasManager(Container& services) {
    services.Bind<CamerasManager>().As<CamerasManager, IInitializable>();
}

void BindEventSystemManager(Container& services) {
    services.Bind<EventSystemManager>().As<EventSystemManager, IInitializable>();
}

void BindGlobalDimmerManager(Container& services) {
    services.Bind<GlobalDimmerManager>().As<GlobalDimmerManager, IInitializable>();
}

}
