// One celebration of a win, on the root of its template: it comes in, shows the amount, and goes.
#pragma once

#include "engine/wins/WinAnimationsConfig.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Tween.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client::Animations::Win {

using namespace Runtime;

class WinAnimationsAudioHandler;

class WinAnimation : public Component {
public:
    WinAnimationType Type = WinAnimationType::Small;
    std::string Id;

    // It ends by itself. `whenSkipped`: the player has seen enough, and only the result stays. `whenComplete`: it goes.
    void Play(int64_t amount, WinAnimationsAudioHandler& audio, std::function<void()> whenSkipped,
              std::function<void()> whenComplete);
    // Early on it only jumps to the result; after that it ends.
    void Skip();
    void End();  // unless it has
    void Hide(); // at once, without the callbacks

private:
    void ShowAmount(double amount);

    Ref<Animator> _animator;
    Ref<Text> _amountText;
    std::string _inAnimation, _idleAnimation, _outAnimation; // triggers; without the last one it just goes
    float _minPlayTime = 1;                                  // seconds before a skip ends it
    float _waitTime = 4;  // how long it stays, unless it has a sound, which then decides
    float _countTime = 0; // in which the amount counts up
    Asset<SoundClip> _winSound;

    Ref<WinAnimationsAudioHandler> _audio;
    std::function<void()> _onSkipped, _onComplete;
    int64_t _amount = 0;
    TweenHandle _count;
    TimerHandle _end, _hide;
    double _playTime = 0; // when it began
    bool _skipped = false;
};

}
