// Plays an animation controller on its object and what is below it.
//
//     "Animator": { "controller": "popups/Settings", "onLeave": { "Intro": "SettingsPopup.OnIntroSeen" } }
//
// Triggers work in the call that shows the object. Hiding it puts everything back: states, parameters, and what the
// animations have moved. A disabled one stands still as it is. Events of clips call methods of the object's components.
// Without a controller, or without the parameter or state, calls do nothing (the latter is logged).
#pragma once

#include "runtime/animation/AnimationController.h"
#include "runtime/animation/Moving.h"
#include "runtime/animation/ObjectPose.h"
#include "runtime/templates/AnimationNeeds.h"
#include "runtime/templates/Event.h"

namespace Runtime {

class Animator : public Component, public AnimationSource, public Moving {
public:
    const Asset<AnimationController>& Controller() const { return _controller; }

    void SetTrigger(std::string_view name) { SetParameter(name, AnimationController::Kind::Trigger, 1); }
    void ResetTrigger(std::string_view name) { SetParameter(name, AnimationController::Kind::Trigger, 0); }
    void SetBool(std::string_view name, bool on) { SetParameter(name, AnimationController::Kind::Bool, on); }
    void SetInt(std::string_view name, int value) { SetParameter(name, AnimationController::Kind::Number, value); }
    void SetFloat(std::string_view name, float value) { SetParameter(name, AnimationController::Kind::Number, value); }
    bool GetBool(std::string_view name) const { return GetParameter(name) != 0; }

    static constexpr int AnyLayer = -1; // the first one that has the state
    // At once, from a part of its clip (0 start, 1 end). What it looks like is seen in the frame's step, or after
    // Advance(0).
    void Play(std::string_view state, int layer = AnyLayer, float normalizedTime = 0);
    void PlayState(std::string_view state) { Play(state); } // for templates
    void CrossFade(std::string_view state, float seconds, int layer = AnyLayer, float normalizedTime = 0);
    void Advance(float seconds);
    // All back to the start; looks for the objects anew.
    void Rebind();

    // During a fade still the one that it comes from.
    std::string_view CurrentState(int layer = 0) const;
    bool IsCurrentState(std::string_view name, int layer = 0) const { return CurrentState(layer) == name; }

    void SetLayerWeight(int layer, float weight);
    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }

    Asset<const AnimationClip> Clip(std::string_view name) const; // none when missing
    float ClipLength(std::string_view name) const;                // seconds; 0 when missing
    // Everywhere in this animator; false when there is no clip of that name.
    bool ReplaceClip(std::string_view name, Asset<const AnimationClip> replacement);

    bool Has(const AnimationNeed& need) const override;
    std::vector<std::string> Problems() const override;

protected:
    void OnEnable() override { StartMoving(Objects); }
    void OnDisable() override;
    void OnDestroy() override { StopMoving(); }
    void Move(float seconds) override;
    bool Sways() const override;

    Asset<AnimationController> _controller;
    float _speed = 1;
    OrderedMap<std::string, Event<>> _onLeave; // by the state that was left for another one

private:
    friend class SequencePlayer;
    struct Playing {
        int state = -1;
        double time = 0; // since its start, at its speed
    };
    struct Layer {
        Playing now, next;
        float fade = 0, fadeLength = 0, weight = 1;
        bool isLed = false; // by a sequence
    };
    struct DueCall {
        Asset<const AnimationClip> clip;
        const AnimationClip::Call* call;
    };

    bool IsReady() const; // with a controller; makes its state when there is none
    int FindClip(std::string_view name) const;
    void Reset();
    void ReturnToDefault();
    void BindClips();
    void SetParameter(std::string_view name, AnimationController::Kind kind, double value);
    double GetParameter(std::string_view name) const;
    double ValueOf(const AnimationController::Number& number) const;
    bool FindState(std::string_view name, int& layer, int& state) const;

    const AnimationController::State& StateOf(int layer, const Playing& playing) const;
    const AnimationClip* ClipOf(int layer, const Playing& playing) const;
    float LengthOf(int layer, const Playing& playing) const;
    float TimeIn(int layer, const Playing& playing) const;
    void AdvanceLayer(int layer, float seconds);
    void Pass(int layer, Playing& playing, float seconds);
    const AnimationController::Way* DueWay(int layer, float seconds) const;
    bool Holds(const AnimationController::Way& way, int layer, float seconds) const;
    void Enter(int layer, int state, double time, float fade);
    void Left(int layer, int state);
    void MixLayer(int layer);
    void Tell();
    // By a sequence: shows the state at that time, with the calls since the last time shown.
    void Lead(int state, float time, bool isJump);
    void LetGo();

    mutable std::vector<double> _values;
    mutable std::vector<Layer> _layers;
    std::vector<int> _usedTriggers;
    std::vector<DueCall> _dueCalls;
    std::vector<std::string> _left;

    ObjectPose _pose;
    mutable std::vector<ObjectPose::BoundClip> _clips; // the controller's, or what replaces them
    bool _isBound = false;
};

}
