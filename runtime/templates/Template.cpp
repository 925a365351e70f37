/*
 * Builds an object tree from a template's JSON and keeps it under a holder object that the
 * Template owns. AssetType<Template>::Read parses the bytes, and the constructor runs a
 * TemplateReader, which makes all objects and components first and fills component fields
 * afterwards. Other templates are loaded in the middle of this, either to be copied by "use" or to
 * be pointed at by a field, so readers nest and share the list `reading` to notice cycles. Most
 * faults end as lines in `problems` while the reading goes on; a JsonError outside Attempt ends
 * the whole template.
 */
#include "runtime/templates/Template.h"

#include "runtime/core/Log.h"
#include "runtime/core/ObjectTree.h"
#include "runtime/draw/Layers.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/RectFields.h"

namespace Runtime {

namespace {

// Works as a stack: each TemplateReader adds its key when made and removes it when destroyed. It
// has no lock, so templates must be read on one thread.
std::vector<std::string_view> reading; // keys of the templates that are being read, outermost first

// The cycle check has to come before the load. If A uses B and B uses A, `reading` holds A and B
// when A is asked for again; loading it would recurse without end.
Asset<Template> LoadOther(std::string_view key, JsonReader& reader) {
    if (std::find(reading.begin(), reading.end(), key) != reading.end())
        reader.Fail("the template \"" + std::string(key) + "\" contains itself");
    if (!reader.references->HasAsset(key, AssetType<Template>::Name, reader)) return nullptr;
    return Assets::LoadNow<Template>(key);
}

}

// Keeps the templates that fields of its object refer to, for as long as copies of the object live.
class TemplateKeeper : public Component {
public:
    // The same template may be added several times; each entry is just one more share in it.
    void Keep(Asset<Template> other) { _templates.push_back(std::move(other)); }

private:
    std::vector<Asset<Template>> _templates;
};
EXPOSE(TemplateKeeper, Component, _templates)

namespace {

bool IsComponentKey(std::string_view key) {
    // The first letter alone decides: "Image" is a component, "rect" a property of the object.
    return !key.empty() && key[0] >= 'A' && key[0] <= 'Z';
}

// Attempt catches only JsonError, so an out_of_range let through would end the whole template
// instead of costing just the layer.
int ReadLayer(std::string_view name, JsonReader& reader) {
    try {
        return LayerNamed(name);
    } catch (const std::out_of_range& error) {
        reader.Fail(error.what());
    }
}

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole key is returned.
std::string_view LastPart(std::string_view key) {
    return key.substr(key.rfind('/') + 1);
}

// Two passes: first all objects and components, then their fields, which may refer to any of them.
class TemplateReader : References {
public:
    // Only a view of the key is kept, here and in `reading`, so the caller's string must outlive
    // the reader.
    TemplateReader(std::string_view key, std::vector<std::string>& problems) : _key(key), _problems(problems) {
        reading.push_back(key);
    }
    // Also runs when Read throws, so a failed template does not stay in `reading` and look like a
    // cycle later.
    ~TemplateReader() override { reading.pop_back(); }

    SceneObject& Read(SceneObject& holder, JsonView json) {
        if (!json.IsObject()) throw JsonError("a template is an object");
        _root = &MakeObject(holder, json, LastPart(_key));
        if (!json["name"].IsText()) _root->SetName(std::string(LastPart(_key))); // not that of the template it uses
        ReadObject(*_root, json);
        // Starts only when the whole tree stands, so a field can point at an object that comes
        // later in the file. Entries go in the order they were recorded; where two set the same
        // field, the later one wins.
        for (auto& [component, fields] : _fields)
            ReadFields(*component, fields);
        return *_root;
    }

private:
    // A fault costs the value that it is in, nothing else.
    template <class F>
    void Attempt(const SceneObject& object, F&& action) {
        try {
            action();
        } catch (const JsonError& error) {
            Report(object, error.what());
        }
    }
    // Climbs to the root, putting each name in front: for Title in Panel the path is "Title", then
    // "Panel/Title". The root itself gives an empty path. While the root is still being made
    // `_root` is null, and the climb ends at the object without a parent.
    void Report(const SceneObject& object, std::string_view problem) {
        std::string path;
        for (const SceneObject* at = &object; at && at != _root && at->Parent(); at = at->Parent())
            path = path.empty() ? at->Name() : at->Name() + "/" + path;
        _problems.push_back(std::string(_key) + " #" + path + " " + std::string(problem));
    }

