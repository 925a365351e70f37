/*
 * Edits UTF-8 text with a caret and a selection. `_caret` and `_anchor` are byte offsets into
 * `_value` that stand at the starts of characters or at the end, and what lies between them is
 * selected. Typing, pasting and erasing go through Replace, which filters the text, puts it in
 * place of the selection, shows it and invokes onValueChanged. TextCursor reads the same offsets
 * to draw, and LateUpdate shifts a long line to keep the caret in its field.
 */
#include "runtime/ui/TextInput.h"

#include "runtime/core/Clock.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Camera.h"
#include "runtime/draw/SpriteShapes.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace Runtime {

namespace {

constexpr float CaretWidth = 4, BlinkTime = 1.06f;
constexpr float SelectionAlpha = 0.35f;

bool IsInside(char c) { // a character, not its first byte
    // Bytes of the form 10xxxxxx continue a character in UTF-8.
    return (c & 0xc0) == 0x80;
}
// In a text that starts with a character of two bytes, 0 leads to 2. At the end the place stays.
std::size_t Next(const std::string& text, std::size_t place) {
    if (place < text.size()) ++place;
    while (place < text.size() && IsInside(text[place]))
        ++place;
    return place;
}
// Goes back to the first byte of the character before. At 0 the place stays.
std::size_t Previous(const std::string& text, std::size_t place) {
    if (place > 0) --place;
    while (place > 0 && IsInside(text[place]))
        --place;
    return place;
}
int Length(std::string_view text) {
    return int(std::count_if(text.begin(), text.end(), [](char c) { return !IsInside(c); }));
}

}

// Draws the caret and what is selected, in the text's place.
class TextCursor : public Graphic {
public:
    // The caret lies over the text and must not take the touches meant for the field.
    TextCursor() { _raycast = false; }
    Ref<TextInput> input;
    double shownSince = 0; // it blinks from there

protected:
    void Draw(DrawList& list) override {
        if (!input || !input->IsFocused() || !input->_text) return;
        const TextInput& in = *input;
        const Text& text = *in._text;
        const Color color = text.GetColor();
        auto draw = [&](Box area, float alpha) {
            static const Sprite Plain;
            DrawWhole(list, Plain,
                      {.toWorld = text.Object().ToWorld(), .area = area, .color = color.WithAlpha(alpha) * list.tint});
        };
        // The caret may stand before or after the anchor, depending on which way was selected.
        const auto [from, to] = std::minmax(in._caret, in._anchor);
        Box line = text.CaretAt(from);
        for (std::size_t place = from; place < to;) {
            place = Next(in._value, place);
            const Box next = text.CaretAt(place);
            // Carets with the same lower edge belong to one line. When the edge changes, the
            // finished line is drawn and a new box begins, so a selection over three lines gives
            // three boxes.
            if (next.min.y == line.min.y) {
                line.Include(next);
            } else {
                draw(line, SelectionAlpha);
                line = next;
            }
        }
        if (from != to) draw(line, SelectionAlpha);
        // Seen in the first half of each period and hidden in the second, 0.53 seconds each.
        if (std::fmod(Time::RealNow() - shownSince, BlinkTime) > BlinkTime / 2) return;
        const Box caret = text.CaretAt(in._caret);
        draw(Box::Around(caret.Center(), {CaretWidth, caret.Height()}), 1);
    }
};

// Takes the value as it is: the limit and the filters of Replace do not apply here.
void TextInput::SetValue(std::string value) {
    if (value == _value) return;
    _value = std::move(value);
    _caret = _anchor = _value.size();
    ShowValue();
    onValueChanged.Invoke(_value);
}

void TextInput::Focus() {
    if (!IsUsable() || IsFocused()) return;
    InputSystem::Get().SetFocus(this);
    _caret = _anchor = _value.size();
    if (_cursor) _cursor->shownSince = Time::RealNow();
    if (Window* window = Window::Current()) {
        const View view = Camera::MainView();
        const Box area = Object().WorldRect();
        window->SetTextInput(true, {view.WorldToScreen(area.min), view.WorldToScreen(area.max)});
    }
    onFocus.Invoke();
}

