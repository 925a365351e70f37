// Says once, in a component's source file, what templates may set and what buttons and animation events may call:
//
//     EXPOSE(SettingsPopup, Popup, m_MusicOn, _container, SetMusicMode, ClosePopup)
//
// Private members too; inherited ones are listed by their own class. It stands in any namespace.
// Fields can be numbers, text, enumerations (NAMED_ENUM), Vec2, Vec3, Color, Easing, Curve, Event, Ref to an object or
// a component, Asset, records with JSON_FIELDS, and lists, maps and optionals of these. Methods take nothing or one
// number, bool, text, enumeration, SceneObject* or component pointer, and are the only one of their name; one that
// returns a Routine is started on its component.
#pragma once

#include "runtime/core/ClassInfo.h"
#include "runtime/templates/Event.h"
#include "runtime/templates/FieldTypes.h"
#include "runtime/templates/Fields.h"

namespace Runtime {

// A field or a method, before it has its name.
struct ExposedMember {
    FieldInfo field{{}, 0, nullptr, nullptr, nullptr};
    MethodInfo method{{}, ArgumentKind::None, {}, nullptr, nullptr, nullptr};
};

// `names` is the list as it stands in the source: "m_MusicOn, SetMusicMode".
bool ExposeMembers(ClassInfo& info, std::string_view className, ClassInfo& base, std::string_view names,
                   std::initializer_list<ExposedMember> members);

template <class P>
constexpr ArgumentKind ArgumentKindOf() {
    using T = std::remove_cvref_t<P>;
    if constexpr (std::is_same_v<T, bool>)
        return ArgumentKind::Bool;
    else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
        return ArgumentKind::Number;
    else if constexpr (std::is_constructible_v<T, const std::string&>)
        return ArgumentKind::Text;
    else if constexpr (std::is_same_v<T, SceneObject*> || std::is_same_v<T, SceneObject>)
        return ArgumentKind::Object;
    else
        return ArgumentKind::Component;
}

template <class P>
decltype(auto) FromArgument(const Argument& argument) {
    using T = std::remove_cvref_t<P>;
    constexpr ArgumentKind kind = ArgumentKindOf<P>();
    if constexpr (kind == ArgumentKind::Bool || kind == ArgumentKind::Number) {
        auto* number = std::get_if<double>(&argument);
        return number ? T(*number) : T();
    } else if constexpr (kind == ArgumentKind::Text) {
        auto* text = std::get_if<std::string>(&argument);
        return text ? T(*text) : T();
    } else if constexpr (std::is_pointer_v<T>) {
        if constexpr (kind == ArgumentKind::Object) {
            auto* object = std::get_if<Ref<SceneObject>>(&argument);
            return object ? object->Get() : nullptr;
        } else {
            auto* component = std::get_if<Ref<Component>>(&argument);
            return component ? dynamic_cast<T>(component->Get()) : nullptr;
        }
    } else if constexpr (kind == ArgumentKind::Object) {
        return static_cast<P>(*std::get<Ref<SceneObject>>(argument));
    } else {
        return static_cast<P>(dynamic_cast<T&>(*std::get<Ref<Component>>(argument)));
    }
}

template <class R, class... P>
void CallExposed(Component& component, MethodInfo::Pointer pointer, const Argument& argument) {
    auto method = reinterpret_cast<R (Component::*)(P...)>(pointer);
    if constexpr (std::is_same_v<R, Routine>)
        component.StartRoutine((component.*method)(FromArgument<P>(argument)...));
    else
        (component.*method)(FromArgument<P>(argument)...);
}

template <class R, class... P>
ExposedMember DescribeMethod(MethodInfo::Pointer pointer) {
    static_assert(sizeof...(P) <= 1, "templates call methods with at most one argument");
    ExposedMember member;
    member.method.pointer = pointer;
    member.method.call = &CallExposed<R, P...>;
    if constexpr (sizeof...(P) == 1) {
        using T = std::remove_cvref_t<std::tuple_element_t<0, std::tuple<P...>>>;
        member.method.argument = ArgumentKindOf<T>();
        if constexpr (NamedEnumeration<T>) member.method.names = EnumEntries(T{});
        if constexpr (ArgumentKindOf<T>() == ArgumentKind::Component)
            member.method.componentOn = [](const SceneObject& object) {
                return dynamic_cast<Component*>(object.Get<std::remove_pointer_t<T>>());
            };
    }
    return member;
}

template <class C, class R, class... P>
ExposedMember DescribeMember(R (C::*method)(P...)) {
    return DescribeMethod<R, P...>(reinterpret_cast<MethodInfo::Pointer>(static_cast<R (Component::*)(P...)>(method)));
}
template <class C, class R, class... P>
ExposedMember DescribeMember(R (C::*method)(P...) const) {
    return DescribeMethod<R, P...>(
        reinterpret_cast<MethodInfo::Pointer>(static_cast<R (Component::*)(P...) const>(method)));
}
// Copies would share such a record with their template, and change it for all.
template <class M>
inline constexpr bool SharesRecord = false;
template <class T>
inline constexpr bool SharesRecord<std::shared_ptr<T>> = !AssetClass<T> && !std::is_const_v<T>;
template <class T>
inline constexpr bool SharesRecord<std::vector<T>> = SharesRecord<T>;

template <class C, class M>
    requires(!std::is_function_v<M>)
ExposedMember DescribeMember(M C::*field) {
    static_assert(!SharesRecord<M>, "templates hold records by value, or in std::optional");
    ExposedMember member;
    member.field.offset = MemberOffset(static_cast<M Component::*>(field));
    member.field.type = &TypeOf<M>;
    member.field.copy = [](void* to, const void* from) { *static_cast<M*>(to) = *static_cast<const M*>(from); };
    if constexpr (requires(const M& ref) { dynamic_cast<Component*>(ref.Get()); })
        member.field.component = [](const void* ref) {
            return dynamic_cast<Component*>(static_cast<const M*>(ref)->Get());
        };
    return member;
}

}