    // The copy of a used template keeps that template's name unless "name" is given; `name` serves
    // only for an object made from nothing.
    SceneObject& MakeObject(SceneObject& parent, JsonView json, std::string_view name) {
        SceneObject* object = nullptr;
        if (JsonView used = json["use"]; used.Exists())
            Attempt(parent, [&] {
                JsonReader reader(this);
                JsonReader::Step step(reader, "use");
                if (auto other = LoadOther(used.Text(), reader)) {
                    object = &Instantiate(*other, {&parent});
                    _used.push_back(std::move(other));
                }
            });
        // Also reached when "use" failed: a plain object takes its place, so that its other keys
        // and its children can still be read.
        if (!object) object = &SceneObject::Create(std::string(name), &parent);
        if (json["name"].IsText()) object->SetName(std::string(json["name"].Text()));
        return *object;
    }

    // Every key gets its own Attempt and reader, so a bad one does not stop its neighbours.
    void ReadObject(SceneObject& object, JsonView json) {
        for (std::size_t i = 0; i < json.Count(); ++i)
            Attempt(object, [&] {
                JsonReader reader(this);
                JsonReader::Step step(reader, json.KeyAt(i));
                if (IsComponentKey(json.KeyAt(i)))
                    MakeComponents(object, json.KeyAt(i), json[i], reader);
                else
                    ReadProperty(object, json.KeyAt(i), json[i], reader);
            });
    }

    void ReadProperty(SceneObject& object, std::string_view key, JsonView json, JsonReader& reader) {
        // The argument gives both the type to read and the value to start from.
        auto read = [&]<class T>(T value) {
            ValueTraits<T>::Read(&value, json, reader);
            return value;
        };
        if (key == "name")
            object.SetName(read(std::string()));
        else if (key == "tag")
            object.SetTag(read(std::string()));
        else if (key == "layer")
            object.SetLayer(ReadLayer(read(std::string()), reader));
        else if (key == "active")
            object.SetActive(read(true));
        else if (key == "position")
            object.SetLocalPosition(read(Vec3()));
        else if (key == "rotation")
            object.SetLocalRotation(json.IsNumber() ? Vec3{0, 0, float(json.Number())} : read(Vec3()));
        else if (key == "scale")
            object.SetLocalScale(read(Vec3(1, 1, 1)));
        else if (key == "rect") {
            // Works on a copy that starts from the present rect, so a used template's values stay
            // where the JSON is silent, and a fault in ReadRect leaves the object's rect as it
            // was.
            RectLayout rect = object.HasRect() ? object.Rect() : RectLayout();
            ReadRect(rect, json, reader);
            object.SetRect(rect);
        } else if (key == "at")
            ReadInside(object, json, reader);
        else if (key == "children")
            ReadChildren(object, json, reader);
        else if (key != "use")
            reader.Fail("unknown");
    }

    void ReadChildren(SceneObject& object, JsonView json, JsonReader& reader) {
        if (!json.IsArray()) reader.FailKind("a list", json);
        // An entry that is not an object ends the list: the children before it stay, those after
        // it are not made.
        for (std::size_t i = 0; i < json.Count(); ++i) {
            if (!json[i].IsObject()) reader.FailKind("a list of objects", json[i]);
            ReadObject(MakeObject(object, json[i], LastPart(json[i]["use"].Text("Object"))), json[i]);
        }
    }

    // Paths are looked up when "at" is reached, so they find what the used template brought and
    // any children already read. An unknown path is reported rather than thrown, which lets the
    // remaining ones go on.
    void ReadInside(SceneObject& object, JsonView json, JsonReader& reader) {
        if (!json.IsObject()) reader.FailKind("an object", json);
        for (std::size_t i = 0; i < json.Count(); ++i) {
            if (SceneObject* inner = object.Find(json.KeyAt(i)))
                ReadObject(*inner, json[i]);
            else
                Report(object, "at: no object \"" + std::string(json.KeyAt(i)) + "\"");
        }
    }

