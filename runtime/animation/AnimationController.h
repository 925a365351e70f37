// Which animation an object plays when: states, each with a clip, and what leads from one to the next.
//
//     {
//       "parameters": { "open": "trigger", "IsReady": false, "Index": 0, "offset": 0.0 },
//       "states": {                                       // the first one is where it starts
//         "Idle": { "clip": "chest/Idle",                 // an animation's key, or the animation itself
//                   "offset": "offset",                   // where its cycle starts, 0 to 1: a number or a parameter
//                   "to": { "Open": "open and IsReady" } },
//         "Open": { "clip": { "move": { ... } }, "speed": 2, "then": "Idle" }   // when the clip has ended
//       },
//       "any": { "Idle": "reset" },                       // from every state
//       "layers": { "Glow": { "weight": 0, "states": { ... } } }      // more layers, each over the ones before
//     }
//
// A condition is "open", "not IsReady", "Index = 2", also with < and >, joined by "and"; a trigger is used up by it.
// Several ways to one state, or more about one: "to": { "Open": [{ "when": "open", "after": 1, "fade": 0.2 }, ...] }.
// `after` waits for that part of the clip (1: its end, of every round of a loop), `fade` goes over in as many seconds.
// A clip that stands inside a state has the state's name. A negative speed plays from the end to the start.
#pragma once

#include "runtime/animation/AnimationClip.h"

namespace Runtime {

struct AnimationController {
    enum class Kind { Trigger, Bool, Number };
    struct Parameter {
        std::string name;
        Kind kind;
        double value = 0;
    };
    struct Condition {
        enum Test { Is, IsNot, Equals, Above, Below };
        int parameter;
        Test test;
        double value = 0;
    };
    struct Way {
        int to;
        std::vector<Condition> conditions;
        float after = -1; // of the clip; below 0: at any time
        float fade = 0;
    };
    // A fixed number, or what a parameter says.
    struct Number {
        double value;
        int parameter = -1;
    };
    struct State {
        std::string name;
        int clip = -1;
        Number speed{1}, offset{0};
        std::vector<Way> ways;
    };
    struct Layer {
        std::string name;
        float weight = 1;
        std::vector<State> states;
        std::vector<Way> fromAny;
    };

    std::vector<Parameter> parameters;
    std::vector<Layer> layers; // one at least, each with a state
    std::vector<Asset<const AnimationClip>> clips;

    int FindParameter(std::string_view name) const; // -1 when there is none
    static int FindState(const Layer& layer, std::string_view name);

    static Asset<AnimationController> Read(JsonView json, JsonReader& reader);
};

template <>
struct AssetType<AnimationController> {
    static constexpr std::string_view Name = "controller";
    static constexpr bool Threaded = false; // it loads the clips that it names
    static Asset<AnimationController> Read(std::string_view key, std::span<const std::byte> bytes);
};

}
