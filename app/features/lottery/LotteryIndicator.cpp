/*
 * Drives the lottery display beside a machine and the winning ticket that flies into it. While
 * enabled, the indicator follows the controller's time, reward and activity; an active lottery
 * starts the drum's animation and a timer that changes the text on show. Greyed out, it shows the
 * pool and does not rotate. The ticket panel waits, flies to the indicator's skeleton and has it
 * show the tickets gained, which blocks the rotation for a moment.
 */
#include "app/features/lottery/LotteryIndicator.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "runtime/core/Repeat.h"
#include "runtime/data/JsonFields.h"

namespace App {

JSON_FIELDS(LotteryIndicatorAnimationStepData, JSON_KEYS(LotteryIndicatorAnimationStepData, AnimationName, Duration))
EXPOSE(LotteryIndicator, Component, _graphics, _animationStepData, _skeletonGraphic, _collectedTicketsText,
       _prizePoolText, _endTimeText, _newEarnedTicketsText, _button, _endTimeAudio, _unlockAudio,
       _iconToggleIntervalSeconds, _dataToggleIntervalSeconds)
EXPOSE(LotteryTicketWinningPanel, Component, _ticketTransform, _animator, _showAudio, _flyAudio)

namespace {

constexpr Color White{1, 1, 1}, Grey{0.5f, 0.5f, 0.5f};
// CountedEachTick is added at each data toggle and stands for its seconds, so it has to match
// _dataToggleIntervalSeconds, which is 5 by default.
constexpr int64_t LastSeconds = 2, CountedEachTick = 5, NotAgain = -1;
constexpr double NewTicketsTime = 1, TicketStay = 1.3;
constexpr float TicketFlight = 0.6f;

// After how many seconds the time left is shown again: the closer the draw, the more often.
int64_t TimeShowStep(int64_t secondsLeft) {
    // With 5 counted at each tick, a step of 1 shows the time on every tick, 10 on every second,
    // 55 on every 11th and 595 on every 119th. Above an hour the rotation leaves the time out.
    return secondsLeft < 16      ? 1
           : secondsLeft <= 60   ? 10
           : secondsLeft <= 600  ? 55
           : secondsLeft <= 3600 ? 595
                                 : NotAgain;
}

void Tint(Drawable& graphic, Color color) {
    // The alpha is kept, so that tinting does not undo a fade.
    graphic.SetColor(color.WithAlpha(graphic.Alpha()));
}

}

void LotteryIndicator::OnEnable() {
    // The time is subscribed to before the activity, because OnLotteryActive picks the first text
    // by _endTime.
    _lotteryController->LeftSeconds.Subscribe(_whileEnabled, [this](int64_t seconds) { SetEndTimeText(seconds); });
    _lotteryController->CurrentReward.Subscribe(_whileEnabled, [this](int64_t coins) { SetPrizePoolText(coins); });
    _lotteryController->IsLotteryActive.Subscribe(_whileEnabled, [this](bool active) { OnLotteryActive(active); });
}

void LotteryIndicator::OnDisable() {
    _whileEnabled.EndOwned();
}

void LotteryIndicator::OnLotteryActive(bool active) {
    _animation.Stop();
    _rotation.Stop();
    if (!active) return;
    _animation = Runtime::StartRoutine(_whileEnabled, ToggleAnimation());
    StartDataToggle();
}

void LotteryIndicator::SetEnable(bool enable) {
    // The original colours are taken once, before the first tint; later they would be read back as
    // grey.
    if (_graphicColors.empty())
        for (auto& graphic : _graphics)
            _graphicColors.push_back(graphic->GetColor());
    // Sound and restart come with a change only, in either direction, while the tint below is
    // applied on every call.
    if (std::exchange(_enable, enable) != enable) {
        _audioManager->PlayOneShot(_unlockAudio);
        StartDataToggle();
    }
    Tint(*_skeletonGraphic, enable ? White : Grey);
    for (std::size_t i = 0; i < _graphics.size(); ++i)
        Tint(*_graphics[i], enable ? _graphicColors[i] : Grey);
}

void LotteryIndicator::SetCollectedTicketsText(int64_t tickets) {
    _collectedTicketsText->SetText(NumberExtensions::FormatWithCommas(tickets));
}

void LotteryIndicator::SetPrizePoolText(int64_t coins) {
    _prizePoolText->SetText(OV_NumberToStringUtils::ToRoundedStringFormat(coins, 1000));
}

void LotteryIndicator::SetEndTimeText(int64_t seconds) {
    if (seconds == LastSeconds) _audioManager->PlayOneShot(_endTimeAudio);
    _endTime = seconds;
    _endTimeText->SetText(OV_NumberToStringUtils::ParseTimerCountDownToText(double(seconds), {}, "0.55"));
}

void LotteryIndicator::SetButtonListener(Owner& owner, std::function<void()> action) {
    // Replaces the previous listener, so that one click has one action.
    _button->onClick.RemoveAll();
    _button->onClick.Add(owner, std::move(action));
}

void LotteryIndicator::StartDataToggle() {
    _isPoolsTurn = false;
    _rotation.Stop();
    if (!_enable) return ShowOnly(*_prizePoolText);
    // With more than an hour left the rotation never reaches the time, so it is shown once here,
    // until the first tick.
    ShowOnly(TimeShowStep(_endTime) == NotAgain ? *_endTimeText : *_collectedTicketsText);
    _rotation = Repeat(_whileEnabled, _dataToggleIntervalSeconds, [this] { ToggleData(); });
}

void LotteryIndicator::ToggleData() {
    // Returns before counting, so the rotation stands still while new tickets are shown.
    if (_blockDataToggle) return;
    _timeShowCounter += CountedEachTick;
    // With 45 s left the step is 10: the first tick counts 5 and shows the pool, the second
    // reaches 10 and shows the time, the third shows the tickets. Showing the time leaves
    // _isPoolsTurn alone, so the other two go on alternating.
    if (const int64_t step = TimeShowStep(_endTime); step > 0 && _timeShowCounter >= step) {
        _timeShowCounter = 0;
        return ShowOnly(*_endTimeText);
    }
    _isPoolsTurn = !_isPoolsTurn;
    ShowOnly(_isPoolsTurn ? *_prizePoolText : *_collectedTicketsText);
}

void LotteryIndicator::ShowOnly(Text& shown) {
    for (Text* text : {_collectedTicketsText.Get(), _prizePoolText.Get(), _endTimeText.Get()})
        text->Object().SetActive(text == &shown);
}

Routine LotteryIndicator::ToggleAnimation() {
    // Each step waits for its duration first and then plays, round and round until the routine is
    // stopped. The list needs at least one step.
    for (std::size_t step = 0;; step = (step + 1) % _animationStepData.size()) {
        co_await Seconds(_animationStepData.at(step).Duration);
        _skeletonGraphic->Play(0, _animationStepData[step].AnimationName, false);
    }
}

void LotteryIndicator::ShowNewEarnedTicketsText(int64_t tickets) {
    _blockDataToggle = true;
    ShowOnly(*_collectedTicketsText);
    _newEarnedTicketsText->SetText(fmt::format("+{}", tickets));
    _newEarnedTicketsText->Object().SetActive(true);
    // A second gain within the second restarts the wait, so the earlier timer can't hide the newer
    // text.
    _newTickets.Stop();
    _newTickets = After(*this, NewTicketsTime, [this] {
        _blockDataToggle = false;
        _newEarnedTicketsText->Object().SetActive(false);
    });
}

// --- the ticket

void LotteryTicketWinningPanel::RunWinningTicketsAnimation(int64_t tickets, std::function<void()> onEnd) {
    // Ends a run still under way, with its callback. It must come before the new callback is
    // stored, or that one would run at once.
    End();
    _actionOnEnd = std::move(onEnd);
    Object().SetActive(true);
    // The last flight left the ticket at the indicator.
    _ticketTransform->SetPosition({});
    _animator->Rebind();
    _audioManager->PlayOneShot(_showAudio);
    _delay = After(*this, TicketStay, [this, tickets] { Fly(tickets); });
}

void LotteryTicketWinningPanel::Fly(int64_t tickets) {
    _audioManager->PlayOneShot(_flyAudio);
    // The target is read as the flight starts, so Init must have set the indicator by then.
    _flight = Tween::Move(*_ticketTransform, _indicator->SkeletonGraphic().Object().Position(), TicketFlight);
    _flight.OnComplete([this, tickets] {
        _indicator->ShowNewEarnedTicketsText(tickets);
        End();
    });
}

void LotteryTicketWinningPanel::End() {
    // The callback is taken out before Stop clears it and runs last, when the panel is idle again,
    // so it may start the next ticket itself.
    const auto onEnd = std::move(_actionOnEnd);
    Stop();
    if (onEnd) onEnd();
}

void LotteryTicketWinningPanel::Stop() {
    _actionOnEnd = nullptr;
    _delay.Stop();
    _flight.Stop();
    Object().SetActive(false);
}

}
