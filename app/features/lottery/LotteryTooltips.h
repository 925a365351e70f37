// What slides out beside the lottery's indicator, and goes again by itself.
#pragma once

#include "app/features/lottery/ILotteryController.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Image.h"

namespace App {

NAMED_ENUM(LotteryTooltipType, COUNTDOWN_TO_DRAWING, PRIZE_POOL, RAISE_YOUR_BET, SCALE_BAR)

// Hidden, it stands its own width to the right.
class LotteryTooltip : public Component {
public:
    LotteryTooltipType Type() const { return _type; }
    // Still true while the tooltip slides out, when _isOut is already false.
    bool IsVisible() const { return Object().IsActive(); }
    void Show();
    void Hide();
    void Toggle() { IsVisible() ? Hide() : Show(); }

protected:
    // A derived class that overrides this must call it, or its subscriptions would outlive the
    // tooltip's time on screen.
    void OnDisable() override;

    Injected<IAudioManager> _audioManager;
    Owner _whileEnabled;

private:
    void SlideTo(float x);

    LotteryTooltipType _type = LotteryTooltipType::COUNTDOWN_TO_DRAWING;
    Ref<SceneObject> _rectTransform;
    Asset<SoundClip> _showAudio, _hideAudio;
    // In seconds. The hiding time counts from the call to Show, so the slide in takes 0.25 of the
    // 5.
    float _toggleTime = 0.25f, _autoHideTime = 5;
    bool _isOut = false; // false as soon as it begins to go
    TimerHandle _autoHide;
    // Kept so that a new slide can stop the one before it.
    TweenHandle _slide;
};

class LotteryTooltipWithInfoButton : public LotteryTooltip {
public:
    void SetInfoButtonClickListener(Owner& owner, std::function<void()> action);

private:
    Ref<Button> _infoButton;
    Asset<SoundClip> _buttonClickAudio;
};

// Listens while active, so a hidden tooltip does no work for seconds passing.
class LotteryCountdownTooltip : public LotteryTooltipWithInfoButton {
    void OnEnable() override;

    Injected<ILotteryController> _lotteryController;
    Ref<Text> _timerText;
};

class LotteryPrizePoolTooltip : public LotteryTooltipWithInfoButton {
    void OnEnable() override;

    Injected<ILotteryController> _lotteryController;
    Ref<Text> _prizePoolText;
};

class LotteryRaiseYourBetTooltip : public LotteryTooltipWithInfoButton {
public:
    // Takes the finished text, prefix included, and adds nothing.
    void SetMinBet(std::string_view text) { _minBetText->SetText(text); }

private:
    Ref<Text> _minBetText;
};

class LotteryScaleBarToolTip : public LotteryTooltip {
public:
    float FillAmount() const { return _fillImage->FillAmount(); }
    void SetFillAmount(float amount);

private:
    Ref<Image> _fillImage;
    Asset<SoundClip> _scaleUpAudio, _scaleDownAudio;
    // Starts at zero, so a first fill above it counts as a rise.
    float _previousFillAmount = 0;
};

}
