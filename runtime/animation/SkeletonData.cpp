/*
 * Turns the JSON of a skeleton into a SkeletonData. First the file's own values are laid over the
 * source of the skeleton that it uses, if it names one, and then a single reader goes through
 * bones, slots and animations. That order matters: slots look up bones by name, animations look up
 * both, and what they keep is the index into the lists as they stand. Names that cannot be found
 * are reported through one JsonReader, which is also told of each step down into the file.
 */
#include "runtime/animation/SkeletonData.h"

#include "runtime/templates/FieldTypes.h"

#include <fmt/format.h>

namespace Runtime {

namespace {

template <class T>
void ReadMember(T& value, JsonView json, std::string_view key, JsonReader& reader) {
    // A missing member and a null both leave the value as it is. So a default set before the call
    // survives, and several calls on one value let the last source that has it win.
    if (!json[key].Exists() || json[key].IsNull()) return;
    JsonReader::Step step(reader, key);
    ValueTraits<T>::Read(&value, json[key], reader);
}

// The index of the first match, or -1. Callers test for below zero, and of two equal names the
// later one is never found.
template <class List>
int IndexOf(const List& list, std::string_view name) {
    for (std::size_t i = 0; i < list.size(); ++i)
        if (list[i].name == name) return int(i);
    return -1;
}

// What stands in `changes` replaces what stands in `base`, down to single values.
Json Changed(JsonView base, JsonView changes) {
    // Two objects are merged member by member; anything else, lists included, is replaced whole.
    // {"a": {"x": 1, "y": 2}} changed by {"a": {"x": 5}} gives {"a": {"x": 5, "y": 2}}. A null
    // also replaces, and ReadMember then takes that member as not given.
    if (!base.IsObject() || !changes.IsObject()) return Json(changes);
    Json changed(base);
    for (std::size_t i = 0; i < changes.Count(); ++i)
        changed.Set(changes.KeyAt(i), Changed(base[changes.KeyAt(i)], changes[i]));
    return changed;
}

// Scales first, then turns, then moves. The first two numbers are where the x axis goes, the next
// two where the y axis goes: 90 degrees with scale {2, 1} gives 0, 2, -1, 0, apart from rounding.
Affine Place(Vec2 position, float rotation, Vec2 scale) {
    float c = std::cos(Radians(rotation)), s = std::sin(Radians(rotation));
    return {c * scale.x, s * scale.x, -s * scale.y, c * scale.y, position.x, position.y};
}

class SkeletonReader {
public:
    SkeletonReader(SkeletonData& data, JsonReader& reader) : _data(data), _reader(reader) {}

    void Read(JsonView json) {
        ExpectMembers(json, {"use", "size", "mix", "bones", "slots", "animations"}, _reader);
        Vec2 size;
        ReadMember(size, json, "size", _reader);
        _data.width = size.x;
        _data.height = size.y;
        ReadMember(_data.mix, json, "mix", _reader);
        // The root has to be bone 0 before others are read: bones without "in" look it up by name,
        // and slots without a bone fall back to index 0. Its parent stays -1.
        _data.bones.emplace_back().name = "root";
        ForEach(json, "bones", [this](std::string_view name, JsonView bone) { ReadBone(name, bone); });
        ForEach(json, "slots", [this](std::string_view name, JsonView slot) { ReadSlot(name, slot); });
        ForEach(json, "animations", [this](std::string_view name, JsonView clip) { ReadAnimation(name, clip); });
    }

private:
    template <class F>
    void ForEach(JsonView json, std::string_view key, F read) {
        JsonReader::Step step(_reader, key);
        for (std::size_t i = 0; i < json[key].Count(); ++i) {
            JsonReader::Step step(_reader, json[key].KeyAt(i));
            read(json[key].KeyAt(i), json[key][i]);
        }
    }

    // Finds just the bones read so far. A bone can therefore hang neither on itself nor on a later
    // one, which keeps parents first in the list and rules out circles.
    int BoneNamed(std::string_view name) {
        int bone = IndexOf(_data.bones, name);
        if (bone < 0) _reader.Fail(fmt::format("there is no bone \"{}\" before it", name));
        return bone;
    }

    void ReadBone(std::string_view name, JsonView json) {
        ExpectMembers(json, {"in", "position", "rotation", "scale"}, _reader);
        SkeletonData::Bone bone{std::string(name), BoneNamed(json["in"].Text("root")), {}, 0, {1, 1}};
        ReadMember(bone.position, json, "position", _reader);
        ReadMember(bone.rotation, json, "rotation", _reader);
        ReadMember(bone.scale, json, "scale", _reader);
        _data.bones.push_back(std::move(bone));
    }

