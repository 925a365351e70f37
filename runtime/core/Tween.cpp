/*
 * Moves values over time, a little each frame, and runs callbacks on the way. The functions in
 * Tween build a state and give it to the frame system, which attaches it to an owner, lists it and
 * advances its time. The state turns that time into turns and an eased fraction, and its derived
 * class writes the value. A sequence is such a state too, but its value is a time, which it passes
 * on to its steps; the frame system then leaves those steps alone. Ending a state only marks it,
 * and the list drops it at the next frame step.
 */
#include "runtime/core/Tween.h"

#include "runtime/core/Component.h"
#include "runtime/core/World.h"

#include <algorithm>
#include <cmath>

namespace Runtime {

// One tween, from its creation until it is over. What it moves is up to the derived classes.
struct TweenState : OwnedLink {
    virtual void Begin() = 0;        // takes the start value
    virtual void Apply(float t) = 0; // eased; 0 is the start, 1 the end
    virtual bool CanMove() const { return true; }
    // Derived classes widen this to what they move, so StopAll finds a tween by its owner or by
    // its target.
    virtual bool Moves(const Owner& target) const { return GetOwner() == &target; }
    virtual void NextTurn() {}
    virtual void OnEnd() noexcept {}
    virtual Ease NaturalEase() const { return DefaultEase; }

    // To a time since its start, delay included, with the callbacks on the way.
    void MoveTo(double to);
    // The same without callbacks, backwards too.
    void Show(double at);
    void End() noexcept;
    // An endless tween (loops below 0) counts as one turn, which gives it a finite place in a
    // sequence. With delay 0.5, duration 1 and loops 3 the length is 3.5.
    double Length() const { return delay + duration * std::max(loops, 1); }
    bool IsOver() const { return ended || completed; }

    Easing easing;
    double delay = 0, duration = 0, time = 0;
    int loops = 1;
    // Index of the present turn, from 0. It is counted apart from the time so that MoveTo can
    // finish each turn that a long frame skips.
    int64_t turn = 0;
    bool backAndForth = false, relative = false, realTime = false, paused = false;
    // begun is never taken back, so the start value is read once even if a sequence replays the
    // tween. Show can take back completed; ended is final.
    bool begun = false, completed = false, ended = false, isStep = false; // isStep: a sequence moves it
    int64_t createdIn = Time::FrameCount();
    std::function<void()> onStart, onUpdate, onComplete;
    // Weak, so that waiting does not keep a routine alive.
    std::vector<std::weak_ptr<RoutineState>> waiters;

private:
    void ApplyAt(double turns);
    void Call(Owner* owner, std::string_view what, const std::function<void()>& action) const {
        if (action) Guarded(owner, what, action);
    }
    void WakeWaiters() noexcept;
    void OnOwnerEnded() noexcept override { End(); }
};

// Any callback in here may stop the tween, which is why ended is tested again after each step that
// can run one.
void TweenState::MoveTo(double to) {
    time = to;
    if (ended || time < delay) return;
    if (!begun) {
        begun = true;
        // What it moves may have gone during the delay. The tween then ends before any callback
        // has run.
        if (!CanMove()) return End();
        Begin();
        Call(GetOwner(), "tween start", onStart);
    }
    // Without a duration all turns pass in one move: loops 3 gives 3 turns. An endless one gets 0
    // turns and stays at its start.
    double turns = duration > 0 ? (time - delay) / duration : std::max(loops, 0);
    bool isOver = loops >= 0 && turns >= loops - Time::Rounding;
    // Snaps to the whole number, so that the last value is the exact end although summed frame
    // times fall a little short or go beyond.
    if (isOver) turns = loops;
    // Each turn that is fully behind is shown at its end first. With duration 1, loops 3 and a
    // jump from 0 to 2.5, this applies the ends of turns 0 and 1, and the line after the loop
    // shows turn 2 at 0.5. At exactly 2 turns it stays at the end of turn 1 and does not yet begin
    // turn 2.
    for (; turn + 1 < turns && !ended; ++turn) {
        ApplyAt(double(turn + 1));
        NextTurn();
    }
    if (!ended) ApplyAt(turns);
    // Once per move, however many turns it passed.
    if (!ended) Call(GetOwner(), "tween update", onUpdate);
    if (!isOver || ended) return;
    completed = true;
    // Read before End, which detaches the tween from its owner.
    Owner* owner = GetOwner();
    if (isStep)
        WakeWaiters(); // the sequence may move it again
    else
        End();
    Call(owner, "tween end", onComplete);
}

// Does nothing before the tween has begun, as there is no start value to show yet. A time before
// the delay shows the start.
void TweenState::Show(double at) {
    if (ended || !begun) return;
    completed = false;
    turn = 0;
    ApplyAt(duration > 0 ? std::max(at - delay, 0.0) / duration : 0);
}

void TweenState::ApplyAt(double turns) {
    // The part of the present turn that is done: 2.25 turns with turn 2 gives 0.25.
    float t = float(std::clamp(turns - double(turn), 0.0, 1.0));
    // Odd turns run from 1 to 0. Mirroring before the easing makes the way back retrace the same
    // curve: 0.25 into turn 1 shows what turn 0 showed at 0.75.
    if (backAndForth && turn % 2 == 1) t = 1 - t;
    // A curve goes before a named ease; Default leaves the choice to the derived class.
    if (easing.curve)
        Apply(easing.curve->Evaluate(t));
    else
        Apply(Evaluate(easing.ease == Ease::Default ? NaturalEase() : easing.ease, t));
}

void TweenState::End() noexcept {
    // Ending may lead back here, through the owner or a step, so the mark is set first and the
    // rest runs once. completed stays as it was and onComplete is not called, so a stop is no
    // completion.
    if (std::exchange(ended, true)) return;
    Detach();
    OnEnd();
    WakeWaiters();
}

void TweenState::WakeWaiters() noexcept {
    // The list is taken out first, so a routine that waits again while it is woken goes into a new
    // list and does not disturb this loop.
    for (auto& waiter : std::exchange(waiters, {}))
        if (auto routine = waiter.lock()) routine->Wake();
}

// Steps by their start. A call is a step without a tween.
struct SequenceState final : TweenState {
    struct Step {
        double start;
        std::shared_ptr<TweenState> tween;
        std::function<void()> call;
        bool isDone = false;
        // Asks the tween each time, so it follows the present delay and loops. A call ends where
        // it starts.
        double End() const { return start + (tween ? tween->Length() : 0); }
    };