    // Entries are matched to components of exactly this class by position. If the used template
    // has one SoundSource and the list has two entries, the first changes the present one and the
    // second adds another. An empty list adds nothing. Fields are only recorded here, for the
    // second pass.
    void MakeComponents(SceneObject& object, std::string_view name, JsonView json, JsonReader& reader) {
        const ClassInfo* type = ClassInfo::Find(name);
        if (!type) reader.Fail("unknown component");
        if (type->IsAbstract()) reader.Fail("an abstract component");
        // Collected before any are added, so that new components do not count as present.
        std::vector<Component*> present; // from the template that the object uses
        for (Component* component : object.Components())
            if (component->Class() == *type) present.push_back(component);

        for (std::size_t i = 0; i < (json.IsArray() ? json.Count() : 1); ++i) {
            JsonView fields = json.IsArray() ? json[i] : json;
            if (!fields.IsObject()) reader.FailKind("an object of fields", fields);
            _fields.emplace_back(i < present.size() ? present[i] : &object.AddComponent(*type), fields);
        }
    }

    void ReadFields(Component& component, JsonView json) {
        // Object and Holder depend on this while the fields are read.
        _component = &component;
        for (std::size_t i = 0; i < json.Count(); ++i)
            Attempt(component.Object(), [&] {
                JsonReader reader(this);
                JsonReader::Step inComponent(reader, component.Class().Name());
                JsonReader::Step inField(reader, json.KeyAt(i));
                // Handled before the lookup, since it is a flag of the component and not one of
                // its exposed fields.
                if (json.KeyAt(i) == "enabled") return component.SetEnabled(Values::ReadBool(json[i], reader));
                const FieldInfo* field = component.Class().Field(json.KeyAt(i));
                if (!field) reader.Fail("unknown field");
                if (json[i].IsNull() && !field->type->readsNull) reader.Fail("null changes nothing; no asset is \"\"");
                // Writes straight into the component's memory, at the field's offset and by the
                // type's own reader.
                field->type->read(field->In(component), json[i], reader);
            });
    }

    // --- References

    SceneObject& Object(std::string_view text, JsonReader& reader) override {
        if (text.starts_with('#')) {
            SceneObject* object = _root->Find(text.substr(1));
            if (!object) reader.Fail("no object \"" + std::string(text) + "\"");
            return *object;
        }
        auto other = text.empty() ? nullptr : LoadOther(text, reader);
        if (!other) reader.Fail("no object or template \"" + std::string(text) + "\"");
        // The keeper sits on the object that holds the field. Without its share the other template
        // could be destroyed once `other` goes, and its tree with it.
        _component->Object().GetOrAdd<TemplateKeeper>().Keep(other);
        return other->Root();
    }

    // An empty key passes without a lookup. A missing asset leaves by exception, so false is never
    // returned.
    bool HasAsset(std::string_view key, std::string_view type, JsonReader& reader) override {
        if (key.empty() || Assets::Exists(key, type)) return true;
        reader.Fail("no " + std::string(type) + " \"" + std::string(key) + "\"");
    }

    Component& Holder() const override { return *_component; }

    std::string_view _key;
    std::vector<std::string>& _problems;
    SceneObject* _root = nullptr;
    Component* _component = nullptr; // whose fields are being read
    // The views point into the caller's JSON, which must live until Read is done.
    std::vector<std::pair<Component*, JsonView>> _fields;
    std::vector<Asset<Template>> _used; // kept for the next object that uses the same
};

}

// `_key` is declared before `_holder` and so is ready when the holder is named after it. The
// destructor does not run for a constructor that throws, hence the holder is destroyed by hand.
Template::Template(std::string key, JsonView json, std::vector<std::string>& problems)
    : _key(std::move(key)), _holder(ObjectTree::CreateTemplate(_key)) {
    try {
        _root = &TemplateReader(_key, problems).Read(_holder, json);
    } catch (...) {
        _holder.DestroyNow();
        throw;
    }
}

Template::~Template() {
    // The root lies below the holder and goes with it, so references from Root() end here.
    _holder.DestroyNow();
}

Asset<Template> AssetType<Template>::Read(std::string_view key, std::span<const std::byte> bytes) {
    Json json = Json::Parse({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, true);
    std::vector<std::string> problems;
    auto read = std::make_shared<Template>(std::string(key), json, problems);
    // Problems are only logged: the template is still returned, without the parts that failed.
    for (const std::string& problem : problems)
        Log::Error("template {}", problem);
    return read;
}

}
