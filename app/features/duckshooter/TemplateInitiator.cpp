/*
 * Checks a game's data, sets the stage up for it and later brings it to its end. SetMiniGameData
 * goes in a fixed order: refuse bad data, make the pick-up controller, prepare the prize texts,
 * announce multiplier and reward type, and only then publish the start cues. From there events
 * drive it: a pick lowers the shot counter, and the end of selecting starts the coroutine that
 * leads to the outro.
 */
#include "app/features/duckshooter/TemplateInitiator.h"

#include "app/features/duckshooter/Targets.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(TemplateInitiator, Component, _delayBeforeCompletingGame, _shotsText, _hint)

namespace {

// Seconds from the last hit to the outro.
constexpr float PlainEnding = 6, OneMultipliedEnding = 7, SeveralMultipliedEnding = 8;

}

void TemplateInitiator::Awake() {
    // SetMiniGameData uses this without a check, so Awake must have run first.
    _prizeTextController = Get<PrizeTextInitiator>();
    auto& bus = EventsManager::Instance();
    bus.Subscribe(CommonGameEvents::OnPauseCompletion, *this, &TemplateInitiator::OnPauseCompletion);
    bus.Subscribe(GlobalTargetEvents::OnSelectTarget, *this, &TemplateInitiator::OnSelectTarget);
}

void TemplateInitiator::SetMiniGameData(const MiniGameData& data) {
    CheckPlayable(data);
    ChoosePickUpController(data.Picks);
    _prizeTextController->InitText(data);
    InitPickUpController(data);
    ShowShots(data.Picks);
    SendStartGameMessages();
}

void TemplateInitiator::CheckPlayable(const MiniGameData& data) const {
    if (data.Picks <= 0) throw std::invalid_argument("Pick up number equals or less than 0. Can't load mini game!");
    if (data.Prizes.empty()) throw std::invalid_argument("The mini game has no prizes");
    // A target can be picked only once, so a game with 3 picks needs at least 3 targets below this
    // object.
    if (data.Picks > std::ssize(Object().GetAllInChildren<BaseTargetController>()))
        throw std::invalid_argument("The mini game has more picks than targets");
}

void TemplateInitiator::ChoosePickUpController(int64_t picksNumber) {
    if (picksNumber == 1) {
        _pickUpController = MakeOwner<SinglePickUpController>();
    } else {
        const auto several = MakeOwner<SeveralPickUpsController>();
        // The number has to be set before Init runs below.
        several->SetPickUpsNumber(picksNumber);
        _pickUpController = several;
    }
    _pickUpController->Init();
}

void TemplateInitiator::InitPickUpController(const MiniGameData& data) {
    auto& bus = EventsManager::Instance();
    bus.Subscribe(GlobalTargetEvents::OnStopSelectingTargets, *this, &TemplateInitiator::InvokeGameEnding);
    // Replaces the value from the template. A multiplier of 1 gives 6 seconds; a multiplier of 3
    // gives 7 with one pick and 8 with four.
    _delayBeforeCompletingGame = data.Multiplier <= 1 ? PlainEnding
                                 : data.Picks <= 1    ? OneMultipliedEnding
                                                      : SeveralMultipliedEnding;
    bus.Publish(GlobalMultiplierEvens::OnInitMultiplier, {data.Multiplier});
    bus.Publish(GlobalPrizeTextEvents::OnSetRewardType, {data.RewardType});
}

void TemplateInitiator::SendStartGameMessages() {
    auto& bus = EventsManager::Instance();
    bus.Publish(GlobalAnimationEvents::OnStartIntroAnimation);
    bus.Publish(GlobalSoundEvents::OnGamePopUpSound);
    bus.Publish(GlobalSoundEvents::OnStartGameBackgroundSound);
}

void TemplateInitiator::ShowShots(int shots) {
    _shots = shots;
    _shotsText->SetText(std::to_string(shots));
}

void TemplateInitiator::OnSelectTarget() {
    _hint->SetActive(false);
    // Never falls below zero: 3 becomes 2, and 0 is first raised to 1 and so stays 0.
    ShowShots(std::max(_shots, 1) - 1);
}

Routine TemplateInitiator::OnCompleteRewardCoroutine() {
    co_await RealSeconds(_delayBeforeCompletingGame);
    // The flag starts as false, so even after the delay the outro waits for an OnPauseCompletion
    // that carries false.
    while (!_canShowOutro)
        co_await NextFrame();
    EventsManager::Instance().Publish(CommonGameEvents::OnComplete);
    EventsManager::Instance().Publish(GlobalSoundEvents::OnGameCloseSound);
}

}
