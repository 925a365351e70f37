// The water gun: it glides below the picked target, shoots, and tells when the water hits.
#include "app/features/duckshooter/DuckShooterEvents.h"
#include "app/features/duckshooter/Targets.h"
#include "runtime/core/Tween.h"
#include "runtime/templates/Expose.h"

namespace App {

class GunSplashAnimator : public Component {
public:
    void Shoot() { Get<Animator>()->SetTrigger("Splash"); }
};

class GunShootController : public Component {
public:
    // The splash is moved to its row before it plays, or it would show at the row of the previous
    // shot. The hit is announced later, by the routine.
    void Shoot(bool isFrontRow, float impactDelay) {
        ChangeSplashPosition(isFrontRow);
        PlayShootAnimation();
        CallImpactReaction(impactDelay);
    }
    void CallImpactReaction(float delay) { StartRoutine(SplashInpact(delay)); }

private:
    void ChangeSplashPosition(bool isFrontRow) {
        // The front row keeps the splash's x and changes the height, while the back row sets all
        // of the local position to zero.
        const Vec3 frontRow{_splashTransform->LocalPosition().x, _splashVerticalImpact, 0};
        _splashTransform->SetLocalPosition(isFrontRow ? frontRow : Vec3{});
    }
    void PlayShootAnimation() {
        EventsManager::Instance().Publish(GlobalSoundEvents::OnShootSound);
        for (const auto& animator : _gunSplashAnimators)
            animator->Shoot();
    }
    // The only place that announces a hit. Whatever reacts to OnShoot, such as the counting of
    // picks, therefore waits for this delay.
    Routine SplashInpact(float delay) {
        co_await RealSeconds(delay);
        EventsManager::Instance().Publish(GlobalSoundEvents::OnWaterHitTargetSound);
        EventsManager::Instance().Publish(CommonGameEvents::OnShoot);
    }

    Ref<SceneObject> _splashTransform; // at its origin it hits the back row
    std::vector<Ref<GunSplashAnimator>> _gunSplashAnimators;
    float _splashVerticalImpact = 1; // its height for the front row
};

class GunPositionController : public Component {
    void Awake() override {
        // Centres the gun before the first pick and keeps the height it was placed at.
        ResetPosition();
        EventsManager::Instance().Subscribe(GlobalTargetEvents::OnSelectTarget, *this,
                                            &GunPositionController::MoveToPickPosition);
    }
    void ResetPosition() { Object().SetPosition({0, Object().Position().y, 0}); }
    void MoveToPickPosition(const Ref<BaseTargetController>& target) {
        const GunSettings& settings = *_gunSettings;
        // Glide, short wait, shot. The target's x and row are read here, at the pick, so the gun
        // heads for where the duck was then and the later call doesn't need the target any more.
        Sequence(*this)
            .Then(
                Tween::MoveX(Object(), target->Object().Position().x, settings.moveDuration).SetEase(settings.moveEase))
            .Wait(settings.delayBeforeShoot)
            .Call([this, isFrontRow = target->IsFrontRaw()] { Shoot(isFrontRow); });
    }
    // The impact delay starts with the shot, not with the pick, so it comes on top of the move and
    // the wait before shooting.
    void Shoot(bool isFrontRow) { _shootController->Shoot(isFrontRow, _gunSettings->impactTargetDelay); }

    Asset<GunSettings> _gunSettings;
    Ref<GunShootController> _shootController;
};

EXPOSE(GunSplashAnimator, Component)
ANIMATION_NEEDS(GunSplashAnimator, "", Trigger("Splash"))
EXPOSE(GunShootController, Component, _splashTransform, _gunSplashAnimators, _splashVerticalImpact)
EXPOSE(GunPositionController, Component, _gunSettings, _shootController)

}