    void Begin() override {}
    // The value is a time, so any other default would speed up and slow down all steps together.
    Ease NaturalEase() const override { return Ease::Linear; }
    // The direction follows from the last position: the way back of a back-and-forth sequence
    // gives smaller times. An equal time counts as forward, so that steps at 0 run in the first
    // move.
    void Apply(float t) override {
        double to = double(t) * duration;
        if (to >= position)
            GoOn(to);
        else
            GoBack(to);
        position = to;
    }
    void NextTurn() override {
        if (backAndForth) return;
        // Puts all steps back to their start for the next turn. It is -1 and not 0 because a call
        // at 0 also ends at 0, and GoBack(0) would pass it over and leave it done. Going back and
        // forth needs no reset, as the steps are played backwards.
        GoBack(-1);
        position = 0;
    }
    // Wakes who waits for a single step too, since End runs for each.
    void OnEnd() noexcept override {
        for (Step& step : steps)
            if (step.tween) step.tween->End();
    }

    void GoOn(double to) {
        // Steps are in order of start, so the loop stops at the first that is still to come. A
        // step may stop the whole sequence, hence the test of ended.
        for (std::size_t i = 0; i < steps.size() && steps[i].start <= to + Time::Rounding && !ended; ++i) {
            if (steps[i].isDone) continue;
            // A step is moved once more at or after its end, so it reaches its last value, and is
            // skipped from then on. A step from 1 to 2 gets 1.5 at time 2.5 if that is the next
            // move.
            steps[i].isDone = steps[i].End() <= to + Time::Rounding;
            // The copy keeps the tween alive while its callbacks run.
            auto tween = steps[i].tween;
            if (!tween)
                Guarded(GetOwner(), "sequence call", steps[i].call);
            else if (!Guarded(tween->GetOwner(), "tween", [&] { tween->MoveTo(to - steps[i].start); }))
                tween->End();
        }
    }
    // Last step first, so that where two steps move the same thing, the earlier one writes last.
    // Calls do not run on the way back, but are marked as not done and run again in the next
    // forward turn.
    void GoBack(double to) {
        for (std::size_t i = steps.size(); i-- > 0 && steps[i].End() > to;) {
            steps[i].isDone = false;
            if (steps[i].tween) steps[i].tween->Show(to - steps[i].start);
        }
    }

