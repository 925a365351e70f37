// Elements placed by rules instead of by hand, once a frame before drawing, and only where something has changed: until
// then children may be moved freely.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/templates/FieldTypes.h"

#include <cstdint>

namespace Runtime {

using Axis = float Vec2::*;
inline constexpr Axis Horizontal = &Vec2::x, Vertical = &Vec2::y;

struct Sides {
    float left = 0, right = 0, top = 0, bottom = 0;
    friend bool operator==(const Sides&, const Sides&) = default;
};
template <>
struct ValueTraits<Sides> { // [left, right, top, bottom], or one number for all
    static void Read(void* value, JsonView json, JsonReader& reader);
    static bool Write(const void* value, Json& out, JsonMembers members);
};

namespace Layout {
void Now();                     // everything, as the frame does
void Now(SceneObject& element); // this one and what is in it, also where nothing has changed
// How long an element wants to be: what its LayoutElement says, or its text, picture or children; otherwise what it is,
// unless it shares the room that is left.
float PreferredLength(const SceneObject& element, Axis axis, bool sharesRoom = false);
}

class LayoutRule : public Component {
protected:
    // One axis after the other, outer rules first. Must not allocate.
    virtual void Apply(Axis axis, bool force) = 0;
    virtual bool SizesItself() const { return false; } // goes before the object's other rules
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class LayoutSystem;
};

// What a group should know about one of its elements.
class LayoutElement final : public Component {
public:
    bool IsIgnored() const { return _ignore; }
    void SetIgnored(bool ignored) { _ignore = ignored; }
    Vec2 PreferredSize() const { return _size; }
    Vec2 LeastSize() const { return _least; }
    Vec2 Share() const { return _share; }

protected:
    bool _ignore = false; // stays where it is
    Vec2 _size{-1, -1};   // below 0: as large as it wants
    Vec2 _least;          // never smaller
    Vec2 _share;          // of the room that is left
};

// Asked of every element in every frame, so faster than SceneObject::Get. For final classes.
template <class T>
const T* Exactly(const SceneObject& object) {
    static_assert(std::is_final_v<T>);
    for (const Component* component : object.Components())
        if (component->Class() == ClassInfo::Of<T>()) return static_cast<const T*>(component);
    return nullptr;
}

class LayoutGroup : public LayoutRule {
public:
    virtual float PreferredLength(Axis axis) const = 0;

protected:
    void Apply(Axis axis, bool force) final;
    virtual uint64_t Inputs(Axis axis) const; // a number that changes with everything that decides places
    virtual void Place(Axis axis) = 0;

    // Those that take part, in order.
    template <class F>
    void ForEachElement(F&& visit) const {
        for (SceneObject* child : Object().Children()) {
            if (!child->IsActive() || child->IsDestroying() || !child->HasRect()) continue;
            auto* element = Exactly<LayoutElement>(*child);
            if (!element || !element->IsIgnored()) visit(*child, element);
        }
    }
    float PaddingOf(Axis axis) const {
        return axis == Horizontal ? _padding.left + _padding.right : _padding.top + _padding.bottom;
    }
    // `start` counts from the left or the top.
    static void SetPlace(SceneObject& child, Axis axis, float start, float length);

    Sides _padding;
    Vec2 _align{0.5f, 0.5f}; // of all in the room there is: 0 left or bottom, 1 right or top

private:
    uint64_t _inputs[2] = {};
};

// Elements in a row or a column.
class LinearLayout : public LayoutGroup {
public:
    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing) { _spacing = spacing; } // negative: they overlap
    float PreferredLength(Axis axis) const override;

protected:
    explicit LinearLayout(Axis axis) : _axis(axis) {}
    uint64_t Inputs(Axis axis) const override;
    void Place(Axis axis) override;

    float _spacing = 0;
    bool _reverse = false;
    bool _fitWidth = false, _fitHeight = false;   // elements get the size that they want, or their share
    bool _fillWidth = false, _fillHeight = false; // elements share the room that is left

private:
    bool Fits(Axis axis) const { return axis == Horizontal ? _fitWidth : _fitHeight; }
    bool Fills(Axis axis) const { return axis == Horizontal ? _fillWidth : _fillHeight; }
    float LengthOf(const SceneObject& child, const LayoutElement* element, Axis axis) const;
    float ShareOf(const LayoutElement* element, Axis axis) const;
    Axis _axis;
};
class HorizontalLayout : public LinearLayout {
public:
    HorizontalLayout() : LinearLayout(Horizontal) {}
};
class VerticalLayout : public LinearLayout {
public:
    VerticalLayout() : LinearLayout(Vertical) {}
};

// Cells of one size, row by row.
class GridLayout : public LayoutGroup {
public:
    void SetSpacing(Vec2 spacing) { _spacing = spacing; }
    float PreferredLength(Axis axis) const override;

protected:
    uint64_t Inputs(Axis axis) const override;
    void Place(Axis axis) override;

    Vec2 _cell{100, 100}, _spacing;
    int _columns = 0, _rows = 0; // 0: as many as fit. With rows alone, columns grow

private:
    int Count() const;
    int ColumnCount() const;
};

// Makes its object as large as what is in it wants to be.
class ContentFitter final : public LayoutRule {
public:
    bool Fits(Axis axis) const { return IsEnabled() && (axis == Horizontal ? _width : _height); }

protected:
    void Apply(Axis axis, bool force) override;
    bool SizesItself() const override { return true; }

    bool _width = false, _height = false;
};

// What an AspectFitter changes: the height, the width, or both, inside or around the parent.
NAMED_ENUM(AspectMode, Height, Width, Inside, Around)

class AspectFitter : public LayoutRule {
protected:
    void Apply(Axis axis, bool force) override;
    bool SizesItself() const override { return true; }

    AspectMode _mode = AspectMode::Height;
    float _ratio = 0; // width by height; 0: its picture's
};

}
