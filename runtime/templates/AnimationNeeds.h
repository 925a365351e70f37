// What a component waits for from the animations that its template gives it. A view whose animation never calls back
// would wait for ever, so the template check looks for it.
//
//     ANIMATION_NEEDS(IndicatorView, "_animator", Trigger("idle"), Trigger("disabled"), State("Idle"),
//     Call("SetAnimating"))
//
// The text names the field that points to what plays the animations; "" means the one on the component's own object.
// Classes that derive from it need the same, and what they list themselves.
#pragma once

#include "runtime/core/ClassInfo.h"

#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

class SceneObject;

struct AnimationNeed {
    enum class Kind { Trigger, Parameter, State, Call }; // Parameter: a bool or a number
    Kind kind;
    std::string_view name;
};

// Implemented by what plays animations.
class AnimationSource {
public:
    virtual ~AnimationSource() = default;
    // A trigger that can be set, a state that can be played, or a method that an event of one of its clips calls.
    virtual bool Has(const AnimationNeed& need) const = 0;
    // What its animations name and its objects lack.
    virtual std::vector<std::string> Problems() const { return {}; }
};

// "#Panel/Icon IndicatorView: the animations call no \"SetAnimating\"", for all of an object tree.
std::vector<std::string> MissingAnimations(const SceneObject& root);

bool AddAnimationNeeds(const ClassInfo& type, std::string_view field, std::vector<AnimationNeed> needs);

}

#define ANIMATION_NEEDS(Class, field, ...) ANIMATION_NEEDS_IN(__COUNTER__, Class, field, __VA_ARGS__)
#define ANIMATION_NEEDS_IN(id, Class, field, ...) ANIMATION_NEEDS_IN2(id, Class, field, __VA_ARGS__)
#define ANIMATION_NEEDS_IN2(id, Class, field, ...)                                                                     \
    [[maybe_unused]] static const bool animationNeeds##id = [] {                                                       \
        using Kind = ::Runtime::AnimationNeed::Kind;                                                                   \
        struct Need {                                                                                                  \
            Kind kind;                                                                                                 \
            ::Runtime::AnimationNeed operator()(std::string_view name) const {                                         \
                return {kind, name};                                                                                   \
            }                                                                                                          \
        };                                                                                                             \
        [[maybe_unused]] constexpr Need Trigger{Kind::Trigger}, Parameter{Kind::Parameter}, State{Kind::State},        \
            Call{Kind::Call};                                                                                          \
        return ::Runtime::AddAnimationNeeds(::Runtime::ClassInfo::Mutable<Class>(), field, {__VA_ARGS__});             \
    }();