    void ReadSlot(std::string_view name, JsonView json) {
        ExpectMembers(json, {"bone", "color", "sprite", "position", "rotation", "scale", "pictures"}, _reader);
        SkeletonData::Slot slot;
        slot.name = name;
        int own = IndexOf(_data.bones, name);
        // A bone that is named has to exist. Otherwise the slot's own name is tried, and max turns
        // its -1 for "not found" into 0, the root.
        slot.bone = json["bone"].Exists() ? BoneNamed(json["bone"].Text()) : std::max(own, 0);
        ReadMember(slot.color, json, "color", _reader);
        // Goes in before the named pictures, so that it gets index 0. The slot stands for both the
        // picture and its surroundings here, so its placement is simply read twice.
        if (json["sprite"].IsText()) slot.pictures.push_back(ReadPicture("", json, json));
        ForEach(json, "pictures", [&](std::string_view picture, JsonView own) {
            slot.pictures.push_back(ReadPicture(picture, own, json));
        });
        // A slot with pictures but no "sprite" starts with its first picture. With "sprite": null
        // it starts empty, yet keeps its pictures for animations to switch to.
        slot.first = slot.pictures.empty() || (json["sprite"].Exists() && json["sprite"].IsNull()) ? -1 : 0;
        _data.slots.push_back(std::move(slot));
    }

    // A picture lies where the slot says, unless it says so itself.
    SkeletonData::Picture ReadPicture(std::string_view name, JsonView json, JsonView slot) {
        // A picture can be written as just the key of its sprite, or as an object with a placement
        // of its own.
        std::string_view key = json.IsText() ? json.Text() : json["sprite"].Text();
        Vec2 position, scale{1, 1};
        float rotation = 0;
        // The order lets the picture win, value by value; nothing is added up. In a slot with
        // position [0, 20] and scale 0.5, a picture that says just "scale": 1 lies at [0, 20] in
        // full size.
        for (JsonView from : {slot, json}) {
            ReadMember(position, from, "position", _reader);
            ReadMember(rotation, from, "rotation", _reader);
            ReadMember(scale, from, "scale", _reader);
        }
        auto sprite = Assets::LoadNow<Sprite>(key);
        if (!sprite) _reader.Fail(fmt::format("there is no picture \"{}\"", key));
        return {std::string(name), std::move(sprite), Place(position, rotation, scale)};
    }

    void ReadAnimation(std::string_view name, JsonView json) {
        SkeletonData::Animation animation{AnimationClip::Read(std::string(name), json, _reader), {}, {}};
        // One place for each picture name of the clip, to be filled with its index in the slot's
        // list. Names that no key uses stay at -1.
        animation.pictures.resize(animation.clip->pictures.size(), -1);
        for (const AnimationTrack& track : animation.clip->tracks) {
            // Relies on the order of AnimatedProperty: everything up to Scale moves a bone,
            // everything after it belongs to a slot.
            bool isBone = track.property <= AnimatedProperty::Scale;
            int target = isBone ? IndexOf(_data.bones, track.target) : IndexOf(_data.slots, track.target);
            if (target < 0 || track.property == AnimatedProperty::Active)
                _reader.Fail(fmt::format("there is no {} \"{}\" to move so", isBone ? "bone" : "slot", track.target));
            // Added for every track, before the loop moves on, so that targets and the clip's
            // tracks share their indices.
            animation.targets.push_back(target);
            if (track.property != AnimatedProperty::Picture) continue;
            auto& pictures = _data.slots[std::size_t(target)].pictures;
            for (auto& key : track.keys) {
                // The keys of a picture track hold indices into the clip's picture names; one
                // below zero stands for no picture and needs no lookup.
                if (key.value[0] < 0) continue;
                auto index = std::size_t(key.value[0]);
                const std::string& wanted = animation.clip->pictures[index];
                animation.pictures[index] = IndexOf(pictures, wanted);
                if (animation.pictures[index] < 0)
                    _reader.Fail(fmt::format("slot \"{}\" has no picture \"{}\"", track.target, wanted));
            }
        }
        _data.animations.push_back(std::move(animation));
    }

    SkeletonData& _data;
    JsonReader& _reader;
};

}

// The pointer leads into the `animations` list, so it holds as long as that list is unchanged and
// its SkeletonData lives.
const SkeletonData::Animation* SkeletonData::Find(std::string_view name) const {
    for (const Animation& animation : animations)
        if (animation.clip->name == name) return &animation;
    return nullptr;
}

float SkeletonData::Duration(std::string_view name) const {
    const Animation* animation = Find(name);
    return animation ? animation->clip->length : 0;
}

Asset<SkeletonData> SkeletonData::Read(JsonView json, JsonReader& reader) {
    auto data = std::make_shared<SkeletonData>();
    data->source = Json(json);
    if (std::string_view base = json["use"].Text(); !base.empty()) {
        auto used = Assets::LoadNow<SkeletonData>(base);
        if (!used) reader.Fail(fmt::format("there is no skeleton \"{}\"", base));
        // The merged JSON is kept, not just the file's own part. A skeleton that uses this one
        // thus also gets what this one took from its base, however long the chain.
        data->source = Changed(used->source, json);
    }
    SkeletonReader(*data, reader).Read(data->source);
    return data;
}

Asset<SkeletonData> AssetType<SkeletonData>::Read(std::string_view, std::span<const std::byte> bytes) {
    JsonReader reader;
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return SkeletonData::Read(Json::Parse(text, true), reader);
}

}
