/*
 * Blends animation clips onto the properties of scene objects and can undo it. Bind turns each
 * track into an index into _places; the Mix calls then gather values there without touching the
 * objects, and Apply writes the outcome. A place that was written last time but not mixed since
 * gets its original back. Bound clips hold plain indices, so they must be bound again after Clear.
 */
#include "runtime/animation/ObjectPose.h"

#include "runtime/core/Component.h"
#include "runtime/core/Log.h"

namespace Runtime {

ObjectPose::BoundClip ObjectPose::Bind(SceneObject& root, Asset<const AnimationClip> clip) {
    BoundClip bound{std::move(clip), {}};
    if (!bound.clip) return bound;
    // Every track gets an entry, -1 included, so that one index serves both the tracks and the
    // places in Mix.
    for (const AnimationTrack& track : bound.clip->tracks)
        bound.places.push_back(PlaceOf(root, track, bound.clip->name));
    return bound;
}

int ObjectPose::PlaceOf(SceneObject& root, const AnimationTrack& track, std::string_view clip) {
    SceneObject* object = root.Find(track.target);
    Tinted* tinted = object ? track.TintedOn(*object) : nullptr;
    if (!object || (track.NeedsTinted() && !tinted)) {
        Log::Warning("{}: animation {} finds no {} \"{}\"", root.Path(), clip, object ? "colour on" : "object",
                     track.target);
        return -1;
    }
    // Tracks that move the same property of the same object share one place; that lets clips blend
    // with each other and keeps a single original.
    for (std::size_t i = 0; i < _places.size(); ++i)
        if (_places[i].object == object && _places[i].property == track.property) return int(i);
    Place& place = _places.emplace_back();
    place.object = object;
    place.tinted = tinted;
    place.property = track.property;
    return int(_places.size()) - 1;
}

void ObjectPose::Mix(int index, const AnimatedValue& value, float weight) {
    Place& place = _places[std::size_t(index)];
    if (!place.isMixed) {
        if (!place.object) return;
        // While a place is moved, the object holds the animated value; reading it then would make
        // that the original.
        if (!place.isMoved) place.original = place.Read();
        place.value = place.original;
        place.isMixed = true;
    }
    AnimatedValue target = value;
    // From 350 to 10, the remainder of -340 is 20, so the target becomes 370 and the turn leads
    // through 360 instead of back through 180.
    if (place.property == AnimatedProperty::Rotation && weight < 1) // between two poses it turns the short way
        for (std::size_t i = 0; i < 3; ++i)
            target[i] = place.value[i] + std::remainder(target[i] - place.value[i], 360.0f);
    place.value = weight >= 1 ? value : Runtime::Mix(place.property, place.value, target, weight);
}

void ObjectPose::Mix(const BoundClip& clip, float time, float weight) {
    if (!clip.clip) return;
    for (std::size_t i = 0; i < clip.places.size(); ++i)
        if (clip.places[i] >= 0) Mix(clip.places[i], clip.clip->tracks[i].At(time), weight);
}

void ObjectPose::Mix(const BoundClip& from, float fromTime, const BoundClip& to, float toTime, float amount,
                     float weight) {
    auto markNext = [&](bool isNext) {
        for (int place : to.places)
            if (place >= 0) _places[std::size_t(place)].isNext = isNext;
    };
    markNext(true);
    // So that the two add up to `weight` where both move a place, also below 1.
    float shared = weight * (1 - amount) / (1 - weight * amount);
    // With weight 0.8 and amount 0.5, shared is 0.4 / 0.6 = 0.67. The second clip then goes on top
    // at 0.4 and leaves 0.6 of that, so both count 0.4 and 0.2 remains of what lay below. At
    // weight 1 an amount of 1 would divide zero by zero.
    for (std::size_t i = 0; i < from.places.size(); ++i) {
        int place = from.places[i];
        if (place < 0) continue;
        bool isShared = _places[std::size_t(place)].isNext;
        Mix(place, from.clip->tracks[i].At(fromTime), isShared ? shared : weight * (1 - amount));
    }
    // The marks live in the places, so they must not outlast this call and be taken for those of
    // another pair of clips.
    markNext(false);
    Mix(to, toTime, weight * amount);
}

// Hiding comes last: it may end the animation itself.
void ObjectPose::Apply() {
    Apply(false);
    Apply(true);
}

void ObjectPose::Apply(bool flags) {
    for (std::size_t i = 0; i < _places.size(); ++i) {
        Place& place = _places[i];
        if ((place.property == AnimatedProperty::Active) != flags) continue;
        // Both flags are settled before anything is written, because a write to Active may lead
        // back into this pose.
        bool wasMoved = std::exchange(place.isMoved, place.isMixed);
        bool isMixed = std::exchange(place.isMixed, false);
        if ((isMixed || wasMoved) && place.object) place.Write(isMixed ? place.value : place.original);
    }
}

void ObjectPose::GiveBack(const SceneObject& root) {
    for (std::size_t i = 0; i < _places.size(); ++i) {
        Place& place = _places[i];
        place.isMixed = false;
        if (!std::exchange(place.isMoved, false) || !place.object) continue;
        // The root's own Active flag stays as the animation left it, so a clip that hides its root
        // does not bring it back by ending.
        bool isOwnFlag = place.property == AnimatedProperty::Active && place.object == &root;
        if (!isOwnFlag) place.Write(place.original);
    }
}

AnimatedValue ObjectPose::Place::Read() const {
    switch (property) {
    case AnimatedProperty::Position: {
        Vec2 position = object->HasRect() ? object->AnchoredPosition() : object->LocalPosition().XY();
        return {position.x, position.y};
    }
    case AnimatedProperty::Rotation: {
        Vec3 rotation = object->LocalRotation();
        // The turn about z comes first, so that a track with a single value turns in the plane;
        // Write puts the order right again.
        return {rotation.z, rotation.x, rotation.y};
    }
    case AnimatedProperty::Scale:
        return {object->LocalScale().x, object->LocalScale().y};
    case AnimatedProperty::Color: {
        Color color = tinted ? tinted->GetColor() : Color();
        return {color.r, color.g, color.b};
    }
    case AnimatedProperty::Alpha:
        return {tinted ? tinted->GetColor().a : 1};
    case AnimatedProperty::Active:
        return {float(object->IsActive())};
    default:
        return {};
    }
}

void ObjectPose::Place::Write(const AnimatedValue& v) const {
    if (Read() == v) return;
    switch (property) {
    case AnimatedProperty::Position:
        if (object->HasRect())
            object->SetAnchoredPosition({v[0], v[1]});
        else
            object->SetLocalPosition({v[0], v[1], object->LocalPosition().z});
        return;
    case AnimatedProperty::Rotation:
        return object->SetLocalRotation({v[1], v[2], v[0]});
    case AnimatedProperty::Scale:
        return object->SetLocalScale({v[0], v[1], object->LocalScale().z});
    case AnimatedProperty::Color:
        // Colour leaves alpha alone and Alpha leaves the colour alone, so tracks for both can move
        // one object.
        if (tinted) tinted->SetColor({v[0], v[1], v[2], tinted->GetColor().a});
        return;
    case AnimatedProperty::Alpha:
        if (tinted) tinted->SetColor(tinted->GetColor().WithAlpha(v[0]));
        return;
    case AnimatedProperty::Active:
        return object->SetActive(v[0] != 0);
    default:
        return;
    }
}

}
