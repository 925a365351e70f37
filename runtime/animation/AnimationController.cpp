/*
 * Reads an animation controller from JSON: parameters, layers of states, the clips they play and
 * the ways between them. Names are turned into indices while reading, so whatever a name refers to
 * must be in its list by then. That sets the order: parameters come before layers, and within a
 * layer the names of all states before their contents. Clips go into one list that all layers
 * share. An unknown name fails the reading, with the place in the file kept by the nested steps.
 */
#include "runtime/animation/AnimationController.h"

#include "runtime/templates/FieldTypes.h"

#include <fmt/format.h>

namespace Runtime {

namespace {

using Controller = AnimationController;

// The first one of that name, or -1. An index stays right when the list grows, where a pointer
// into it would not.
template <class List>
int IndexOf(const List& list, std::string_view name) {
    for (std::size_t i = 0; i < list.size(); ++i)
        if (list[i].name == name) return int(i);
    return -1;
}

class ControllerReader {
public:
    ControllerReader(Controller& controller, JsonReader& reader) : _controller(controller), _reader(reader) {}

    void Read(JsonView json) {
        ExpectMembers(json, {"parameters", "states", "any", "layers"}, _reader);
        ReadParameters(json["parameters"]);
        // The file itself is the first layer, with an empty name. Its "weight" has already been
        // refused as an unknown member, so it has the full weight of 1.
        ReadLayer("", json);
        JsonReader::Step step(_reader, "layers");
        for (std::size_t i = 0; i < json["layers"].Count(); ++i) {
            std::string_view name = json["layers"].KeyAt(i);
            JsonReader::Step step(_reader, name);
            ExpectMembers(json["layers"][i], {"weight", "states", "any"}, _reader);
            ReadLayer(name, json["layers"][i]);
        }
    }

private:
    void ReadParameters(JsonView json) {
        JsonReader::Step step(_reader, "parameters");
        for (std::size_t i = 0; i < json.Count(); ++i) {
            JsonReader::Step step(_reader, json.KeyAt(i));
            Controller::Parameter& parameter = _controller.parameters.emplace_back();
            parameter.name = json.KeyAt(i);
            // The kind follows from the value given: 0 makes a number, false a bool, and both are
            // also the value to start with. A trigger has none.
            if (json[i].Text() == "trigger") {
                parameter.kind = Controller::Kind::Trigger;
            } else if (json[i].IsBool()) {
                parameter.kind = Controller::Kind::Bool;
                parameter.value = json[i].Bool();
            } else if (json[i].IsNumber()) {
                parameter.kind = Controller::Kind::Number;
                parameter.value = json[i].Number();
            } else {
                _reader.FailKind("\"trigger\", a number, true or false", json[i]);
            }
        }
    }

    void ReadLayer(std::string_view name, JsonView json) {
        // This reference stays good because no other layer is added until this one has been read.
        Controller::Layer& layer = _controller.layers.emplace_back();
        layer.name = name;
        layer.weight = float(json["weight"].Number(1));
        JsonView states = json["states"];
        if (states.Count() == 0) _reader.Fail("a layer needs states");
        // All names first, so that a state can lead to one that stands further down in the file,
        // or to itself.
        for (std::size_t i = 0; i < states.Count(); ++i)
            layer.states.emplace_back().name = states.KeyAt(i);
        {
            JsonReader::Step step(_reader, "states");
            for (std::size_t i = 0; i < states.Count(); ++i) {
                JsonReader::Step step(_reader, states.KeyAt(i));
                ReadState(layer, layer.states[i], states[i]);
            }
        }
        JsonReader::Step step(_reader, "any");
        // Read last, like the ways of a state, since these also name states of this layer.
        ReadWays(layer, layer.fromAny, json["any"]);
    }

    void ReadState(const Controller::Layer& layer, Controller::State& state, JsonView json) {
        ExpectMembers(json, {"clip", "speed", "offset", "to", "then"}, _reader);
        if (JsonView clip = json["clip"]; clip.Exists()) {
            JsonReader::Step step(_reader, "clip");
            state.clip = ReadClip(state.name, clip);
        }
        // Asked first, so that a member left out keeps the default of the state.
        if (json["speed"].Exists()) state.speed = ReadNumber(json["speed"]);
        if (json["offset"].Exists()) state.offset = ReadNumber(json["offset"]);
        ReadWays(layer, state.ways, json["to"]);
        // "then" is short for a way without conditions. It is put behind those from "to", so it is
        // the last in the list.
        if (JsonView next = json["then"]; next.Exists())
            state.ways.push_back({StateNamed(layer, next.Text()), {}, 1, 0});
    }

    // Gives the place of the clip in the controller's list. A text names an animation that is
    // loaded at once, and states that get the same asset share one entry. A clip written out in
    // place is added each time and named after its state.
    int ReadClip(const std::string& state, JsonView json) {
        auto& clips = _controller.clips;
        if (json.IsText()) {
            auto clip = Assets::LoadNow<AnimationClip>(json.Text());
            if (!clip) _reader.Fail(fmt::format("there is no animation \"{}\"", json.Text()));
            if (auto known = std::ranges::find(clips, clip); known != clips.end()) return int(known - clips.begin());
            clips.push_back(std::move(clip));
        } else {
            clips.push_back(AnimationClip::Read(state, json, _reader));
        }
        return int(clips.size()) - 1;
    }

