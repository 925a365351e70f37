/*
 * Turns tagged text into glyphs, clusters and lines. Set() has two ways there: plain short texts
 * are put together from the widths the Shaper keeps for ASCII characters, the rest goes through
 * Pango. Both pass each cluster through the same step, leave positions relative to their line, and
 * end in Place(), which stacks and aligns the lines. The queries for carets and hits afterwards
 * read these lists and shape nothing.
 */
#include "runtime/text/TextLayout.h"

#include "runtime/text/Shaper.h"

#include <algorithm>
#include <pango/pango.h>

namespace Runtime {
namespace {

// The rise is in ems of the size before it is reduced.
constexpr float SuperscriptSize = 0.6f, SuperscriptRise = 0.35f;
constexpr float BoldSpacing = 0.03f;

// In ems of the text: a tag of 36 pixels in a text of 24 gives 1.5, and 0.9 as superscript. The
// limits keep odd tags from giving glyphs of no size or of an enormous one.
float RunSize(const TextRun& run, float textSize) {
    float size = 1;
    if (run.size) size = run.size->relative ? run.size->value : run.size->value / textSize;
    return std::clamp(run.superscript ? size * SuperscriptSize : size, 0.01f, 20.0f);
}

// The caller owns the list. Each attribute reaches from its run's first byte to the next run's,
// the last one to the end of the text.
PangoAttrList* Attributes(const TaggedText& text, float textSize) {
    auto* list = pango_attr_list_new();
    for (std::size_t i = 0; i < text.runs.size(); ++i) {
        auto& run = text.runs[i];
        auto add = [&](PangoAttribute* attribute) {
            attribute->start_index = run.begin;
            attribute->end_index = i + 1 < text.runs.size() ? text.runs[i + 1].begin : G_MAXUINT;
            pango_attr_list_insert(list, attribute);
        };
        float size = RunSize(run, textSize);
        if (size != 1) add(pango_attr_size_new_absolute(int(size * Shaper::Em * Shaper::UnitsPerPixel)));
        // Bold is not another font here: TextMesh thickens the letters on each side, and this
        // makes room for it.
        if (run.bold) add(pango_attr_letter_spacing_new(int(BoldSpacing * size * Shaper::Em * Shaper::UnitsPerPixel)));
        if (run.font >= 0)
            if (auto family = Font::Family(text.fonts[std::size_t(run.font)]); !family.empty())
                add(pango_attr_family_new(std::string(family).c_str()));
    }
    return list;
}

// Sizes, superscripts, fonts and bold change the shaping and so rule this out. Colours, italics,
// underlines and fixed widths do not. Bytes of longer UTF-8 sequences are negative where char is
// signed, so they are refused before they serve as an index.
bool IsSimple(const TaggedText& text, const Shaper::FontInfo& font) {
    for (char c : text.text)
        if (c <= 0 || font.simple[std::size_t(c)].width < 0) return false;
    return std::ranges::none_of(
        text.runs, [](const TextRun& run) { return run.size || run.superscript || run.font >= 0 || run.bold; });
}

// UTF-8 bytes of the form 10xxxxxx continue a character: é has two bytes and is counted once, at
// the first.
bool StartsCharacter(char c) {
    return (c & 0xC0) != 0x80;
}

// Counts characters from place to place; clusters come in order, or backwards.
class CharacterIndex {
public:
    explicit CharacterIndex(const std::string& text) : _text(text) {}
    // Gives the number of characters that begin before the byte: in "aéb", byte 3 is character 2.
    // It walks from the last place instead of from the start, which keeps a long text linear. The
    // text must outlive the index.
    int At(uint32_t byte) {
        while (_byte < byte)
            _character += StartsCharacter(_text[_byte++]);
        while (_byte > byte)
            _character -= StartsCharacter(_text[--_byte]);
        return _character;
    }

private:
    const std::string& _text;
    uint32_t _byte = 0;
    int _character = 0;
};

}

void TextLayout::Set(const TaggedText& text, const LayoutRequest& request) {
    _glyphs.clear();
    _clusters.clear();
    _lines.clear();
    _characters = int(std::ranges::count_if(text.text, StartsCharacter));

    auto& shaper = Shaper::Get();
    auto& font = shaper.Info(request.font);
    uint32_t run = 0;
    auto runAt = [&](uint32_t byte) {
        // Runs are sorted by their beginning. The search goes on from the last run and starts over
        // when right-to-left text steps back before it.
        if (byte < text.runs[run].begin) run = 0;
        while (run + 1 < text.runs.size() && text.runs[run + 1].begin <= byte)
            ++run;
        return run;
    };
    // Every cluster passes here: fixed character widths apply to whatever the shaping says.
    float x = 0;
    auto add = [&](uint32_t byte, int character, float width, bool rightToLeft) {
        auto index = runAt(byte);
        float shift = 0;
        // The glyph is centred in its cell: 0.5 wide in a cell of 0.6 begins 0.05 further right.
        // The cluster takes the whole cell, for carets and links, while the returned start is for
        // the glyphs.
        if (auto& fixed = text.runs[index].mspace) {
            float cell = fixed->relative ? fixed->value : fixed->value / request.size;
            shift = (cell - width) / 2;
            width = cell;
        }
        _clusters.push_back({byte, x, width, index, character, rightToLeft});
        float start = x + shift;
        x += width;
        return start;
    };

    if (IsSimple(text, font)) {
        float width = 0;
        for (char c : text.text)
            width += font.simple[std::size_t(c)].width;
        // Measured before anything is added, so a text that is too wide goes on to Pango with its
        // lists still empty.
        if (request.width <= 0 || width <= request.width) {
            for (uint32_t i = 0; i < text.text.size(); ++i) {
                auto& simple = font.simple[std::size_t(text.text[i])];
                // In ASCII the byte's index is the character's too.
                float start = add(i, int(i), simple.width, false);
                _glyphs.push_back({simple.face, simple.glyph, start, 0, 1, _clusters.back().run, int(i)});
            }
            // An empty text gets its line here as well, so it has a height and its caret a place.
            // Place() fills in the zeros.
            _lines.push_back({0, uint32_t(text.text.size()), 0, 0, 0, x, 0, 0, 0, 1, 0});
            return Place(text, request);
        }
    }

    // The Pango layout is shared by all texts, so each property is set every time; one left out
    // would keep the value of the text before.
    auto* layout = shaper.Layout();
    pango_layout_set_font_description(layout, font.description.get());
    pango_layout_set_text(layout, text.text.data(), int(text.text.size()));
    auto* attributes = Attributes(text, request.size);
    pango_layout_set_attributes(layout, attributes);
    // The layout holds its own reference to the list by now.
    pango_attr_list_unref(attributes);
    // The cap keeps the numbers within an int: 10,000 ems are 1,024,000,000 units.
    auto units = [](float ems) { return int(std::min(ems, 10'000.0f) * Shaper::Em * Shaper::UnitsPerPixel); };
    // The conversion cuts off fractions; one unit more keeps a line that fits exactly from being
    // wrapped.
    pango_layout_set_width(layout, request.width > 0 ? units(request.width) + 1 : -1);
    pango_layout_set_wrap(layout, request.splitWords ? PANGO_WRAP_WORD_CHAR : PANGO_WRAP_WORD);
    pango_layout_set_ellipsize(layout, request.ellipsis ? PANGO_ELLIPSIZE_END : PANGO_ELLIPSIZE_NONE);
    // To Pango, -1 means one line for each paragraph when ellipsizing, not a height.
    pango_layout_set_height(layout, request.height > 0 ? units(request.height) : -1);

    CharacterIndex characters(text.text);
    for (auto* item = pango_layout_get_lines_readonly(layout); item; item = item->next) {
        auto* line = static_cast<PangoLayoutLine*>(item->data);
        _lines.push_back({uint32_t(line->start_index), uint32_t(line->start_index + line->length),
                          uint32_t(_glyphs.size()), uint32_t(_clusters.size()), 0, 0, 0, 0, 0, 0, 0});
        x = 0;
        // Pango gives the runs of a line from left to right as they are seen, so x just grows,
        // while the bytes may go backwards.
        for (auto* part = line->runs; part; part = part->next) {
            auto* shaped = static_cast<PangoGlyphItem*>(part->data);
            auto* glyphs = shaped->glyphs;
            auto face = shaper.Face(shaped->item->analysis.font);
            for (int i = 0, next; i < glyphs->num_glyphs; i = next) {
                float width = 0;
                // Neighbouring glyphs with the same log_clusters value, such as a letter and its
                // accent, form one cluster, and their widths are added up.
                for (next = i; next < glyphs->num_glyphs && glyphs->log_clusters[next] == glyphs->log_clusters[i];
                     ++next)
                    width += float(glyphs->glyphs[next].geometry.width) * Shaper::PerEm;
                auto byte = uint32_t(shaped->item->offset + glyphs->log_clusters[i]);
                int character = characters.At(byte);
                // Odd levels are right-to-left in the bidirectional algorithm.
                float start = add(byte, character, width, shaped->item->analysis.level & 1);
                auto& textRun = text.runs[_clusters.back().run];
                float size = RunSize(textRun, request.size);
                // The size already contains the reduction, so it is taken out again: a superscript
                // of size 0.6 rises by 0.35.
                float rise = textRun.superscript ? SuperscriptRise * size / SuperscriptSize : 0;
                _lines.back().size = std::max(_lines.back().size, size);
                for (int g = i; g < next; ++g) {
                    auto& glyph = glyphs->glyphs[g];
                    bool isUnknown = glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG; // the text's own font has a box for it
                    if (glyph.glyph != PANGO_GLYPH_EMPTY)
                        _glyphs.push_back({isUnknown ? font.simple['0'].face : face, isUnknown ? 0 : glyph.glyph,
                                           start + float(glyph.geometry.x_offset) * Shaper::PerEm,
                                           float(glyph.geometry.y_offset) * Shaper::PerEm - rise, size,
                                           _clusters.back().run, character});
                    // Glyphs that draw nothing, such as spaces, still move the next ones along.
                    start += float(glyph.geometry.width) * Shaper::PerEm;
                }
            }
        }
        _lines.back().width = x;
    }
    Place(text, request);
}

// Adds to the positions Set() left, so it may run only once for each Set().
void TextLayout::Place(const TaggedText& text, const LayoutRequest& request) {
    auto& font = Shaper::Get().Info(request.font);
    float height = font.ascent + font.descent;
    _width = 0;
    for (auto& line : _lines)
        _width = std::max(_width, line.width);
    float top = 0;
    for (std::size_t i = 0; i < _lines.size(); ++i) {
        auto& line = _lines[i];
        // A line without glyphs takes the size of the run it begins in, or blank lines would have
        // no height.
        if (line.size <= 0) line.size = RunSize(text.RunAt(line.begin), request.size);
        // Capitals and digits stand in the middle of their line, whatever the font file says of its ascent: what is
        // centred on a button looks centred.
        line.top = top;
        line.capitals = font.capitals * line.size;
        line.bottom = top += height * line.size * request.lineSpacing;
        // With ascent 0.95, descent 0.25 and capitals 0.7, a first line of size 1 reaches from 0
        // to 1.2 and its baseline is at 0.95: 0.25 stays free above and below the capitals.
        line.baseline = (line.top + line.bottom + line.capitals) / 2;
        float free = _width - line.width;
        line.x = request.align == TextAlign::Left ? 0 : request.align == TextAlign::Right ? free : free / 2;
        auto lastGlyph = i + 1 < _lines.size() ? _lines[i + 1].firstGlyph : uint32_t(_glyphs.size());
        auto lastCluster = i + 1 < _lines.size() ? _lines[i + 1].firstCluster : uint32_t(_clusters.size());
        for (auto g = line.firstGlyph; g < lastGlyph; ++g) {
            _glyphs[g].x += line.x;
            _glyphs[g].y += line.baseline;
        }
        for (auto c = line.firstCluster; c < lastCluster; ++c)
            _clusters[c].x += line.x;
    }
}

// The line must be the element of this layout itself, not a copy: its address tells whether it is
// the last, and its neighbour tells where it ends.
std::span<const TextLayout::Cluster> TextLayout::Clusters(const Line& line) const {
    bool isLast = &line == &_lines.back();
    auto end = isLast ? _clusters.size() : (&line)[1].firstCluster;
    return std::span(_clusters).subspan(line.firstCluster, end - line.firstCluster);
}

std::span<const TextLayout::Glyph> TextLayout::Glyphs(const Line& line) const {
    bool isLast = &line == &_lines.back();
    auto end = isLast ? _glyphs.size() : (&line)[1].firstGlyph;
    return std::span(_glyphs).subspan(line.firstGlyph, end - line.firstGlyph);
}

TextLayout::Caret TextLayout::CaretAt(uint32_t byte) const {
    if (_lines.empty()) return {};
    auto* line = &_lines.front();
    // A byte where a wrapped line ends and the next begins belongs to the next.
    for (auto& next : _lines)
        if (next.begin <= byte) line = &next;
    auto clusters = Clusters(*line);
    // Before the character that begins here, else after the last one that begins earlier.
    const Cluster* at = nullptr;
    for (auto& cluster : clusters)
        if (cluster.byte <= byte && (!at || cluster.byte > at->byte)) at = &cluster;
    if (!at) return {line->x, line->top, line->bottom};
    bool atStart = at->byte == byte;
    // The character's leading edge is on the left, or on the right in right-to-left text. A byte
    // past its start gets the opposite edge: at x 1.5 and 0.5 wide, left-to-right, that is 2.0.
    return {at->x + (atStart == at->rightToLeft ? at->width : 0), line->top, line->bottom};
}

// Places above the first line count as in it, those below the last as in the last. Candidates are
// measured with CaretAt(), so a click and the caret it sets agree.
uint32_t TextLayout::ByteAt(Vec2 place) const {
    if (_lines.empty()) return 0;
    auto* line = &_lines.front();
    for (auto& next : _lines)
        if (next.top <= place.y) line = &next;
    uint32_t best = line->begin;
    float distance = std::numeric_limits<float>::max();
    auto consider = [&](uint32_t byte) {
        float d = std::abs(CaretAt(byte).x - place.x);
        if (d < distance) distance = d, best = byte;
    };
    for (auto& cluster : Clusters(*line))
        consider(cluster.byte);
    // With no line break between them, the end of this line is the start of the next, and its
    // caret would be down there.
    bool isWrapped = line != &_lines.back() && line[1].begin == line->end;
    if (!isWrapped) consider(line->end);
    return best;
}

const TextLayout::Cluster* TextLayout::ClusterAt(Vec2 place) const {
    // Borders count on both sides; where two clusters or lines touch, the earlier one is found.
    for (auto& line : _lines)
        if (place.y >= line.top && place.y <= line.bottom)
            for (auto& cluster : Clusters(line))
                if (place.x >= cluster.x && place.x <= cluster.x + cluster.width) return &cluster;
    return nullptr;
}

}
