// A chest, a slot and a tray of slots. They show what a RoyalChestsTrayController tells them.
#pragma once

#include "app/core/motion/AnimatorView.h"
#include "app/features/royalchests/RoyalChestsConfigs.h"
#include "app/features/royalchests/RoyalChestsManager.h"
#include "app/net/requests/AnswerWait.h"
#include "app/ui/widgets/BaseTimer.h"

namespace App {

class IAudioManager;

class RoyalChestView : public AnimatorView {
public:
    static RoyalChestView& Create(const Template& original, SceneObject& parent, float scale);
    void SetScale(float scale);                             // multiplies
    void SetupAnimatorOffset(const std::string& parameter); // so that chests do not move in step
};

// The slot outlives its chests: it is made once by the tray, and ChestObject is null while it
// stands empty.
class RoyalChestUiView : public AnimatorView {
public:
    void Setup(const Template& chest, float trayScale, std::string offsetParameter);
    void RemoveChestObject(Asset<Sprite> defaultSilhouette);
    void SetSilhouette(Asset<Sprite> sprite) { _chestSilhouette->SetSprite(std::move(sprite)); }
    void SetTimerActive(bool active);
    void SetActivateButtonActive(bool active, std::string_view timeText);
    void SetCollectButtonActive(bool active);
    void SetAnimationButtonActive(bool active) { AnimateButton->Object().SetActive(active); }
    // This and the next two read what the scene shows, not a stored flag.
    bool IsTimerActive() const { return _timerPlate->IsActive(); }
    bool IsCollectButtonActive() const { return CollectButton->Object().IsActive(); }
    bool IsActivateButtonActive() const { return ActivateButton->Object().IsActive(); }
    void SetTimerText(std::string_view text) { _timerText->SetText(text); }
    void SetActivateButtonInteractable(bool interactable, Color color, const std::string& style);
    void SetCollectButtonInteractable(bool interactable);
    // Leaves BackgroundInfoButton as it is.
    void SetInfoButtonEnabled(bool enabled) { ForegroundInfoButton->Object().SetActive(enabled); }
    void AnimateIdle(bool hasAnimations, std::string stateName, std::string boolName); // also of a chest yet to come

    Ref<SceneObject> ChestObjectParent;
    Ref<Button> ForegroundInfoButton, BackgroundInfoButton, ActivateButton, CollectButton, AnimateButton;
    Ref<BaseTimer> Timer;
    // Set by Setup and cleared as soon as the chest is removed, so a null check tells whether the
    // slot is filled.
    Ref<RoyalChestView> ChestObject;
    Owner WhileOccupied; // ends when its chest is removed
    // Not part of WhileOccupied: removing the chest leaves it running, and only the end of the
    // slot ends it here.
    AnswerWait Asking;   // its button rests meanwhile

private:
    // What AnimateIdle was last told, kept for the next start of the animation.
    struct Idle {
        bool hasAnimations;
        std::string stateName, boolName;
    };
    // Starts the idle animation again each time the slot is shown, with a new random offset.
    void OnEnable() override { StartIdle(); }
    void OnDestroy() override {
        WhileOccupied.EndOwned();
        Asking.End();
    }
    void StartIdle();

    Ref<SceneObject> _timerPlate;
    Ref<Text> _timerText, _activateButtonTimeText;
    Ref<Image> _chestSilhouette;
    // Empty until Setup; StartIdle does not read it before there is a chest.
    std::string _offsetParameter;
    // Survives the removal of a chest, so the next one in this slot starts with the same idle.
    std::optional<Idle> _idle;
};

class RoyalChestsTrayView : public Component {
public:
    // Adds to what is already under the parent, so ClearChests goes first when a tray is built
    // anew. The references handed out before then point to destroyed slots.
    std::vector<Ref<RoyalChestUiView>> CreateCutoutChestsUi(int count);
    void ClearChests();

    std::vector<Ref<Button>> InfoButtons; // besides those of the slots

private:
    Ref<SceneObject> _chestsParent;
    Asset<Template> _chestUiPrefab;
};

class RoyalChestsMachineTrayView : public RoyalChestsTrayView {
public:
    // The duration should cover the animation that the trigger starts: on the way down, the tray
    // is deactivated when it is over.
    void Pop(bool up, const std::string& trigger, float duration, std::function<void()> onFinished);
    void PopAndReparent(bool up, SceneObject& parent, const std::string& trigger);
    // Undoes the move of PopAndReparent, but neither shows nor hides the tray.
    void SetDefaultParentAndPosition() {
        SetParentAndPosition(*_defaultMachineTrayParent, _defaultMachineTrayPosition);
    }

private:
    void SetParentAndPosition(SceneObject& parent, Vec2 position);

    Injected<IAudioManager> _audioManager;
    Injected<RoyalChestsManager> _manager;
    Ref<SceneObject> _defaultMachineTrayParent;
    Vec2 _defaultMachineTrayPosition, _popupMachineTrayPosition;
    Ref<AnimatorView> _animatorView;
    // The end of the latest pop; a new pop replaces it.
    TimerHandle _pop;
};

class RoyalChestsMachineTrayContainerView : public Component {
public:
    Ref<RoyalChestsMachineTrayView> TrayView;
};

}
