/*
 * Slides tooltips in and out and keeps their contents current. Show and Hide turn on _isOut, which
 * changes as a slide begins, while the object stays active until the slide out ends. That activity
 * drives the subscriptions: the countdown and prize pool listen from OnEnable, and OnDisable in
 * the base class ends them.
 */
#include "app/features/lottery/LotteryTooltips.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"

namespace App {

EXPOSE(LotteryTooltip, Component, _type, _rectTransform, _showAudio, _hideAudio, _toggleTime, _autoHideTime, Show, Hide,
       Toggle)
EXPOSE(LotteryTooltipWithInfoButton, LotteryTooltip, _infoButton, _buttonClickAudio)
EXPOSE(LotteryCountdownTooltip, LotteryTooltipWithInfoButton, _timerText)
EXPOSE(LotteryPrizePoolTooltip, LotteryTooltipWithInfoButton, _prizePoolText)
EXPOSE(LotteryRaiseYourBetTooltip, LotteryTooltipWithInfoButton, _minBetText)
EXPOSE(LotteryScaleBarToolTip, LotteryTooltip, _fillImage, _scaleUpAudio, _scaleDownAudio)

// One that is on its way in turns back.
void LotteryTooltip::Show() {
    // Restarted even for a tooltip already out, which gives it the full time again.
    _autoHide.Stop();
    _autoHide = After(*this, _autoHideTime, [this] { Hide(); });
    if (std::exchange(_isOut, true)) return;
    _audioManager->PlayOneShot(_showAudio);
    Object().SetActive(true);
    SlideTo(0);
}

void LotteryTooltip::Hide() {
    if (!std::exchange(_isOut, false)) return;
    _autoHide.Stop();
    // Silent when a parent is inactive, as the tooltip is not in view then.
    if (Object().IsActiveInHierarchy()) _audioManager->PlayOneShot(_hideAudio);
    SlideTo(_rectTransform->Size().x);
    // Deactivated once the slide has ended, or the tooltip would vanish at once.
    _slide.OnComplete([this] { Object().SetActive(false); });
}

void LotteryTooltip::OnDisable() {
    _whileEnabled.EndOwned();
}

void LotteryTooltip::SlideTo(float x) {
    // Stops the running slide first, so that two never pull at the same position.
    _slide.Stop();
    _slide = Tween::MoveAnchored(*_rectTransform, {x, _rectTransform->AnchoredPosition().y}, _toggleTime);
}

void LotteryTooltipWithInfoButton::SetInfoButtonClickListener(Owner& owner, std::function<void()> action) {
    // A new listener replaces the old one instead of joining it.
    _infoButton->onClick.RemoveAll();
    _infoButton->onClick.Add(owner, [this, action = std::move(action)] {
        action();
        _audioManager->PlayOneShot(_buttonClickAudio);
    });
}

void LotteryCountdownTooltip::OnEnable() {
    _lotteryController->LeftSeconds.Subscribe(_whileEnabled, [this](int64_t seconds) {
        _timerText->SetText(OV_NumberToStringUtils::ParseTimerCountDownToText(double(seconds), "ENDS IN: ", "0.55"));
    });
}

void LotteryPrizePoolTooltip::OnEnable() {
    _lotteryController->CurrentReward.Subscribe(
        _whileEnabled, [this](int64_t coins) { _prizePoolText->SetText(NumberExtensions::FormatWithCommas(coins)); });
}

void LotteryScaleBarToolTip::SetFillAmount(float amount) {
    // Compares with the last amount while storing the new one: going from 0.3 to 0.5 plays the
    // sound for up.
    _audioManager->PlayOneShot(amount > std::exchange(_previousFillAmount, amount) ? _scaleUpAudio : _scaleDownAudio);
    _fillImage->SetFillAmount(amount);
}

}