    Controller::Number ReadNumber(JsonView json) {
        // A text stands for a parameter, whose index is kept beside a value of 0. A number is kept
        // as it is.
        if (json.IsText()) return {0, ParameterNamed(json.Text())};
        return {Values::ReadNumber(json, _reader)};
    }

    void ReadWays(const Controller::Layer& layer, std::vector<Controller::Way>& ways, JsonView json) {
        for (std::size_t i = 0; i < json.Count(); ++i) {
            JsonReader::Step step(_reader, json.KeyAt(i));
            int to = StateNamed(layer, json.KeyAt(i));
            // One way or a list of them. Several ways to the same state are alternatives, each
            // with its own conditions, and keep the order of the file.
            if (!json[i].IsArray()) {
                ways.push_back(ReadWay(to, json[i]));
                continue;
            }
            for (std::size_t j = 0; j < json[i].Count(); ++j)
                ways.push_back(ReadWay(to, json[i][j]));
        }
    }

    Controller::Way ReadWay(int to, JsonView json) {
        Controller::Way way{to, {}};
        // A bare text is short for an object with "when" alone; the rest keeps its defaults.
        if (json.IsText()) {
            way.conditions = ReadConditions(json.Text());
            return way;
        }
        ExpectMembers(json, {"when", "after", "fade"}, _reader);
        // A way with neither would have nothing to say when it is taken.
        if (!json["when"].Exists() && !json["after"].Exists()) _reader.Fail("\"when\" or \"after\" is missing");
        if (json["when"].Exists()) way.conditions = ReadConditions(json["when"].Text());
        // -1 marks that no time was given, since 0 is a time that a file can ask for.
        way.after = float(json["after"].Number(-1));
        way.fade = float(json["fade"].Number());
        return way;
    }

    // "open and not IsReady and Index > 2"
    std::vector<Controller::Condition> ReadConditions(std::string_view text) {
        std::vector<std::string_view> words;
        // Each turn first drops the spaces in front and then ends if nothing is left. The body
        // sets the end of the word, and the step cuts the word off. Where nothing is found, npos
        // is held down to the size, so the last word and trailing spaces need no case of their
        // own.
        for (std::size_t end; (text.remove_prefix(std::min(text.find_first_not_of(' '), text.size())), !text.empty());
             text.remove_prefix(end))
            words.push_back(text.substr(0, end = std::min(text.find(' '), text.size())));

        std::vector<Controller::Condition> conditions;
        std::size_t at = 0;
        // Past the last word it gives an empty one. So an empty text, or one that ends in "and",
        // goes on to look for a parameter with an empty name instead of reading beyond the list.
        auto next = [&]() -> std::string_view { return at < words.size() ? words[at++] : std::string_view(); };
        do {
            std::string_view name = next();
            bool isNot = name == "not";
            if (isNot) name = next();
            Controller::Condition condition{ParameterNamed(name),
                                            isNot ? Controller::Condition::IsNot : Controller::Condition::Is};
            // After a name comes either "and", the end or a comparison. "open and Index > 2" thus
            // makes one condition from a single word and one from three.
            if (at < words.size() && words[at] != "and") {
                // The place of a sign here is added to Equals, so both have to keep the same
                // order. For "Index > 2" the place is 1, which gives the test after Equals, with
                // the value 2.
                constexpr std::string_view tests = "=><"; // from Equals on
                std::string_view sign = next(), number = next();
                // The size is checked because find also looks for longer pieces: "=>" would be
                // found at 0 and pass for "=", as would an empty sign.
                std::size_t test = sign.size() == 1 ? tests.find(sign) : tests.npos;
                auto value = Json::Of(number).View().TryNumber();
                // "not" goes with a bare name only, so "not Index > 2" is refused.
                if (test == tests.npos || !value || isNot)
                    _reader.Fail(fmt::format("a comparison like \"{} = 2\" is wrong", name));
                condition.test = Controller::Condition::Test(Controller::Condition::Equals + int(test));
                condition.value = *value;
            }
            conditions.push_back(condition);
        } while (next() == "and");
        if (at < words.size()) _reader.Fail(fmt::format("\"{}\" is not understood", words[at - 1]));
        return conditions;
    }

    // This one and the next fail the reading instead of giving back -1, so that conditions and
    // ways only ever hold indices that exist.
    int ParameterNamed(std::string_view name) {
        int found = _controller.FindParameter(name);
        if (found < 0) _reader.Fail(fmt::format("there is no parameter \"{}\"", name));
        return found;
    }
    int StateNamed(const Controller::Layer& layer, std::string_view name) {
        int found = Controller::FindState(layer, name);
        if (found < 0) _reader.Fail(fmt::format("there is no state \"{}\"", name));
        return found;
    }

    Controller& _controller;
    JsonReader& _reader;
};

}

int AnimationController::FindParameter(std::string_view name) const {
    return IndexOf(parameters, name);
}
int AnimationController::FindState(const Layer& layer, std::string_view name) {
    return IndexOf(layer.states, name);
}

Asset<AnimationController> AnimationController::Read(JsonView json, JsonReader& reader) {
    auto controller = std::make_shared<AnimationController>();
    // The reader only lives for this line. It fills the controller through references, and all
    // that it read stays there.
    ControllerReader(*controller, reader).Read(json);
    return controller;
}

Asset<AnimationController> AssetType<AnimationController>::Read(std::string_view, std::span<const std::byte> bytes) {
    JsonReader reader;
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return AnimationController::Read(Json::Parse(text, true), reader);
}

}