void TextInput::Blur() {
    // Closing the window's text input and invoking onBlur are left to OnFocusLost.
    if (IsFocused()) InputSystem::Get().SetFocus(nullptr);
}

void TextInput::OnFocusLost() {
    if (Window* window = Window::Current()) window->SetTextInput(false);
    onBlur.Invoke();
}

// Of those that stand nearest in the tree, round and round.
void TextInput::FocusNeighbour(bool before) {
    std::vector<TextInput*> fields;
    // Climbs until an ancestor holds at least two usable fields, or the tree ends.
    for (const SceneObject* around = &Object(); around && fields.size() < 2; around = around->Parent()) {
        fields = around->GetAllInChildren<TextInput>();
        std::erase_if(fields, [](const TextInput* field) { return !field->IsUsable(); });
    }
    const auto own = std::size_t(std::ranges::find(fields, this) - fields.begin());
    // Adding one less than the count steps back without going below zero: from 0 of 3 fields it
    // leads to 2. A field that is not usable itself is not in the list, and nothing happens.
    if (own < fields.size()) fields[(own + (before ? fields.size() - 1 : 1)) % fields.size()]->Focus();
}

void TextInput::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    if (!IsUsable()) return;
    // Has to come first, as Focus puts the caret at the end of the text.
    Focus();
    MoveTo(PlaceAt(event), false);
}

bool TextInput::TakesDrag(Vec2 direction) const {
    // A single line leaves upright drags alone, so that something around it can take them.
    return _multiline || std::abs(direction.x) > std::abs(direction.y);
}

void TextInput::OnDrag(const PointerEvent& event) {
    if (IsFocused()) MoveTo(PlaceAt(event), true);
}

std::size_t TextInput::PlaceAt(const PointerEvent& event) const {
    // Kept within the value, because the offset is later used to cut it.
    return _text ? std::min(_text->ByteAt(_text->Object().ToLocal().Apply(event.world)), _value.size()) : 0;
}

void TextInput::MoveTo(std::size_t place, bool selects) {
    _caret = place;
    // If the anchor stays, what lies between it and the caret is selected. Blinking starts anew,
    // so that the caret is seen right after a move.
    if (!selects) _anchor = place;
    if (_cursor) _cursor->shownSince = Time::RealNow();
}

std::string TextInput::Selected() const {
    const auto [from, to] = std::minmax(_caret, _anchor);
    return _value.substr(from, to - from);
}

void TextInput::Replace(std::string_view text) {
    std::string typed;
    for (char c : text) {
        const bool isBreak = c == '\n' || c == '\r';
        // The cast matters: where char is signed, the bytes of characters beyond ASCII would count
        // as below a space and be lost.
        if ((isBreak && !_multiline) || c == '\r' || (uint8_t(c) < ' ' && !isBreak)) continue;
        if (_digits && (c < '0' || c > '9')) continue;
        typed += c;
    }
    const auto [from, to] = std::minmax(_caret, _anchor);
    std::string value = _value;
    value.erase(from, to - from);
    // Shortens what was typed, not what was there, by whole characters: with a limit of 5, "xyz"
    // typed after "abcd" leaves "x". The selection is already gone and does not count.
    if (_limit > 0)
        while (!typed.empty() && Length(value) + Length(typed) > _limit)
            typed.resize(Previous(typed, typed.size()));
    value.insert(from, typed);
    // `from` and `to` refer to the members themselves, so they must not be used after MoveTo.
    const std::size_t caret = from + typed.size();
    const bool changed = value != _value;
    _value = std::move(value);
    MoveTo(caret, false);
    ShowValue();
    // Comes last, so that a listener finds value, caret and display in agreement.
    if (changed) onValueChanged.Invoke(_value);
}

