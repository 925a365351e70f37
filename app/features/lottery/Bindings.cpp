/*
 * Binds the two lottery interfaces into a service container, with a separate function for the data
 * and the controller.
 */
#include "app/core/start/Bindings.h"

#include "app/features/lottery/ILotteryController.h"
#include "app/features/lottery/ILotteryDataManager.h"

namespace App {

void BindLotteryDataManager(Container& services) {
    services.Bind<ILotteryDataManager>();
}

void BindLotteryController(Container& services) {
    services.Bind<ILotteryController>();
}

}
