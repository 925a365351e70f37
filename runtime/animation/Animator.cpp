/*
 * Steps one state machine for each layer of the controller and blends their clips into one pose.
 * Advance moves the layers' times and takes the ways that are due, then clears the used triggers,
 * mixes the layers from the bottom up, applies the pose and at last tells the handlers. Clip calls
 * and left states are queued until then, because a handler may change the layers. IsReady makes
 * the running state on demand, so nothing may index _values or _layers before it.
 */
#include "runtime/animation/Animator.h"

#include "runtime/animation/Leaps.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

#include <fmt/format.h>

namespace Runtime {

namespace {

using Kind = AnimationController::Kind;
using Condition = AnimationController::Condition;

// Indexes are ints so that -1 can mean none, and the cast would turn that into a huge number, so a
// caller has to sort out negative ones first.
std::size_t At(int index) {
    return std::size_t(index);
}

}

// --- parameters and states

bool Animator::IsReady() const {
    if (!_controller) return false;
    if (!_layers.empty()) return true;
    for (auto& parameter : _controller->parameters)
        _values.push_back(parameter.value);
    for (auto& layer : _controller->layers) {
        _layers.emplace_back().weight = layer.weight;
        _layers.back().now.state = 0;
    }
    // Reset leaves this list alone, so clips set by ReplaceClip and their bindings outlast hiding
    // the object.
    if (_clips.empty())
        for (auto& clip : _controller->clips)
            _clips.push_back({clip, {}});
    return true;
}

void Animator::Reset() {
    if (!IsDestroying()) _pose.GiveBack(Object());
    // Emptying _layers is what makes the next IsReady fill in the start values again.
    _layers.clear();
    _values.clear();
    _usedTriggers.clear();
    _dueCalls.clear();
    _left.clear();
}

void Animator::Rebind() {
    Reset();
    // The next Advance then binds the clips again, replacements included; Reset alone keeps the
    // old bindings.
    _pose.Clear();
    _isBound = false;
}

void Animator::OnDisable() {
    if (!Object().IsActiveInHierarchy()) ReturnToDefault();
}

// One that was disabled first hears nothing more when its object is hidden, so it looks.
void Animator::Move(float seconds) {
    if (IsEnabled())
        Advance(seconds);
    else if (!Object().IsActiveInHierarchy())
        ReturnToDefault();
}

bool Animator::Sways() const {
    auto sways = [this](const Layer& layer) {
        const int index = int(&layer - _layers.data());
        const AnimationClip* clip = ClipOf(index, layer.now);
        return layer.next.state < 0 && layer.now.time > 0 && clip && clip->Sways() &&
               !Leaps(*clip, TimeIn(index, layer.now)) && !DueWay(index, 0);
    };
    return IsEnabled() && !_layers.empty() && std::ranges::all_of(_layers, sways);
}

void Animator::ReturnToDefault() {
    StopMoving();
    Reset();
}

void Animator::BindClips() {
    if (std::exchange(_isBound, true)) return;
    for (auto& clip : _clips)
        clip = _pose.Bind(Object(), clip.clip);
}

void Animator::SetParameter(std::string_view name, Kind kind, double value) {
    if (!IsReady()) return;
    int index = _controller->FindParameter(name);
    if (index >= 0 && _controller->parameters[At(index)].kind == kind)
        _values[At(index)] = value;
    else
        Log::Warning("{}: the animations have no such parameter: {}", Object().Path(), name);
}

double Animator::GetParameter(std::string_view name) const {
    // The kind isn't compared here, so GetBool on a trigger tells whether it is set and not used
    // up yet.
    int index = IsReady() ? _controller->FindParameter(name) : -1;
    return index >= 0 ? _values[At(index)] : 0;
}

double Animator::ValueOf(const AnimationController::Number& number) const {
    return number.parameter < 0 ? number.value : _values[At(number.parameter)];
}

bool Animator::FindState(std::string_view name, int& layer, int& state) const {
    if (!IsReady()) return false;
    // With three layers, AnyLayer tries 0 to 2 and a given 1 tries only 1; a number outside the
    // stack tries none and ends at the warning. On success `layer` holds the one that was found.
    int last = layer == AnyLayer ? int(_layers.size()) - 1 : layer;
    for (int i = std::max(layer, 0); i <= last && i < int(_layers.size()); ++i) {
        state = AnimationController::FindState(_controller->layers[At(i)], name);
        layer = i;
        if (state >= 0) return true;
    }
    Log::Warning("{}: the animations have no such state: {}", Object().Path(), name);
    return false;
}

void Animator::Play(std::string_view name, int layer, float normalizedTime) {
    CrossFade(name, 0, layer, normalizedTime);
}

void Animator::CrossFade(std::string_view name, float seconds, int layer, float normalizedTime) {
    int state;
    if (!FindState(name, layer, state)) return;
    // Takes the layer back from a sequence, as AdvanceLayer skips a led one and the new state
    // would stand still.
    _layers[At(layer)].isLed = false;
    Enter(layer, state, normalizedTime * LengthOf(layer, {state}), seconds);
}

void Animator::Enter(int index, int state, double time, float fade) {
    Layer& layer = _layers[At(index)];
    if (fade > 0) {
        if (layer.next.state >= 0) { // a fade under way ends at once
            Left(index, layer.now.state);
            // The state being faded in becomes the one to fade from, since a layer holds two at
            // most.
            layer.now = layer.next;
        }
        layer.next = {state, time};
        layer.fade = 0;
        layer.fadeLength = fade;
        return;
    }
    // Starting the same state over isn't leaving it, so its handlers stay quiet.
    if (layer.now.state != state) Left(index, layer.now.state);
    layer.now = {state, time};
    layer.next = {};
}

void Animator::Left(int layer, int state) {
    auto& name = _controller->layers[At(layer)].states[At(state)].name;
    if (_onLeave.find(name) != _onLeave.end()) _left.push_back(name);
}

const AnimationController::State& Animator::StateOf(int layer, const Playing& playing) const {
    return _controller->layers[At(layer)].states[At(playing.state)];
}

const AnimationClip* Animator::ClipOf(int layer, const Playing& playing) const {
    int clip = StateOf(layer, playing).clip;
    return clip < 0 ? nullptr : _clips[At(clip)].clip.get();
}

float Animator::LengthOf(int layer, const Playing& playing) const {
    const AnimationClip* clip = ClipOf(layer, playing);
    return clip ? clip->length : 0;
}

float Animator::TimeIn(int layer, const Playing& playing) const {
    const AnimationClip* clip = ClipOf(layer, playing);
    if (!clip) return 0;
    auto& state = StateOf(layer, playing);
    const double time = playing.time + ValueOf(state.offset) * clip->length;
    // Time counts upward at a negative speed too, so the clip is mirrored here: 0.5 into a 2
    // second clip shows 1.5.
    return clip->TimeIn(ValueOf(state.speed) < 0 ? clip->length - time : time);
}

std::string_view Animator::CurrentState(int layer) const {
    if (!IsReady() || layer < 0 || layer >= int(_layers.size())) return {};
    return StateOf(layer, _layers[At(layer)].now).name;
}

void Animator::SetLayerWeight(int layer, float weight) {
    if (IsReady() && layer >= 0 && layer < int(_layers.size())) _layers[At(layer)].weight = weight;
}

// --- clips

int Animator::FindClip(std::string_view name) const {
    // Matched against the controller's own clips, which run parallel to _clips, so a replaced clip
    // is still found by its first name.
    if (IsReady())
        for (std::size_t i = 0; i < _clips.size(); ++i)
            if (_controller->clips[i]->name == name) return int(i);
    return -1;
}

Asset<const AnimationClip> Animator::Clip(std::string_view name) const {
    int index = FindClip(name);
    return index < 0 ? nullptr : _clips[At(index)].clip;
}

float Animator::ClipLength(std::string_view name) const {
    auto clip = Clip(name);
    return clip ? clip->length : 0;
}

bool Animator::ReplaceClip(std::string_view name, Asset<const AnimationClip> replacement) {
    int index = FindClip(name);
    if (index < 0) return false;
    auto& clip = _clips[At(index)];
    clip = _isBound ? _pose.Bind(Object(), std::move(replacement)) : ObjectPose::BoundClip{std::move(replacement), {}};
    return true;
}

// --- a frame

void Animator::Advance(float seconds) {
    World::CallScope scope; // what is called may destroy this
    if (!IsReady()) return;
    BindClips();
    for (int layer = 0; layer < int(_layers.size()); ++layer)
        AdvanceLayer(layer, seconds * _speed);
    for (int trigger : _usedTriggers) // only now, since other layers may wait for it too
        _values[At(trigger)] = 0;
    _usedTriggers.clear();
    for (int layer = 0; layer < int(_layers.size()); ++layer)
        MixLayer(layer);
    _pose.Apply();
    Tell();
}

void Animator::AdvanceLayer(int index, float seconds) {
    Layer& layer = _layers[At(index)];
    if (layer.isLed) return;
    Pass(index, layer.now, seconds);
    if (layer.next.state >= 0) {
        Pass(index, layer.next, seconds);
        layer.fade += seconds;
        // Ways are looked at only when no fade is left, and the frame that ends a fade goes on to
        // them.
        if (layer.fade + AnimationRounding < layer.fadeLength) return;
        Left(index, layer.now.state);
        layer.now = std::exchange(layer.next, {});
    }
    const AnimationController::Way* way = DueWay(index, seconds);
    if (!way) return;
    for (const Condition& condition : way->conditions)
        if (_controller->parameters[At(condition.parameter)].kind == Kind::Trigger)
            _usedTriggers.push_back(condition.parameter);
    float late = 0; // goes on where the clip ended inside the frame
    // Must be worked out before Enter replaces layer.now. With a 1 second clip, `after` 1 and a
    // frame of 0.05 that reaches 1.03, the next state gets the remaining 0.03. A way with
    // conditions starts at 0.
    if (way->after >= 0 && way->conditions.empty())
        late = std::clamp(float(layer.now.time - way->after * LengthOf(index, layer.now)), 0.0f, seconds);
    Enter(index, way->to, 0, way->fade);
    Pass(index, way->fade > 0 ? layer.next : layer.now, late);
}

void Animator::Pass(int layer, Playing& playing, float seconds) {
    auto& state = StateOf(layer, playing);
    const float speed = float(ValueOf(state.speed));
    const double from = playing.time;
    const AnimationClip* clip = ClipOf(layer, playing);
    // With a way that waits for a part of the clip, the pace is left alone, so that time stays
    // plain seconds times speed, which Holds counts on.
    const bool isTimed = std::ranges::any_of(state.ways, [](const auto& way) { return way.after >= 0; });
    playing.time +=
        seconds * std::abs(speed) * (clip && !isTimed ? TurningPace(*clip, TimeIn(layer, playing), Object()) : 1);
    bool isSeen = layer == 0 || _layers[At(layer)].weight > 0;
    if (!clip || clip->calls.empty() || !isSeen || speed < 0) return;
    float shift = float(ValueOf(state.offset)) * clip->length;
    clip->CallsBetween(from + shift, playing.time + shift, clip->loop, [&](const AnimationClip::Call& call) {
        // The clip goes along with the pointer into its calls, since a handler may use ReplaceClip
        // before Tell has reached this one.
        _dueCalls.push_back({_clips[At(state.clip)].clip, &call});
    });
}

const AnimationController::Way* Animator::DueWay(int index, float seconds) const {
    auto& layer = _controller->layers[At(index)];
    int now = _layers[At(index)].now.state;
    auto usesTrigger = [this](const Condition& condition) {
        return _controller->parameters[At(condition.parameter)].kind == Kind::Trigger;
    };
    for (auto& way : layer.fromAny) // what holds for long must not start it over and over
        if ((way.to != now || std::ranges::any_of(way.conditions, usesTrigger)) && Holds(way, index, seconds))
            return &way;
    for (auto& way : layer.states[At(now)].ways)
        if (Holds(way, index, seconds)) return &way;
    return nullptr;
}

bool Animator::Holds(const AnimationController::Way& way, int layer, float seconds) const {
    if (way.after >= 0) {
        const Playing& now = _layers[At(layer)].now;
        const AnimationClip* clip = ClipOf(layer, now);
        float length = clip ? clip->length : 0, passed = seconds * std::abs(float(ValueOf(StateOf(layer, now).speed)));
        if (clip && clip->loop && length > 0) {
            // Counts how often the point `after` has been passed, and the way is due only in the
            // frame where the count rises. In a 2 second loop with `after` 0.5, going from 2.9 to
            // 3.1 takes it from 0 to 1; before the first pass it is -1.
            auto turns = [&](double time) { return std::floor((time + AnimationRounding) / length - way.after); };
            if (turns(now.time) < 0 || turns(now.time) == turns(now.time - passed)) return false;
        } else if (now.time + AnimationRounding < way.after * length) {
            // Without a loop a way stays open once its point is reached, so its conditions may
            // come later; without a clip the length is 0 and it is open at once.
            return false;
        }
    }
    // An empty list counts as met, so a way with only `after` goes by time alone.
    return std::ranges::all_of(way.conditions, [this](const Condition& condition) {
        double value = _values[At(condition.parameter)];
        switch (condition.test) {
        case Condition::Is:
            return value != 0;
        case Condition::IsNot:
            return value == 0;
        case Condition::Equals:
            return value == condition.value;
        case Condition::Above:
            return value > condition.value;
        case Condition::Below:
            return value < condition.value;
        }
        return false;
    });
}

void Animator::MixLayer(int index) {
    const Layer& layer = _layers[At(index)];
    // The bottom layer counts in full, whatever SetLayerWeight has set for it.
    float weight = index == 0 ? 1 : Clamp01(layer.weight);
    if (weight <= 0) return;
    static const ObjectPose::BoundClip nothing;
    auto clipOf = [&](const Playing& playing) -> const ObjectPose::BoundClip& {
        int clip = StateOf(index, playing).clip;
        return clip < 0 ? nothing : _clips[At(clip)];
    };
    // Enter sets `next` only together with a fade length above 0, so the division below holds: 0.1
    // of a 0.4 second fade mixes a quarter of the way.
    if (layer.next.state < 0)
        _pose.Mix(clipOf(layer.now), TimeIn(index, layer.now), weight);
    else
        _pose.Mix(clipOf(layer.now), TimeIn(index, layer.now), clipOf(layer.next), TimeIn(index, layer.next),
                  layer.fade / layer.fadeLength, weight);
}

// Handlers may do anything, also start another animation here.
void Animator::Tell() {
    if (_dueCalls.empty() && _left.empty()) return;
    // Taken out first, because a handler that calls Advance comes back into Tell and must find
    // only what is new; the member list may also grow while this one is walked.
    auto dueCalls = std::exchange(_dueCalls, {});
    for (const DueCall& due : dueCalls)
        due.call->On(Object());
    for (const std::string& state : std::exchange(_left, {}))
        _onLeave[state].Invoke();
    dueCalls.clear();
    // Without the check, calls that a handler has queued meanwhile would be swapped into the local
    // list and lost.
    if (_dueCalls.empty()) _dueCalls.swap(dueCalls); // whose room serves the next ones
}

// --- led by a sequence

void Animator::Lead(int state, float time, bool isJump) {
    if (!IsReady()) return;
    Layer& layer = _layers[0];
    if (!layer.isLed || layer.now.state != state) Enter(0, state, 0, 0);
    layer.isLed = true;
    // A jump or a step back moves the time first, so Pass covers no time and the calls in between
    // are left out.
    if (isJump || time < layer.now.time) layer.now.time = time;
    float speed = std::abs(float(ValueOf(StateOf(0, layer.now).speed)));
    // Pass multiplies by the speed, hence the division: from 1 to 1.5 at speed 2 hands over 0.25,
    // which becomes 0.5 again.
    if (speed > 0) Pass(0, layer.now, float(time - layer.now.time) / speed);
    // Set outright, since Pass may bend the pace and does not run at speed 0.
    layer.now.time = time;
}

void Animator::LetGo() {
    if (!_layers.empty()) _layers[0].isLed = false;
}

// --- the template check

bool Animator::Has(const AnimationNeed& need) const {
    if (!_controller) return false;
    int parameter = _controller->FindParameter(need.name);
    bool isTrigger = parameter >= 0 && _controller->parameters[At(parameter)].kind == Kind::Trigger;
    // Asks the controller alone, so a template can be checked without making any running state.
    switch (need.kind) {
    case AnimationNeed::Kind::Trigger:
        return isTrigger;
    case AnimationNeed::Kind::Parameter:
        return parameter >= 0 && !isTrigger;
    case AnimationNeed::Kind::State:
        return std::ranges::any_of(_controller->layers,
                                   [&](auto& layer) { return AnimationController::FindState(layer, need.name) >= 0; });
    case AnimationNeed::Kind::Call:
        return std::ranges::any_of(_controller->clips, [&](auto& clip) {
            return std::ranges::any_of(clip->calls, [&](auto& call) { return call.MethodName() == need.name; });
        });
    }
    return false;
}

std::vector<std::string> Animator::Problems() const {
    std::vector<std::string> problems;
    if (_controller)
        for (auto& clip : _controller->clips)
            clip->CheckOn(Object(), problems);
    return problems;
}

EXPOSE(Animator, Component, _controller, _speed, _onLeave, SetTrigger, ResetTrigger, PlayState, Rebind)

}
