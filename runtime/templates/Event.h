// What a component lets others react to: handlers named in templates, then ones that code has added, each in order.
//
//     Event<> onClick;                      // "onClick": ["SettingsPopup.Close", { "call": "Sounds.Play", "with":
//     "click" }] Event<bool> onValueChanged;           // hands its value to handlers that take one and have none of
//     their own button.onClick.Add(*this, [this] { Close(); });
#pragma once

#include "runtime/templates/Fields.h"
#include "runtime/templates/References.h"

namespace Runtime {

class EventBase {
public:
    EventBase() = default;
    // A copy has the template's handlers, never what code has added.
    EventBase(const EventBase& other) : _handlers(other._handlers) {}
    EventBase& operator=(const EventBase& other) {
        _handlers = other._handlers;
        return *this;
    }

    bool IsEmpty() const;
    // What code has added. What a template has named stays.
    void RemoveAll() { _listeners.clear(); }

    // One call that a template names.
    struct Handler {
        Ref<Component> component; // or, for "Object.SetActive":
        Ref<SceneObject> object;
        const MethodInfo* method = nullptr;
        std::optional<Argument> argument; // fixed; otherwise the event's own
    };
    const std::vector<Handler>& Handlers() const { return _handlers; }
    void AddHandler(Handler handler) { _handlers.push_back(std::move(handler)); }

    void Read(JsonView json, JsonReader& reader, ArgumentKind own);
    void Relink(); // its targets, into a copy

protected:
    using Listener = std::function<void(const Argument&)>;
    void AddListener(Owner& owner, Listener listener);
    void Raise(const Argument& argument);

private:
    std::vector<Handler> _handlers;
    std::vector<std::pair<Lifetime, std::shared_ptr<Listener>>> _listeners;
};

template <class... A>
class Event;

template <>
class Event<> : public EventBase {
public:
    static constexpr ArgumentKind Own = ArgumentKind::None;
    void Add(Owner& owner, std::function<void()> listener) {
        AddListener(owner, [listener = std::move(listener)](const Argument&) { listener(); });
    }
    void Invoke() { Raise({}); }
};

template <class T>
class Event<T> : public EventBase {
public:
    static constexpr ArgumentKind Own = std::is_same_v<T, bool>          ? ArgumentKind::Bool
                                        : std::is_arithmetic_v<T>        ? ArgumentKind::Number
                                        : std::is_same_v<T, std::string> ? ArgumentKind::Text
                                                                         : ArgumentKind::Object;
    void Add(Owner& owner, std::function<void(T)> listener) {
        AddListener(owner, [listener = std::move(listener)](const Argument& argument) {
            if constexpr (std::is_arithmetic_v<T>)
                listener(T(std::get<double>(argument)));
            else
                listener(std::get<T>(argument));
        });
    }
    void Invoke(T value) {
        if constexpr (std::is_arithmetic_v<T>)
            Raise(double(value));
        else
            Raise(std::move(value));
    }
};

template <class... A>
struct ValueTraits<Event<A...>> {
    static void Read(void* value, JsonView json, JsonReader& reader) {
        static_cast<Event<A...>*>(value)->Read(json, reader, Event<A...>::Own);
    }
    static bool Write(const void*, Json& out, JsonMembers) {
        out = Json();
        return false;
    }
    static void Relink(void* value) { static_cast<Event<A...>*>(value)->Relink(); }
};

}
