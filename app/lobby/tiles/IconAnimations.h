// How machines' icons move: while they wait to be chosen, and when they are.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/Animator.h"
#include "runtime/draw/ParticleSystem.h"

namespace App {

class SlotItem;

// The root of an animated icon: pictures, particles and an animator with "icon_idle" and "icon_click".
class MachineIconUnityAnimation : public Component {
public:
    void Init(SlotItem& machineItem);
    void UpdateState(); // idle, or still while its tile is locked
    void PlayIdleAnimation();
    void DisableAnimation();
    void PlayClickAnimation(std::string_view clientName, std::function<void()> onAnimationAtMiddle,
                            std::function<void()> onComplete);

    void SetColor(Color color); // white gives every part its own again
    void SetAlpha(float alpha);
    void Fade(float alpha, float duration, std::function<void()> onComplete = nullptr);

protected:
    void Awake() override;
    void OnEnable() override { UpdateState(); }

private:
    void InitDictionaries();

    Ref<Animator> _animator;
    std::vector<Ref<ParticleSystem>> _particlesToSetDarker;
    Asset<AnimationClip> _clickAnimationClip;
    Color _psDarkColor{0.1f, 0.1f, 0.1f, 1};

    // With the colours that they came with.
    std::vector<std::pair<Ref<Drawable>, Color>> _spriteRenderers;
    std::vector<std::pair<Ref<ParticleSystem>, Color>> _particleSystems;
    bool _hasDictionaries = false;
    Ref<SlotItem> _machineItem;
    TweenHandle _fadeTweener;
};

// For a small tile with a still picture.
class SmallMachineIconClickAnimation : public Component {
public:
    void Play(std::function<void()> onComplete);

private:
    Ref<Animator> _animator;
};

}
