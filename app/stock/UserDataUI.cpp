/*
 * Writes the player's level and progress into the UI whenever the profile manager reports them,
 * through the subscriptions made in Awake. The balance has no subscription here and changes only
 * when updateBalance is called.
 */
#include "app/stock/UserDataUI.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(UserDataUI, Component, BalanceText, LuckyCoinsText, LevelText, XPSlider)
OPTIONAL_REFERENCES(UserDataUI, BalanceText, LuckyCoinsText, LevelText, XPSlider)

void UserDataUI::Awake() {
    _playerProfileManager->Level.Subscribe(*this, &UserDataUI::updateLevel);
    _playerProfileManager->XPPercentage.Subscribe(*this, &UserDataUI::updateXP);
}

void UserDataUI::updateLevel(int64_t level) {
    if (LevelText) LevelText->SetText(std::to_string(level));
}

void UserDataUI::updateXP(float part) {
    if (XPSlider) XPSlider->SetValue(part);
}

void UserDataUI::updateBalance(double balance) {
    using namespace NumberExtensions;
    // A missing balance text is logged, while a missing level text or slider is passed over in
    // silence.
    if (!BalanceText) return Log::Error("Error: BalanceText is null");
    BalanceText->SetText(FormatWithCommas(balance, FormattingOption::ForceWholeNumbers));
}

}
