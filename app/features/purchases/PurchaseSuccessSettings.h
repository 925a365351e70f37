// What "PurchaseSuccessPopup" is shown with, once a purchase is verified. The popup brings the coins to the balance.
#pragma once

#include "app/ui/coins/PendingCoins.h"
#include "app/ui/popups/IPopupManager.h"

#include <optional>
#include <vector>

namespace App {

enum class eExtraBenefitType { None, Coins, VipPoints, MiniGame, BlastPicks, LotteryTickets };

struct ExtraBenefitData {
    eExtraBenefitType ExtraBenefitType = eExtraBenefitType::None;
    double BenefitValue = 0;
    std::string MiniGameId;
    double MiniGameMultiplier = 0;
    std::string BenefitIconUrl, BenefitText;
    int64_t LotteryTickets = 0;
    bool ScratchCard = false;
};

struct PurchaseSuccessSettings : PopupSettings {
    double CoinsAmount = 0;
    int64_t VipPoints = 0;
    int64_t Vip = 1;                                            // the player's tier
    std::optional<std::vector<ExtraBenefitData>> ExtraBenefits; // beside coins and VIP points
    std::function<void()> OnClaim;
    PendingCoins Coins; // CoinsAmount, expected since the verdict; none: the popup expects them once it has loaded
};

}
