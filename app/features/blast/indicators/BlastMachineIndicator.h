// The bar beside a machine that spins fill, with the picks held and what it has to say.
#pragma once

#include "app/features/indicators/FeatureMachineIndicator.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/streams/Container.h"

namespace App {

class BlastInfoTooltip : public FeatureMachineTooltip {
public:
    void SetInfo(std::string_view text) { _infoText->SetText(text); }
    void SetPlayButtonActive(bool active) { _playButton->Object().SetActive(active); }

    Command<> OnPlayClick, OnBuyClick;

private:
    void Start() override;

    Ref<Text> _infoText;
    Ref<Button> _playButton, _buyButton;
};

class BlastRaiseBetTooltip : public FeatureMachineTooltip {
public:
    void SetMinBet(double bet);

private:
    Ref<Text> _minBetText;
};

class BlastCollectTooltip : public FeatureMachineTooltip {};

// A spark that rises over the reels and flies into the bar. It is hidden while it is free.
class BlastEnergyAnimationElement : public Component {
public:
    void Animate(std::function<void()> onComplete);

private:
    Injected<IAudioManager> _audioManager;
    Ref<SceneObject> _animationTransform;
    Easing _flyingTrajectory;
    Asset<SoundClip> _audioClip;
};

class BlastMachineIndicator : public FeatureMachineIndicator {
public:
    void AnimateGettingEnergy(std::function<void()> onComplete); // nothing while all sparks fly
    void UpdateBet(double currentBet, double minBet);
    void UpdateWonPicks(int64_t picks);
    void SetProgressBlocked(bool blocked);
    void ShowTimer(); // for a while, in the bar's place
    void SetTimer(int64_t seconds);

private:
    void Start() override;
    void Refresh();

    std::vector<Ref<BlastEnergyAnimationElement>> _animationElements;
    Ref<SceneObject> _barFrame, _timerPlate;
    bool _isProgressBlocked = false, _isTimerShown = false;
    int64_t _wonPicks = 0;
    TimerHandle _timerEnd;
};

}
