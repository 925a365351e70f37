/*
 * Slides the experience bar to a fraction of the level and sets off the star's effects.
 */
#include "app/lobby/tophud/LevelPanel.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(LevelPanel, Component, _progressTransform, _text, _animator, _particleSystem)

namespace {

constexpr float EmptyX = -152, FillSeconds = 0.2f, FullSparkSpeed = 250;

}

void LevelPanel::UpdateXp(float fraction) {
    Tween::StopAll(*_progressTransform);
    // An empty bar lies at -152 and a full one at 0: a quarter gives 0.75 * -152 = -114.
    const Vec2 target{(1 - fraction) * EmptyX, _progressTransform->AnchoredPosition().y};
    // From zero the bar jumps, without sliding.
    if (_xp == 0)
        _progressTransform->SetAnchoredPosition(target);
    else
        Tween::MoveAnchored(*_progressTransform, target, FillSeconds);
    _xp = fraction;
    _animator->SetTrigger("LevelUp");
    _particleSystem->velocityX = ValueOrCurve{fraction * FullSparkSpeed};
}

}
