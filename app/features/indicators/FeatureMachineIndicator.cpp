/*
 * Lets a feature drive its indicator by hand: calls set the look, bar and tooltips, and button
 * presses come back as commands. A tooltip's visible flag flips at once, while its object is
 * switched off only when the slide out ends, so repeated Show or Hide calls do nothing. The
 * indicator's ShowTooltip first hides those listed, then shows the one asked for.
 */
#include "app/features/indicators/FeatureMachineIndicator.h"

#include "runtime/templates/UnsetReferences.h"

namespace App {

namespace {

constexpr int MostOnBadge = 99;
constexpr float SlideTime = 0.25f, ProgressTime = 0.2f;
constexpr double PauseAfterClicks = 0.25;
constexpr std::size_t TripleClick = 3;

TweenHandle MoveSideways(SceneObject& object, float x, float seconds) {
    return Tween::MoveAnchored(object, {x, object.AnchoredPosition().y}, seconds);
}

}

EXPOSE(FeatureMachineIndicatorBadge, Component, _text)
EXPOSE(FeatureMachineTooltip, Component, _rectTransform, _showX, AutoHideTime, Show, Hide, Toggle)
OPTIONAL_REFERENCES(FeatureMachineTooltip, _rectTransform)
EXPOSE(FeatureMachineIndicator, Component, _tooltips, _progressTransform, _badge, _infoButton, _button,
       _graphicsToDisable, _infoText)

void FeatureMachineIndicatorBadge::SetValue(int value) {
    // 99 is written as "99", 100 as "99+".
    _text->SetText(value > MostOnBadge ? fmt::format("{}+", MostOnBadge) : std::to_string(value));
}

void FeatureMachineTooltip::Show() {
    if (std::exchange(_isVisible, true)) return;
    Object().SetActive(true);
    SlideTo(_showX);
    if (AutoHideTime > 0) _autoHide = After(*this, AutoHideTime, [this] { Hide(); });
}

void FeatureMachineTooltip::Hide() {
    if (!std::exchange(_isVisible, false)) return;
    // Otherwise the old timer could close a tooltip that was hidden by hand and soon shown again.
    _autoHide.Stop();
    SlideTo(Sliding().Size().x).OnComplete([this] { Object().SetActive(false); });
    OnHide.Execute();
}

TweenHandle FeatureMachineTooltip::SlideTo(float x) {
    _slide.Stop();
    return _slide = MoveSideways(Sliding(), x, SlideTime);
}

void FeatureMachineIndicator::Start() {
    _infoButton->onClick.Add(*this, [this] { OnInfoButtonClick.Execute(); });
    _button->onClick.Add(*this, [this] { OnClick.Execute(); });
    // The group closes after 0.25 s without a click, so OnTripleClick comes that much late, and
    // five quick clicks give one, not two.
    OnClick.GroupUntilSilence(PauseAfterClicks).Subscribe(*this, [this](const std::vector<Unit>& clicks) {
        if (clicks.size() >= TripleClick) OnTripleClick.Execute();
    });
}

void FeatureMachineIndicator::SetEnable(bool enable) {
    _isIndicatorEnabled = enable;
    for (auto& graphic : _graphicsToDisable) {
        graphic->SetEffect(enable ? Effect::Normal : Effect::Gray);
        graphic->SetEffectAmount(enable ? 0 : 1);
    }
}

void FeatureMachineIndicator::SetProgress(float progress) {
    _progress.Stop();
    // With a width of 200, a progress of 0.5 moves the bar to x 100.
    _progress = MoveSideways(*_progressTransform, _progressTransform->Size().x * progress, ProgressTime);
}

FeatureMachineTooltip* FeatureMachineIndicator::GetTooltip(const std::type_info& type) const {
    for (auto& reference : _tooltips)
        if (FeatureMachineTooltip* tooltip = reference.Get(); tooltip && typeid(*tooltip) == type) return tooltip;
    return nullptr;
}

void FeatureMachineIndicator::ShowTooltip(FeatureMachineTooltip* tooltip) {
    // Hidden ones ignore this. If the tooltip asked for is already visible, it goes and comes
    // again, which fires its OnHide and restarts its time.
    for (auto& other : _tooltips)
        other->Hide();
    CurrentTooltip = tooltip;
    if (tooltip) tooltip->Show();
}

}