    void Add(double start, std::shared_ptr<TweenState> tween, std::function<void()> call = nullptr) {
        Step step{start, std::move(tween), std::move(call)};
        // From here on the frame system no longer moves it and drops it from its list.
        if (step.tween) step.tween->isStep = true;
        lastStart = start;
        // The length is read here once for the sequence's duration, so a delay or loops set on the
        // step afterwards do not make the sequence longer.
        duration = std::max(duration, step.End());
        // upper_bound puts a step behind those with the same start, so they run in the order they
        // were added.
        auto after = std::upper_bound(steps.begin(), steps.end(), start,
                                      [](double time, const Step& other) { return time < other.start; });
        steps.insert(after, std::move(step));
    }

    std::vector<Step> steps;
    double position = 0, lastStart = 0;
};

// Moves every running tween that is not a sequence's step.
class Tweens : public FrameSystem {
public:
    Tweens() { World::Get().Join(FrameStep::Tweens, *this); }

    static TweenHandle Add(Owner& owner, std::shared_ptr<TweenState> tween, float seconds) {
        // Negative seconds count as 0, so the divisions by duration only have to test for zero.
        tween->duration = std::max(seconds, 0.0f);
        tween->AttachTo(owner);
        World::Get().System<Tweens>()._tweens.push_back(tween);
        return TweenHandle(std::move(tween));
    }

    void OnStep(FrameStep) override {
        bool anyGone = false;
        // The size is taken before the loop: tweens that a callback adds wait for the next frame.
        // Nothing is erased until the loop is over, so the reference to the present tween stays
        // valid while the list grows.
        for (std::size_t i = 0, end = _tweens.size(); i < end; ++i) {
            TweenState& tween = *_tweens[i];
            if (!tween.ended && !tween.isStep && !tween.paused) Move(tween);
            anyGone |= tween.ended || tween.isStep;
        }
        if (anyGone) std::erase_if(_tweens, [](auto& tween) { return tween->ended || tween->isStep; });
    }

    void OnWorldEnd() override {
        // The size is read anew each time, so tweens that are added while others end are ended
        // too.
        for (std::size_t i = 0; i < _tweens.size(); ++i)
            _tweens[i]->End();
    }

    template <class F>
    void StopWhere(F isMeant) noexcept {
        for (std::size_t i = 0; i < _tweens.size(); ++i)
            Stop(*_tweens[i], isMeant);
    }

private:
    static void Move(TweenState& tween) {
        // In the frame that made it, it only takes its start: even one without length ends later.
        bool isNew = tween.createdIn == Time::FrameCount();
        // MoveTo(0) would complete a tween without length at once. This also covers a sequence
        // that has no steps yet.
        if (isNew && tween.duration <= 0) return;
        double delta = isNew ? 0 : tween.realTime ? Time::RealDelta() : Time::Delta();
        if (!Guarded(tween.GetOwner(), "tween", [&] { tween.MoveTo(tween.time + delta); })) tween.End();
    }

    // A match ends the tween with all its steps. Otherwise a sequence is searched for steps that
    // match, at any depth, and itself goes on.
    template <class F>
    static void Stop(TweenState& tween, F isMeant) {
        if (isMeant(tween)) return tween.End();
        if (auto* sequence = dynamic_cast<SequenceState*>(&tween))
            for (auto& step : sequence->steps)
                if (step.tween) Stop(*step.tween, isMeant);
    }

    std::vector<std::shared_ptr<TweenState>> _tweens;
};

namespace {

// Moves one property of an object or a component, from what it is at the start to an end.
template <class Target, class V, class Get, class Set>
struct PropertyTween : TweenState {
    PropertyTween(Target& target, V end, Get get, Set set) : target(&target), to(end), get(get), set(set) {}
    bool CanMove() const override { return bool(target); }
    bool Moves(const Owner& other) const override {
        if (TweenState::Moves(other)) return true;
        // Tinted and Fillable are no Owners, so their object is found by a cast across to its
        // Owner base; a SceneObject can be compared directly.
        if constexpr (std::is_base_of_v<Owner, Target>)
            return target.Get() == &other;
        else
            return target && dynamic_cast<const Owner*>(target.Get()) == &other;
    }
    void Begin() override {
        // Read after the delay, so it starts from where the target is then. With SetRelative, a
        // start of 3 and an end of 2 end at 5.
        from = get(*target);
        if (relative) to = from + to;
    }
    void Apply(float t) override {
        // Uses the end itself at 1, as interpolation could miss it by a rounding error. If the
        // target goes away midway, the tween ends without completion.
        if (Target* moved = target.Get())
            set(*moved, t == 1 ? to : Lerp(from, to, t));
        else
            End();
    }

