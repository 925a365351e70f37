// The running mission beside a machine: how far it is, and a banner that says what to do.
#pragma once

#include "app/features/dailyrush/MissionView.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/session/IBetService.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/stage/Turns.h"
#include "runtime/animation/AnimationPlayer.h"
#include "runtime/animation/Animator.h"
#include "runtime/ui/Button.h"

namespace App {

class DailyRushController;
// Declared ahead of its definition because the banner and the indicator hold references to each
// other.
class DailyRushIndicator;
class ISlotMachineManager;
class SlotEngineController;

class DailyRushSideBanner : public Component {
public:
    void Init(MissionPtr mission);
    void Open(); // it closes again by itself
    void Close();
    void ChooseButton(); // the one that fits the mission as it is now
    bool IsOpen() const;
    Image& Logo() const { return *_machineLogoImage; } // its indicator loads it

private:
    // Work tied to an open banner ends here, so none of it runs on once the component is disabled.
    void OnDisable() override { _whileOpen.EndOwned(); }
    void OnClaimClick();
    void SetButtonsInteractable(bool on);

    Injected<IAudioManager> _audioManager;
    Ref<DailyRushIndicator> _indicator;
    Ref<Animator> _bannerAnim;
    Ref<Text> _largeBannerInstructions;
    Ref<Image> _machineLogoImage;
    Ref<Button> _claimButton, _dailyRushButton, _completedButton;
    // With the default of 4 the banner stays for 8 seconds.
    float duration = 4; // seconds; it stays twice as long
    Asset<SoundClip> _collapseAudioClip, _expandAudioClip, _claimButtonAudioClip;

    MissionPtr CurrentDailyMission;
    Owner _whileOpen;
};

class DailyRushIndicator : public MissionProgressView {
public:
    DailyRushIndicator();
    ~DailyRushIndicator() override;

    // Virtual, as is InitEmpty, because the bonus indicator replaces both; a change to either
    // signature has to be made in both classes.
    virtual void Init(MissionPtr mission, bool isFirstTime);
    virtual void InitEmpty(Utc newMissionsTime); // grey, with the time until then
    void UpdateProgress(const DailyMissionProgress& progress);
    void Deactivate();
    // Clears just the animator's flag; the mission and its progress stay as they are.
    void OnClaimDone() { _claimAnim->SetBool("IsClaimable", false); }

    bool IsClaimable() const;
    // The answer comes from the animator's current state and not from a stored flag, so it changes
    // when the animator gets there, not when a change is asked for.
    bool IsOpen() const { return _myAnim->IsCurrentState("IsActive"); }
    // Dereferences the reference unchecked, so the controller must be set before this is called.
    DailyRushController& Controller() const { return *_controller; }

    DailyMissionProgress CurrentDailyMissionProgress;

protected:
    void Awake() override;
    void OnDisable() override;
    void TellOf(std::string_view what); // on the banner, in its turn

    // Starts as a default mission object, so it can be read before the first Init. Code that also
    // runs in the empty mode has to test for null.
    MissionPtr _currentDailyMission = std::make_shared<DailyRushMissionData>(); // none in the empty mode
    Owner _whileShown;

private:
    void Update() override;
    void OnClaimClick();
    // The whole indicator and its claim button share one handler, so a change to claiming changes
    // both clicks.
    void OnIndicatorClick() { OnClaimClick(); }
    std::string ProgressText(float progress, float target) const override;
    void OnProgressReached(float progress, float target) override;
    // The claimable indication is brought up to date from this hook, when the progress shown has
    // come to rest.
    void OnProgressSettled() override { RefreshClaimableMissionsIndication(); }

    void BaseInit(bool active);
    void RefreshClaimableMissionsIndication();
    void PlayOverMachine(const Asset<SoundClip>& sound);
    void Jump();
    void PlayFlashAnimation();

    Injected<IAudioManager> _audioManager;
    Injected<SlotEngineController> _slotEngineController;
    Injected<Turns> _turns;
    Ref<DailyRushController> _controller;
    Ref<DailyRushSideBanner> _sideBanner;
    Ref<Animator> _myAnim, _claimAnim, _jumpAnimIndicator, _jumpAnimProgress;
    Ref<Image> _progressBarBg, _animatedIcon, _claimButtonImage;
    Ref<SceneObject> _missionsIndicator, _innerClaimButtonImage;
    Ref<Text> _missionsIndicatorDisplay;
    bool _useSimplifiedJump = true;
    float _jumpInterval = 30, _swipeAnimationDuration = 4; // seconds
    Effect _jumpButtonMaterial = Effect::Flash;
    Asset<SoundClip> _progressBarBecomingClaim, _progressBarCompleted;

    // Starts as READY_TO_COLLECT, so a comparison made before the first write finds an already
    // claimable mission unchanged.
    DailyRushMissionStatus _previousStatus = DailyRushMissionStatus::READY_TO_COLLECT;
    float _jumpTimeStamp = 0;
    bool _grayedOut = false;
    Utc _newMissionsTime;
    // -1 lies outside any countdown of zero or more seconds, so it can't be mistaken for a value
    // already on display.
    int64_t _shownSeconds = -1;
};

// With the bonus mission's conditions; grey while the bet is too low for it.
class DailyRushBonusIndicator : public DailyRushIndicator {
public:
    void Init(MissionPtr mission, bool isFirstTime) override;
    void InitEmpty(Utc newMissionsTime) override;

private:
    void OnEnable() override;
    // Virtual dispatch ends at this override, so the base's OnDisable runs only if it is called
    // from here. The same goes for Init and InitEmpty.
    void OnDisable() override;
    void InitCondition(const DailyBonusMissionData& limits);
    void DropCondition();
    // Expects the spins still left, not those already made.
    void SetSpinLimitText(int64_t spins) { _conditionText->SetText(MissionTexts::SpinsLeft(spins)); }
    void UpdateBetState(double bet);
    void SetIndicatorActive(bool active);
    void SpinStarted();

    Injected<IBetService> _betService;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IProvidersManager> _providersManager;
    Ref<SceneObject> _conditionPanel, _raiseBetPanel;
    Ref<Text> _conditionText, _minBetText;
    std::vector<Ref<Image>> _grayscaleImages;
    Effect _grayscaleMaterial = Effect::Gray;
    Ref<BaseTimer> _timerCounter;
    SerialSubscription _bets;
};

}
