/*
 * Fills the panels over a tile. Most only set a text or a bar, but the lock's hint closes itself
 * by a timer, and the jackpot counts up from the amount it shows to its sum. That amount outlives
 * a disabled panel, so the count goes on from there when it is enabled again.
 */
#include "app/lobby/tiles/TilePanels.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/RichText.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

using NumberExtensions::FormatWithCommas;

EXPOSE(TilePanel, Component)
EXPOSE(LockedPanel, TilePanel, _lockedInfoObject, _lockedInfoText, _infoAnimator, _infoAnimationClip,
       _responsivePendulum)
EXPOSE(LoadingPanel, TilePanel, _loadingImage, _text)
EXPOSE(LotteryRewardPoolPanel, TilePanel, _text)
EXPOSE(JackpotRewardPoolPanel, TilePanel, _text)
EXPOSE(SlotItemComponents, Component, DownloadImage, LoadingPanel, LockedPanel, ComingSoonPanel, LotteryRewardPoolPanel,
       JackpotRewardPoolPanel)
OPTIONAL_REFERENCES(LockedPanel, _responsivePendulum)

namespace {

constexpr float JackpotCountSeconds = 60, JackpotDigitWidth = 6;

}

void LockedPanel::SetInfoActive(bool active) {
    // The pendulum answers each tap, even with the hint already up; the next test then keeps the
    // animation and its timer from starting twice.
    if (active && _responsivePendulum) _responsivePendulum->OnUnlockAttempt();
    if (_lockedInfoObject->IsActive() == active) return;
    _lockedInfoObject->SetActive(active);
    if (!active) return;
    _infoAnimator->SetTrigger("Activate");
    After(*this, _infoAnimationClip->length, [this] { SetInfoActive(false); });
}

void LoadingPanel::SetProgress(float percent) {
    if (!_loadingImage) return;
    // The percent runs to 100 and the fill to 1: 42.7 fills 0.427 and reads 42%, cut and not
    // rounded.
    _loadingImage->SetFillAmount(percent / 100);
    _text->SetText(fmt::format("{}%", int(percent)));
}

void LotteryRewardPoolPanel::SetValue(int64_t coins) {
    _text->SetText(FormatWithCommas(coins));
}

void JackpotRewardPoolPanel::Init(int64_t poolsSum) {
    _poolsSum = poolsSum;
    // The first count starts at four fifths: a sum of 1000 starts at 800. A later sum continues
    // from the amount shown.
    if (_currentReward == 0) SetAmount(poolsSum - poolsSum / 5);
    SetActive(true);
    CountUp();
}

void JackpotRewardPoolPanel::SetAmount(int64_t coins) {
    _currentReward = coins;
    _text->SetText(Utils_StringHexCodes::ToMonospace(FormatWithCommas(coins), JackpotDigitWidth));
}

void JackpotRewardPoolPanel::CountUp() {
    _count.Stop();
    // There is no sum if the panel is enabled before Init. An amount already at or above the sum
    // stays, as it does not count down.
    if (!_poolsSum || _currentReward >= *_poolsSum) return;
    _count =
        Tween::Number(*this, double(_currentReward), double(*_poolsSum), JackpotCountSeconds, [this](double coins) {
            SetAmount(Saturating::Whole(coins));
        }).SetEase(Ease::Linear);
}

}
