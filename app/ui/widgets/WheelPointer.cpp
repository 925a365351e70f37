/*
 * Turns a prize wheel and knocks its pointer aside when the turn has crossed the edge of a slice.
 */
#include "app/ui/widgets/WheelPointer.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"

namespace App {

namespace {

constexpr float KnockAngle = 24;

}

void WheelPointer::Knock(SceneObject& pointer, bool toTheLeft, const Asset<SoundClip>& tick) {
    Tween::StopAll(pointer);
    pointer.SetLocalRotation(toTheLeft ? -KnockAngle : KnockAngle);
    Tween::RotateShort(pointer, 0, ReturnTime).SetEase(Ease::OutBack);
    if (tick) EventsManager::Instance().Publish(AudioConstants::PlayAudioEvent, {tick});
}

void WheelPointer::TurnWheel(SceneObject& wheel, float degrees, float sliceAngle, SceneObject& pointer,
                             const Asset<SoundClip>& tick) {
    // The remainder takes the shorter way round: from 350 to 10 degrees, after is 370.
    const float before = wheel.LocalRotation().z, after = before + std::remainder(degrees - before, 360.0f);
    wheel.SetLocalRotation(degrees);
    // Edges lie half a slice from 0: with slices of 60, going from 29 to 31 changes the rounded
    // number from 0 to 1.
    if (std::lround(before / sliceAngle) != std::lround(after / sliceAngle)) Knock(pointer, after > before, tick);
}

}
