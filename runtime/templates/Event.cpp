/*
 * Reads the handlers that a template names for an event and calls them, together with the
 * listeners that code adds, when the event is raised. Read settles each handler's target, method
 * and fixed argument at once, so that raising the event needs no lookup by name. When a component
 * is copied, Relink has to follow, because the copied handlers still hold the original's targets.
 * Raise passes its argument to every call, and a handler with a fixed one uses that instead.
 */
#include "runtime/templates/Event.h"

#include "runtime/core/World.h"

namespace Runtime {

namespace {

// The one that the handler's author sees: on the object itself, then around it, then anywhere in the template.
Component* FindTarget(const SceneObject& from, const ClassInfo& type) {
    auto on = [&](const SceneObject& object) -> Component* {
        for (Component* component : object.Components())
            if (component->Class().IsA(type)) return component;
        return nullptr;
    };
    // Depth first, a parent before its children. The lambda takes itself as a parameter because it
    // cannot name itself.
    auto below = [&](auto& self, const SceneObject& object) -> Component* {
        if (Component* found = on(object)) return found;
        for (const SceneObject* child : object.Children())
            if (Component* found = self(self, *child)) return found;
        return nullptr;
    };
    // Ends as the outermost object, where the search of the whole template starts once the way up
    // has found nothing.
    const SceneObject* top = &from;
    for (const SceneObject* object = &from; object; object = object->Parent()) {
        if (Component* found = on(*object)) return found;
        top = object;
    }
    return below(below, *top);
}

Argument ReadArgument(const MethodInfo& method, JsonView json, JsonReader& reader) {
    JsonReader::Step step(reader, "with");
    switch (method.argument) {
    case ArgumentKind::None:
        reader.Fail(std::string(method.name) + " takes no value");
    case ArgumentKind::Bool:
        return double(Values::ReadBool(json, reader));
    case ArgumentKind::Number:
        // An enumeration's name is turned into its number here, so that the call only has to
        // convert a double.
        if (!method.names.empty()) return double(Values::ReadEnum(json, reader, method.names));
        return Values::ReadNumber(json, reader);
    case ArgumentKind::Text: {
        std::string buffer;
        return std::string(Values::ReadText(json, reader, buffer));
    }
    case ArgumentKind::Object:
        return Ref<SceneObject>(&reader.references->Object(json.Text(), reader));
    case ArgumentKind::Component: {
        // Checked while reading, so that an object without the fitting component is reported with
        // its place in the JSON.
        Component* component = method.componentOn(reader.references->Object(json.Text(), reader));
        if (!component)
            reader.FailKind("an object with the component that " + std::string(method.name) + " takes", json);
        return Ref<Component>(component);
    }
    }
    return {};
}

// A method without a parameter accepts any event and ignores its value. Bool and number are both
// held as double, so an Event<bool> can feed a method that takes a number, which then gets 1 or 0.
bool CanTake(ArgumentKind wanted, ArgumentKind given) {
    auto isNumeric = [](ArgumentKind kind) { return kind == ArgumentKind::Number || kind == ArgumentKind::Bool; };
    return wanted == ArgumentKind::None || wanted == given || (isNumeric(wanted) && isNumeric(given));
}

// "Object.SetActive" needs no component.
constexpr std::string_view SetActiveCall = "Object.SetActive";

EventBase::Handler ReadHandler(JsonView json, JsonReader& reader, ArgumentKind own) {
    std::string_view call = json.IsObject() ? json["call"].Text() : json.Text();
    JsonView with = json["with"];
    const SceneObject* from = &reader.references->Holder().Object();
    // Moves the start of the search for the component, or names the object that SetActive
    // switches. Without it both use the object that holds the event.
    if (JsonView on = json["on"]; on.Exists()) {
        JsonReader::Step step(reader, "on");
        from = &reader.references->Object(on.Text(), reader);
    }

    EventBase::Handler handler;
    if (call == SetActiveCall) {
        handler.object = const_cast<SceneObject*>(from);
        if (with.Exists())
            handler.argument = double(Values::ReadBool(with, reader));
        else if (!CanTake(ArgumentKind::Bool, own))
            reader.Fail(std::string(call) + " needs a value \"with\"");
        return handler;
    }

    // Split at the last dot, as class names may contain dots: "Engine.PaytablePopup.Close" gives
    // the class "Engine.PaytablePopup" and the method "Close".
    auto dot = call.rfind('.');
    if (dot == call.npos) reader.FailKind("\"Class.Method\" or { \"call\": \"Class.Method\" }", json);
    const ClassInfo* type = ClassInfo::Find(call.substr(0, dot));
    if (!type) reader.Fail("unknown component \"" + std::string(call.substr(0, dot)) + "\"");
    handler.component = FindTarget(*from, *type);
    if (!handler.component) reader.Fail("no " + type->Name() + " in the template");
    // Looked up in the class of the component that was found, which may derive from the one named,
    // so methods that only the derived class exposes are found too.
    handler.method = handler.component->Class().Method(call.substr(dot + 1));
    if (!handler.method) reader.Fail(type->Name() + " exposes no method \"" + std::string(call.substr(dot + 1)) + "\"");

    if (with.Exists())
        handler.argument = ReadArgument(*handler.method, with, reader);
    else if (!CanTake(handler.method->argument, own))
        reader.Fail(std::string(call) + " needs a value \"with\"");
    return handler;
}

void CallHandler(const EventBase::Handler& handler, const Argument& own) {
    const Argument& argument = handler.argument ? *handler.argument : own;
    if (handler.object) {
        // An argument that holds no number switches the object off, as 0 does.
        auto* active = std::get_if<double>(&argument);
        handler.object->SetActive(active && *active != 0);
    } else if (handler.component) {
        handler.method->Call(*handler.component, argument);
    }
}

}

void EventBase::Read(JsonView json, JsonReader& reader, ArgumentKind own) {
    if (!reader.references) reader.Fail("only templates name handlers");
    // The JSON replaces the handlers read before and does not add to them. Listeners stay.
    _handlers.clear();
    if (!json.IsArray()) return AddHandler(ReadHandler(json, reader, own));
    for (std::size_t i = 0; i < json.Count(); ++i) {
        JsonReader::Step step(reader, i);
        AddHandler(ReadHandler(json[i], reader, own));
    }
}

void EventBase::Relink() {
    for (Handler& handler : _handlers) {
        RelinkRef(handler.component);
        RelinkRef(handler.object);
        // A fixed argument can refer to an object or a component of the template as well, and has
        // to follow into the copy like the target.
        if (!handler.argument) continue;
        if (auto* object = std::get_if<Ref<SceneObject>>(&*handler.argument)) RelinkRef(*object);
        if (auto* component = std::get_if<Ref<Component>>(&*handler.argument)) RelinkRef(*component);
    }
}

// Listeners whose owner is gone do not count, though they stay in the list until the next
// AddListener.
bool EventBase::IsEmpty() const {
    return _handlers.empty() &&
           std::none_of(_listeners.begin(), _listeners.end(), [](auto& listener) { return bool(listener.first); });
}

void EventBase::AddListener(Owner& owner, Listener listener) {
    // Clears out ended owners here, so that the list does not grow with each owner that comes and
    // goes.
    std::erase_if(_listeners, [](auto& old) { return !old.first; });
    _listeners.emplace_back(Lifetime(owner), std::make_shared<Listener>(std::move(listener)));
}

// Works on what is there at the start: a handler may change the event, or destroy what holds it.
void EventBase::Raise(const Argument& argument) {
    auto handlers = _handlers;
    // Copies share each listener through its pointer, so state that a listener keeps in its
    // captures lasts from one raise to the next.
    auto listeners = _listeners;
    for (const Handler& handler : handlers)
        Guarded(handler.component.Get(), "handler", [&] { CallHandler(handler, argument); });
    for (auto& [owner, listener] : listeners)
        if (owner) Guarded(owner.Object(), "handler", [&] { (*listener)(argument); });
}

}
