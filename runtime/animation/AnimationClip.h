// How things move over time: objects below the one that plays it, or the bones and slots of a skeleton.
//
//     {
//       "length": 1.2,                   // otherwise up to the last key
//       "loop": true,
//       "ease": "InOutSine",             // towards keys that name none
//       "move": {
//         "Panel/Lid": {                 // a path below the object that plays; "" is the object itself
//           "rotation": [[0, 0], [0.3, -40, "OutBack"], [1.2, 0]],    // [time, value, easing towards it]
//           "scale": 1.5                 // all the time
//         }
//       },
//       "calls": [[0, "PlaySound", "open"], [1.2, "SetAnimating", 0]]   // methods of components on the object
//     }
//
// "position" [x, y] (on a canvas the anchored one), "rotation" z or [x, y, z], "scale" s or [x, y], "color" "#rrggbb",
// "alpha" (of everything below, where there is a CanvasGroup), "active" true or false. Two keys at one time make a
// jump. On skeletons positions and rotations are added to the set-up pose, scales and colours multiply it; slots also
// have "picture" (the name of one of theirs, or null) and "order" (places to the front).
#pragma once

#include "runtime/assets/Assets.h"
#include "runtime/core/Ease.h"
#include "runtime/templates/Fields.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

class JsonReader;
class SceneObject;
class Tinted;

enum class AnimatedProperty { Position, Rotation, Scale, Color, Alpha, Active, Picture, Order };
constexpr bool ChangesInSteps(AnimatedProperty property) {
    return property >= AnimatedProperty::Active;
}

using AnimatedValue = std::array<float, 4>; // unused parts are 0; a rotation is z, x, y
AnimatedValue Mix(AnimatedProperty property, const AnimatedValue& from, const AnimatedValue& to, float amount);

// Frame times add up to a little less than they should: what is due this soon is due now.
inline constexpr float AnimationRounding = 1e-4f;

struct AnimationTrack {
    struct Key {
        float time = 0;
        AnimatedValue value{};
        Ease ease = Ease::Linear; // towards it
    };
    std::string target;
    AnimatedProperty property;
    std::vector<Key> keys; // one at least

    AnimatedValue At(float time) const;

    // Where its colour or alpha goes on an object; none when there is nothing, or nothing needed.
    bool NeedsTinted() const { return property == AnimatedProperty::Color || property == AnimatedProperty::Alpha; }
    Tinted* TintedOn(const SceneObject& object) const;
};

struct AnimationClip {
    struct Call {
        float time = 0;
        std::string method; // "SetAnimating" or "IndicatorView.SetAnimating"
        Argument argument;
        Component* TargetOn(const SceneObject& object) const; // none when no component has the method
        void On(SceneObject& object) const;
        std::string_view MethodName() const { return std::string_view(method).substr(method.find('.') + 1); }
    };

    std::string name;
    float length = 0;
    bool loop = false;
    std::vector<AnimationTrack> tracks;
    std::vector<Call> calls;
    std::vector<std::string> pictures; // what the values of Picture tracks count; -1 is none

    bool Sways() const { return loop && length >= 1; } // slowly, and without an end

    // Into the clip, from the time since its start. That is a `double`: loops go on for days.
    float TimeIn(double played) const { return TimeIn(played, loop); }
    float TimeIn(double played, bool repeats) const {
        if (length <= 0) return 0;
        return float(repeats ? played - length * std::floor(played / length) : std::clamp<double>(played, 0, length));
    }
    // Those from `from` up to `to`, both since its start; those at the very end once it is reached.
    template <class F>
    void CallsBetween(double from, double to, bool repeats, F action) const {
        if (calls.empty() || to <= from) return;
        repeats = repeats && length > 0;
        if (from > 0) from += AnimationRounding;
        to += AnimationRounding;
        double turn = repeats ? length * std::floor(from / length) : 0;
        do {
            for (const Call& call : calls) {
                const double time = call.time + turn;
                bool isDue = time >= from && time < to;
                if (!repeats && call.time >= length) isDue = (from < length || from == 0) && to >= length;
                if (isDue) action(call);
            }
            turn += length;
        } while (repeats && turn < to);
    }

    // What it moves or calls and the object lacks.
    void CheckOn(const SceneObject& object, std::vector<std::string>& problems) const;

    static Asset<AnimationClip> Read(std::string name, JsonView json, JsonReader& reader);
};

template <>
struct AssetType<AnimationClip> {
    static constexpr std::string_view Name = "animation";
    static constexpr bool Threaded = true;
    static Asset<AnimationClip> Read(std::string_view key, std::span<const std::byte> bytes);
};

// For the readers of animation files: every member has to be one of these.
void ExpectMembers(JsonView json, std::initializer_list<std::string_view> names, JsonReader& reader);
std::string_view LastPart(std::string_view key);

}
