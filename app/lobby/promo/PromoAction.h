// What a tap on a promo box's page does, as the server numbers it.
#pragma once

namespace App {

enum class PromoAction {
    None,
    GoToStore,
    OpenArena,
    GoToMachine, // its value is the machine's id
    OpenBrowser, // an address
    FireSpin,
    FacebookConnect,
    RateUs,
    ShowPopup, // a promotional popup's id
    CollectBonus,
    OpenProfile,
    Nothing,
    OpenDailyRush,
    OpenLottery,
    ShowAd
};

}
