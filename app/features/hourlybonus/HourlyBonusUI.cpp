/*
 * Draws the hourly bonus panel as its controller tells it to. Show sets the parts that the states
 * share and switches off timer and offline sign; the toggles for these two states then switch
 * their own part on. The offline sign is a row of dots that start one after another and then fade
 * in and out by themselves.
 */
#include "app/features/hourlybonus/HourlyBonusUI.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"

namespace App {

EXPOSE(HourlyBonusIndicatorView, Component, indicatorLight, IndicatorMiniCard, IndicatorMiniCardLight)
EXPOSE(HourlyBonusOfflineIndicatorDot, Component, blinkSpeed)
EXPOSE(HourlyBonusOfflineIndicator, Component, timeBetweenDotFade)
EXPOSE(HourlyBonusTimer, BaseTimer, _text)
EXPOSE(HourlyBonusUI, Component, hourlyBonusIndicators, timer, offlineIndicator, progressBar, BaseCollectButton,
       prizeAmountFrame, coin, cat, collectButton, prizeAmountText)

namespace {

// How far coin and cat sit below their normal place while there is nothing to collect.
constexpr float CoinLowered = 50, PrizeLowered = 42;

}

void HourlyBonusIndicatorView::toggleNormalIndicator(bool lit) {
    // The mini card's parts are switched off too, so the result does not depend on what the
    // indicator showed before.
    indicatorLight->SetActive(lit);
    IndicatorMiniCard->SetActive(false);
    IndicatorMiniCardLight->SetActive(false);
}

void HourlyBonusIndicatorView::toggleMiniCardIndicator(bool lit) {
    indicatorLight->SetActive(false);
    // The card has one object for each look, and exactly one of them is active.
    IndicatorMiniCard->SetActive(!lit);
    IndicatorMiniCardLight->SetActive(lit);
}

void HourlyBonusOfflineIndicatorDot::OnEnable() {
    // Starts invisible, so that a dot switched on fades in first.
    Get<Image>()->SetColor({1, 1, 1, 0});
    _target = 1;
}

void HourlyBonusOfflineIndicatorDot::Update() {
    Image& image = *Get<Image>();
    // Covers a part of the remaining distance in each frame: with blinkSpeed 5 and a frame of 0.02
    // seconds a tenth, so alpha goes 0, 0.1, 0.19. The clamp keeps a long frame from overshooting.
    const float alpha = std::lerp(image.GetColor().a, _target, Clamp01(blinkSpeed * Time::Delta()));
    image.SetColor({1, 1, 1, alpha});
    // Alpha merely draws near its target, so being close counts as arrival, and the fade turns
    // round.
    if (std::abs(alpha - _target) < 0.0001f) _target = 1 - _target;
}

void HourlyBonusOfflineIndicator::OnEnable() {
    // Staggers the dots: with 0.2 seconds between them they start at 0, 0.2 and 0.4. Switching
    // them off first makes each begin its fade anew.
    for (int i = 0; SceneObject * dot : Object().Children()) {
        dot->SetActive(false);
        After(*this, timeBetweenDotFade * float(i++), [dot] { dot->SetActive(true); });
    }
}

void HourlyBonusTimer::RestartTheTimer(int64_t seconds, std::function<void()> onFinished) {
    auto show = [this](int64_t left) { _text->SetText(Utils_TimeFormatting::ToDaytime(double(left))); };
    // Shows the full time at once, or the old text could stay until the first tick.
    show(seconds);
    RestartTimer(seconds, show, std::move(onFinished));
}

// Common ground of the states that cannot collect; without a bonus to take, the progress bar
// stands in the button's place.
void HourlyBonusUI::Show(bool isPrize, bool canCollect) {
    BaseCollectButton->SetActive(canCollect);
    toggleCollectButtonInteractable(canCollect);
    progressBar->SetActive(!canCollect);
    timer->SetActive(false);
    offlineIndicator->SetActive(false);
    coin->SetActive(!isPrize);
    cat->SetActive(isPrize);
    coin->SetAnchoredPosition({0, canCollect ? 0 : -CoinLowered});
    cat->SetAnchoredPosition({0, canCollect ? 0 : -PrizeLowered});
}

void HourlyBonusUI::toggleToStateOffline(bool isPrize) {
    Show(isPrize, false);
    offlineIndicator->SetActive(true);
}

void HourlyBonusUI::toggleToStateIdleWithTimer(bool isPrize) {
    Show(isPrize, false);
    timer->SetActive(true);
}

void HourlyBonusUI::toggleIndicators(int litUpTo) {
    // The current step is lit too: step 2 lights indicators 0, 1 and 2, and a step of -1 lights
    // none. The last indicator is the card and has its own look.
    for (int i = 0; i < NUM_OF_INDICATORS - 1; ++i)
        hourlyBonusIndicators[i]->toggleNormalIndicator(i <= litUpTo);
    hourlyBonusIndicators.back()->toggleMiniCardIndicator(litUpTo >= NUM_OF_INDICATORS - 1);
}

Vec3 HourlyBonusUI::showPrizeAmountFrame(int64_t amount) {
    prizeAmountText->SetText(NumberExtensions::FormatWithCommas(amount));
    // Placed before its position is returned, because the coins start their flight from there.
    prizeAmountFrame->SetPosition({});
    prizeAmountFrame->SetActive(true);
    return prizeAmountFrame->Position();
}

}
