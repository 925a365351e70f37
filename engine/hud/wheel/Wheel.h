// The disc of the bonus wheel. The texts below it are its wedges, in their order: wedge i lies under the pointer when
// the disc is turned by i wedges. WheelManager says when it starts and where it stops.
#pragma once

#include "engine/core/definition/BonusGameDefinitions.h"
#include "engine/reels/TurboSpeed.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

enum class WheelState { IDLE, STARTING, SPINNING, PREP_DECELERATION, DECELERATING };

class Wheel : public Component {
public:
    void Initialize(const SDF::WheelGameDefinition& definition);

    void Spin();
    void CalculatePrizeAngle(int prizeIndex); // from 1; it spins on until it is time to slow down
    void DecelerateWheel(float seconds);
    WheelState GetState() const { return wheelState; }

    void AnimateSpin(int spinNumber);
    float AnimateBonus(); // seconds that it takes

protected:
    void Awake() override;
    void OnEnable() override;
    void Update() override;

private:
    Routine SpeedUp();
    Routine SlowDown(float seconds);
    Routine Turn(float degrees, float seconds, Easing easing); // forwards
    void TurnBy(float degrees);
    float Direction() const { return spin_clockwise ? -1 : 1; }

    float spinSpeed = 50; // degrees a second
    bool spin_clockwise = true;
    float windbackDegrees = 20, windbackDuration = 1;
    float accelerationDegrees = 40, accelerationDuration = 0.5f;
    float decelerationDegrees = 500; // at least
    Easing easeStyleWindback = Ease::Linear, easeStyleAcceleration = Ease::InQuart,
           easeStyleDeceleration = Ease::OutQuad;
    Ref<Skeleton> _bonusAnimation, _spinAnimation;
    std::string _bonusAnimationName;
    std::vector<std::string> _spinAnimationNames; // of the first spin, the second...

    std::vector<Ref<Text>> wheelTextValues;
    TurboSpeed turboSpeed;
    float degreesToPrize = 0;
    WheelState wheelState = WheelState::IDLE;
};

}
