/*
 * Plays the idle and click animations of machine icons, and tints or fades their parts.
 * MachineIconUnityAnimation collects its pictures and particle systems on first use, together with
 * the colours they have then, and later tints go back to these. Init names the tile whose lock
 * decides between idling and standing still, and OnEnable applies that choice again. The callbacks
 * of a click come from timers, not from the animator.
 */
#include "app/lobby/tiles/IconAnimations.h"

#include "app/lobby/tiles/SlotItem.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(MachineIconUnityAnimation, Component, _animator, _particlesToSetDarker, _clickAnimationClip, _psDarkColor)
EXPOSE(SmallMachineIconClickAnimation, Component, _animator)
OPTIONAL_REFERENCES(MachineIconUnityAnimation, _animator)

namespace {

constexpr double SmallClickSeconds = 2;

}

void MachineIconUnityAnimation::Awake() {
    // An animator set in the template takes precedence over one found here.
    if (!_animator) _animator = Get<Animator>();
}

void MachineIconUnityAnimation::Init(SlotItem& machineItem) {
    _machineItem = &machineItem;
    // While disabled it just remembers the tile; OnEnable brings the state up to date later.
    if (IsActiveAndEnabled()) UpdateState();
}

void MachineIconUnityAnimation::UpdateState() {
    // OnEnable can come before Init, when there is no tile to ask yet.
    if (_machineItem) _machineItem->IsLocked() ? DisableAnimation() : PlayIdleAnimation();
}

void MachineIconUnityAnimation::PlayIdleAnimation() {
    InitDictionaries();
    if (_animator) {
        _animator->SetEnabled(true);
        _animator->SetTrigger("icon_idle");
    }
    for (auto& [particles, own] : _particleSystems)
        particles->Play(false);
}

void MachineIconUnityAnimation::DisableAnimation() {
    InitDictionaries();
    if (_animator && _animator->IsEnabled()) {
        // Rebind comes before switching off, so the icon does not stay frozen in the middle of a
        // movement.
        _animator->Rebind();
        _animator->SetEnabled(false);
    }
    for (auto& [particles, own] : _particleSystems)
        particles->Stop(false);
}

void MachineIconUnityAnimation::PlayClickAnimation(std::string_view clientName,
                                                   std::function<void()> onAnimationAtMiddle,
                                                   std::function<void()> onComplete) {
    // Without a clip there is nothing to wait for: onComplete runs at once and onAnimationAtMiddle
    // is not called.
    if (!_clickAnimationClip) return onComplete();
    if (!_animator) {
        Log::Error("MachineIconUnityAnimation: Animator null when trying to play click anim for machine {}",
                   clientName);
        return onComplete(); // the machine opens all the same
    }
    _animator->SetEnabled(true);
    _animator->SetTrigger("icon_click");
    // This is two thirds of the way through, not half: a clip of 1.5 seconds calls back after 1
    // second.
    if (onAnimationAtMiddle) After(*this, _clickAnimationClip->length / 1.5, std::move(onAnimationAtMiddle));
    After(*this, _clickAnimationClip->length, std::move(onComplete));
}

void MachineIconUnityAnimation::SetColor(Color color) {
    InitDictionaries();
    const bool isWhite = color == Color::White();
    for (auto& [picture, own] : _spriteRenderers)
        picture->SetColor(isWhite ? own : color);
    for (auto& [particles, own] : _particleSystems) {
        const bool goesDark = std::count(_particlesToSetDarker.begin(), _particlesToSetDarker.end(), particles);
        // Systems listed in _particlesToSetDarker take _psDarkColor for any tint but white,
        // whatever the tint itself is.
        particles->SetStartColor(isWhite ? own : goesDark ? _psDarkColor : color);
    }
}

// Changes alpha and leaves the tint alone. SetColor writes whole colours, so a later call replaces
// the alpha set here.
void MachineIconUnityAnimation::SetAlpha(float alpha) {
    InitDictionaries();
    for (auto& [picture, own] : _spriteRenderers)
        picture->SetAlpha(alpha);
    for (auto& [particles, own] : _particleSystems)
        particles->SetStartColor(particles->StartColor().WithAlpha(alpha));
}

void MachineIconUnityAnimation::Fade(float alpha, float duration, std::function<void()> onComplete) {
    InitDictionaries();
    // An earlier fade would go on writing its own alpha values beside the new one.
    _fadeTweener.Stop();
    // The first picture speaks for the whole icon; one made of particles alone starts from 1.
    const float from = _spriteRenderers.empty() ? 1 : _spriteRenderers.front().first->Alpha();
    _fadeTweener = Tween::Value(*this, from, alpha, duration, [this](float now) {
                       SetAlpha(now);
                   }).OnComplete(std::move(onComplete));
    if (duration <= 0) _fadeTweener.Complete();
}

void MachineIconUnityAnimation::InitDictionaries() {
    // The flag is set on the first call, so the colours are recorded once, before any tint made
    // through this class. Parts added below the icon afterwards are not picked up.
    if (std::exchange(_hasDictionaries, true)) return;
    for (Drawable* part : Object().GetAllInChildren<Drawable>())
        if (auto* particles = dynamic_cast<ParticleSystem*>(part))
            _particleSystems.emplace_back(particles, particles->StartColor());
        else
            _spriteRenderers.emplace_back(part, part->GetColor());
}

void SmallMachineIconClickAnimation::Play(std::function<void()> onComplete) {
    _animator->SetTrigger("Click");
    After(*this, SmallClickSeconds, [this, onComplete = std::move(onComplete)] {
        // The callback comes first, while the icon is still in its clicked pose; Rebind then
        // resets it for the next click.
        onComplete();
        _animator->Rebind();
    });
}

}
