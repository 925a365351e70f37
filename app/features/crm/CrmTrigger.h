// The moments at which the server is asked for promotional popups. They travel by name.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/NamedEnum.h"

namespace App {

NAMED_ENUM(CrmTrigger, app_open_lobby, enter_lobby_exit_slot, exit_buy_page_no_purchase, low_balance, out_of_coins,
           whats_hot, deeplink, csv_injected, run_diro_bonus, open_daily_rush, realtime_machines,
           realtime_lobby_machines, realtime_lobby, realtime_anywhere, promo_box, enter_slot_machine, popup_id_only,
           open_buy_page, manual, purchase_success)

}
