// The parts of the chests' indicator beside a machine, and what they share.
#pragma once

#include "app/features/royalchests/RoyalChestsManager.h"
#include "app/ui/widgets/AnimatedView.h"
#include "runtime/sound/SoundClip.h"

namespace App {

class IAudioManager;
class IPopupManager;
class IStateManager;
class RoyalChestsMachineTrayController;

// Pictures by type, from bronze on. None for a type that a list lacks.
class RoyalChestSpritesForIndicatorData : public Component {
public:
    using List = std::vector<Asset<Sprite>>;
    // The list is chosen by the caller, so one lookup serves all five sets of pictures. Callers
    // must be ready for a null picture.
    static Asset<Sprite> Of(const List& list, const RoyalChestData& chest);

    List Sprites, ContainerSprites, TooltipSprites, WinningSprites, TimerSprites;
};

// One instance is shared through injection: the won panel writes the start position, and the slots
// read it together with TimerChest.
struct RoyalChestsIndicatorSharedData {
    // Written each time the won panel is shown, so it holds the place of the latest offer.
    Vec3 WinningChestStartPosition; // world
    Ref<RoyalChestSpritesForIndicatorData> SpritesData;
    // Empty while no chest counts; slots then offer to activate their accepted chests.
    Property<SharedChest> TimerChest; // the one that counts down
};

// One slot of the panel. It is reused: Init fills it, CleanUp empties it, and both redraw it.
class RoyalChestsIndicatorChestItem : public Component {
public:
    void Init(SharedChest chest);
    void CleanUp();
    // Call it after Init, which sets the picture and switches it on.
    void AnimateReceiving();

    // Null while the slot is empty, so readers such as ClaimChest check it first.
    SharedChest Data;

private:
    void Start() override;
    // The countdown stops while the slot is disabled, so enabling has to rebuild the whole state
    // and start it again.
    void OnEnable() override { HandleState(); }
    void OnDisable() override { _countdown.Stop(); }
    void HandleState();
    void OnActivate();
    void OnClaim();

    Injected<RoyalChestsIndicatorSharedData> _sharedData;
    Injected<IRequestService> _requestService;
    Injected<IStateManager> _stateManager;
    Injected<RoyalChestsMachineTrayController> _machineTrayController;
    Ref<Image> _containerBg, _image, _timerChestImage;
    Ref<Text> _timerText;
    Ref<Button> _activateButton, _claimButton;
    // Runs only while the slot is enabled and its chest counts down.
    TimerHandle _countdown;
};

class RoyalChestsIndicatorChestsPanel : public AnimatedView {
public:
    // Replaces the contents of every slot, and skips null entries in the list.
    void Init(const ObservableList<SharedChest>& chests);
    void AddChest(const SharedChest& chest);
    // Same as AddChest, but the picture flies in from the won panel's place.
    void ReceiveChest(const SharedChest& chest);
    void ClaimChest(const std::string& id);

private:
    void OpenInfo();

    Injected<IPopupManager> _popupManager;
    // A chest's SlotIndex is the position here, so the order set in the scene matters.
    std::vector<Ref<RoyalChestsIndicatorChestItem>> _chestItems; // by slot
    Ref<Button> _infoButton;
};

// While locked, it ignores taps and scaling, so the locked animation is not disturbed.
class RoyalChestsIndicatorIcon : public AnimatedView {
public:
    void SetLocked(bool locked, int unlockLevel);
    // With a duration in seconds the icon comes back by itself, unless ScaleUp is called first.
    void ScaleDown(float duration = 0); // 0: until ScaleUp
    void ScaleUp();
    void SetBadgeActive(bool active) { _badge->SetActive(active); }

    Command<> OnClick;

private:
    void OnEnable() override;
    void OnTap();

    Ref<SceneObject> _badge;
    Ref<Text> _unlockLevelText;
    TimerHandle _scaleUp;
    // Kept because an inactive icon cannot take the trigger; OnEnable plays it later.
    bool _isLocked = false;
};

// The countdown, for a moment.
class RoyalChestsIndicatorIconTooltip : public AnimatedView {
public:
    // The chest must not be null. The tooltip hides itself after three seconds.
    void Init(const SharedChest& chest);

private:
    void OnDisable() override;

    Injected<RoyalChestsIndicatorSharedData> _sharedData;
    Ref<Image> _chestImage;
    Ref<Text> _timerText;
    TimerHandle _countdown;
};

// One text with one of two buttons. Both buttons run the same OnButtonClick, so a listener has to
// know for itself which message was up.
class RoyalChestsIndicatorTooltip : public AnimatedView {
public:
    void ShowBonusAwaits() { Say("Your<br>bonus<br>awaits", *_goButton); }
    void ShowReadyToClaim() { Say("Your<br>chest is<br>ready!", *_claimButton); }
    void ShowTrayIsFull() { Say("Your<br>tray is<br>full!", *_goButton); }

    Command<> OnButtonClick;

private:
    void Say(std::string_view text, const Button& shown);
    void OnTap();

    Ref<Text> _infoText;
    Ref<Button> _goButton, _claimButton;
};

// Offers a chest that was just won, and accepts it for a player who does not answer.
class RoyalChestsIndicatorWonPanel : public AnimatedView {
public:
    void Init(const RoyalChestData& chest);
    // Overridden so that every way of hiding the panel also stops the automatic accept.
    void Hide() override;

    // A copy, since the answer needs the id up to ten seconds after Init.
    RoyalChestData Data;

private:
    void OnShow() override;
    void OnDisable() override;
    void Skip();
    void Accept();
    void DisableButtons();

    Injected<RoyalChestsIndicatorSharedData> _sharedData;
    Injected<IRequestService> _requestService;
    Injected<IAudioManager> _audioManager;
    Asset<SoundClip> _sound;
    Ref<Image> _image;
    Ref<Button> _skipButton, _acceptButton;
    // Starts in OnShow, and is stopped by both Hide and OnDisable.
    TimerHandle _autoAccept;
};

}
