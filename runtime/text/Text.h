// Shows text: in its rectangle on a canvas, or around its origin in the world.
#pragma once

#include "runtime/text/TextLayout.h"
#include "runtime/text/TextMesh.h"
#include "runtime/text/TextStyle.h"
#include "runtime/ui/Graphic.h"

#include <memory>
#include <string>
#include <string_view>

namespace Runtime {

// Setters cost next to nothing; the text is laid out when it is drawn or when somebody asks for its measures, which are
// right at once, for hidden objects too. Sizes are in pixels, places in local units. Pointers go through, unless it is
// made a raycast target for its links.
class Text : public Graphic {
public:
    Text();

    const std::string& GetText() const { return _text; }
    void SetText(std::string_view text) { _text.assign(text); }
    // What other players wrote is shown as it stands.
    void SetTags(bool read) { _tags = read; }

    void SetStyle(std::string name) { _style = std::move(name); }
    // These stand above the style's.
    const std::string& FontName() const { return _font.empty() ? Style().font : _font; }
    void SetFont(std::string name) { _font = std::move(name); }
    void SetUnderline(bool underline) { _underline = underline; }
    Color GetColor() const override; // the style's until another one is set
    void SetColor(Color color) override;

    float FontSize() const; // with auto-size: the one that fits
    void SetFontSize(float pixels) { _size = pixels; }
    // Shrinks the text until it fits its rectangle, never below the least size.
    bool HasAutoSize() const { return _autoSize; }
    void SetAutoSize(bool autoSize) { _autoSize = autoSize; }

    void SetAlign(TextAlign align) { _align = align; }
    void SetWrap(bool wrap) { _wrap = wrap; }
    void SetEllipsis(bool ellipsis) { _ellipsis = ellipsis; } // in place of what does not fit

    // Characters count without tags; -1 shows all.
    int CharacterCount() const;
    void SetVisibleCharacters(int count) { _visibleCharacters = count; }

    // What it wants, at the size it was given; wrapped in a width if there is one.
    Vec2 PreferredSize(float width = 0) const;
    Box TextBox() const;              // the lines, without outline and shadow; local
    Box LocalBounds() const override; // all that is drawn

    std::string_view LinkAt(Vec2 world) const; // what the link tag says; empty beside links

    // For carets: bytes count without tags. A caret is a box without width.
    Box CaretAt(std::size_t byte) const;
    std::size_t ByteAt(Vec2 local) const;

protected:
    void Draw(DrawList& list) override;

private:
    const TextStyle& Style() const;
    Color StyleColor() const;
    float NominalSize() const { return _size > 0 ? _size : Style().size; }
    const TextLayout& Layout() const;
    void FitSize(Vec2 area, LayoutRequest& request) const;
    Affine EmsToLocal() const;

    std::string _text, _style, _font;
    float _size = 0;     // 0: the style's
    float _minSize = 10; // of auto-size
    float _lineSpacing = 1;
    TextAlign _align = TextAlign::Center;
    VerticalAlign _verticalAlign = VerticalAlign::Middle;
    bool _wrap = false, _autoSize = false, _ellipsis = false, _tags = true, _underline = false;
    int _visibleCharacters = -1;

    // Derived from the fields above when they differ from what it was derived from; templates set fields directly.
    struct Derived;
    struct DerivedDeleter {
        void operator()(Derived* derived) const;
    };
    mutable std::unique_ptr<Derived, DerivedDeleter> _derived;
};

}