void TextInput::OnKey(const WindowEvent& event) {
    if (event.kind == WindowEvent::Kind::Text) return Replace(event.text);
    const bool hasSelection = _caret != _anchor;
    auto erase = [&](std::size_t to) {
        // Without a selection, the character beside the caret is selected first. At either end of
        // the text this selects nothing, and Replace changes nothing.
        if (!hasSelection) _anchor = to;
        Replace("");
    };
    switch (event.key) {
    case Key::Backspace:
        return erase(Previous(_value, _caret));
    case Key::Delete:
        return erase(Next(_value, _caret));
    case Key::Left:
        // Without shift, an arrow first closes a selection at its own side instead of going a
        // character further.
        return MoveTo(hasSelection && !event.shift ? std::min(_caret, _anchor) : Previous(_value, _caret), event.shift);
    case Key::Right:
        return MoveTo(hasSelection && !event.shift ? std::max(_caret, _anchor) : Next(_value, _caret), event.shift);
    case Key::Home:
        return MoveTo(0, event.shift);
    case Key::End:
        return MoveTo(_value.size(), event.shift);
    case Key::Enter:
        if (_multiline) return Replace("\n");
        // The value is submitted while the field still has the focus, so before onBlur.
        onSubmit.Invoke(_value);
        return Blur();
    case Key::Escape:
        return Blur();
    case Key::Tab:
        return FocusNeighbour(event.shift);
    case Key::A:
        if (!event.control) return;
        // The anchor goes to the start and the caret to the end, which selects the whole text.
        _anchor = 0;
        return MoveTo(_value.size(), true);
    case Key::C:
    case Key::X:
        if (!event.control || !hasSelection) return;
        Device::SetClipboard(Selected());
        if (event.key == Key::X) Replace("");
        return;
    case Key::V:
        if (event.control) Replace(Device::Clipboard());
        return;
    default:
        return;
    }
}

void TextInput::ShowValue() {
    if (_text) _text->SetText(_value);
    if (_placeholder) _placeholder->SetActive(_value.empty());
}

void TextInput::OnEnable() {
    Control::OnEnable();
    if (!_text) _text = Object().GetInChildren<Text>(true);
    if (_text) {
        _text->SetTags(false);
        // Noted once: LateUpdate shifts the text, so a later enabling could take a shifted place
        // for its home.
        if (!_hasHome) _home = _text->Object().AnchoredPosition();
        _hasHome = true;
        if (!_cursor) {
            // Made once, beside the text and not below it. It draws with the text's own transform,
            // so its own place does not matter.
            SceneObject& object = SceneObject::Create("Cursor", _text->Object().Parent());
            object.SetRect({});
            object.SetLayer(Object().Layer());
            _cursor = &object.Add<TextCursor>();
            _cursor->input = this;
        }
    }
    ShowValue();
}

void TextInput::OnDisable() {
    Control::OnDisable();
    // Or a field that is switched off would keep the focus.
    Blur();
}

// A line that is longer than its field moves so that the caret is seen.
void TextInput::LateUpdate() {
    if (_multiline || !_text) return;
    SceneObject& object = _text->Object();
    // Without focus the start of the line is shown.
    const Box area = object.LocalRect(), caret = _text->CaretAt(IsFocused() ? _caret : 0), line = _text->TextBox();
    float shift = object.AnchoredPosition().x - _home.x;
    if (line.Width() <= area.Width())
        shift = 0;
    else
        shift = std::clamp(shift, area.min.x - caret.min.x, area.max.x - CaretWidth - caret.min.x);
    object.SetAnchoredPosition({_home.x + shift, _home.y});
}

EXPOSE(TextInput, Control, _value, _text, _placeholder, _limit, _multiline, _digits, onValueChanged, onSubmit, onFocus,
       onBlur, Focus, Blur)
EXPOSE(TextCursor, Graphic)

}
