/*
 * Runs one celebration from its entrance to its exit. Play starts the count, the animation, the
 * sound and a timer; the timer or Skip leads to End, which reports completion. As long as
 * _onComplete is set the celebration is running, and Skip and End do nothing without it.
 */
#include "engine/wins/WinAnimation.h"

#include "engine/wins/WinAnimationsAudioHandler.h"
#include "runtime/data/Format.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client::Animations::Win {

EXPOSE(WinAnimation, Component, Type, Id, _animator, _amountText, _inAnimation, _idleAnimation, _outAnimation,
       _minPlayTime, _waitTime, _countTime, _winSound)

namespace {

constexpr double OutAnimationSeconds = 7; // at most

}

void WinAnimation::Play(int64_t amount, WinAnimationsAudioHandler& audio, std::function<void()> whenSkipped,
                        std::function<void()> whenComplete) {
    // Stops timers and callbacks left from an earlier run, which could otherwise end or hide the
    // new one.
    Hide();
    _playTime = Time::Now();
    _skipped = false;
    _audio = &audio;
    _onSkipped = std::move(whenSkipped);
    _onComplete = std::move(whenComplete);
    _amount = amount;
    Object().SetActive(true);
    ShowAmount(_countTime > 0 ? 0 : double(amount));
    if (_countTime > 0)
        _count = Tween::Number(*this, 0, double(amount), _countTime, [this](double shown) { ShowAmount(shown); });
    if (_animator) _animator->SetTrigger(_inAnimation);
    _end = After(*this, _winSound ? _winSound->Length() : _waitTime, [this] { End(); });
    if (_winSound) audio.Play(_winSound);
}

void WinAnimation::ShowAmount(double amount) {
    if (_amountText) _amountText->SetText(FormatNumber(int64_t(amount), "N0"));
}

void WinAnimation::Skip() {
    if (!_onComplete) return; // it has ended
    _count.Stop();
    ShowAmount(double(_amount));
    // With a minimum of 1 second, a skip at 0.4 jumps to the result and a second one at 0.6 ends
    // it; a first skip at 1.2 ends it at once.
    if (Time::Now() - _playTime + Time::Rounding >= _minPlayTime || _skipped) return End();
    _skipped = true;
    if (_animator) {
        _animator->Rebind();
        _animator->SetTrigger(_idleAnimation);
    }
    if (_onSkipped) _onSkipped();
}

void WinAnimation::End() {
    if (!_onComplete) return;
    _count.Stop();
    ShowAmount(double(_amount));
    if (_winSound && _audio) _audio->Stop(_winSound);
    _end.Stop();
    if (_animator && !_outAnimation.empty()) {
        _animator->SetTrigger(_outAnimation);
        _hide = After(*this, OutAnimationSeconds, [this] { Hide(); });
    } else {
        Object().SetActive(false);
    }
    // Comes last and empties the member before the call, since the callback may start Play again
    // and set a new one.
    std::exchange(_onComplete, nullptr)();
}

void WinAnimation::Hide() {
    _onComplete = _onSkipped = nullptr;
    _count.Stop();
    _end.Stop();
    _hide.Stop();
    Object().SetActive(false); // its animations are back at their start
}

}