    Ref<Target> target;
    V from{}, to;
    // Lambdas without captures then need not take room in the tween.
    [[no_unique_address]] Get get;
    [[no_unique_address]] Set set;
};

template <class Target, class V, class Get, class Set>
TweenHandle TweenProperty(Owner& owner, Target& target, V end, float seconds, Get get, Set set) {
    return Tweens::Add(owner, std::make_shared<PropertyTween<Target, V, Get, Set>>(target, end, get, set), seconds);
}

float GetAngle(const SceneObject& object) {
    return object.LocalRotation().z;
}
void SetAngle(SceneObject& object, float degrees) {
    object.SetLocalRotation(degrees);
}
using AngleTween = PropertyTween<SceneObject, float, decltype(&GetAngle), decltype(&SetAngle)>;

struct ShortTurnTween final : AngleTween {
    ShortTurnTween(SceneObject& object, float end) : AngleTween(object, end, &GetAngle, &SetAngle) {}
    void Begin() override {
        AngleTween::Begin();
        // remainder gives the nearest way, from -180 to 180. From 350 to 10 the difference is
        // -340, which becomes 20, so it turns to 370, the same angle as 10.
        to = from + std::remainder(to - from, 360.0f);
    }
};

struct ShakeTween final : AngleTween {
    ShakeTween(SceneObject& object, float strength, int swings)
        : AngleTween(object, 0, &GetAngle, &SetAngle), strength(strength), swings(swings) {}
    void Apply(float t) override {
        // A sine that fades out linearly. With strength 10 and swings 10, t = 0.025 is the first
        // quarter swing: 10 * 0.975 * 1 = 9.75 degrees. Only the start angle is used, so
        // SetRelative changes nothing here.
        float swing = t == 1 ? 0 : strength * (1 - t) * std::sin(2 * Pi * float(swings) * t);
        if (target)
            SetAngle(*target, from + swing);
        else
            End();
    }
    Ease NaturalEase() const override { return Ease::Linear; }

    float strength;
    int swings;
};

// From one number to another, given to a function.
struct NumberTween final : TweenState {
    NumberTween(double from, double to, std::function<void(double)> apply)
        : from(from), to(to), apply(std::move(apply)) {}
    void Begin() override {
        if (relative) to += from;
    }
    void Apply(float t) override { apply(t == 1 ? to : from + (to - from) * double(t)); }

