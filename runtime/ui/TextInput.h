// A line or a page of text that the player types.
#pragma once

#include "runtime/input/Input.h"
#include "runtime/templates/Event.h"
#include "runtime/ui/Control.h"

#include <string>

namespace Runtime {

class Text;
class TextCursor;

class TextInput : public Control, public KeyHandler, public DragHandler {
public:
    Event<std::string> onValueChanged, onSubmit; // submit: Enter, in a single line
    Event<> onFocus, onBlur;

    const std::string& Value() const { return _value; }
    void SetValue(std::string value);
    void Focus();
    void Blur();
    bool IsFocused() const { return InputSystem::Get().HasFocus(*this); }

    void OnPointerDown(const PointerEvent& event) override;
    bool CanDrag() const override { return IsFocused(); }
    bool TakesDrag(Vec2 direction) const override;
    void OnDrag(const PointerEvent& event) override;
    void OnKey(const WindowEvent& event) override;
    void OnFocusLost() override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    friend class TextCursor;
    void FocusNeighbour(bool before);
    std::string Selected() const;
    void Replace(std::string_view text); // what is selected
    void MoveTo(std::size_t place, bool selects);
    std::size_t PlaceAt(const PointerEvent& event) const;
    void ShowValue();

    std::string _value;
    Ref<Text> _text;
    Ref<SceneObject> _placeholder; // seen while there is no text
    int _limit = 0;                // characters; 0: any number
    bool _multiline = false, _digits = false;

    std::size_t _caret = 0, _anchor = 0; // bytes; what lies between them is selected
    Ref<TextCursor> _cursor;
    Vec2 _home; // of the text: a long line moves under its field
    bool _hasHome = false;
};

}
