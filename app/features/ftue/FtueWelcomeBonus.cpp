// The fairy shows a chest, the player taps it open, and the coins that the login has brought fly to the balance.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/ftue/FtueManager.h"
#include "app/features/ftue/FtueView.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/popups/Popup.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/input/Input.h"
#include "runtime/templates/Expose.h"

namespace App {

namespace {

// Shown when the manager has no server data to take the amount from.
constexpr int64_t UsualBonus = 1'000'000;
constexpr float MusicVolume = 0.25f;
// Seconds.
constexpr double IntroTime = 0.9, FirstShake = 0.833, ShakeInterval = 3.333, OpeningTime = 1.6, CoinsTime = 1,
                 ClosingDelay = 0.7;

}

// Goes through Greeting, Invitation and Opening, with ShowIndex as the one place that changes the
// index. Timers and tap watches that must not outlast an index belong to _duringIndex, the others
// to the popup itself.
class FtueWelcomeBonus : public Popup {
private:
    // The order counts: a tap adds one to the index, the chest's light is on for what comes after
    // Greeting, and the first two values pick the speech.
    enum Index { Greeting, Invitation, Opening };

    void Start() override;
    void ShowIndex(int index);
    void Greet();
    void WaitForTap();
    Routine Open();
    void Collect();
    void LogBi(std::string action) { _ftueManager->LogBi(FtueBiEventData{"tutorial.lily", std::move(action)}); }

    Ref<SceneObject> _welcomeBonusPanel, _chestLight, _chest, _coinBurst;
    Ref<FtueDialogBubble> _bubble;
    Ref<FtueHand> _hand;
    Ref<Animator> _stateAnimator, _chestAnimator, _fairyAnimator;
    Ref<ParticleSystem> _coins;
    Ref<Text> _bonusText;
    Asset<SoundClip> _introSound, _music, _shakeSound, _clickSound, _openSound;
    // Both lists need an entry for Greeting and one for Invitation, as at() throws on a shorter
    // list. Opening has no speech.
    std::vector<std::string> _defaultSpeeches, _speechKeys;
    float _watchDuration = 1, _rewardDuration = 2, _stepWaitDuration = 4;

    Injected<FtueManager> _ftueManager;
    Injected<IAudioManager> _audioManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<FloatingBalanceManager> _floatingBalance;
    int _index = Greeting;
    Owner _duringIndex;
    TimerHandle _shaking;
};
EXPOSE(FtueWelcomeBonus, Popup, _welcomeBonusPanel, _chestLight, _chest, _coinBurst, _bubble, _hand, _stateAnimator,
       _chestAnimator, _fairyAnimator, _coins, _bonusText, _introSound, _music, _shakeSound, _clickSound, _openSound,
       _defaultSpeeches, _speechKeys, _watchDuration, _rewardDuration, _stepWaitDuration)

void FtueWelcomeBonus::Start() {
    _audioManager->PlayOneShot(_introSound);
    _audioManager->PlayAudioEffectMusic(MusicVolume, _music, true);
    const auto& data = _ftueManager->ServerData();
    _bonusText->SetText(NumberExtensions::FormatWithCommas(data ? data->WelcomeBonus : UsualBonus));
    After(*this, 0, [this] { _chest->SetActive(true); });
    After(*this, IntroTime, [this] {
        LogBi("tutorial.lily.show_up");
        ShowIndex(Greeting);
    });
}

void FtueWelcomeBonus::ShowIndex(int index) {
    _index = index;
    // Drops what the former index was waiting for. Without it, a tap during Greeting would leave
    // the timer running that shows Invitation, and the popup could jump back from an open chest.
    _duringIndex.EndOwned();
    _chestLight->SetActive(index > Greeting);
    if (index == Opening) return void(StartRoutine(Open()));
    _bubble->Show(_ftueManager->TextOf(_speechKeys.at(std::size_t(index)), _defaultSpeeches.at(std::size_t(index))));
    if (index == Greeting) return Greet();
    _fairyAnimator->SetTrigger("ChestSpeech");
    _hand->Show(_chest->Position());
    WaitForTap();
}

void FtueWelcomeBonus::Greet() {
    _fairyAnimator->SetTrigger("Speech");
    _chestAnimator->SetTrigger("SetActive");
    _shaking = After(*this, FirstShake, [this] {
        auto shake = [this] { _audioManager->PlayOneShot(_shakeSound); };
        if (_index == Invitation) _shaking = Every(*this, ShakeInterval, shake, TimeKind::Game, true);
    });
    // With the default durations, taps count from one second on, and without a tap the invitation
    // comes by itself after four. The early pause keeps a tap left over from before from skipping
    // the greeting.
    After(_duringIndex, _watchDuration, [this] { WaitForTap(); });
    After(_duringIndex, _stepWaitDuration, [this] { ShowIndex(Invitation); });
    LogBi("tutorial.lily.box.show");
}

void FtueWelcomeBonus::WaitForTap() {
    auto goOn = [this] {
        _audioManager->PlayOneShot(_clickSound);
        _hand->Hide();
        // A tap leads from Greeting (0) to Invitation (1), and from there to Opening (2), which
        // sets no further tap watch.
        ShowIndex(_index + 1);
    };
    When(
        _duringIndex, [] { return Input::WentUp() || Input::TouchCount() > 0; }, goOn);
}

// With the default _rewardDuration the coins set off 1.6 + 2 = 3.6 seconds after the tap, or later
// if the balance has no view by then.
Routine FtueWelcomeBonus::Open() {
    _bubble->Hide();
    _shaking.Stop();
    _audioManager->PlayOneShot(_openSound);
    _chestAnimator->SetTrigger("Open");
    LogBi("tutorial.lily.box.click");
    co_await Seconds(OpeningTime);
    _coinBurst->SetActive(true);
    _fairyAnimator->SetTrigger("FlyStart");
    _stateAnimator->SetTrigger("Win");
    _welcomeBonusPanel->SetActive(true);
    co_await Seconds(_rewardDuration);
    // The balance's view can arrive later than this popup, so Collect is held back until there is
    // one.
    while (!_floatingBalance->View)
        co_await NextFrame();
    Collect();
    co_await Seconds(CoinsTime);
    _coins->Stop();
}

void FtueWelcomeBonus::Collect() {
    _chestLight->SetActive(false);
    auto onLanded = [this] {
        LogBi("tutorial.lily.box.collect");
        // The step is completed here when the coins have landed, not at the tap on the chest. The
        // popup stays for another 0.7 seconds.
        _ftueManager->CompleteActiveStep();
        After(*this, ClosingDelay, [this] { ClosePopup(); });
    };
    // The amount passed is the current balance and not the bonus, since the login has already
    // brought the coins.
    _floatingBalance->ShowCoins(_bonusText->Object().Position(), _balanceManager->CurrentBalance().Value())
        .WithCoinsPanel()
        .WithCallback(*this, onLanded)
        .WithLogTag("FTUE")
        .Show();
}

}
