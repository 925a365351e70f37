// A long presentation in one place: which state each animator shows when, what is called when, and marks to jump to.
//
//     "SequencePlayer": {
//       "tracks": [ { "animator": "#Wheel", "clips": [ { "start": 0, "state": "Idle", "length": 4 },
//                                                      { "start": 4, "state": "Spin" } ] } ],
//       "calls": [ { "time": 1.5, "call": "WheelScreen.PlayEntrySound" } ],
//       "markers": [ { "time": 4, "kind": "Jump" } ]
//     }
//
// It leads the animators' first layer: a clip holds until the track's next one starts. While paused (speed 0) they
// stand still, except where something else plays a state on them. Once it has ended they go on by themselves.
#pragma once

#include "runtime/animation/Animator.h"

namespace Runtime {

class SequencePlayer : public Component, public AnimationSource, public Moving {
public:
    struct Clip {
        float start = 0;
        std::string state;
        float length = 0; // 0: as its animation
        float End() const { return start + length; }
    };
    struct Track {
        Ref<Animator> animator;
        std::vector<Clip> clips; // in the order of time
    };
    struct TimedCall {
        float time = 0;
        Event<> call;
    };
    struct Marker {
        float time = 0;
        std::string kind;
    };

    void Play(); // goes on, or starts anew after its end
    void Stop(); // back to the start; the animators go on by themselves
    bool IsPlaying() const { return _playing; }
    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; } // 0 pauses
    float CurrentTime() const { return _time; }
    void SetTime(float seconds); // what lies between is not called
    float Length() const;

    const std::vector<Track>& Tracks() const { return _tracks; }
    const std::vector<Marker>& Markers() const { return _markers; } // in the order of time

    bool Has(const AnimationNeed&) const override { return false; }
    std::vector<std::string> Problems() const override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Move(float seconds) override;

    std::vector<Track> _tracks;
    std::vector<TimedCall> _calls;
    std::vector<Marker> _markers;
    float _speed = 1;
    bool _playOnEnable = true;

private:
    void Prepare();
    void MoveTo(float time);
    void LeadAnimators();
    void LetGo();

    std::vector<std::vector<int>> _states; // of the tracks' clips
    float _time = 0;
    bool _playing = false, _jumped = true;
};

}
