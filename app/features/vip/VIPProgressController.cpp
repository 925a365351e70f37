/*
 * Fills the tier panel from the player's tier info and points, read afresh at each Init.
 */
#include "app/features/vip/VIPProgressController.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/profile/TierIcon.h"
#include "runtime/templates/Expose.h"

namespace App {

using NumberExtensions::FormatWithCommas;

EXPOSE(VIPProgressController, Component, currentTierName, nextTierName, nextAmount, currentAmount, currentHigherAmount,
       percentage, currentTierIcon, nextTierIcon, icons, progressBar, progressPanel, higherPanel)

namespace {

constexpr int64_t HighestTier = 7;

}

void VIPProgressController::Init() {
    const auto& known = _playerProfileManager->TierInfo.Value();
    // Without tier info a default PlayerTier stands in, so the lines below need no checks.
    const PlayerTier tier = known ? *known : PlayerTier();
    const int64_t points = _playerProfileManager->VIPPoints.Value();
    currentTierName->SetText(tier.CurrentTierName);
    nextTierName->SetText(tier.NextTierName);
    nextAmount->SetText(FormatWithCommas(tier.NextTierVIPPoints));
    currentAmount->SetText(FormatWithCommas(points));
    currentHigherAmount->SetText(FormatWithCommas(points));
    ShowTierIcon(*currentTierIcon, icons, tier.CurrentTier);
    ShowTierIcon(*nextTierIcon, icons, tier.NextTier);

    // A target of zero or less gives 0 instead of a division by zero. With 2,500 of 10,000 points
    // this is 25, and the bar gets 0.25.
    const float percent = tier.NextTierVIPPoints > 0 ? float(double(points) * 100) / float(tier.NextTierVIPPoints) : 0;
    // Progress below one percent reads as 1%: 3 of 1,000 points is 0.3, while the bar still gets
    // 0.003.
    percentage->SetText(fmt::format("{}%", percent > 0 && percent < 1 ? 1 : Saturating::Whole(percent)));
    progressBar->SetValue(percent / 100);
    progressPanel->SetActive(tier.CurrentTier != HighestTier);
    higherPanel->SetActive(tier.CurrentTier == HighestTier);
}

}
