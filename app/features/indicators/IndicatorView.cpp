/*
 * Shows a feature's data on an animated view, and tells the feature of clicks and of being shown
 * or hidden. A state asked for through SetState waits while an animation runs; Enter then makes
 * the change, picks the trigger and writes the state to the data, though after a tooltip closes
 * that write waits for the animation. The claim button, the time's up sign and the bonus look each
 * pair an object with an animator layer, and SetLayer switches both. Init has to come before
 * ShowData, which reads the data.
 */
#include "app/features/indicators/IndicatorView.h"

#include "app/core/log/InnerLog.h"

namespace App {

namespace {

using enum IndicatorState;

constexpr int WinningLayer = 1, TimesUpLayer = 2, BonusLayer = 3;
constexpr double LongestAnimation = 2; // seconds; one that never reports its end freezes nothing
constexpr int FramesBetweenStates = 5;
constexpr float FillTime = 0.15f;
constexpr float ShakeStrength = 15, SwingsASecond = 12;

// Rows are the old state and columns the new one, in the order of the enum: Tooltip to Idle is row
// 1, column 0, "tooltip_hide". A change in the enum's order has to be made here too.
std::string_view GetAnimationTriggerByStateChange(IndicatorState from, IndicatorState to) {
    constexpr std::string_view Triggers[3][3] = {{"idle", "tooltip_show", "disabled"},
                                                 {"tooltip_hide", "idle", "disabled"},
                                                 {"enable", "tooltip_show", "disabled"}};
    return Triggers[int(from)][int(to)];
}

// For a view that appears in a state, rather than changes into it.
std::string_view GetAnimationTriggerByState(IndicatorState state) {
    return state == Tooltip ? "tooltip" : state == Disabled ? "disabled" : "idle";
}

}

EXPOSE(IndicatorView, Component, _notificationBadge, _disabledObject, _timeIsUpObject, _buttonObject, _bonusBackground,
       _tooltip, _bottomPlate, _counterCanvasGroup, _animator, _progressImage, _iconImage, _rawImage, _counterText,
       _timerText, _tooltipText, _buttonText, _bottomText, SetAnimating)
ANIMATION_NEEDS(IndicatorView, "_animator", Trigger("idle"), Trigger("tooltip"), Trigger("tooltip_show"),
                Trigger("tooltip_hide"), Trigger("disabled"), Trigger("enable"), Trigger("bonusstate"),
                Trigger("timesup"), Trigger("ready_to_claim"), Trigger("ready_to_claim_final"), State("Idle"),
                Call("SetAnimating"))

void IndicatorView::Init(IIndicatorData& data, IIndicatorEvents& events) {
    _data = &data;
    _events = &events;
}

void IndicatorView::OnEnable() {
    Animate(GetAnimationTriggerByState(_currentState));
    if (!_data) return;
    SetBonusLook(_data->IsBonusIndicator);
    SetClaimButton(_data->IsButtonActive);
    _data->IsEnabled = true;
    if (_events) _events->OnEnable();
}

void IndicatorView::OnDisable() {
    if (_data) _data->IsEnabled = false;
    // With the objects off, the claim button and the bonus look count as newly shown in OnEnable,
    // so their triggers fire again.
    ClearLayers();
    // Completed, not just stopped: _shownProgress already holds the target, so SetProgress would
    // not fill the rest for the same value.
    _fill.Complete();
    Tween::StopAll(Object());
    // A shake that is cut off would leave the view tilted.
    Object().SetLocalRotation(0.0f);
    // A hidden animation may not report its end, and requests would go on waiting for it.
    _animation.Stop();
    if (_events) _events->OnDisable();
}

void IndicatorView::OnPointerClick(const PointerEvent&) {
    if (_events) _events->OnClick();
}

// --- its state

void IndicatorView::SetState(IndicatorState state) {
    InnerLog(*this, "SetState - {} --- current - {} --- previous - {}", EnumName(state), EnumName(_currentState),
             EnumName(_previousState));
    // Only the latest request counts. Asking for the current state during an animation therefore
    // just cancels the one that waits.
    _waitingRequest.Stop();
    if (!_animation.IsRunning())
        Enter(state);
    else if (state != _currentState)
        _waitingRequest = StartRoutine(EnterAfterAnimation(state));
}

Routine IndicatorView::EnterAfterAnimation(IndicatorState state) {
    co_await Until([this] { return !_animation.IsRunning(); });
    co_await Frames(FramesBetweenStates);
    Enter(state);
}

// Unlike SetState, this does not wait for the running animation. If the view is already idle but a
// tooltip was waiting, the data has to be set back as well, or the next update would ask for that
// tooltip again.
void IndicatorView::ForceIdle() {
    _waitingRequest.Stop();
    if (_currentState != Idle)
        Enter(Idle);
    else if (_data && _data->State == Tooltip && !IsDroppingTooltip())
        _data->State = Idle; // of a tooltip that still waited for its turn
}

void IndicatorView::Enter(IndicatorState state) {
    const IndicatorState previous = _previousState = std::exchange(_currentState, state);
    // Marked as running here, without waiting for the animation to report its start, so that the
    // write back below has something to wait for. A hidden view plays nothing, so it is left out.
    if (state == Idle && previous != Idle && IsActiveAndEnabled()) SetAnimating(1);
    // An earlier write back could otherwise set the data to Idle under a tooltip that has been
    // opened since.
    _writeBack.Stop();
    // Until the closing animation ends, the data keeps saying Tooltip, and IsDroppingTooltip tells
    // the controller not to take that for a new request.
    if (previous == Tooltip && state == Idle)
        _writeBack = When(
            *this, [this] { return !_animation.IsRunning(); },
            [this] {
                if (_data && _data->State == Tooltip) _data->State = Idle; // else the feature has moved on
            });
    else if (_data)
        _data->State = state;
    _disabledObject->SetActive(state == Disabled);
    for (auto& icon : {_iconImage, _rawImage})
        icon->SetEffect(state == Disabled ? Effect::Gray : Effect::Normal);
    if (state == Disabled) ClearLayers();
    // A hidden view gets its trigger in OnEnable, from the state stored above.
    if (IsActiveAndEnabled()) Animate(GetAnimationTriggerByStateChange(previous, state));
}

void IndicatorView::Animate(std::string_view trigger) {
    if (_currentState == Tooltip) FaceTooltipInwards();
    // Of two changes in one frame, the later one is seen.
    for (auto earlier : {"idle", "tooltip", "tooltip_show", "tooltip_hide", "disabled", "enable"})
        _animator->ResetTrigger(earlier);
    _animator->SetTrigger(trigger);
}

void IndicatorView::SetAnimating(int isAnimating) {
    _animation.Stop();
    // A 1 starts the limit of two seconds anew, and any other value ends the run. The callback is
    // empty because only IsRunning is asked.
    if (isAnimating == 1) _animation = After(*this, LongestAnimation, [] {});
}

void IndicatorView::FaceTooltipInwards() {
    // Right of the world's centre the tooltip is flipped to open to the left. The text gets the
    // same flip, which cancels the first and keeps it readable.
    const Vec3 mirror{Object().Position().x > 0 ? -1.0f : 1.0f, 1, 1};
    _tooltip->SetLocalScale(mirror);
    _tooltipText->Object().SetLocalScale(mirror);
}

// --- what it shows

void IndicatorView::ShowData() {
    const IIndicatorData& data = *_data;
    SetBonusLook(data.IsBonusIndicator);
    SetIcon();
    SetProgress(data.Progress);
    _tooltipText->SetText(data.TooltipText);
    _buttonText->SetText(data.ButtonText);
    _bottomText->SetText(data.BottomText);
    // Writes the same text again, because the bottom line may have just changed and SetTimerText
    // decides which of the two is seen. The copy keeps the characters alive while the text is
    // replaced.
    SetTimerText(std::string(_timerText->GetText()));
    _counterText->SetText(data.CounterText);
    SetClaimButton(data.IsButtonActive);
    // The counter gives way to the claim button, even when it has text.
    const bool hasCounter = !data.IsCounterBackgroundDisabled && !data.CounterText.empty() && !data.IsButtonActive;
    _counterCanvasGroup->SetAlpha(hasCounter ? 1 : 0);
    InnerLog(*this, "{}'s counter should be set to {}", Object().Name(), hasCounter);
    _notificationBadge->SetActive(data.IsNotificationBadgeActive);
}

// The countdown and the line of text share one plate, and the line goes first.
void IndicatorView::SetTimerText(std::string_view text) {
    const bool hasLine = !_bottomText->GetText().empty();
    _timerText->SetText(text);
    _timerText->Object().SetActive(!hasLine);
    _bottomText->Object().SetActive(hasLine);
    _bottomPlate->SetActive((hasLine || !text.empty()) && !_timeIsUpObject->IsActive());
}

void IndicatorView::SetIcon() {
    _iconImage->SetSprite(_data->FeatureSprite);
    // The texture wins when both are set; with neither, both images are off.
    _iconImage->SetEnabled(_data->FeatureSprite && !_data->FeatureTexture);
    _rawImage->SetTexture(_data->FeatureTexture);
    _rawImage->SetEnabled(_data->FeatureTexture != nullptr);
}

void IndicatorView::SetProgress(float progress) {
    // An equal value lets a running fill go on instead of restarting it with each update.
    if (std::exchange(_shownProgress, progress) == progress) return;
    _fill.Stop();
    _fill = Tween::Fill(*_progressImage, progress, FillTime).SetEase(Ease::InOutSine);
}

void IndicatorView::SetBonusLook(bool on) {
    // Enter cleared the layers on the way to Disabled, and updates in that state must not bring
    // this one back.
    if (_currentState != Disabled && SetLayer(BonusLayer, *_bonusBackground, on)) TriggerOnceShown("bonusstate");
}

void IndicatorView::SetClaimButton(bool on) {
    if (!on && _buttonObject->IsActive()) _animator->Play("Idle", WinningLayer);
    if (SetLayer(WinningLayer, *_buttonObject, on))
        TriggerOnceShown(_data->IsGrandPrize ? "ready_to_claim_final" : "ready_to_claim");
}

void IndicatorView::SetTimeIsUp(bool isUp) {
    if (SetLayer(TimesUpLayer, *_timeIsUpObject, isUp)) TriggerOnceShown("timesup");
}

// The plate depends on the time's up object, so the timer text is laid out again after a switch.
// The result is true only for a change from off to on, so that repeated updates do not replay the
// trigger.
bool IndicatorView::SetLayer(int layer, SceneObject& shown, bool on) {
    const bool wasOn = shown.IsActive();
    shown.SetActive(on);
    _animator->SetLayerWeight(layer, on ? 1 : 0);
    SetTimerText(std::string(_timerText->GetText()));
    return on && !wasOn;
}

// The trigger is kept as a view of the caller's characters while this waits, so pass literals, as
// the callers here do.
void IndicatorView::TriggerOnceShown(std::string_view trigger) {
    When(
        *this, [this] { return IsActiveAndEnabled(); }, [this, trigger] { _animator->SetTrigger(trigger); });
}

void IndicatorView::ClearLayers() {
    SetLayer(WinningLayer, *_buttonObject, false);
    SetLayer(TimesUpLayer, *_timeIsUpObject, false);
    SetLayer(BonusLayer, *_bonusBackground, false);
}

void IndicatorView::Shake(float seconds) {
    // A second shake starts upright instead of adding to the first.
    Tween::StopAll(Object());
    Object().SetLocalRotation(0.0f);
    // 0.5 seconds give 6 swings; 0.05 would give 0, and is raised to 1.
    Tween::ShakeRotation(Object(), ShakeStrength, seconds, std::max(1, int(seconds * SwingsASecond)));
}

}