    double from, to;
    std::function<void(double)> apply;
};

template <class T>
T& As(Component& component, std::string_view what) {
    if (T* found = dynamic_cast<T*>(&component)) return *found;
    throw std::invalid_argument(component.Object().Path() + ": " + component.Class().Name() + " has no " +
                                std::string(what));
}

}

namespace Tween {

TweenHandle Move(SceneObject& object, Vec3 world, float seconds) {
    return TweenProperty(
        object, object, world, seconds, [](SceneObject& o) { return o.Position(); },
        [](SceneObject& o, Vec3 to) { o.SetPosition(to); });
}

TweenHandle MoveLocal(SceneObject& object, Vec3 local, float seconds) {
    return TweenProperty(
        object, object, local, seconds, [](SceneObject& o) { return o.LocalPosition(); },
        [](SceneObject& o, Vec3 to) { o.SetLocalPosition(to); });
}

TweenHandle MoveX(SceneObject& object, float world, float seconds) {
    return TweenProperty(
        object, object, world, seconds, [](SceneObject& o) { return o.Position().x; },
        [](SceneObject& o, float x) {
            // The other axes are read at each move, so MoveX and MoveY can run on one object at
            // the same time.
            o.SetPosition({x, o.Position().y, o.Position().z});
        });
}

TweenHandle MoveY(SceneObject& object, float world, float seconds) {
    return TweenProperty(
        object, object, world, seconds, [](SceneObject& o) { return o.Position().y; },
        [](SceneObject& o, float y) {
            o.SetPosition({o.Position().x, y, o.Position().z});
        });
}

TweenHandle MoveLocalX(SceneObject& object, float local, float seconds) {
    return TweenProperty(
        object, object, local, seconds, [](SceneObject& o) { return o.LocalPosition().x; },
        [](SceneObject& o, float x) {
            o.SetLocalPosition({x, o.LocalPosition().y, o.LocalPosition().z});
        });
}

TweenHandle MoveLocalY(SceneObject& object, float local, float seconds) {
    return TweenProperty(
        object, object, local, seconds, [](SceneObject& o) { return o.LocalPosition().y; },
        [](SceneObject& o, float y) {
            o.SetLocalPosition({o.LocalPosition().x, y, o.LocalPosition().z});
        });
}

TweenHandle MoveAnchored(SceneObject& object, Vec2 position, float seconds) {
    return TweenProperty(
        object, object, position, seconds, [](SceneObject& o) { return o.AnchoredPosition(); },
        [](SceneObject& o, Vec2 to) { o.SetAnchoredPosition(to); });
}

TweenHandle Scale(SceneObject& object, Vec3 scale, float seconds) {
    return TweenProperty(
        object, object, scale, seconds, [](SceneObject& o) { return o.LocalScale(); },
        [](SceneObject& o, Vec3 to) { o.SetLocalScale(to); });
}

TweenHandle Rotate(SceneObject& object, float degrees, float seconds) {
    return Tweens::Add(object, std::make_shared<AngleTween>(object, degrees, &GetAngle, &SetAngle), seconds);
}

TweenHandle RotateShort(SceneObject& object, float degrees, float seconds) {
    return Tweens::Add(object, std::make_shared<ShortTurnTween>(object, degrees), seconds);
}

TweenHandle ShakeRotation(SceneObject& object, float strength, float seconds, int swings) {
    return Tweens::Add(object, std::make_shared<ShakeTween>(object, strength, swings), seconds);
}

TweenHandle Tint(Component& target, Color color, float seconds) {
    return TweenProperty(
        target, As<Tinted>(target, "colour"), color, seconds, [](Tinted& t) { return t.GetColor(); },
        [](Tinted& t, Color to) { t.SetColor(to); });
}

TweenHandle Fade(Component& target, float alpha, float seconds) {
    // Only alpha is replaced in the present colour, so other changes to the colour are kept. Tint
    // writes alpha as well.
    return TweenProperty(
        target, As<Tinted>(target, "colour"), alpha, seconds, [](Tinted& t) { return t.GetColor().a; },
        [](Tinted& t, float to) { t.SetColor(t.GetColor().WithAlpha(to)); });
}

TweenHandle Fill(Component& image, float amount, float seconds) {
    return TweenProperty(
        image, As<Fillable>(image, "fill amount"), amount, seconds, [](Fillable& f) { return f.FillAmount(); },
        [](Fillable& f, float to) { f.SetFillAmount(to); });
}

TweenHandle Value(Owner& owner, float from, float to, float seconds, std::function<void(float)> apply) {
    return Number(owner, from, to, seconds, [apply = std::move(apply)](double value) { apply(float(value)); });
}

TweenHandle Number(Owner& owner, double from, double to, float seconds, std::function<void(double)> apply) {
    return Tweens::Add(owner, std::make_shared<NumberTween>(from, to, std::move(apply)), seconds);
}

void StopAll(SceneObject& object) noexcept {
    if (!World::Exists()) return;
    // Matches tweens that move or are owned by the object or one of its components, so one that it
    // owns but that moves something else stops too.
    World::Get().System<Tweens>().StopWhere([&](const TweenState& tween) {
        auto components = object.Components();
        return tween.Moves(object) ||
               std::any_of(components.begin(), components.end(), [&](auto* c) { return tween.Moves(*c); });
    });
}

void StopAll(Owner& owner) noexcept {
    if (World::Exists())
        World::Get().System<Tweens>().StopWhere([&](const TweenState& tween) { return tween.Moves(owner); });
}

}

// --- handles. One that never had a tween does nothing.

TweenHandle& TweenHandle::SetEase(Easing easing) {
    if (_state) _state->easing = std::move(easing);
    return *this;
}
TweenHandle& TweenHandle::SetDelay(float seconds) {
    if (_state) _state->delay = std::max(seconds, 0.0f);
    return *this;
}
TweenHandle& TweenHandle::SetLoops(int count, bool backAndForth) {
    if (!_state) return *this;
    _state->loops = count;
    _state->backAndForth = backAndForth;
    return *this;
}
TweenHandle& TweenHandle::SetRelative() {
    if (_state) _state->relative = true;
    return *this;
}
TweenHandle& TweenHandle::SetRealTime() {
    if (_state) _state->realTime = true;
    return *this;
}
TweenHandle& TweenHandle::OwnedBy(Owner& owner) {
    // An ended tween is already detached and must not be attached again.
    if (_state && !_state->ended) _state->AttachTo(owner);
    return *this;
}
TweenHandle& TweenHandle::OnStart(std::function<void()> action) {
    if (_state) _state->onStart = std::move(action);
    return *this;
}
TweenHandle& TweenHandle::OnUpdate(std::function<void()> action) {
    if (_state) _state->onUpdate = std::move(action);
    return *this;
}
TweenHandle& TweenHandle::OnComplete(std::function<void()> action) {
    if (_state) _state->onComplete = std::move(action);
    return *this;
}

// Also true while it waits out its delay or is paused.
bool TweenHandle::IsRunning() const {
    return _state && !_state->IsOver();
}
float TweenHandle::Duration() const {
    return _state ? float(_state->duration) : 0;
}
float TweenHandle::Elapsed() const {
    if (!_state) return 0;
    double elapsed = std::max(_state->time - _state->delay, 0.0);
    // The time can run past the end by part of a frame, so it is capped: duration 2, loops 3 and
    // 6.5 seconds give 6. An endless one has no cap.
    return float(_state->loops < 0 ? elapsed : std::min(elapsed, _state->duration * _state->loops));
}

void TweenHandle::Stop() noexcept {
    auto state = _state; // the handle may be a member of what ends here
    if (state) state->End();
}

void TweenHandle::Complete() {
    auto state = _state;
    if (!state || state->IsOver()) return;
    // An endless tween finishes its present turn: in turn 4, loops becomes 5. Length then includes
    // the delay, so a tween that has not begun also starts, with its callbacks, and completes in
    // this call.
    if (state->loops < 0) state->loops = int(state->turn) + 1;
    if (!Guarded(state->GetOwner(), "tween", [&] { state->MoveTo(state->Length()); })) state->End();
}

void TweenHandle::SetPaused(bool paused) {
    // The frame step skips it and its time stands still. A sequence does not look at this for its
    // steps.
    if (_state) _state->paused = paused;
}

bool TweenHandle::DoneWait::IsOver() const {
    return !state || state->IsOver();
}

void TweenHandle::DoneWait::WakeWhenOver(const std::shared_ptr<RoutineState>& waiter) const {
    // One that is over may never go through its waiters again, so the routine is woken at once.
    if (IsOver())
        waiter->Wake();
    else
        state->waiters.push_back(waiter);
}

// --- sequences

Sequence::Sequence(Owner& owner) : _handle(Tweens::Add(owner, std::make_shared<SequenceState>(), 0)) {}

SequenceState& Sequence::State() {
    return static_cast<SequenceState&>(*_handle._state);
}

Sequence& Sequence::Then(TweenHandle tween) {
    // The duration includes waits. After a step of 1 s and Wait(0.5), the next starts at 1.5, and
    // a Join after that starts at 1.5 too.
    return Add(State().duration, tween);
}
Sequence& Sequence::Join(TweenHandle tween) {
    return Add(State().lastStart, tween);
}
Sequence& Sequence::At(float seconds, TweenHandle tween) {
    return Add(std::max(seconds, 0.0f), tween);
}

Sequence& Sequence::Add(double start, const TweenHandle& tween) {
    // A handle without a tween adds nothing and leaves the start for the next Join unchanged.
    if (tween._state) State().Add(start, tween._state);
    return *this;
}

Sequence& Sequence::Wait(float seconds) {
    // Only the end moves. A Join after a Wait still starts with the step before the wait.
    State().duration += std::max(seconds, 0.0f);
    return *this;
}

Sequence& Sequence::Call(std::function<void()> action) {
    State().Add(State().duration, nullptr, std::move(action));
    return *this;
}

}
