// What is shot at. A tap picks a target, and no other can be picked until the shot has hit.
#pragma once

#include "app/features/duckshooter/DuckShooterSettings.h"
#include "runtime/animation/Animator.h"
#include "runtime/draw/SortingGroup.h"
#include "runtime/input/Collider.h"
#include "runtime/input/PointerEvent.h"

namespace App {

class IDisturbing {
public:
    virtual ~IDisturbing() = default;
    virtual void ShowDisturbReaction() = 0;
};

// Holds the rules of picking, which are the same for all targets, and leaves the reactions to the
// derived class. It stays abstract, as it does not implement ShowDisturbReaction either.
class BaseTargetController : public Component, public PressHandler, public IDisturbing {
public:
    bool IsFrontRaw() const { return _isFrontRaw; }
    int SortingOrder() const { return _sortingGroup->Order(); }

protected:
    void Awake() override;
    void OnPointerDown(const PointerEvent&) override;

    // An override has to call this version, which sets the flag, switches the collider off and
    // publishes the pick.
    virtual void Select();
    virtual void ReactOnImpact() = 0;
    virtual void ShowMissedTargetReaction() = 0;

    // Once set, neither goes back to false: a target can be picked once, and the gun lands once.
    bool IsSelected = false, IsTargetReadyToBeShot = false;

private:
    void SetTargetReadyToBeShot() { IsTargetReadyToBeShot = true; }
    void SetDisable() { _isDisabled = true; }
    void SetEnabled() { _isDisabled = false; }

    bool _isFrontRaw = false;
    Ref<SortingGroup> _sortingGroup;

    Ref<Collider> _collider;
    // True on all targets from a pick until OnContinuePicking, the picked one included.
    bool _isDisabled = false;
};

// On the target's child that has the animations.
class TargetAnimator : public Component {
public:
    void Select() { _animator->SetTrigger("Selected"); }
    // A bool and not a trigger like the others, so the tint holds until it is taken back.
    void Tint(bool tinted) { _animator->SetBool("Tinted", tinted); }
    void Impact() { _animator->SetTrigger("Impact"); }
    void Attention() { _animator->SetTrigger("Attention"); }
    void Drown(const TargetDrownSettings& settings, float delay);

private:
    // Has to come before OnEnable, which uses the animator at once.
    void Awake() override { _animator = Get<Animator>(); }
    void OnEnable() override { SetIdleCycleOffcet(); }
    void SetIdleCycleOffcet();
    // Static, so that it can be given to the tween as a plain callback without an object.
    static void StartDrown();

    Ref<Animator> _animator;
};

class DuckTargetController : public BaseTargetController {
public:
    void ShowDisturbReaction() override;

private:
    void Awake() override;
    void Select() override;
    void ReactOnImpact() override;
    void ShowMissedTargetReaction() override;
    Routine TintCorountine();
    void Drown();

    Asset<TargetDrownSettings> _drownSettings;
    Ref<TargetAnimator> _animator;

    static inline float delayBetweenDrown = 0; // grows with each missed duck, so that they go one after the other
};

}
