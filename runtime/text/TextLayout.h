// Where each glyph of a text stands. Everything is in ems of the text's own size, so one layout serves every size.
#pragma once

#include "runtime/data/NamedEnum.h"
#include "runtime/text/Font.h"
#include "runtime/text/TextTags.h"

namespace Runtime {

NAMED_ENUM(TextAlign, Left, Center, Right)
NAMED_ENUM(VerticalAlign, Top, Middle, Bottom)

struct LayoutRequest {
    std::string_view font;
    float size = 0;        // for tags that give pixels
    float width = 0;       // in ems; 0: lines end only where the text says so
    float height = 0;      // in ems; with an ellipsis
    bool ellipsis = false; // in place of what does not fit
    bool splitWords = true;
    TextAlign align = TextAlign::Left;
    float lineSpacing = 1;
};

class TextLayout {
public:
    struct Glyph {
        FaceId face;
        uint32_t glyph;
        float x, y;   // of its origin, from the upper left, y down
        float size;   // in ems
        uint32_t run; // of the text's runs
        int character;
    };
    struct Cluster { // what the caret cannot stand inside of
        uint32_t byte;
        float x, width;
        uint32_t run;
        int character;
        bool rightToLeft;
    };
    struct Line {
        uint32_t begin, end; // bytes, without the line break
        uint32_t firstGlyph, firstCluster;
        float x, width;
        float top, baseline, bottom;
        float size;     // of its largest characters
        float capitals; // their height
    };

    // Uses its memory again; short numbers need no shaping and no allocation.
    void Set(const TaggedText& text, const LayoutRequest& request);

    float Width() const { return _width; }
    float Height() const { return _lines.empty() ? 0 : _lines.back().bottom; }
    int CharacterCount() const { return _characters; }
    const std::vector<Glyph>& Glyphs() const { return _glyphs; }
    const std::vector<Line>& Lines() const { return _lines; }
    std::span<const Cluster> Clusters(const Line& line) const;
    std::span<const Glyph> Glyphs(const Line& line) const;

    // Of the plain text. A caret has a place, the line's top and bottom.
    struct Caret {
        float x, top, bottom;
    };
    Caret CaretAt(uint32_t byte) const;
    uint32_t ByteAt(Vec2 place) const;          // the nearest
    const Cluster* ClusterAt(Vec2 place) const; // none beside the text

private:
    friend class Shaper;
    void Place(const TaggedText& text, const LayoutRequest& request);

    std::vector<Glyph> _glyphs;
    std::vector<Cluster> _clusters;
    std::vector<Line> _lines;
    float _width = 0;
    int _characters = 0;
};

}
