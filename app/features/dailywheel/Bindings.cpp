/*
 * Binds the interface to the daily wheel's data in the services container.
 */
#include "app/core/start/Bindings.h"

#include "app/features/dailywheel/IDailySpinDataManager.h"

namespace App {

void BindDailySpinDataManager(Container& services) {
    services.Bind<IDailySpinDataManager>();
}

}
