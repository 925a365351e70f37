// Component classes as values: found by name in templates and data files, compared, created and copied.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <typeinfo>
#include <vector>

namespace Runtime {

class Component;
struct FieldInfo;  // a member that templates may set (runtime/templates/Fields.h)
struct MethodInfo; // a method that buttons and animation events may call

class ClassInfo {
public:
    // Every component class has one; EXPOSE gives it its registered name, base, fields and callables.
    template <class T>
    static const ClassInfo& Of() {
        return Mutable<T>();
    }
    static const ClassInfo* Find(std::string_view name);   // registered name; none when unknown
    static const std::vector<const ClassInfo*>& All();     // registered ones, by name
    static std::string NameOf(const std::type_info& type); // without namespaces, for messages

    const std::string& Name() const { return _name; }
    const ClassInfo* Base() const { return _base; }
    bool IsA(const ClassInfo& other) const; // is or derives from
    bool IsAbstract() const { return !_create; }
    Component* Create() const { return _create(); }

    // Own and inherited ones.
    const FieldInfo* Field(std::string_view name) const;
    const MethodInfo* Method(std::string_view name) const;
    const std::vector<const FieldInfo*>& Fields() const; // base classes' first

    friend bool operator==(const ClassInfo& a, const ClassInfo& b) { return &a == &b; }

    ClassInfo(const std::type_info& type, Component* (*create)()); // for Mutable alone
    ClassInfo(const ClassInfo&) = delete;

    template <class T>
    static ClassInfo& Mutable() {
        static ClassInfo info(typeid(T), Creator<T>());
        return info;
    }
    void Register(std::string name, ClassInfo* base); // by EXPOSE
    void AddField(std::unique_ptr<FieldInfo> field);
    void AddMethod(std::unique_ptr<MethodInfo> method);

private:
    template <class T>
    static Component* (*Creator())() {
        if constexpr (std::is_abstract_v<T> || !std::is_default_constructible_v<T>)
            return nullptr;
        else
            return [] { return static_cast<Component*>(new T); };
    }

    struct Members;
    std::string _name;
    std::type_index _type;
    ClassInfo* _base = nullptr;
    Component* (*_create)() = nullptr;
    std::shared_ptr<Members> _members;
};

}
