/*
 * Draws the chest slots, the icon, the tooltips and the offer of a won chest, and sends the
 * player's answers to the server. A slot decides what it shows in one place, from its own chest
 * and the shared TimerChest, so a change to either has to end in HandleState. The won panel stores
 * where its picture stands, and a slot that receives a chest starts its flight from there; the
 * panel must therefore have been shown before the flight. Buttons are switched off for some
 * seconds after a tap, so that one tap gives one request.
 */
#include "app/features/royalchests/indicator/RoyalChestsIndicatorWidgets.h"

#include "app/core/start/Services.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/royalchests/RoyalChestsMachineTrayController.h"
#include "app/features/royalchests/RoyalChestsPopups.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/audio/IAudioManager.h"

namespace App {

REGISTER_SERVICE(Lobby, RoyalChestsIndicatorSharedData)
EXPOSE(RoyalChestSpritesForIndicatorData, Component, Sprites, ContainerSprites, TooltipSprites, WinningSprites,
       TimerSprites)
EXPOSE(RoyalChestsIndicatorChestItem, Component, _containerBg, _image, _timerChestImage, _timerText, _activateButton,
       _claimButton, OnActivate, OnClaim)
EXPOSE(RoyalChestsIndicatorChestsPanel, AnimatedView, _chestItems, _infoButton, OpenInfo)
EXPOSE(RoyalChestsIndicatorIcon, AnimatedView, _badge, _unlockLevelText, OnTap)
EXPOSE(RoyalChestsIndicatorIconTooltip, AnimatedView, _chestImage, _timerText)
EXPOSE(RoyalChestsIndicatorTooltip, AnimatedView, _infoText, _goButton, _claimButton, OnTap)
EXPOSE(RoyalChestsIndicatorWonPanel, AnimatedView, _sound, _image, _skipButton, _acceptButton, Skip, Accept)

namespace {

using Sprites = RoyalChestSpritesForIndicatorData;

// All in seconds. A won chest that gets no answer is accepted after ten.
constexpr float ButtonRest = 3, WonButtonsRest = 5, TooltipStay = 3, AutoAcceptDelay = 10;
constexpr float FlightSeconds = 0.5f, GrowSeconds = 0.3f;

// The callback holds only a reference to the button, so the timer is started with the button as
// its owner.
void Rest(Button& button, float seconds) {
    button.SetInteractable(false);
    After(button, seconds, [&button] { button.SetInteractable(true); });
}

// The trays count; this shows what it finds.
TimerHandle ShowCountdown(Text& text, SharedChest chest) {
    // EndTime is read again at every tick, so a changed end time shows within a second. The mspace
    // tag gives all characters one width, which keeps the text from jittering as its digits
    // change.
    auto show = [&text, chest] { text.SetText("<mspace=0.55em>" + Utils_TimeFormatting::ToHours(chest->EndTime)); };
    // Written at once, so the text of an earlier chest is not seen until the first tick.
    show();
    return Every(text, 1, show);
}

}

Asset<Sprite> RoyalChestSpritesForIndicatorData::Of(const List& list, const RoyalChestData& chest) {
    // Types count from 1, so type 1 takes picture 0. Type 0 wraps round to the largest size_t,
    // fails the size check below and gives no picture, as does a type past the end.
    const auto index = std::size_t(chest.Type) - 1;
    return index < list.size() ? list[index] : nullptr;
}

// --- a slot

void RoyalChestsIndicatorChestItem::Start() {
    // When a chest in one slot starts or stops counting, the other slots must hide or show their
    // activate buttons too.
    _sharedData->TimerChest.Subscribe(*this, [this] { HandleState(); });
}

void RoyalChestsIndicatorChestItem::Init(SharedChest chest) {
    Data = std::move(chest);
    const Sprites& sprites = *_sharedData->SpritesData;
    _containerBg->SetSprite(Sprites::Of(sprites.ContainerSprites, *Data));
    _image->SetSprite(Sprites::Of(sprites.Sprites, *Data));
    _timerChestImage->SetSprite(Sprites::Of(sprites.TimerSprites, *Data));
    HandleState();
}

void RoyalChestsIndicatorChestItem::CleanUp() {
    Data = nullptr;
    HandleState();
}

// Without a chest everything is off. A counting chest shows its timer picture in place of the
// container, and an accepted one can be activated only while TimerChest is empty, so one chest
// counts at a time.
void RoyalChestsIndicatorChestItem::HandleState() {
    const bool counts = Data && Data->IsCountingDown();
    _image->Object().SetActive(Data != nullptr);
    _containerBg->Object().SetActive(Data && !counts);
    _timerChestImage->Object().SetActive(counts);
    _claimButton->Object().SetActive(Data && Data->CanBeOpened());
    _activateButton->Object().SetActive(Data && Data->State == RoyalChestState::ACCEPTED &&
                                        !_sharedData->TimerChest.Value());
    // The old countdown goes first, or two timers would write to the same text. This also ends it
    // when CleanUp has removed the chest.
    _countdown.Stop();
    if (counts) _countdown = ShowCountdown(*_timerText, Data);
}

void RoyalChestsIndicatorChestItem::AnimateReceiving() {
    SceneObject& image = _image->Object(); // it rests at its parent's middle
    // Tweens left from an earlier flight would pull the picture away from its new start.
    Tween::StopAll(image);
    // The start is a world position, while the flight ends at the anchored zero point of the slot.
    // The picture grows for 0.3 of the 0.5 seconds, so it has its full size at 60% of the way.
    image.SetPosition(_sharedData->WinningChestStartPosition);
    image.SetLocalScale(0);
    Tween::MoveAnchored(image, {}, FlightSeconds);
    Tween::Scale(image, 1, GrowSeconds);
}

void RoyalChestsIndicatorChestItem::OnActivate() {
    Rest(*_activateButton, ButtonRest);
    _requestService->SendRoyalChestsActivate(Data->Id);
}

void RoyalChestsIndicatorChestItem::OnClaim() {
    // Off at once, but the three-second rest that switches it on again begins only when the
    // machine's state equals Idle.
    _claimButton->SetInteractable(false);
    _stateManager->MachineCurrentState().FirstEquals(MachineState::Idle).Subscribe(*this, [this] {
        Rest(*_claimButton, ButtonRest);
    });
    _machineTrayController->OpenChest(Data);
}

// --- the panel

void RoyalChestsIndicatorChestsPanel::Init(const ObservableList<SharedChest>& chests) {
    // All slots are emptied first, so one whose chest is missing from the list does not keep its
    // old picture.
    for (auto& item : _chestItems)
        item->CleanUp();
    for (const SharedChest& chest : chests)
        if (chest) AddChest(chest);
}

void RoyalChestsIndicatorChestsPanel::AddChest(const SharedChest& chest) {
    // A slot index past the last item is ignored, and the chest is not shown.
    if (chest->SlotIndex < std::ssize(_chestItems)) _chestItems[chest->SlotIndex]->Init(chest);
}

void RoyalChestsIndicatorChestsPanel::ReceiveChest(const SharedChest& chest) {
    // The slot needs its chest before the flight, since HandleState switches the picture on.
    AddChest(chest);
    if (chest->SlotIndex < std::ssize(_chestItems)) _chestItems[chest->SlotIndex]->AnimateReceiving();
}

void RoyalChestsIndicatorChestsPanel::ClaimChest(const std::string& id) {
    for (auto& item : _chestItems)
        if (item->Data && item->Data->Id == id) item->CleanUp();
}

void RoyalChestsIndicatorChestsPanel::OpenInfo() {
    Rest(*_infoButton, ButtonRest);
    _popupManager->ShowOnce(RoyalChestsInfoPopup::Key);
}

// --- the icon

void RoyalChestsIndicatorIcon::SetLocked(bool locked, int unlockLevel) {
    const bool wasLocked = std::exchange(_isLocked, locked);
    // Only a change from locked to unlocked resets the animator, which takes it out of the locked
    // state.
    if (wasLocked && !locked) _animator->Rebind();
    if (!locked) return;
    _unlockLevelText->SetText(fmt::format("Unlocks <br>Level {}", unlockLevel));
    // An inactive icon gets the trigger from OnEnable instead.
    if (IsActiveAndEnabled()) _animator->SetTrigger("locked");
}

void RoyalChestsIndicatorIcon::OnEnable() {
    if (_isLocked) _animator->SetTrigger("locked");
}

void RoyalChestsIndicatorIcon::ScaleDown(float duration) {
    if (_isLocked) return;
    _animator->SetTrigger("scale_down");
    // A return planned by an earlier call would otherwise bring the icon back too soon.
    _scaleUp.Stop();
    if (duration > 0) _scaleUp = After(*this, duration, [this] { ScaleUp(); });
}

void RoyalChestsIndicatorIcon::ScaleUp() {
    if (_isLocked) return;
    // An early call cancels the planned one, so the animation does not play twice.
    _scaleUp.Stop();
    _animator->SetTrigger("scale_up");
}

void RoyalChestsIndicatorIcon::OnTap() {
    if (!_isLocked) OnClick.Execute();
}

// --- tooltips

void RoyalChestsIndicatorIconTooltip::Init(const SharedChest& chest) {
    _chestImage->SetSprite(Sprites::Of(_sharedData->SpritesData->TooltipSprites, *chest));
    Show();
    HideWithDelay(TooltipStay);
    _countdown.Stop();
    _countdown = ShowCountdown(*_timerText, chest);
}

void RoyalChestsIndicatorIconTooltip::OnDisable() {
    _countdown.Stop();
    AnimatedView::OnDisable();
}

void RoyalChestsIndicatorTooltip::Say(std::string_view text, const Button& shown) {
    _infoText->SetText(text);
    // Buttons are compared by address, so exactly the one passed in stays visible.
    for (auto& button : {_goButton, _claimButton})
        button->Object().SetActive(button.Get() == &shown);
    Show();
    HideWithDelay(TooltipStay);
}

void RoyalChestsIndicatorTooltip::OnTap() {
    Hide();
    OnButtonClick.Execute();
    // Both rest, so a second tap while the tooltip hides does not run the command again.
    Rest(*_goButton, ButtonRest);
    Rest(*_claimButton, ButtonRest);
}

// --- a won chest

void RoyalChestsIndicatorWonPanel::Init(const RoyalChestData& chest) {
    Data = chest;
    _image->SetSprite(Sprites::Of(_sharedData->SpritesData->WinningSprites, chest));
    _audioManager->PlayOneShot(_sound);
    Show();
}

void RoyalChestsIndicatorWonPanel::OnShow() {
    AnimatedView::OnShow();
    // Stored for AnimateReceiving, which needs it after this panel has gone.
    _sharedData->WinningChestStartPosition = _image->Object().Position();
    _autoAccept = After(*this, AutoAcceptDelay, [this] { Accept(); });
}

void RoyalChestsIndicatorWonPanel::Hide() {
    // Once an answer is given, the timer must not send an accept after it.
    _autoAccept.Stop();
    AnimatedView::Hide();
}

void RoyalChestsIndicatorWonPanel::OnDisable() {
    _autoAccept.Stop();
    AnimatedView::OnDisable();
}

// While it moves it could not hide, and would stay with its answer given.
void RoyalChestsIndicatorWonPanel::Skip() {
    if (IsAnimating.Value()) return;
    _requestService->SendRoyalChestsSkip(Data.Id);
    // Both buttons rest, whichever was tapped, so skip and accept cannot both be sent for one
    // chest while the panel hides.
    DisableButtons();
    Hide();
}

void RoyalChestsIndicatorWonPanel::Accept() {
    if (IsAnimating.Value()) return;
    _requestService->SendRoyalChestsAccept(Data.Id);
    DisableButtons();
    Hide();
}

void RoyalChestsIndicatorWonPanel::DisableButtons() {
    Rest(*_skipButton, WonButtonsRest);
    Rest(*_acceptButton, WonButtonsRest);
}

}
