/*
 * Keeps a text's appearance derived from its fields, in stages that are each redone when their own
 * inputs differ. Layout() stands at the start: it compares the fields with those of the last time,
 * reads the tags, fits the size and lays out anew where needed. Measures, carets and links go
 * through it, then through EmsToLocal(), which carries ems into local units. Draw() adds two more
 * stages, the place in the world and the quads. Setters need not report anything, but whoever
 * reads the derived size, tags or layout must have called Layout() first.
 */
#include "runtime/text/Text.h"

#include "runtime/draw/Sprite.h"
#include "runtime/templates/Expose.h"

namespace Runtime {
namespace {

// Until a colour is set, the style's applies.
constexpr Color FromStyle{-1, -1, -1, 1};

// Local units per pixel: one on a canvas, where rectangles are measured in pixels, and a fraction
// of a world unit elsewhere.
float Unit(const SceneObject& object) {
    return object.HasRect() ? 1 : 1 / PixelsPerUnit;
}

// Texts that are zoomed are made of larger glyphs, in steps: a little growth, as when something pops up, changes
// nothing.
float SharpSize(float size, const Affine& emsToWorld) {
    // (c, d) is where one em downwards ends up in the world, so its length is the em's size on
    // screen, however the object is turned.
    float shown = Vec2{emsToWorld.c, emsToWorld.d}.Length() * PixelsPerUnit;
    constexpr int MostSteps = 4;
    // Size 20 shown at 90 goes to 40, then 80, and stops as 160 is too much; shown at 39 it stays
    // 20. Four doublings at the most, and never smaller than it was.
    for (int i = 0; i < MostSteps && size * 2 <= shown; ++i)
        size *= 2;
    return size;
}

}

struct Text::Derived {
    // What the layout was made from.
    struct Source {
        std::string text, font;
        // Negative until the first layout, which makes Layout() read the tags even of an empty
        // text.
        float size = -1, minSize = 0, lineSpacing = 0;
        Vec2 area;
        TextAlign align{};
        bool wrap = false, autoSize = false, ellipsis = false, tags = false, underline = false;

        // Font and size come in resolved, since an unset one follows the style. Colour, vertical
        // alignment and the number of visible characters are left out: they move or paint the
        // glyphs but do not change the layout.
        bool IsSame(const Text& t, std::string_view otherFont, float otherSize, Vec2 otherArea) const {
            return size == otherSize && text == t._text && font == otherFont && area == otherArea &&
                   minSize == t._minSize && lineSpacing == t._lineSpacing && align == t._align && wrap == t._wrap &&
                   autoSize == t._autoSize && ellipsis == t._ellipsis && tags == t._tags && underline == t._underline;
        }
    } source;
    std::string styleName;
    const TextStyle* style = nullptr;

    TaggedText tagged;
    TextLayout layout;
    float size = 0; // the one in use
    // Set by Layout() and cleared by Draw() once the mesh is built. Measuring may lay the text out
    // between two frames, so Draw() cannot tell from its own call whether the layout is new.
    bool isStale = true;

    // What its place in the world was made from, beside the layout.
    struct Placed {
        unsigned transform = 0;
        VerticalAlign align{};
        friend bool operator==(const Placed&, const Placed&) = default;
    } placed;
    Affine emsToWorld;
    float sharpSize = 0;

    // What the quads were made from.
    struct Drawn {
        unsigned atlas = 0;
        float pixels = 0;
        Color color, tint;
        int visibleCharacters = 0;
        const TextStyle* style = nullptr;
        friend bool operator==(const Drawn&, const Drawn&) = default;
    } drawn;
    TextMesh mesh;

