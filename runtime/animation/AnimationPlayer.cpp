/*
 * Runs a single clip by adding each step's seconds to a clock, posing the object for that time and
 * then making the clip's calls that the step went past. Starting only resets the clock, and the
 * pose follows with the next step.
 */
#include "runtime/animation/AnimationPlayer.h"

#include "runtime/animation/Leaps.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

void AnimationPlayer::Play() {
    _time = 0;
    _playing = _clip != nullptr;
}

void AnimationPlayer::Stop() {
    _playing = false;
    if (!IsDestroying()) _pose.GiveBack(Object());
}

void AnimationPlayer::OnEnable() {
    StartMoving(Objects);
    if (_playOnEnable && !_playing) Play();
}

void AnimationPlayer::OnDisable() {
    StopMoving();
    // Disabled while its object is still active, it keeps _playing and the time, so OnEnable goes
    // on from there instead of starting over.
    if (!Object().IsActiveInHierarchy()) Stop();
}

bool AnimationPlayer::Sways() const {
    return _playing && _time > 0 && _clip && _clip->Sways() && !Leaps(*_clip, _clip->TimeIn(_time));
}

void AnimationPlayer::Advance(float seconds) {
    World::CallScope scope; // what is called may destroy this
    if (!_playing) return;
    if (_bound.clip != _clip) _bound = _pose.Bind(Object(), _clip);
    Asset<const AnimationClip> clip = _bound.clip; // a call may start another one
    const double from = _time;
    _time += seconds * _speed * TurningPace(*clip, clip->TimeIn(_time), Object());
    _pose.Mix(_bound, clip->TimeIn(_time), 1);
    // The last pose is mixed before this, so a clip without a loop ends standing on it.
    _playing = clip->loop || _time < clip->length;
    _pose.Apply();
    clip->CallsBetween(from, _time, clip->loop, [&](const AnimationClip::Call& call) { call.On(Object()); });
}

bool AnimationPlayer::Has(const AnimationNeed& need) const {
    return _clip && need.kind == AnimationNeed::Kind::Call &&
           std::ranges::any_of(_clip->calls, [&](auto& call) { return call.MethodName() == need.name; });
}

std::vector<std::string> AnimationPlayer::Problems() const {
    std::vector<std::string> problems;
    if (_clip) _clip->CheckOn(Object(), problems);
    return problems;
}

EXPOSE(AnimationPlayer, Component, _clip, _speed, _playOnEnable, Play, Stop)

}
