/*
 * Makes an amount text for each picked duck and, if the game reveals them, for each missed one.
 * PrizeTextInitiator adds the creators and fills them with a game's prizes and settings; from then
 * on they work from the bus. CreateReward takes the next prize from the queue, places the text
 * below its duck and lets it rise, then OnTextCreated does what differs between won and missed
 * texts.
 */
#include "app/features/duckshooter/PrizeTextCreators.h"

#include "app/features/duckshooter/Targets.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Canvas.h"

namespace App {

EXPOSE(BaseTextCreator, Component)
EXPOSE(RewardTextCreator, BaseTextCreator)
EXPOSE(MissedTextCreator, BaseTextCreator)
EXPOSE(PrizeTextInitiator, Component, _textSettings)

void BaseTextCreator::CreateReward(const Ref<BaseTargetController>& target) {
    // Checked before a text is made, so that running out of prizes leaves no text without an
    // amount on the screen.
    if (_prizesValues.empty())
        return Log::Warning("No more prizes or There are not enough prize values to display, check the incoming data "
                            "from the server.");
    const Vec3 place = target->Object().Position();
    PrizeTextController& text = InstantiateTextController(*target);
    SetPrizeValue(text);
    SetSortingOrder(text, *target);
    // The start has to be set before MoveTextUp, whose tween rises from wherever the text is.
    SetStartPosition(text, place);
    text.MoveTextUp(place.y, _textSettings);
    OnTextCreated(text, *target);
}

// Beside the target, so that it stays when that sinks.
PrizeTextController& BaseTextCreator::InstantiateTextController(BaseTargetController& target) {
    // Made under the duck first, then moved up to the duck's parent, which makes the two siblings.
    SceneObject& text = Instantiate(*_textSettings.textPrefab, {&target.Object()});
    text.SetParent(target.Object().Parent());
    return *text.Get<PrizeTextController>();
}

void BaseTextCreator::SetPrizeValue(PrizeTextController& text) {
    if (_prizesValues.empty())
        return Log::Warning("There are not enough prize values to display, check the incoming data from the server.");
    // Prizes go out in list order, whichever duck is picked: the first pick gets the first prize.
    const double prize = _prizesValues.front();
    _prizesValues.pop_front();
    text.SetPrizeAmount(prize);
    SendReward(prize);
}

void BaseTextCreator::SetSortingOrder(PrizeTextController& text, const BaseTargetController& target) {
    // One above the duck's order, so the amount is drawn in front of it. Without a canvas there is
    // just a warning, and the text is still used.
    if (auto* canvas = text.Get<Canvas>()) return canvas->SetOrder(target.SortingOrder() + 1);
    Log::Warning("Can't find Canvas component on {} to set sorting order", text.Object().Name());
}

void BaseTextCreator::SetStartPosition(PrizeTextController& text, Vec3 target) {
    // A duck at height 100 with an indent of -150 has its text start at -50.
    text.Object().SetPosition({target.x, target.y + _textSettings.startVerticalIndent, 0});
}

// --- won

void RewardTextCreator::Awake() {
    EventsManager::Instance().Subscribe(GlobalTargetEvents::OnSelectTarget, *this, &RewardTextCreator::CreateReward);
}

void RewardTextCreator::SendReward(double prize) {
    // Reports the prize at the pick, before a multiplier has counted it up.
    EventsManager::Instance().Publish(CommonGameEvents::OnShotReward, {prize});
}

void RewardTextCreator::OnTextCreated(PrizeTextController& text, BaseTargetController&) {
    // A cast to a reference throws if it fails, so the reward template must hold a
    // RewardTextController and not another kind of prize text.
    SetRewardEvents(dynamic_cast<RewardTextController&>(text));
}

void RewardTextCreator::SetRewardEvents(RewardTextController& text) {
    if (_isMultiplier)
        text.SubscribeOnMultiplierEvents();
    else
        text.SubscribeOnRewardEvents();
}

// --- missed

void MissedTextCreator::Awake() {
    // Listens to missed ducks as they start to sink, while the won creator listens to the pick.
    EventsManager::Instance().Subscribe(GlobalTargetEvents::OnStartDrownMissedTarget, *this,
                                        &MissedTextCreator::CreateReward);
}

void MissedTextCreator::OnTextCreated(PrizeTextController& text, BaseTargetController& target) {
    text.Object().SetParent(&target.Object()); // it sinks with the duck
}

// --- a game's creators

void PrizeTextInitiator::InitText(const MiniGameData& data) {
    InitRewardText(data);
    InitMissedText(data);
}

void PrizeTextInitiator::InitRewardText(const MiniGameData& data) {
    auto& creator = Object().Add<RewardTextCreator>();
    creator.SetPrizesValues(data.Prizes);
    creator.SetTextSettings(_textSettings->rewardTextSettings);
    // The bound must match that of MultiplierUI, which removes itself at 1 or less. With a looser
    // one here, prizes would wait for a copy that never flies and wouldn't be handed over.
    creator.SetMultiplierOption(data.Multiplier > 1);
}

void PrizeTextInitiator::InitMissedText(const MiniGameData& data) {
    // Without this creator nothing here answers a missed duck, so it sinks with no amount.
    if (!data.RevealMissedRewards) return;
    auto& creator = Object().Add<MissedTextCreator>();
    creator.SetPrizesValues(data.FakePrizes);
    creator.SetTextSettings(_textSettings->missedTextSettings);
}

}
