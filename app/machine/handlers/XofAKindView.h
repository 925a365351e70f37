// The banners for five and six of a kind, which lie over any machine.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/Animator.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Container.h"

namespace App {

class IAudioManager;
class SlotEngineController;

// Stays two seconds, one in fast automatic spins, or until a tap.
class XofAKindAnimation : public Component {
public:
    void Show(std::function<void()> onComplete); // which is called as it begins to fade
    void Hide();                                 // not before it could be read

    int Number = 5;

private:
    Ref<Animator> _animator;
    Asset<SoundClip> _audioClip;
    Injected<IAudioManager> _audioManager;
    Injected<SlotEngineController> _slotEngineController;

    double _showTime = 0;
    std::function<void()> _onComplete; // none unless it is showing
    TimerHandle _nextStep;
};

class XofAKindView : public Component {
public:
    void Show(int number, std::function<void()> onComplete); // a number without a banner is complete at once

private:
    std::vector<Ref<XofAKindAnimation>> _animations;
};

}
