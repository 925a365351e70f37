/*
 * Turns taps into picks and plays what the ducks do when they are hit, missed or left waiting. The
 * event bus carries the flow: an accepted tap publishes OnSelectTarget, which blocks all targets
 * until OnContinuePicking, and OnShoot makes a selected duck react and sink.
 * OnStopSelectingTargets then lets the ducks that were not picked show themselves one after
 * another, spaced by a delay that they share. The disturber follows the same pick events to stop
 * and restart its timer.
 */
#include "app/features/duckshooter/Targets.h"

#include "app/features/duckshooter/DuckShooterEvents.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Random.h"
#include "runtime/core/Tween.h"
#include "runtime/templates/Expose.h"

namespace App {

namespace {

constexpr double TintedTime = 2; // seconds

}

// Each target hears each event, so the reactions have to check IsSelected themselves. The pointers
// to virtual methods still reach the overrides of the derived class.
void BaseTargetController::Awake() {
    _collider = Get<Collider>();
    auto& bus = EventsManager::Instance();
    bus.Subscribe(CommonGameEvents::OnInitialGunMovementFinished, *this, &BaseTargetController::SetTargetReadyToBeShot);
    bus.Subscribe(CommonGameEvents::OnShoot, *this, &BaseTargetController::ReactOnImpact);
    bus.Subscribe(GlobalTargetEvents::OnSelectTarget, *this, &BaseTargetController::SetDisable);
    bus.Subscribe(CommonGameEvents::OnContinuePicking, *this, &BaseTargetController::SetEnabled);
    bus.Subscribe(GlobalTargetEvents::OnStopSelectingTargets, *this, &BaseTargetController::ShowMissedTargetReaction);
}

void BaseTargetController::OnPointerDown(const PointerEvent&) {
    // IsSelected rules out a second pick of the same target for good, while _isDisabled blocks it
    // only between a pick and OnContinuePicking.
    if (IsTargetReadyToBeShot && !_isDisabled && !IsSelected) Select();
}

void BaseTargetController::Select() {
    // Set before the event goes out, so that listeners already find this target selected.
    IsSelected = true;
    _collider->SetEnabled(false);
    EventsManager::Instance().Publish(GlobalTargetEvents::OnSelectTarget, this);
    EventsManager::Instance().Publish(GlobalSoundEvents::OnSelectTargetSound);
}

// --- a duck

void DuckTargetController::Awake() {
    BaseTargetController::Awake();
    // The delay is static and outlives a stage. Without this reset the missed ducks of the next
    // game would wait on top of the last game's sum.
    delayBetweenDrown = 0;
}

void DuckTargetController::Select() {
    BaseTargetController::Select();
    _animator->Select();
}

void DuckTargetController::ReactOnImpact() {
    if (!IsSelected) return;
    _animator->Impact();
    Drown();
}

void DuckTargetController::ShowMissedTargetReaction() {
    if (!IsSelected) StartRoutine(TintCorountine());
}

Routine DuckTargetController::TintCorountine() {
    // Each duck adds its share before it waits, and so gets its own time. With 0.3 between ducks
    // and 1 before the reaction, the first waits 1.3 seconds, the second 1.6 and the third 1.9.
    delayBetweenDrown += _drownSettings->delayBetweenMissedDrown;
    co_await RealSeconds(delayBetweenDrown + _drownSettings->delayBeforeShowMissedReaction);
    // Goes out with the tint, so it precedes the sinking by TintedTime and the delay that Drown
    // adds.
    EventsManager::Instance().Publish(GlobalTargetEvents::OnStartDrownMissedTarget, this);
    _animator->Tint(true);
    co_await Seconds(TintedTime);
    Drown();
}

void DuckTargetController::Drown() {
    const TargetDrownSettings& settings = *_drownSettings;
    // Hit and missed ducks sink in the same way and differ only in the delay.
    _animator->Drown(settings, IsSelected ? settings.delayBeforeSelectedDrown : settings.delayBeforeMissedDrown);
}

void DuckTargetController::ShowDisturbReaction() {
    EventsManager::Instance().Publish(GlobalSoundEvents::OnAttentionSound);
    _animator->Attention();
}

// Gives each duck its own phase of the idle cycle, so that a row does not move in step.
void TargetAnimator::SetIdleCycleOffcet() {
    _animator->SetFloat("IdleCycleOffcet", Random::Shared().Between(0, 1));
}

void TargetAnimator::Drown(const TargetDrownSettings& settings, float delay) {
    const float depth = Object().LocalPosition().y + settings.drownVerticalIndent;
    // Moves the parent, so the whole target sinks and not just the child with the animations. The
    // depth is this child's local height plus the indent: 0.5 and -3 give -2.5. The sound hangs on
    // the tween's start because the movement may be delayed.
    Tween::MoveLocalY(*Object().Parent(), depth, settings.drownDuration).SetDelay(delay).OnStart(StartDrown);
}

void TargetAnimator::StartDrown() {
    EventsManager::Instance().Publish(GlobalSoundEvents::OnStartDrownSound);
}

// While the player hesitates, one of the targets below it calls for attention now and then.
class TargetsDisturber : public Component {
    void Awake() override {
        _timeRemaining = _attentionInterval;
        for (BaseTargetController* target : Object().GetAllInChildren<BaseTargetController>())
            _disturbedTargets.push_back(target);
        auto& bus = EventsManager::Instance();
        bus.Subscribe(GlobalTargetEvents::OnSelectTarget, *this, &TargetsDisturber::StopDisturbing);
        bus.Subscribe(CommonGameEvents::OnContinuePicking, *this, &TargetsDisturber::ContinueDisturbing);
    }
    void Update() override {
        if (!_isStopped) ActivateTargetAttentionAfterTime();
    }

    void ActivateTargetAttentionAfterTime() {
        // The frame that uses up the time still returns; the call for attention comes with the
        // next one, and then the full interval begins again.
        if (_timeRemaining > 0) {
            _timeRemaining -= Time::Delta();
            return;
        }
        DisturbRandomTarget();
        _timeRemaining = _attentionInterval;
    }
    void DisturbRandomTarget() {
        // Without targets the range below would run from 0 to -1.
        if (_disturbedTargets.empty()) return;
        const auto chosen = Random::Shared().Whole(0, std::ssize(_disturbedTargets) - 1);
        _disturbedTargets[std::size_t(chosen)]->ShowDisturbReaction();
    }
    void StopDisturbing() { _isStopped = true; }
    void ContinueDisturbing() {
        _isStopped = false;
        // The player gets a full interval after each shot, not the rest of the one that the pick
        // broke off.
        _timeRemaining = _attentionInterval;
    }

    float _attentionInterval = 5;

    std::vector<Ref<BaseTargetController>> _disturbedTargets;
    float _timeRemaining = 0;
    bool _isStopped = false;
};

EXPOSE(BaseTargetController, Component, _isFrontRaw, _sortingGroup)
EXPOSE(DuckTargetController, BaseTargetController, _drownSettings, _animator)
EXPOSE(TargetAnimator, Component)
ANIMATION_NEEDS(TargetAnimator, "", Trigger("Selected"), Trigger("Impact"), Trigger("Attention"), Parameter("Tinted"),
                Parameter("IdleCycleOffcet"))
EXPOSE(TargetsDisturber, Component, _attentionInterval)

}
