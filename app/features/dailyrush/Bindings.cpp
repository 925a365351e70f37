/*
 * Binds the daily rush data manager's interface in the container it is handed.
 */
#include "app/core/start/Bindings.h"

#include "app/features/dailyrush/IDailyRushDataManager.h"

namespace App {

void BindDailyRushDataManager(Container& services) {
    services.Bind<IDailyRushDataManager>();
}

}
