// A view, a widget, a symbol: an object tree read from a file. It never wakes; what players see are copies of it.
//
//     Asset<Template> settings = co_await Assets::Load<Template>("popups/SettingsPopup");
//     SceneObject& popup = Instantiate(*settings, {&_popupsRoot});
//
// The file's grammar (comments are allowed):
//
//     {
//       "name": "SettingsPopup",                // otherwise the last part of the template's key
//       "active": false,                        // stored hidden
//       "tag": "popup", "layer": "Popups",      // which camera draws it and all below: content/kit/layers.json
//       "position": [0, 1], "rotation": 45, "scale": 1.2,             // in the world
//       "rect": { "size": [900, 1180], "anchor": "top", "position": [0, -20], "pivot": [0.5, 1] },  // on a canvas
//       "SettingsPopup": { "_container": "#Panel", "m_Music": "#Panel/Music" },   // a component and its fields
//       "SoundSource": [{ "clip": "click" }, { "enabled": false }],               // two of a class; one disabled
//       "children": [
//         { "name": "Panel", "rect": { "anchor": "stretch", "margin": 20 }, "Image": { "sprite": "panel" } },
//         { "name": "Close", "use": "widgets/Button",                 // starts as a copy of another template
//           "at": { "Label": { "Text": { "text": "CLOSE" } } },       // changes what is inside that copy
//           "Button": { "onClick": "SettingsPopup.ClosePopup" } }     // changes or adds its own components
//       ]
//     }
//
// "#Panel/Title" is a path from the file's root, "#" the root itself; a component field takes the component of its type
// there. Any other text in such a field is the key of another template, whose root it means.
// A handler is "Class.Method", { "call": "Class.Method", "with": 2, "on": "#Panel" } or a list of them. The component
// is the nearest one of that class: on the object (or the one that "on" names), around it, then anywhere in the file.
// "Object.SetActive" shows or hides the object itself.
// "anchor" is one of center, top, bottom, left, right, topLeft, topRight, bottomLeft, bottomRight, stretch, stretchTop,
// stretchMiddle, stretchBottom, stretchLeft, stretchCenter, stretchRight, or [x, y], or [minX, minY, maxX, maxY]. Where
// it stretches, "size" adds to the parent's size, and "margin" (all, or [left, right, top, bottom]) keeps away from it.
#pragma once

#include "runtime/assets/Assets.h"
#include "runtime/core/SceneObject.h"

#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

class JsonView;

class Template {
public:
    // What does not fit is left out and told: "popups/SettingsPopup #Panel/Title Text.size: expected a number, ...".
    // Throws JsonError when nothing can be made of it.
    Template(std::string key, JsonView json, std::vector<std::string>& problems);
    ~Template();
    Template(const Template&) = delete;

    const std::string& Key() const { return _key; }
    // Can be read and changed before it is copied: fields, flags, components.
    SceneObject& Root() const { return *_root; }

private:
    std::string _key;
    SceneObject& _holder; // named after the key, for logs
    SceneObject* _root = nullptr;
};

inline SceneObject& Instantiate(const Template& original, const Placement& placement = {}) {
    return Instantiate(original.Root(), placement);
}

template <>
struct AssetType<Template> {
    static constexpr std::string_view Name = "template";
    static constexpr bool Threaded = false; // it makes objects
    static Asset<Template> Read(std::string_view key, std::span<const std::byte> bytes);
};

}
