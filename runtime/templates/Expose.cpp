/*
 * Registers a component class with its exposed fields and methods, pairing the descriptions with
 * names cut from the macro's argument text, and sets a single field from JSON.
 */
#include "runtime/templates/Expose.h"

namespace Runtime {

bool ExposeMembers(ClassInfo& info, std::string_view className, ClassInfo& base, std::string_view names,
                   std::initializer_list<ExposedMember> members) {
    // "App::SettingsPopup" is registered as "SettingsPopup"; dots are kept.
    if (auto colons = className.rfind("::"); colons != className.npos) className.remove_prefix(colons + 2);
    info.Register(std::string(className), &base);
    for (auto& member : members) {
        auto comma = names.find(',');
        std::string_view name = names.substr(0, comma);
        // "m_MusicOn, SetMusicMode" gives "m_MusicOn" and leaves "SetMusicMode" for the next
        // member, so members must come in the order of the names.
        names.remove_prefix(std::min(names.find_first_not_of(" \n", comma + 1), names.size()));
        if (member.field.type) {
            auto field = std::make_unique<FieldInfo>(member.field);
            field->name = name;
            info.AddField(std::move(field));
        } else {
            auto method = std::make_unique<MethodInfo>(member.method);
            method->name = name;
            info.AddMethod(std::move(method));
        }
    }
    return true;
}

void FieldInfo::Set(Component& component, JsonView value) const {
    JsonReader reader;
    JsonReader::Step step(reader, name);
    // A missing or null value leaves the field as it was.
    if (!value.Exists() || value.IsNull()) return;
    type->read(In(component), value, reader);
}

}
