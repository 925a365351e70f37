// Plays one animation on its object and what is below it, without a controller.
//
//     "AnimationPlayer": { "clip": "effects/Bounce" }          // starts whenever it is shown, unless "playOnEnable":
//     false
//
// What was moved goes back when it is stopped or hidden; at its end an animation keeps its last pose. While disabled it
// stands still.
#pragma once

#include "runtime/animation/Moving.h"
#include "runtime/animation/ObjectPose.h"
#include "runtime/templates/AnimationNeeds.h"

namespace Runtime {

class AnimationPlayer : public Component, public AnimationSource, public Moving {
public:
    void Play(); // from its start
    void Stop();
    bool IsPlaying() const { return _playing; }
    const Asset<AnimationClip>& Clip() const { return _clip; }
    double Elapsed() const { return _time; } // seconds of the clip

    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }
    void Advance(float seconds);

    bool Has(const AnimationNeed& need) const override;
    std::vector<std::string> Problems() const override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Move(float seconds) override { Advance(seconds); }
    bool Sways() const override;

    Asset<AnimationClip> _clip;
    float _speed = 1;
    bool _playOnEnable = true;

private:
    ObjectPose _pose;
    ObjectPose::BoundClip _bound;
    double _time = 0;
    bool _playing = false;
};

}
