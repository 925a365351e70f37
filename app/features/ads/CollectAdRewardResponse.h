// What the server pays for a watched ad, and the settings of "CollectAdRewardsPopup", which shows it.
#pragma once

#include "app/net/models/StoreResponses.h"
#include "app/ui/popups/IPopupManager.h"

namespace App {

struct CollectAdRewardResponse : BaseResponse {
    std::optional<App::Rewards> Rewards;
    std::string ErrorMessage; // empty: the reward is valid
};

struct CollectAdRewardsPopupSettings : PopupSettings {
    CollectAdRewardResponse Rewards;
};

}
