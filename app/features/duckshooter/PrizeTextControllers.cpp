/*
 * Raises an amount where a duck swims and, for won prizes, carries it on to the balance once
 * picking stops. A plain prize answers the stop by asking to float to the balance. A multiplied
 * one first calls for a copy of the multiplier, counts up when a copy lands, and asks after the
 * counting is done. Which path is taken depends on which of the two subscribe methods was called,
 * so a won prize needs exactly one of them.
 */
#include "app/features/duckshooter/PrizeTextControllers.h"

#include "app/core/texts/NumberExtensions.h"
#include "runtime/core/Tween.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(PrizeTextController, Component, _prizeTMPText)
EXPOSE(RewardTextController, PrizeTextController)
EXPOSE(MissedTextController, PrizeTextController)

using namespace GlobalMultiplierEvens;

namespace {

constexpr float CountTime = 1; // seconds

}

void PrizeTextController::SetPrizeAmount(double amount) {
    // Stores the new amount and compares the old one in a single step, so the text is rewritten
    // only on a change. As the amount starts at 0, setting 0 first leaves the template's text as
    // it is.
    if (std::exchange(_prizeAmount, amount) != amount)
        _prizeTMPText->SetText(NumberExtensions::FormatWithCommas(amount));
}

void PrizeTextController::MoveTextUp(float targetHeight, const TextSettings& settings) {
    // Remembered beyond the tween because the multiplier is later aimed at this height.
    EndVerticalPosition = targetHeight + settings.endVerticalIndent;
    Tween::MoveY(Object(), EndVerticalPosition, settings.upMoveDuration)
        .SetEase(settings.rewardEase)
        .SetDelay(settings.upMoveDelay)
        .OnComplete([this] { SetPrizeState(); });
}

void PrizeTextController::MultiplyReward(double multiplier) {
    EventsManager::Instance().Publish(OnMultiplierCounter);
    // The goal and each step are cut to whole numbers: 125 times 1.5 is 187.5 and ends at 187. The
    // start is the amount shown when the counting begins.
    Tween::Number(*this, _prizeAmount, std::trunc(_prizeAmount * multiplier), CountTime, [this](double amount) {
        SetPrizeAmount(std::trunc(amount));
    }).OnComplete(SendOnMultipliedMessage);
}

void PrizeTextController::SendOnMultipliedMessage() {
    EventsManager::Instance().Publish(OnRewardMultiplied);
}

// --- won

void RewardTextController::SubscribeOnRewardEvents() {
    EventsManager::Instance().Subscribe(GlobalTargetEvents::OnStopSelectingTargets, *this,
                                        &RewardTextController::InvokeAwardIncome);
}

void RewardTextController::SubscribeOnMultiplierEvents() {
    auto& bus = EventsManager::Instance();
    // These three steps form a chain: the stop sends for the multiplier, its landing starts the
    // counting, and the end of the counting hands the prize over.
    bus.Subscribe(GlobalTargetEvents::OnStopSelectingTargets, *this, &RewardTextController::MoveMultiplayers);
    bus.Subscribe(OnMultiplierMoved, *this, &RewardTextController::StartMultiplyReward);
    bus.Subscribe(OnRewardMultiplied, *this, &RewardTextController::InvokeAwardIncome);
}

void RewardTextController::SetPrizeState() {
    EventsManager::Instance().Publish(GlobalPrizeTextEvents::OnRewardTextAppeared);
    EventsManager::Instance().Publish(GlobalSoundEvents::OnRewardAppearedSound);
}

void RewardTextController::MoveMultiplayers() {
    // Uses the final height rather than the present one, as the text may still be rising when
    // picking stops.
    EventsManager::Instance().Publish(OnMoveMultiplayer, {{Object().Position().x, EndVerticalPosition}});
}

// Every prize hears of every landing, and is multiplied once.
void RewardTextController::StartMultiplyReward(const InitMultiplierValue& multiplier) {
    EventsManager::Instance().Unsubscribe(OnMultiplierMoved, *this, &RewardTextController::StartMultiplyReward);
    MultiplyReward(multiplier.MultiplierValue);
}

void RewardTextController::InvokeAwardIncome() {
    // Both paths end here. The prize sends its own object, so the coins start from where it is.
    EventsManager::Instance().Publish(CommonGameEvents::OnRewardFloatToBalance, {&Object()});
}

// --- missed

void MissedTextController::SetPrizeState() {
    EventsManager::Instance().Publish(GlobalPrizeTextEvents::OnMissedTextAppeared);
    EventsManager::Instance().Publish(GlobalSoundEvents::OnMissedTextAppearedSound);
}

}
