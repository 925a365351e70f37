// One of the two wheels: it winds up, runs, slows down, and comes to rest on the slice that the server chose. Its
// slices count clockwise from the one under the pointer.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"
#include "runtime/core/Ease.h"
#include "runtime/sound/SoundClip.h"

namespace App {

class NewWheelManager : public Component {
public:
    void PopulateData(const std::vector<double>& prizes);
    bool HasSlice(int64_t slice) const { return slice >= 0 && slice < AmountOfSections; }
    void StartSpin(int64_t winningSlice, bool randomEnding);
    void EmergancyStop(); // on the result, at once, and nobody is told

private:
    void Awake() override;
    Routine Spin();
    void Turn(float degrees); // in its own direction
    float WayToResult() const;
    float SliceAngle() const { return 360.0f / float(AmountOfSections); }

    Curve accelerationCurve, decelerationCurve; // the part of the full speed, over the time and over the way
    bool flip = false;                          // it turns clockwise, and does not report its end
    int AmountOfSections = 0;
    Ref<SceneObject> wedge; // the pointer, which each slice's edge knocks aside
    Asset<SoundClip> tickSound;
    float AcclerationTime = 0, SpinTime = 0, Speed = 0;

    float resultAngle = 0;
    bool pullBackEnding = false; // it runs on into the next slice first
    RoutineHandle _spin;
};

}
