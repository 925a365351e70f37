// A reference that a template leaves unset throws only when the game gets there, so the template check looks for it.
// A class names, beside its EXPOSE, those that it can do without:
//
//     OPTIONAL_REFERENCES(Popup, _canvasGroup, _dimmer)
#pragma once

#include "runtime/core/ClassInfo.h"

#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

class SceneObject;

// "#Panel SettingsPopup: _container is not set", for all of an object tree.
std::vector<std::string> UnsetReferences(const SceneObject& root);

bool AddOptionalReferences(const ClassInfo& type, std::string_view fields);

}

// Classes that derive from it can do without them too.
#define OPTIONAL_REFERENCES(Class, ...) OPTIONAL_REFERENCES_IN(__COUNTER__, Class, #__VA_ARGS__)
#define OPTIONAL_REFERENCES_IN(id, Class, fields) OPTIONAL_REFERENCES_IN2(id, Class, fields)
#define OPTIONAL_REFERENCES_IN2(id, Class, fields)                                                                     \
    [[maybe_unused]] static const bool optionalReferences##id =                                                        \
        ::Runtime::AddOptionalReferences(::Runtime::ClassInfo::Mutable<Class>(), fields);
