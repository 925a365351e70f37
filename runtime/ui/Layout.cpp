/*
 * Sizes and places elements by rules, all widths before all heights. Enabled rules are listed in
 * one system, which sorts them by their depth in the tree, so that outer rules have set a size
 * before inner ones read it. Groups place their children when a digest of their inputs differs or
 * the run is forced, while fitters compute their length in each run. Wishes travel the other way:
 * PreferredLength asks an element, and through nested groups its content, how long it wants to be.
 */
#include "runtime/ui/Layout.h"

#include "runtime/core/World.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Image.h"

#include <algorithm>
#include <bit>

namespace Runtime {

// Holds plain pointers that it does not own. LayoutRule's OnEnable and OnDisable keep the list
// right, so a rule that overrides them has to call them: otherwise it is never applied, or stays
// listed after its end.
class LayoutSystem : public FrameSystem {
public:
    LayoutSystem() { World::Get().Join(FrameStep::Layout, *this); }
    static LayoutSystem& Get() { return World::Get().System<LayoutSystem>(); }
    void OnStep(FrameStep) override { Run(nullptr); }

    void Run(const SceneObject* forced) {
        Sort();
        // Heights can depend on widths, as with text that wraps, so the widths of the whole tree
        // are settled first.
        for (Axis axis : {Horizontal, Vertical})
            for (std::size_t i = 0; i < _rules.size(); ++i) {
                LayoutRule* rule = _rules[i].rule;
                if (rule->IsDestroying()) continue;
                // Rules elsewhere still run, only without force, because the size of the element
                // can depend on what is around it.
                const bool force = forced && rule->Object().IsChildOf(*forced);
                Guarded(rule, "layout", [&] { rule->Apply(axis, force); });
            }
    }
    void Add(LayoutRule& rule) { _rules.push_back({&rule, 0}); }
    void Remove(LayoutRule& rule) {
        std::erase_if(_rules, [&](const Entry& entry) { return entry.rule == &rule; });
    }

private:
    struct Entry {
        LayoutRule* rule;
        int depth;
    };
    // What is around comes before what is inside, whatever has moved in the tree.
    void Sort() {
        for (Entry& entry : _rules) {
            // Two per level leave room for a step in between. On an object with two ancestors a
            // fitter gets 6 and a group 7, so the group already sees the fitted size; a fitter one
            // level further in gets 8.
            entry.depth = entry.rule->SizesItself() ? 0 : 1;
            for (const SceneObject* object = &entry.rule->Object(); object; object = object->Parent())
                entry.depth += 2;
        }
        auto isOuter = [](const Entry& a, const Entry& b) { return a.depth < b.depth; };
        // In most frames a check will do. std::sort may swap equals, so rules of the same depth
        // must not count on an order among themselves.
        if (!std::is_sorted(_rules.begin(), _rules.end(), isOuter)) std::sort(_rules.begin(), _rules.end(), isOuter);
    }
    std::vector<Entry> _rules;
};

void LayoutRule::OnEnable() {
    LayoutSystem::Get().Add(*this);
}
void LayoutRule::OnDisable() {
    LayoutSystem::Get().Remove(*this);
}

void Layout::Now() {
    LayoutSystem::Get().Run(nullptr);
}
void Layout::Now(SceneObject& element) {
    // Canvases are fitted first, since the rules inside start from their size.
    for (SceneObject* around = &element; around; around = around->Parent())
        if (auto* canvas = around->Get<Canvas>()) canvas->FitScreen();
    LayoutSystem::Get().Run(&element);
}

float Layout::PreferredLength(const SceneObject& element, Axis axis, bool sharesRoom) {
    auto* wish = Exactly<LayoutElement>(element);
    // An explicit size wins, then a group, a text and a picture that is not sliced are asked, in
    // this order. The least size is a floor under whatever comes out, and -1 means no wish so far.
    const float least = wish ? wish->LeastSize().*axis : 0;
    if (wish && wish->PreferredSize().*axis >= 0) return std::max(wish->PreferredSize().*axis, least);
    float length = -1;
    if (auto* group = element.Get<LayoutGroup>()) {
        length = group->PreferredLength(axis);
    } else if (auto* text = element.Get<Text>()) {
        // The height of a text is asked for at the width that the horizontal pass has set.
        length = text->PreferredSize(axis == Vertical ? element.Size().x : 0).*axis;
    } else if (auto* image = element.Get<Image>(); image && image->GetSprite() && !image->GetSprite()->IsSliced()) {
        length = image->GetSprite()->size.*axis;
    }
    // An element that shares the room starts from 0. Its present size is what the last run gave
    // it, and taken as a wish it would keep the element from shrinking.
    if (length < 0) length = sharesRoom ? 0 : element.Size().*axis;
    return std::max(length, least);
}

// --- groups

namespace {

class Digest {
public:
    Digest& Add(uint64_t part) {
        // The rotation makes order matter, so children that swap places change the number.
        _value = (std::rotl(_value, 5) ^ part) * 0x9e3779b97f4a7c15;
        return *this;
    }
    // Compares bits, so 0 and -0 differ, which costs one needless placing at most.
    Digest& Add(float part) { return Add(uint64_t(std::bit_cast<uint32_t>(part))); }
    Digest& Add(const void* part) { return Add(uint64_t(std::bit_cast<uintptr_t>(part))); }
    uint64_t Value() const { return _value; }

private:
    uint64_t _value = 1;
};

// A fitted child is deeper and gets its size later in this pass, so what it has now may be out of
// date. Its wish is asked for instead.
float SizeOf(const SceneObject& child, Axis axis) {
    auto* fitter = Exactly<ContentFitter>(child);
    return fitter && fitter->Fits(axis) ? Layout::PreferredLength(child, axis) : child.Size().*axis;
}

}

void LayoutGroup::Apply(Axis axis, bool force) {
    // One number for each axis, as the horizontal pass would otherwise use up a change that the
    // vertical one has yet to see.
    uint64_t& last = _inputs[axis == Horizontal ? 0 : 1];
    const uint64_t now = Inputs(axis);
    if (now == last && !force) return;
    last = now;
    Place(axis);
}

// Whatever Place reads in a subclass belongs into its Inputs too, or a change shows only once
// something else changes. Right and bottom padding are covered by the sum together with left and
// top.
uint64_t LayoutGroup::Inputs(Axis axis) const {
    return Digest()
        .Add(Object().Size().*axis)
        .Add(PaddingOf(axis))
        .Add(_padding.left)
        .Add(_padding.top)
        .Add(_align.*axis)
        .Value();
}

void LayoutGroup::SetPlace(SceneObject& child, Axis axis, float start, float length) {
    RectLayout rect = child.Rect();
    const bool down = axis == Vertical;
    // With both anchors on the left or top edge, sizeDelta is the length itself and the position
    // runs from that edge to the pivot. Since y points up, start 10, length 40 and a pivot of 0.5
    // give -30 vertically, but 30 horizontally.
    rect.anchorMin.*axis = rect.anchorMax.*axis = down ? 1.0f : 0.0f;
    rect.sizeDelta.*axis = length;
    rect.anchoredPosition.*axis = down ? -(start + length * (1 - rect.pivot.y)) : start + length * rect.pivot.x;
    child.SetRect(rect);
}

float LinearLayout::LengthOf(const SceneObject& child, const LayoutElement* element, Axis axis) const {
    const bool sharesRoom = ShareOf(element, axis) > 0;
    if (Fits(axis)) return Layout::PreferredLength(child, axis, sharesRoom);
    // As above, a share starts from 0, so that the length from the last run does not count as used
    // room.
    return sharesRoom ? 0 : SizeOf(child, axis);
}

float LinearLayout::ShareOf(const LayoutElement* element, Axis axis) const {
    const float own = element ? element->Share().*axis : 0;
    // Filling gives each element a share of at least 1. Fitting alone uses the share of its
    // LayoutElement, and with neither that share has no effect.
    return Fills(axis) ? std::max(own, 1.0f) : Fits(axis) ? own : 0;
}

float LinearLayout::PreferredLength(Axis axis) const {
    float sum = 0, longest = 0;
    int count = 0;
    ForEachElement([&](SceneObject& child, const LayoutElement* element) {
        const float length = LengthOf(child, element, axis);
        sum += length;
        longest = std::max(longest, length);
        ++count;
    });
    // Along the row lengths add up, across it the longest decides: three of 50 with a spacing of
    // 10 want 170 by that sum, plus padding.
    if (axis == _axis) longest = count > 0 ? sum + _spacing * float(count - 1) : 0;
    return longest + PaddingOf(axis);
}

uint64_t LinearLayout::Inputs(Axis axis) const {
    Digest digest;
    digest.Add(LayoutGroup::Inputs(axis)).Add(_spacing).Add(uint64_t(_reverse | Fits(axis) << 1 | Fills(axis) << 2));
    ForEachElement([&](SceneObject& child, const LayoutElement* element) {
        digest.Add(&child).Add(ShareOf(element, axis)).Add(LengthOf(child, element, axis));
    });
    return digest.Value();
}

void LinearLayout::Place(Axis axis) {
    const float room = Object().Size().*axis - PaddingOf(axis);
    const float before = axis == Horizontal ? _padding.left : _padding.top;
    // _align.y counts from the bottom but places count from the top, hence the turn.
    const float align = axis == Horizontal ? _align.x : 1 - _align.y;
    if (axis != _axis) {
        ForEachElement([&](SceneObject& child, const LayoutElement* element) {
            // Across the row elements do not compete, so a share of any size takes the whole room.
            const float length = ShareOf(element, axis) > 0 ? room : LengthOf(child, element, axis);
            SetPlace(child, axis, before + (room - length) * align, length);
        });
        return;
    }
    float used = 0, shares = 0;
    int count = 0;
    ForEachElement([&](SceneObject& child, const LayoutElement* element) {
        shares += ShareOf(element, axis);
        used += LengthOf(child, element, axis);
        ++count;
    });
    if (count == 0) return;
    used += _spacing * float(count - 1);
    // In a room of 300, lengths of 50 and 40 with a spacing of 10 use 100 and leave 200. Shares of
    // 1 and 3 make 50 a share, so the elements get 100 and 190. When too much is used, nothing is
    // left to share and nothing shrinks.
    const float left = std::max(room - used, 0.0f);
    const float each = shares > 0 ? left / shares : 0;
    const float length = shares > 0 ? std::max(room, used) : used;
    // When the elements are longer than the room, this goes below the start: centred ones run over
    // on both sides.
    float place = before + (room - length) * align;
    float end = place + length;
    ForEachElement([&](SceneObject& child, const LayoutElement* element) {
        const float own = LengthOf(child, element, axis) + each * ShareOf(element, axis);
        // In reverse the first child lies at the far end, and each one begins its own length
        // before the last place reached.
        if (_reverse) end -= own;
        SetPlace(child, axis, _reverse ? end : place, own);
        place += own + _spacing;
        end -= _spacing;
    });
}

int GridLayout::Count() const {
    int count = 0;
    ForEachElement([&](SceneObject&, const LayoutElement*) { ++count; });
    return count;
}

int GridLayout::ColumnCount() const {
    if (_columns > 0) return _columns;
    // Rounded up: 7 elements in 2 rows need 4 columns.
    if (_rows > 0) return std::max((Count() + _rows - 1) / _rows, 1);
    const float room = Object().Size().x - PaddingOf(Horizontal) + _spacing.x;
    // The room got one spacing extra, because the last cell needs none: 320 with cells of 100 and
    // a spacing of 10 is 330 / 110, so 3 columns. The 0.01 makes up for rounding, and at least one
    // column keeps the divisions by it valid.
    return std::max(int((room + 0.01f) / std::max(_cell.x + _spacing.x, 1.0f)), 1);
}

float GridLayout::PreferredLength(Axis axis) const {
    const int columns = ColumnCount();
    const int cells = axis == Horizontal ? std::min(columns, Count()) : (Count() + columns - 1) / columns;
    return PaddingOf(axis) + (cells > 0 ? float(cells) * (_cell.*axis + _spacing.*axis) - _spacing.*axis : 0);
}

uint64_t GridLayout::Inputs(Axis axis) const {
    Digest digest;
    // The columns belong to both axes: this is how a new width reaches the vertical pass, where
    // the base digest holds just the height.
    digest.Add(LayoutGroup::Inputs(axis)).Add(uint64_t(ColumnCount())).Add(_cell.*axis).Add(_spacing.*axis);
    ForEachElement([&](SceneObject& child, const LayoutElement*) { digest.Add(&child); });
    return digest.Value();
}

void GridLayout::Place(Axis axis) {
    const int columns = ColumnCount();
    const float step = _cell.*axis + _spacing.*axis;
    // Padding is already part of the preferred length. Below 0 the cells run over, on the side
    // that _align leaves to them.
    const float free = Object().Size().*axis - PreferredLength(axis);
    const float start = axis == Horizontal ? _padding.left + free * _align.x : _padding.top + free * (1 - _align.y);
    int index = 0;
    ForEachElement([&](SceneObject& child, const LayoutElement*) {
        // With 3 columns, index 4 lies in column 1 of row 1, both counted from 0.
        const int cell = axis == Horizontal ? index % columns : index / columns;
        SetPlace(child, axis, start + float(cell) * step, _cell.*axis);
        ++index;
    });
}

// --- fitters

namespace {

void SetLength(SceneObject& object, Axis axis, float length) {
    Vec2 size = object.Size();
    // Fitters come here in every run, so an unchanged size is not written again.
    if (size.*axis == length) return;
    size.*axis = length;
    object.SetSize(size);
}

}

void ContentFitter::Apply(Axis axis, bool) {
    if (Fits(axis)) SetLength(Object(), axis, Layout::PreferredLength(Object(), axis));
}

void AspectFitter::Apply(Axis axis, bool) {
    float ratio = _ratio;
    if (auto* image = Get<Image>(); ratio <= 0 && image && image->GetSprite())
        ratio = image->GetSprite()->size.x / std::max(image->GetSprite()->size.y, 1.0f);
    if (ratio <= 0) return;
    const Vec2 size = Object().Size();
    // Acts in the vertical pass, when the width of this run is known.
    if (_mode == AspectMode::Height) return axis == Vertical ? SetLength(Object(), axis, size.x / ratio) : void();
    // Widths go first, so a height that the vertical pass changes reaches the width in the next
    // run.
    if (_mode == AspectMode::Width) return axis == Horizontal ? SetLength(Object(), axis, size.y * ratio) : void();
    const Vec2 room = Object().Parent() ? Object().Parent()->Size() : Vec2{};
    // Inside is bound by the tighter side, Around by the other. With a ratio of 1 in a parent of
    // 200 by 100, Inside gives 100 by 100 and Around 200 by 200.
    const bool byWidth = (room.x < room.y * ratio) == (_mode == AspectMode::Inside);
    const Vec2 fitted = byWidth ? Vec2{room.x, room.x / ratio} : Vec2{room.y * ratio, room.y};
    SetLength(Object(), axis, fitted.*axis);
}

void ValueTraits<Sides>::Read(void* value, JsonView json, JsonReader& reader) {
    auto& sides = *static_cast<Sides*>(value);
    if (json.IsNumber()) {
        const auto all = float(json.Number());
        sides = {all, all, all, all};
    } else if (json.IsArray() && json.Count() == 4) {
        sides = {float(json[0].Number()), float(json[1].Number()), float(json[2].Number()), float(json[3].Number())};
    } else {
        // Arrays of another length end here too, and the sides keep their values.
        reader.FailKind("one number or [left, right, top, bottom]", json);
    }
}
bool ValueTraits<Sides>::Write(const void*, Json& out, JsonMembers) {
    out = Json();
    return false;
}

EXPOSE(LayoutRule, Component)
EXPOSE(LayoutElement, Component, _ignore, _size, _least, _share)
EXPOSE(LayoutGroup, LayoutRule, _padding, _align)
EXPOSE(LinearLayout, LayoutGroup, _spacing, _reverse, _fitWidth, _fitHeight, _fillWidth, _fillHeight)
EXPOSE(HorizontalLayout, LinearLayout)
EXPOSE(VerticalLayout, LinearLayout)
EXPOSE(GridLayout, LayoutGroup, _cell, _spacing, _columns, _rows)
EXPOSE(ContentFitter, LayoutRule, _width, _height)
EXPOSE(AspectFitter, LayoutRule, _mode, _ratio)

}
