// One offer of the coin store.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/Animator.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace Runtime {
class ParticleSystem;
}

namespace App {

class StoreLine : public Component {
public:
    // StoreScreen hands over finished texts, so no formatting is left to do here. The badge may be
    // null: that is the ordinary case of an offer marked neither most popular nor best value.
    void Init(std::string_view coins, std::string_view vip, std::string_view price, std::shared_ptr<Sprite> badge);

private:
    void Update() override;

    Ref<Text> _coinText, _vipText, _priceText;
    Ref<Image> _bar, _badge;
    std::shared_ptr<Sprite> _plainBackground, _badgeBackground;
    Ref<Animator> _swipeAnimator;
    Ref<ParticleSystem> _swipeParticles;
    float SwipeCooldown = 5, SwipeTimer = 0; // seconds
};

}
