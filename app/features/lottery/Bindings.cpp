#include "app/core/start/Bindings.h"

namespace App {

void BindLotteryDataManager(Container&) {}

void BindLotteryController(Container&) {}

}
