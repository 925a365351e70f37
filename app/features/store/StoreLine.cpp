/*
 * Fills one line of the store with its texts and an optional badge, and lets a badge shimmer at
 * intervals. Init decides by the badge whether the line is plain; Update runs its timer only while
 * the badge's object is active, and at each end of SwipeCooldown sends the animator to the
 * opposite gold state.
 */
#include "app/features/store/StoreLine.h"

#include "runtime/core/Clock.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(StoreLine, Component, _coinText, _vipText, _priceText, _bar, _badge, _plainBackground, _badgeBackground,
       _swipeAnimator, _swipeParticles, SwipeCooldown, SwipeTimer)
ANIMATION_NEEDS(StoreLine, "_swipeAnimator", Trigger("SwipeShowGold"), Trigger("SwipeHideGold"))

void StoreLine::Init(std::string_view coins, std::string_view vip, std::string_view price,
                     std::shared_ptr<Sprite> badge) {
    _coinText->SetText(coins);
    _vipText->SetText(vip);
    _priceText->SetText(price);
    _bar->SetSprite(badge ? _badgeBackground : _plainBackground);
    // Both uses of the badge as a condition have to come before the move below, which leaves the
    // pointer empty.
    _badge->Object().SetActive(badge != nullptr);
    _badge->SetSprite(std::move(badge));
}

void StoreLine::Update() {
    if (!_badge->Object().IsActive()) return;
    SwipeTimer += Time::Delta();
    if (SwipeTimer < SwipeCooldown) return;
    SwipeTimer = 0;
    const std::string_view state = _swipeAnimator->CurrentState();
    if (state == "BadgeSwipeAnimation_HideGold" || state == "BadgeSwipeIdle_HideGold")
        _swipeAnimator->SetTrigger("SwipeShowGold");
    else if (state == "BadgeSwipeAnimation_ShowGold" || state == "BadgeSwipeIdle_ShowGold")
        _swipeAnimator->SetTrigger("SwipeHideGold");
    // Plays at each swipe, even when the animator is in none of the four states and gets no
    // trigger.
    _swipeParticles->Play();
}

}
