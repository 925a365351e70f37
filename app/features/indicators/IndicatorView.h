// One feature at a glance: icon, ring, counter, countdown, tooltip, claim button and badge.
#pragma once

#include "app/features/indicators/IndicatorData.h"
#include "runtime/animation/Animator.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/text/Text.h"
#include "runtime/ui/CanvasGroup.h"
#include "runtime/ui/Image.h"

namespace App {

class IndicatorView : public Component, public PressHandler {
public:
    void Init(IIndicatorData& data, IIndicatorEvents& events);

    IndicatorState CurrentState() const { return _currentState; }
    void SetState(IndicatorState state); // after the animation that runs
    void ForceIdle();
    // Its tooltip is on the way out, and the data still says Tooltip.
    bool IsDroppingTooltip() const { return _writeBack.IsRunning(); }

    void ShowData(); // all but the state and the countdown
    void SetTimerText(std::string_view text);
    void SetTimeIsUp(bool isUp);
    void Shake(float seconds);

private:
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerClick(const PointerEvent&) override;
    void SetAnimating(int isAnimating); // the animations call it

    void Enter(IndicatorState state);
    Routine EnterAfterAnimation(IndicatorState state);
    void Animate(std::string_view trigger);
    void FaceTooltipInwards();

    void SetProgress(float progress);
    void SetIcon();
    void SetBonusLook(bool on);
    void SetClaimButton(bool on);
    bool SetLayer(int layer, SceneObject& shown, bool on); // true when it was switched on by this
    void TriggerOnceShown(std::string_view trigger);
    void ClearLayers();

    Ref<SceneObject> _notificationBadge, _disabledObject, _timeIsUpObject, _buttonObject, _bonusBackground;
    Ref<SceneObject> _tooltip, _bottomPlate;
    Ref<CanvasGroup> _counterCanvasGroup;
    Ref<Animator> _animator;
    Ref<Image> _progressImage, _iconImage, _rawImage;
    Ref<Text> _counterText, _timerText, _tooltipText, _buttonText, _bottomText;

    Ref<IIndicatorData> _data;
    Ref<IIndicatorEvents> _events;
    IndicatorState _currentState = IndicatorState::Idle, _previousState = IndicatorState::Idle;
    TimerHandle _animation; // runs while a change of state is animated
    TimerHandle _writeBack;
    RoutineHandle _waitingRequest;
    TweenHandle _fill;
    float _shownProgress = 0;
};

}
