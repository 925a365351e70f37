// The chaser's dial, and the banner that slides out of it.
#pragma once

#include "app/core/shortcuts/Countdown.h"
#include "app/features/chaser/ChaserBonusController.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/stage/Turns.h"
#include "runtime/animation/Animator.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Image.h"

namespace App {

// What is to be done, the time left, and one button.
class ChaserBonusTooltip : public Component {
public:
    // Has to come before Open, which does nothing without a mission.
    void Init(std::shared_ptr<ChaserBonusMissionData> mission);
    void Open(); // for a while
    void Close();
    bool IsOpen() const;
    void OnClaimClick();
    void OnDailyRushClick();
    void SetTimerText(std::string_view text) { _topInfoText->SetText(text); }

    // Shared with the dial, which passes its own _currentMission on.
    std::shared_ptr<ChaserBonusMissionData> CurrentDailyMission;

private:
    void LoadIcon();
    void SetButtonsInteractable(bool interactable);

    Injected<IImageDownloadManager> _imageDownloadManager;
    Ref<ChaserBonusController> _controller;
    Ref<ChaserBonusIndicator> _indicator;
    Ref<Animator> _sideBannerAnimation;
    Ref<Text> _sideBannerInstructionsText, _topInfoText, _rewardText;
    Ref<Image> _logo;
    Ref<Button> _claimButton, _dailyRushButton, _completedButton;
    float _duration = 4; // seconds; it stays twice as long
    // The short delay before the slide, and the time after which the banner closes by itself;
    // Close stops both.
    TimerHandle _opening, _closing;
};

// How far the mission is, and its claim button once it is done.
class ChaserBonusIndicator : public Component {
public:
    // May be called again with the same mission, and then updates the dial without announcing the
    // banner unless isFirstTime is set.
    virtual void Init(const ChaserBonusData& data, bool isFirstTime);
    void UpdateProgress(const DailyMissionProgress& progress);
    // True if either the mission itself or the progress that came after it says so.
    bool IsClaimable() const;
    void Deactivate();
    // Changes only the look: IsClaimable does not read this flag, and the next RefreshClaimable
    // may set it again.
    void OnClaimDone() { _claimAnim->SetBool("IsClaimable", false); }
    void OnClaimClick() { _controller->OnClaimClick(); }
    void OnIndicatorClicked() { _tooltip->IsOpen() ? _tooltip->Close() : _tooltip->Open(); }

    // The latest progress received after Init; it is reset when another mission comes.
    DailyMissionProgress CurrentMissionProgress;

private:
    void Start() override;
    void OnDisable() override;
    void ShowProgress(float progress, float target);
    Routine AnimateProgress(float progress, float target);
    void RefreshClaimable();

    Injected<IAudioManager> _audioManager;
    Injected<Turns> _turns;
    Ref<ChaserBonusController> _controller;
    Ref<ChaserBonusTooltip> _tooltip;
    Ref<Image> _progressBarImage, _claimButtonImage;
    Ref<SceneObject> _innerClaimButtonImage;
    Ref<Text> _progressDisplay;
    Ref<Animator> _claimAnim;
    Asset<SoundClip> _progressBarBecomingClaim, _progressBarCompleted;
    float _progressIndicatorUpdateTime = 0.25f; // seconds

    // Null from OnDisable until the next Init; IsClaimable then goes by CurrentMissionProgress
    // alone.
    std::shared_ptr<ChaserBonusMissionData> _currentMission;
    // The next animation starts here, so one that is interrupted goes on from where the ring
    // stood.
    float _currentProgress = 0; // as shown
    Countdown _countdown;
    // One animation at a time: Init and UpdateProgress stop the running one first, as two would
    // both write the ring.
    RoutineHandle _progressing;
};

}
