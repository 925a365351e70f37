// The runtime's own types as fields of templates.
#pragma once

#include "runtime/assets/Assets.h"
#include "runtime/core/Ease.h"
#include "runtime/core/Math.h"
#include "runtime/core/ValueOrCurve.h"
#include "runtime/templates/References.h"

namespace Runtime {

#define VALUE_TRAITS(Type)                                                                                             \
    template <>                                                                                                        \
    struct ValueTraits<Type> {                                                                                         \
        static void Read(void* value, JsonView json, JsonReader& reader);                                              \
        static bool Write(const void* value, Json& out, JsonMembers members);                                          \
    }
VALUE_TRAITS(Vec2);  // [x, y], or one number for both
VALUE_TRAITS(Vec3);  // [x, y] or [x, y, z], or one number for all
VALUE_TRAITS(Color); // "#rrggbb" or "#rrggbbaa"
VALUE_TRAITS(Curve); // [[time, value], [time, value, inTangent, outTangent], ...]: smooth where no tangents are given
VALUE_TRAITS(const ClassInfo*); // a component class by its registered name
VALUE_TRAITS(Easing);           // "OutQuad", or a curve
VALUE_TRAITS(ValueOrCurve);     // 2, or [1, 3] for something in between, or a curve
VALUE_TRAITS(Gradient);         // [[0, "#ffffff"], [1, "#ffd00000"]]
#undef VALUE_TRAITS

// An object, or the first component of the type (a class or an interface) on it. Text that does not start with '#' is
// the key of another template: its root, or the component there, ready to be copied.
template <class T>
struct ValueTraits<Ref<T>> {
    static void Read(void* value, JsonView json, JsonReader& reader) {
        if (!reader.references) reader.Fail("only templates hold references to objects");
        SceneObject& object = reader.references->Object(json.Text(), reader);
        T* found;
        if constexpr (std::is_same_v<std::remove_const_t<T>, SceneObject>)
            found = &object;
        else
            found = object.Get<T>();
        if (!found) reader.Fail("no " + ClassInfo::NameOf(typeid(T)) + " on \"" + std::string(json.Text()) + "\"");
        *static_cast<Ref<T>*>(value) = found;
    }
    static bool Write(const void*, Json& out, JsonMembers) {
        out = Json();
        return false;
    }
    static void Relink(void* value) { RelinkRef(*static_cast<Ref<T>*>(value)); }
};

template <class T, class... Classes>
inline constexpr bool IsOneOf = (std::is_same_v<std::remove_const_t<T>, Classes> || ...);
template <class T> // the runtime's own ones are known before their headers are
concept AssetClass =
    IsOneOf<T, Sprite, Texture, SoundClip, Font, Json, Template, SkeletonData, AnimationClip, AnimationController> ||
    requires { AssetType<T>::Name; };

// The asset's key.
template <AssetClass T>
struct ValueTraits<std::shared_ptr<T>> {
    static void Read(void* value, JsonView json, JsonReader& reader) {
        if (!json.IsText()) reader.FailKind("an asset's key", json);
        if (reader.references && !reader.references->HasAsset(json.Text(), AssetType<T>::Name, reader)) return;
        *static_cast<std::shared_ptr<T>*>(value) = Assets::LoadNow<T>(json.Text());
    }
    static bool Write(const void*, Json& out, JsonMembers) {
        out = Json();
        return false;
    }
};

}
