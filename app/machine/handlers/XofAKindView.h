// The banners for five and six of a kind, which lie over any machine.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/Animator.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Container.h"
#include "runtime/ui/Image.h"

namespace App {

class IAudioManager;
class SlotEngineController;

// Stays two seconds, one in fast automatic spins, or until a tap.
class XofAKindAnimation : public Component {
public:
    void Show(const Asset<Sprite>& symbol, std::function<void()> onComplete); // called as it begins to fade
    void Hide();                                                              // not before it could be read

    int Number = 5;

private:
    Ref<Animator> _animator;
    Ref<Image> _symbol;
    Asset<SoundClip> _audioClip;
    Injected<IAudioManager> _audioManager;
    Injected<SlotEngineController> _slotEngineController;

    double _showTime = 0;
    std::function<void()> _onComplete; // none unless it is showing
    TimerHandle _nextStep;
};

class XofAKindView : public Component {
public:
    // The symbol has won so many times. A number without a banner is complete at once.
    void Show(int number, const Asset<Sprite>& symbol, std::function<void()> onComplete);

private:
    std::vector<Ref<XofAKindAnimation>> _animations;
};

}
