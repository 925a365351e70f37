/*
 * Reads animation clips from JSON and works out what they say at a given time. Read turns each
 * entry of "move" into a track of keys and each of "calls" into a call, and derives the length
 * from both. For playing, a track's At gives the value between two keys, while TintedOn and
 * TargetOn find the component that a colour, an alpha or a call belongs to. CheckOn uses the same
 * two lookups ahead of time, so it complains about what playing would miss.
 */
#include "runtime/animation/AnimationClip.h"

#include "runtime/core/Log.h"
#include "runtime/core/SceneObject.h"
#include "runtime/core/Tween.h"
#include "runtime/core/World.h"
#include "runtime/draw/DrawScope.h"
#include "runtime/templates/FieldTypes.h"

#include <fmt/format.h>

#include <algorithm>

namespace Runtime {

namespace {

// The place of a name in this list is cast to the enum when a clip is read. A new property has to
// go into both at the same place, or names would move the wrong thing.
constexpr std::string_view properties[] = {"position", "rotation", "scale",   "color",
                                           "alpha",    "active",   "picture", "order"}; // as AnimatedProperty

float ReadFloat(JsonView json, JsonReader& reader) {
    return float(Values::ReadNumber(json, reader));
}

// Every kind of value is packed into the same four floats, so that keys and mixing need not know
// the property. Pictures also add their name to the clip.
AnimatedValue ReadValue(AnimatedProperty property, JsonView json, JsonReader& reader, AnimationClip& clip) {
    switch (property) {
    case AnimatedProperty::Position:
    case AnimatedProperty::Scale: {
        Vec2 value;
        ValueTraits<Vec2>::Read(&value, json, reader);
        return {value.x, value.y};
    }
    case AnimatedProperty::Rotation: {
        // A lone number turns about z. Since z is stored first, it fills the same part as in the
        // long form: [10, 20, 30] becomes 30, 10, 20.
        if (json.IsNumber()) return {ReadFloat(json, reader)};
        Vec3 value;
        ValueTraits<Vec3>::Read(&value, json, reader);
        return {value.z, value.x, value.y};
    }
    case AnimatedProperty::Color: {
        Color color;
        ValueTraits<Color>::Read(&color, json, reader);
        // "#rrggbb" has 7 characters. A longer one carries an alpha, which would otherwise be
        // dropped without a word.
        if (json.Text().size() > 7) reader.Fail("\"alpha\" moves on its own");
        return {color.r, color.g, color.b};
    }
    case AnimatedProperty::Alpha:
    case AnimatedProperty::Order:
        return {ReadFloat(json, reader)};
    case AnimatedProperty::Active:
        return {float(Values::ReadBool(json, reader))};
    case AnimatedProperty::Picture:
        if (json.IsNull()) return {-1};
        if (!json.IsText()) reader.FailKind("a picture's name or null", json);
        // The value is the place of the name in the clip's list, so the third picture read gets 2.
        // A name that comes twice is added twice.
        clip.pictures.emplace_back(json.Text());
        return {float(clip.pictures.size() - 1)};
    }
    return {};
}

void ReadKeys(AnimationTrack& track, JsonView json, Ease ease, JsonReader& reader, AnimationClip& clip) {
    // What comes first in the array tells the two forms apart: [[0, 1], [2, 3]] is a list of keys,
    // [1, 2] a single value such as a position. The single value becomes one key at time 0, which
    // At then gives for every time.
    if (!json.IsArray() || !json[0].IsArray()) {
        track.keys.push_back({0, ReadValue(track.property, json, reader, clip), ease});
        return;
    }
    for (std::size_t i = 0; i < json.Count(); ++i) {
        JsonReader::Step step(reader, i);
        JsonView key = json[i];
        if (key.Count() != 2 && key.Count() != 3) reader.FailKind("[time, value] or [time, value, easing]", key);
        AnimationTrack::Key read{ReadFloat(key[0], reader), ReadValue(track.property, key[1], reader, clip), ease};
        if (key.Count() == 3) ValueTraits<Ease>::Read(&read.ease, key[2], reader);
        // Equal times pass, as they make a jump. At relies on this order for its binary search,
        // and Read for taking the last key as the latest.
        if (read.time < 0 || (!track.keys.empty() && read.time < track.keys.back().time))
            reader.Fail("its keys are not in the order of time");
        track.keys.push_back(read);
    }
}

void ReadCalls(AnimationClip& clip, JsonView json, JsonReader& reader) {
    JsonReader::Step step(reader, "calls");
    for (std::size_t i = 0; i < json.Count(); ++i) {
        JsonReader::Step step(reader, i);
        JsonView call = json[i];
        if (!call.IsArray() || (call.Count() != 2 && call.Count() != 3) || !call[1].IsText())
            reader.FailKind("[time, \"Method\"] or [time, \"Method\", argument]", call);
        AnimationClip::Call read{ReadFloat(call[0], reader), std::string(call[1].Text()), {}};
        // Text stays text, and true or false becomes 1 or 0 as a number. Without a third member
        // the argument stays empty.
        if (call[2].IsText())
            read.argument = std::string(call[2].Text());
        else if (call.Count() == 3)
            read.argument = call[2].IsBool() ? double(call[2].Bool()) : Values::ReadNumber(call[2], reader);
        clip.calls.push_back(std::move(read));
    }
    // Stable, so calls at the same time happen in the order of the file. Read also needs the
    // latest one at the end, for the length.
    std::ranges::stable_sort(clip.calls, {}, &AnimationClip::Call::time);
}

}

AnimatedValue Mix(AnimatedProperty property, const AnimatedValue& from, const AnimatedValue& to, float amount) {
    // Nothing lies between two pictures or between on and off, so the value switches over at the
    // half: 0.49 still gives the first, 0.5 the second.
    if (ChangesInSteps(property)) return amount < 0.5f ? from : to;
    return {Lerp(from[0], to[0], amount), Lerp(from[1], to[1], amount), Lerp(from[2], to[2], amount),
            Lerp(from[3], to[3], amount)};
}

AnimatedValue AnimationTrack::At(float time) const {
    // Finds the first key later than the time, so of two keys at the same time the second one
    // counts from that moment on. The next key is thus strictly later than the last one, and the
    // division below never has a zero under it.
    auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
    // Before the first key its value already holds. This needs at least one key, which ReadKeys
    // sees to.
    if (next == keys.begin()) return next->value;
    const Key& last = next[-1];
    if (next == keys.end() || ChangesInSteps(property)) return last.value;
    // The easing is that of the key ahead. With keys 0 at 0 s and -40 at 0.3 s, the time 0.15
    // gives the share 0.5, and a linear easing makes that -20.
    return Mix(property, last.value, next->value, Evaluate(next->ease, (time - last.time) / (next->time - last.time)));
}

Tinted* AnimationTrack::TintedOn(const SceneObject& object) const {
    Tinted* found = nullptr;
    for (Component* component : object.Components()) {
        auto* tinted = NeedsTinted() ? dynamic_cast<Tinted*>(component) : nullptr;
        if (!tinted) continue;
        bool isGroup = dynamic_cast<DrawScope*>(component);
        // Alpha looks for a group, which covers all that lies below, and colour for something that
        // is not one. If there is no such component, the first tinted one of the other sort is
        // taken.
        if (isGroup == (property == AnimatedProperty::Alpha)) return tinted;
        if (!found) found = tinted;
    }
    return found;
}

Component* AnimationClip::Call::TargetOn(const SceneObject& object) const {
    auto dot = method.find('.');
    // "IndicatorView.SetAnimating" only fits a component of that class. Without a dot the type is
    // empty, and the first component that has the method gets the call.
    std::string_view type = dot == method.npos ? std::string_view() : std::string_view(method).substr(0, dot);
    for (Component* component : object.Components())
        if ((type.empty() || component->Class().Name() == type) && component->Class().Method(MethodName()))
            return component;
    return nullptr;
}

void AnimationClip::Call::On(SceneObject& object) const {
    // The target is looked up again at each call. When it is missing, that is logged and the
    // animation can go on.
    if (Component* target = TargetOn(object))
        Guarded(target, method, [&] { target->Class().Method(MethodName())->Call(*target, argument); });
    else
        Log::Error("{}: an animation calls {}, which no component there has", object.Path(), method);
}

void AnimationClip::CheckOn(const SceneObject& object, std::vector<std::string>& problems) const {
    for (const AnimationTrack& track : tracks) {
        const SceneObject* target = object.Find(track.target);
        if (!target)
            problems.push_back(fmt::format("animation {} moves \"{}\", which is not there", name, track.target));
        else if (track.NeedsTinted() && !track.TintedOn(*target))
            problems.push_back(fmt::format("animation {} tints \"{}\", which has no colour", name, track.target));
    }
    // Calls go to the object that plays, not to the targets of the tracks.
    for (const Call& call : calls)
        if (!call.TargetOn(object))
            problems.push_back(fmt::format("animation {} calls {}, which no component there has", name, call.method));
}

Asset<AnimationClip> AnimationClip::Read(std::string name, JsonView json, JsonReader& reader) {
    ExpectMembers(json, {"length", "loop", "ease", "move", "calls"}, reader);
    auto clip = std::make_shared<AnimationClip>();
    clip->name = std::move(name);
    clip->loop = json["loop"].Bool();
    // The clip's own easing has to be known before the tracks are read, because it is copied into
    // each key that names none.
    Ease ease = Ease::InOutSine;
    if (JsonView named = json["ease"]; named.Exists()) {
        JsonReader::Step step(reader, "ease");
        ValueTraits<Ease>::Read(&ease, named, reader);
    }
    JsonView targets = json["move"];
    JsonReader::Step step(reader, "move");
    for (std::size_t i = 0; i < targets.Count(); ++i) {
        JsonReader::Step step(reader, targets.KeyAt(i));
        for (std::size_t j = 0; j < targets[i].Count(); ++j) {
            JsonReader::Step step(reader, targets[i].KeyAt(j));
            auto property = std::ranges::find(properties, targets[i].KeyAt(j));
            if (property == std::end(properties)) reader.Fail("nothing of this name can be animated");
            AnimationTrack& track = clip->tracks.emplace_back();
            track.target = targets.KeyAt(i);
            track.property = AnimatedProperty(property - properties);
            ReadKeys(track, targets[i][j], ease, reader, *clip);
            // A value that holds all the time has its key at 0 and does not make the clip longer.
            clip->length = std::max(clip->length, track.keys.back().time);
        }
    }
    ReadCalls(*clip, json["calls"], reader);
    if (!clip->calls.empty()) clip->length = std::max(clip->length, clip->calls.back().time);
    // A length in the file wins, even over later keys. With the last key at 1.2 and a call at 1.5
    // the clip lasts 1.5, but with "length": 1 it lasts 1.
    clip->length = float(json["length"].Number(clip->length));
    return clip;
}

Asset<AnimationClip> AssetType<AnimationClip>::Read(std::string_view key, std::span<const std::byte> bytes) {
    JsonReader reader;
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return AnimationClip::Read(std::string(LastPart(key)), Json::Parse(text, true), reader);
}

void ExpectMembers(JsonView json, std::initializer_list<std::string_view> names, JsonReader& reader) {
    if (!json.IsObject()) reader.FailKind("an object", json);
    // Only unknown names fail, missing ones do not. So a misspelt "lop" is reported instead of
    // leaving a clip that does not loop.
    for (std::size_t i = 0; i < json.Count(); ++i)
        if (std::ranges::find(names, json.KeyAt(i)) == names.end())
            reader.Fail("unknown member \"" + std::string(json.KeyAt(i)) + "\"");
}

std::string_view LastPart(std::string_view key) {
    // Without a slash, npos + 1 wraps to 0 and the whole key is the name.
    return key.substr(key.rfind('/') + 1);
}

}
