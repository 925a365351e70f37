// The player's coins in the top bar: they roll to each new amount.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/Animator.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

class BalancePanel : public Component {
public:
    static constexpr float BalanceFloatingCoinsAnimationDuration = 3; // seconds

    SceneObject& CoinTransform() const { return _coinImage->Object(); } // where flying coins land
    void Init(double balance);
    void UpdateCoins(double balance);
    void AnimateBalanceFloatingCoins(); // coins stream into the panel

private:
    void RollTo(double balance);

    Ref<Image> _coinImage;
    Ref<Animator> _coinAnimator, _balanceFloatingCoinsAnimator;
    Ref<Text> _text;
    double _balance = 0;
};

}
