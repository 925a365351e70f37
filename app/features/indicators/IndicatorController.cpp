/*
 * Builds the view for one feature and copies the feature's data into it whenever Update fires. The
 * view may come late, once its template has loaded, so CreateView ends with an UpdateData that
 * catches up on earlier changes. The countdown and the tooltip's time run here, and their ends are
 * passed to the view and, for the countdown, to the feature.
 */
#include "app/features/indicators/IndicatorController.h"

#include "app/core/texts/NumberTexts.h"

namespace App {

namespace {

// Days are rounded down: 90,000 seconds give "1 Day" and 172,800 give "2 Days". Below a day, the
// mspace tag gives the characters one width, so the text does not jump as it counts.
void WriteCountdown(fmt::memory_buffer& text, int64_t seconds) {
    constexpr int64_t Day = 86'400;
    if (seconds >= Day)
        fmt::format_to(fmt::appender(text), "{} {}", seconds / Day, seconds >= 2 * Day ? "Days" : "Day");
    else
        fmt::format_to(fmt::appender(text), "<mspace=0.55em>{}", Utils_TimeFormatting::ToHours(seconds));
}

}

std::string IndicatorController::CountdownText(int64_t seconds) {
    fmt::memory_buffer text;
    WriteCountdown(text, seconds);
    return fmt::to_string(text);
}

IndicatorController::IndicatorController(SceneObject& parent, Feature feature, Ref<IndicatorView> original)
    : _parent(&parent), _feature(std::move(feature)), _original(std::move(original)) {
    if (_feature.Commands && _feature.Commands->InitializeManually)
        _feature.Commands->InitializeManually->Subscribe(*this, [this] { Initialize(); });
}

void IndicatorController::Initialize() {
    // Set before the template is loaded, so a second call during the load makes no second view.
    if (std::exchange(_isInitialized, true)) return;
    if (_original) return CreateView(_original->Object());
    _addressablesManager->GetViewAsset("IndicatorView").Then(*this, [this](const Asset<Template>& original) {
        CreateView(original->Root());
    });
}

void IndicatorController::CreateView(const SceneObject& original) {
    if (!_parent || !_feature.Data) return;
    IIndicatorData& data = *_feature.Data;
    SceneObject& object = Instantiate(original, {.parent = _parent.Get(), .container = _diContainer.Get()});
    object.SetName(fmt::format("{} {}", object.Name(), ClassInfo::NameOf(typeid(data))));
    _view = object.Get<IndicatorView>();
    _view->Init(data, *_feature.Events);

    data.Update.Subscribe(*this, [this] { UpdateData(); });
    if (IIndicatorCommands* commands = _feature.Commands) {
        commands->Shake.Subscribe(*this, [this](float seconds) { _view->Shake(seconds); });
        commands->ForceIdle.Subscribe(*this, [this] {
            // Otherwise the old time would run on and could cut the next tooltip short.
            _tooltipEnd.Stop();
            _view->ForceIdle();
        });
    }
    UpdateData();
}

void IndicatorController::UpdateData() {
    if (!_view) return;
    const IIndicatorData& data = *_feature.Data;
    _view->Object().SetActive(data.IsActive);
    // A Timer of 0 or less starts nothing, and leaves a countdown that already runs alone.
    if (data.Timer > 0) StartCountdown(data.Timer);
    _view->ShowData();
    // While a tooltip slides away the data still says Tooltip. Without this check, an update of,
    // say, the counter would open it again.
    const bool isOldTooltip = data.State == IndicatorState::Tooltip && _view->IsDroppingTooltip();
    if (!isOldTooltip && data.State != _view->CurrentState()) _view->SetState(data.State);
    if (data.State != IndicatorState::Tooltip)
        _tooltipEnd.Stop();
    else if (!isOldTooltip)
        TimeTooltip();
    if (_feature.Transform) _feature.Transform->Position = _view->Object().Position();
}

void IndicatorController::StartCountdown(int seconds) {
    // The data keeps its Timer between updates, so an equal value means the same countdown: 60 and
    // again 60 runs on, 60 and then 30 starts anew.
    if (std::exchange(_countdownLength, seconds) == seconds) return;
    _view->SetTimeIsUp(false);
    _countdown.Start(*this, seconds - 1, [this](int64_t left) { ShowTimeLeft(left); });
}

void IndicatorController::ShowTimeLeft(int64_t seconds) {
    fmt::memory_buffer text; // on the stack
    WriteCountdown(text, seconds);
    _view->SetTimerText({text.data(), text.size()});
    if (seconds > 0) return;
    // Reset before OnTimeIsUp, so that the handler can set a new Timer there, and the next update
    // does not start the finished one again.
    _countdownLength = _feature.Data->Timer = -1; // the next one may be as long
    _view->SetTimeIsUp(true);
    _feature.Events->OnTimeIsUp();
}

void IndicatorController::TimeTooltip() {
    // With a duration of 3 s and an update after 2 s, the tooltip ends at 3 s, or at 5 s when
    // ResetTooltipTimer is set.
    if (_tooltipEnd.IsRunning() && !_feature.Data->ResetTooltipTimer) return;
    _tooltipEnd.Stop();
    _tooltipEnd = After(*this, _feature.Data->TooltipShowingDuration, [this] { _view->ForceIdle(); });
}

}