#define EXPOSE(Class, Base, ...) EXPOSE_AS(#Class, Class, Base, __VA_ARGS__)
// Where engine and app have a class of the same short name: EXPOSE_AS("Engine.PaytablePopup", PaytablePopup, ...)
#define EXPOSE_AS(name, Class, Base, ...) EXPOSE_IN(name, __COUNTER__, Class, Base, __VA_ARGS__)

// An explicit instantiation may name private members, nothing else may.
#define EXPOSE_IN(name, id, Class, Base, ...) EXPOSE_IN2(name, id, Class, Base, __VA_ARGS__)
#define EXPOSE_IN2(name, id, Class, Base, ...)                                                                         \
    namespace {                                                                                                        \
    template <auto... Members>                                                                                         \
    struct Exposed##id {                                                                                               \
        static inline const bool done = ::Runtime::ExposeMembers(::Runtime::ClassInfo::Mutable<Class>(), name,         \
                                                                 ::Runtime::ClassInfo::Mutable<Base>(), #__VA_ARGS__,  \
                                                                 {::Runtime::DescribeMember(Members)...});             \
    };                                                                                                                 \
    template struct Exposed##id<__VA_OPT__(EXPOSE_EACH(Class, __VA_ARGS__))>;                                          \
    }

// &Class::a, &Class::b, ... for up to some 250 members.
#define EXPOSE_EACH(Class, ...) EXPOSE_SCAN4(EXPOSE_NEXT(Class, __VA_ARGS__))
#define EXPOSE_NEXT(Class, member, ...) &Class::member __VA_OPT__(, EXPOSE_AGAIN EXPOSE_PARENTHESES(Class, __VA_ARGS__))
#define EXPOSE_AGAIN() EXPOSE_NEXT
#define EXPOSE_PARENTHESES ()
#define EXPOSE_SCAN4(...) EXPOSE_SCAN3(EXPOSE_SCAN3(EXPOSE_SCAN3(EXPOSE_SCAN3(__VA_ARGS__))))
#define EXPOSE_SCAN3(...) EXPOSE_SCAN2(EXPOSE_SCAN2(EXPOSE_SCAN2(EXPOSE_SCAN2(__VA_ARGS__))))
#define EXPOSE_SCAN2(...) EXPOSE_SCAN1(EXPOSE_SCAN1(EXPOSE_SCAN1(EXPOSE_SCAN1(__VA_ARGS__))))
#define EXPOSE_SCAN1(...) EXPOSE_SCAN0(EXPOSE_SCAN0(EXPOSE_SCAN0(EXPOSE_SCAN0(__VA_ARGS__))))
#define EXPOSE_SCAN0(...) __VA_ARGS__
