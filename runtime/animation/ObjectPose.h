// What animations move on and below one object. They borrow it: what none of them moves any more goes back to how it
// was before.
#pragma once

#include "runtime/animation/AnimationClip.h"
#include "runtime/core/SceneObject.h"
#include "runtime/core/Tween.h"

namespace Runtime {

class ObjectPose {
public:
    // A clip, with the places that its tracks move.
    struct BoundClip {
        Asset<const AnimationClip> clip;
        std::vector<int> places; // -1 where the object is missing
    };
    BoundClip Bind(SceneObject& root, Asset<const AnimationClip> clip);
    void Clear() { _places.clear(); }

    // Lays the clip over what was mixed since the last Apply.
    void Mix(const BoundClip& clip, float time, float weight);
    // Goes from one clip to another; `amount` from 0 to below 1.
    void Mix(const BoundClip& from, float fromTime, const BoundClip& to, float toTime, float amount, float weight);
    void Apply();
    void GiveBack(const SceneObject& root);

private:
    struct Place {
        Ref<SceneObject> object;
        Ref<Tinted> tinted;
        AnimatedProperty property;
        bool isMixed = false, isMoved = false, isNext = false;
        AnimatedValue value{}, original{};

        AnimatedValue Read() const;
        void Write(const AnimatedValue& value) const;
    };
    int PlaceOf(SceneObject& root, const AnimationTrack& track, std::string_view clip);
    void Mix(int place, const AnimatedValue& value, float weight);
    void Apply(bool flags);

    std::vector<Place> _places;
};

}
