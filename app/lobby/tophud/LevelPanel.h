// The player's level on its star, and how far it is to the next one.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/Animator.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/text/Text.h"

namespace App {

class LevelPanel : public Component {
public:
    void SetLevel(int64_t level) { _text->SetText(std::to_string(level)); }
    void UpdateXp(float fraction);

private:
    Ref<SceneObject> _progressTransform; // slides in from the left, under a mask
    Ref<Text> _text;
    Ref<Animator> _animator;
    Ref<ParticleSystem> _particleSystem;
    float _xp = 0;
};

}
