/*
 * Builds chests and slots from templates and puts them into the look they are told; when to do so
 * is left to the caller. A tray makes its slots first, and a slot is then given a chest by Setup
 * and loses it by RemoveChestObject. The idle animation needs a chest and its animation names,
 * which may come in either order, so StartIdle is tried whenever one arrives or the slot is
 * enabled. The machine's tray adds the pop in and out and the move between parents.
 */
#include "app/features/royalchests/RoyalChestsViews.h"

#include "app/ui/audio/IAudioManager.h"

#include <random>

namespace App {

EXPOSE(RoyalChestView, AnimatorView)
EXPOSE(RoyalChestUiView, AnimatorView, _timerPlate, _timerText, _activateButtonTimeText, _chestSilhouette,
       ChestObjectParent, ForegroundInfoButton, BackgroundInfoButton, ActivateButton, CollectButton, AnimateButton,
       Timer)
EXPOSE(RoyalChestsTrayView, Component, _chestsParent, _chestUiPrefab, InfoButtons)
EXPOSE(RoyalChestsMachineTrayView, RoyalChestsTrayView, _defaultMachineTrayParent, _defaultMachineTrayPosition,
       _popupMachineTrayPosition, _animatorView)
EXPOSE(RoyalChestsMachineTrayContainerView, Component, TrayView)

namespace {

// An animation that was cut short may have left it scaled.
void ShowAtFullSize(SceneObject& element, bool shown) {
    element.SetLocalScale(1);
    element.SetActive(shown);
}

}

RoyalChestView& RoyalChestView::Create(const Template& original, SceneObject& parent, float scale) {
    auto& chest = *Instantiate(original, {.parent = &parent}).Get<RoyalChestView>();
    chest.SetScale(scale);
    return chest;
}

// Works on the present scale, so calls add up: from 0.5, a scale of 2 gives 1 and a second call
// gives 2. Depth stays as it is.
void RoyalChestView::SetScale(float scale) {
    const Vec3 present = Object().LocalScale();
    Object().SetLocalScale({present.x * scale, present.y * scale, present.z});
}

void RoyalChestView::SetupAnimatorOffset(const std::string& parameter) {
    // One generator serves every chest, so each call draws a new number between 0 and 1. It has
    // its default seed, so the sequence repeats from run to run.
    static std::minstd_rand chance;
    Get<Animator>()->SetFloat(parameter, std::uniform_real_distribution<float>()(chance));
}

// --- a slot

void RoyalChestUiView::Setup(const Template& chest, float trayScale, std::string offsetParameter) {
    // An earlier chest is not destroyed here; an occupied slot goes through RemoveChestObject
    // first.
    ChestObject = &RoyalChestView::Create(chest, *ChestObjectParent, trayScale);
    _offsetParameter = std::move(offsetParameter);
    StartIdle();
}

void RoyalChestUiView::RemoveChestObject(Asset<Sprite> defaultSilhouette) {
    // Comes before the return, so that what belongs to the occupant ends even if its chest object
    // was never made.
    WhileOccupied.EndOwned();
    if (!ChestObject) return;
    ChestObject->Object().Destroy();
    ChestObject = nullptr;
    SetSilhouette(std::move(defaultSilhouette));
}

void RoyalChestUiView::SetTimerActive(bool active) {
    ShowAtFullSize(*_timerPlate, active);
}

void RoyalChestUiView::SetActivateButtonActive(bool active, std::string_view timeText) {
    _activateButtonTimeText->SetText(timeText);
    ShowAtFullSize(ActivateButton->Object(), active);
}

void RoyalChestUiView::SetCollectButtonActive(bool active) {
    ShowAtFullSize(CollectButton->Object(), active);
}

void RoyalChestUiView::SetActivateButtonInteractable(bool interactable, Color color, const std::string& style) {
    ActivateButton->SetInteractable(interactable);
    _activateButtonTimeText->SetStyle(style);
    _activateButtonTimeText->SetColor(color);
}

void RoyalChestUiView::SetCollectButtonInteractable(bool interactable) {
    CollectButton->SetInteractable(interactable);
    Log::Info("Royal Chests: Set collect button interactable = {}", interactable);
}

void RoyalChestUiView::AnimateIdle(bool hasAnimations, std::string stateName, std::string boolName) {
    // Only a change of the flag restarts the animation. After (true, "A"), a call with (true, "B")
    // is ignored and "A" stays.
    if (_idle && _idle->hasAnimations == hasAnimations) return;
    _idle = Idle{hasAnimations, std::move(stateName), std::move(boolName)};
    StartIdle();
}

void RoyalChestUiView::StartIdle() {
    // Without a chest, _idle is kept and Setup calls again.
    if (!ChestObject) return;
    ChestObject->SetupAnimatorOffset(_offsetParameter);
    if (!_idle) return;
    ChestObject->SetAnimationBool(_idle->boolName, _idle->hasAnimations);
    ChestObject->TriggerAnimation(_idle->stateName);
}

// --- trays

std::vector<Ref<RoyalChestUiView>> RoyalChestsTrayView::CreateCutoutChestsUi(int count) {
    std::vector<Ref<RoyalChestUiView>> slots;
    for (int i = 1; i <= count; ++i) {
        SceneObject& slot = Instantiate(*_chestUiPrefab, {.parent = _chestsParent.Get()});
        // Names count from 1 and the returned list from 0: Slot1 is at index 0.
        slot.SetName(fmt::format("Slot{}", i));
        slots.emplace_back(slot.Get<RoyalChestUiView>());
    }
    Log::Info("Royal Chests: Created chest UI for {} chests", count);
    return slots;
}

void RoyalChestsTrayView::ClearChests() {
    if (!_chestsParent)
        return Log::Warning("Royal Chests: ClearChests: _chestParent is null - it might have been destroyed");
    // The loop ends only because DestroyNow takes the child out of the list at once.
    while (!_chestsParent->Children().empty())
        _chestsParent->Children().back()->DestroyNow();
}

void RoyalChestsMachineTrayView::Pop(bool up, const std::string& trigger, float duration,
                                     std::function<void()> onFinished) {
    // Going up, it must be active before the trigger reaches its animator; going down, it stays
    // active until the delay is over, so that the animation is seen.
    if (up) Object().SetActive(true);
    _audioManager->PlayOneShot(up ? _manager->SoundConfig().ToasterIn : _manager->SoundConfig().ToasterOut);
    // A quick down and up would otherwise let the first timer hide the tray that has just come
    // back. The stopped pop's onFinished is not called.
    _pop.Stop();
    _pop = After(*this, duration, [this, up, onFinished] {
        if (!up) Object().SetActive(false);
        if (onFinished) onFinished();
    });
    _animatorView->TriggerAnimation(trigger);
}

void RoyalChestsMachineTrayView::PopAndReparent(bool up, SceneObject& parent, const std::string& trigger) {
    SetParentAndPosition(parent, _popupMachineTrayPosition);
    Pop(up, trigger, 0, nullptr);
}

void RoyalChestsMachineTrayView::SetParentAndPosition(SceneObject& parent, Vec2 position) {
    Object().SetParent(&parent, false);
    Object().SetLayer(parent.Layer(), true);
    // Set after the move, as an anchored position counts from the parent.
    Object().SetAnchoredPosition(position);
}

}