    // A layout apart, so that asking for the preferred size leaves the one being drawn alone. A
    // negative width means that nothing has been measured since the last change.
    TextLayout measured;
    float measuredWidth = -1;
};

// The header knows Derived by name only; it can be deleted here, where it is complete.
void Text::DerivedDeleter::operator()(Derived* derived) const {
    delete derived;
}

Text::Text() : _derived(new Derived) {
    _color = FromStyle;
    _raycast = false;
}

const TextStyle& Text::Style() const {
    auto& d = *_derived;
    // The null check matters for a text without a style name: the empty name equals the initial
    // styleName, yet nothing was looked up.
    if (!d.style || d.styleName != _style) {
        d.style = &TextStyle::Named(_style);
        d.styleName = _style;
    }
    return *d.style;
}

// White under a gradient, because the mesh multiplies the gradient by this colour.
Color Text::StyleColor() const {
    auto& style = Style();
    return style.gradient ? Color::White() : style.color;
}

Color Text::GetColor() const {
    // A negative red marks a colour that follows the style; its alpha is then a factor. Style
    // alpha 0.8 and factor 0.5 give 0.4.
    if (_color.r >= 0) return _color;
    Color own = StyleColor();
    return own.WithAlpha(own.a * _color.a);
}

void Text::SetColor(Color color) {
    // A text that only fades goes on to follow its style.
    Color own = StyleColor();
    // Compares all but the alpha. With a style alpha of 0.8, setting the same colour at 0.4 stores
    // the factor 0.5. A style with zero alpha cannot be divided by, so the colour is then stored
    // as given.
    bool isOwn = own.a > 0 && color.WithAlpha(own.a) == own;
    _color = isOwn ? FromStyle.WithAlpha(color.a / own.a) : color;
}

const TextLayout& Text::Layout() const {
    auto& d = *_derived;
    auto& font = FontName();
    float size = NominalSize();
    Vec2 area = Object().Size();
    if (d.source.IsSame(*this, font, size, area)) return d.layout;

    auto& s = d.source;
    // A new size or area needs no new reading of tags. A change of underline does: it is written
    // into the runs, and only a fresh reading brings back the tags' own.
    if (s.text != _text || s.tags != _tags || s.underline != _underline || s.size < 0) {
        ReadTags(_text, _tags, d.tagged);
        if (_underline)
            for (auto& run : d.tagged.runs)
                run.underline = true;
    }
    s.text = _text, s.font = font, s.size = size, s.area = area, s.minSize = _minSize, s.lineSpacing = _lineSpacing;
    s.align = _align, s.wrap = _wrap, s.autoSize = _autoSize, s.ellipsis = _ellipsis, s.tags = _tags;
    s.underline = _underline;
    d.isStale = true;
    d.measuredWidth = -1;
    d.size = size;

    LayoutRequest request{.font = s.font, .size = size, .align = _align, .lineSpacing = _lineSpacing};
    // Without an area there is nothing to wrap in, to fit or to cut off, so those three settings
    // rest.
    bool isBounded = area.x > 0 && area.y > 0;
    if (isBounded && _autoSize) {
        FitSize(area, request);
    } else {
        if (isBounded && _wrap) request.width = area.x / size;
        d.layout.Set(d.tagged, request);
    }
    constexpr float Slack = 0.01f; // ems
    // Ellipsizing is a second pass, for texts that turned out too large; the slack keeps rounding
    // from causing it. Without wrapping the height stays 0, which leaves each paragraph one line.
    if (isBounded && _ellipsis &&
        (d.layout.Width() > area.x / d.size + Slack || d.layout.Height() > area.y / d.size + Slack)) {
        request.ellipsis = true;
        request.width = area.x / d.size;
        request.height = _wrap ? area.y / d.size : 0;
        d.layout.Set(d.tagged, request);
    }
    return d.layout;
}

// Leaves the chosen size in the derived data and its layout in place. The request keeps the
// nominal size throughout, so tags that give pixels shrink along with the rest.
void Text::FitSize(Vec2 area, LayoutRequest& request) const {
    auto& d = *_derived;
    // A nominal size below the least one wins: 8 with a least size of 10 stays 8.
    float least = std::min(std::max(_minSize, 1.0f), request.size);
    auto& style = Style();
    float around = 2 * style.outline.width / style.size;
    auto fits = [&](float size) {
        request.width = _wrap ? std::max(0.1f, area.x / size - around) : 0;
        // A word too long for the line then sticks out and fails the test, so the text shrinks
        // instead of breaking the word.
        request.splitWords = false;
        d.layout.Set(d.tagged, request);
        return (d.layout.Width() + around) * size <= area.x + 0.01f && d.layout.Height() * size <= area.y + 0.01f;
    };
    d.size = request.size;
    if (fits(request.size)) return;
    // Unwrapped lines are equally long in ems at any size, so one division is enough: 10 ems in
    // 200 pixels give 20.
    if (!_wrap) {
        d.size =
            std::clamp(std::min(area.x / (d.layout.Width() + around), area.y / d.layout.Height()), least, request.size);
        return;
    }
    // Wrapping changes with the size, so it is searched for by halves. High is known not to fit;
    // low fits or is the least size. From 10 to 40 takes six rounds.
    float low = least, high = request.size;
    constexpr float Precision = 0.5f;
    while (high - low > Precision)
        (fits((low + high) / 2) ? low : high) = (low + high) / 2;
    d.size = low;
    // The last trial may have been one that failed, so the layout is made again for the size that
    // was chosen.
    fits(low);
}

float Text::FontSize() const {
    if (!_autoSize) return NominalSize();
    Layout();
    return _derived->size;
}

int Text::CharacterCount() const {
    return Layout().CharacterCount();
}

Vec2 Text::PreferredSize(float width) const {
    Layout();
    auto& d = *_derived;
    // The nominal size, not the one auto-size arrived at, or a shrunken text would ask for less
    // room each time.
    float size = d.source.size;
    if (d.measuredWidth != width) {
        d.measured.Set(d.tagged, {.font = d.source.font,
                                  .size = size,
                                  .width = _wrap && width > 0 ? width / size : 0,
                                  .lineSpacing = _lineSpacing});
        d.measuredWidth = width;
    }
    return Vec2{d.measured.Width(), d.measured.Height()} * (size * Unit(Object()));
}

// Layout() has already aligned the lines among themselves; this places the block as a whole. The
// em is negative downwards because layouts count y down and local space counts it up. Without a
// rectangle the area is the origin itself.
Affine Text::EmsToLocal() const {
    auto& layout = Layout();
    float em = _derived->size * Unit(Object());
    Vec2 size = Vec2{layout.Width(), layout.Height()} * em;
    Box area = Object().HasRect() ? Object().LocalRect() : Box{{0, 0}, {0, 0}};
    float x = _align == TextAlign::Left    ? area.min.x
              : _align == TextAlign::Right ? area.max.x - size.x
                                           : area.Center().x - size.x / 2;
    float y = _verticalAlign == VerticalAlign::Top      ? area.max.y
              : _verticalAlign == VerticalAlign::Bottom ? area.min.y + size.y
                                                        : area.Center().y + size.y / 2;
    return {em, 0, 0, -em, x, y};
}

Box Text::TextBox() const {
    auto& layout = Layout();
    return EmsToLocal().Apply(Box{{0, 0}, {layout.Width(), layout.Height()}});
}

Box Text::LocalBounds() const {
    Box box = TextBox();
    auto& style = Style();
    // The style gives outline and shadow in pixels at its own size: an outline of 4 at style size
    // 40 is 2 around a text of size 20.
    float pixel = _derived->size / style.size * Unit(Object());
    float around = style.outline.width * pixel;
    box.min = box.min - Vec2{around, around};
    box.max = box.max + Vec2{around, around};
    if (style.shadow.color.a > 0) {
        Vec2 offset = Vec2{style.shadow.offset.x, -style.shadow.offset.y} * pixel;
        Vec2 soft = Vec2{style.shadow.blur, style.shadow.blur} * pixel;
        box.Include(Box{box.min + offset - soft, box.max + offset + soft});
    }
    return box;
}

// Goes back from the world to ems. The view points into the tags that were read, so it lasts until
// they are read again.
std::string_view Text::LinkAt(Vec2 world) const {
    auto& layout = Layout();
    auto* cluster = layout.ClusterAt((Object().ToWorld() * EmsToLocal()).Inverse().Apply(world));
    if (!cluster) return {};
    auto& tagged = _derived->tagged;
    int link = tagged.runs[cluster->run].link;
    return link >= 0 ? std::string_view(tagged.links[std::size_t(link)]) : std::string_view();
}

Box Text::CaretAt(std::size_t byte) const {
    auto caret = Layout().CaretAt(uint32_t(byte));
    return EmsToLocal().Apply(Box{{caret.x, caret.top}, {caret.x, caret.bottom}});
}

std::size_t Text::ByteAt(Vec2 local) const {
    auto& layout = Layout();
    return layout.ByteAt(EmsToLocal().Inverse().Apply(local));
}

void Text::Draw(DrawList& list) {
    auto& layout = Layout();
    auto& d = *_derived;
    auto& atlas = World::Get().System<GlyphAtlas>();
    const Derived::Placed where{Object().TransformVersion(), _verticalAlign};
    if (d.isStale || where != d.placed) {
        d.placed = where;
        d.emsToWorld = Object().ToWorld() * EmsToLocal();
        d.sharpSize = SharpSize(d.size, d.emsToWorld);
    }
    auto& style = Style();
    // The size is the stepped one, so smooth zooming moves the quads but seldom rebuilds them. The
    // atlas version is taken before building: should building raise it, the next Draw() builds
    // again.
    Derived::Drawn now{.atlas = atlas.Version(),
                       .pixels = d.sharpSize,
                       .color = GetColor(),
                       .tint = list.tint,
                       .visibleCharacters = _visibleCharacters,
                       .style = &style};
    if (d.isStale || now != d.drawn) {
        d.mesh.Build(d.tagged, layout, {style, now.pixels, now.color, now.tint, _visibleCharacters}, atlas);
        d.drawn = now;
        d.isStale = false;
    }
    d.mesh.Draw(list, d.emsToWorld);
}

}

EXPOSE(Runtime::Text, Runtime::Graphic, _text, _style, _font, _size, _minSize, _lineSpacing, _align, _verticalAlign,
       _wrap, _autoSize, _ellipsis, _tags, _underline, _visibleCharacters, SetText)
