/*
 * Builds the quads of a text and keeps them for as long as its look stays the same. Build()
 * collects the visible glyphs and underlines once, then lays them down again for each layer, from
 * the back: shadow, outline, rim, letters. Vertices stay in ems, and the parts say in the same
 * order how many quads share a drawing state. Draw() comes after Build(); it carries the vertices
 * into the world when the place has changed and copies them into the list.
 */
#include "runtime/text/TextMesh.h"

#include "runtime/text/DistanceField.h"

#include <algorithm>
#include <cstring>

namespace Runtime {
namespace {

constexpr float BoldWeight = 0.016f; // ems added on every side
constexpr float ItalicSlant = 0.2f;
constexpr float UnderlineBelow = 0.13f; // ems, from the baseline to its middle
constexpr float Margin = 0.02f;         // ems, for soft pixels at the edge

}

// One pass over the collected pieces. The edge moves the contour outwards, or inwards if it is
// negative, as for letters within a rim.
struct TextMesh::Layer {
    Color top, bottom;
    bool isLetters = false; // takes the tags' colours; emoji are drawn with it
    float edge = 0;         // ems outside the letters
    float softness = 0;     // ems
    Vec2 offset{};          // ems
    // Where the next layer covers it, in ems outside the letters: nothing shines through when the text fades.
    std::optional<float> coveredFrom{};
};

void TextMesh::Build(const TaggedText& text, const TextLayout& layout, const TextLook& look, GlyphAtlas& atlas) {
    _vertices.clear();
    _parts.clear();
    _place.reset();
    Collect(text, layout, look, atlas);

    auto& style = look.style;
    // The style's widths are pixels at its own size, so an outline of 4 at size 40 is 0.1 em and
    // grows with the text.
    float perEm = 1 / style.size;
    float outline = style.outline.color.a > 0 ? std::max(0.0f, style.outline.width * perEm) : 0;
    float alpha = look.tint.a * look.color.a;
    Color faded = look.tint.WithAlpha(alpha);
    if (auto& shadow = style.shadow; shadow.color.a > 0) {
        // It goes first when the text fades, since it lies below all of it.
        Color color = shadow.color * look.tint.WithAlpha(alpha * alpha);
        Add({.top = color,
             .bottom = color,
             .edge = outline,
             .softness = shadow.blur * perEm,
             .offset = shadow.offset * perEm},
            look);
    }
    if (outline > 0) {
        Color color = style.outline.color * faded;
        // The layer above, rim or letters, begins at the contour, so the outline is hollow from
        // there inwards.
        Add({.top = color, .bottom = color, .edge = outline, .coveredFrom = 0}, look);
    }
    Color letters = look.color * look.tint;
    float rim = style.rim.width * perEm;
    // Rim and letters share the line at -rim: the one is hollow from there, the other begins
    // there.
    if (rim > 0)
        Add({.top = style.rim.colors.top * letters, .bottom = style.rim.colors.bottom * letters, .coveredFrom = -rim},
            look);
    auto colors = style.gradient.value_or(TextStyle::Gradient{Color::White(), Color::White()});
    Add({.top = colors.top * letters, .bottom = colors.bottom * letters, .isLetters = true, .edge = -rim}, look);
}

void TextMesh::Collect(const TaggedText& text, const TextLayout& layout, const TextLook& look, GlyphAtlas& atlas) {
    _pieces.clear();
    _pages.clear();
    auto add = [&](const Piece& piece) {
        // Glyphs without a page have nothing to draw. The pieces keep the atlas's addresses, so
        // its glyphs must stay where they are until the last layer is added.
        if (!piece.glyph->page) return;
        _pieces.push_back(piece);
        if (std::ranges::find(_pages, piece.glyph->page) == _pages.end()) _pages.push_back(piece.glyph->page);
    };
    // Hidden characters keep their room in the layout, so a text that appears letter by letter
    // does not shift.
    auto isVisible = [&](int character) { return look.visibleCharacters < 0 || character < look.visibleCharacters; };
    for (auto& line : layout.Lines()) {
        float top = line.baseline - line.capitals;
        for (auto& glyph : layout.Glyphs(line)) {
            if (!isVisible(glyph.character)) continue;
            auto& run = text.runs[glyph.run];
            auto detail = GlyphAtlas::DetailFor(look.pixels * glyph.size);
            add({&atlas.Get(glyph.face, glyph.glyph, detail), glyph.x, glyph.y, glyph.size, 0, top, line.baseline,
                 run.bold ? BoldWeight : 0, run.italic ? ItalicSlant : 0, &run});
        }
        for (auto& cluster : layout.Clusters(line)) {
            auto& run = text.runs[cluster.run];
            if (!run.underline || !isVisible(cluster.character)) continue;
            // One line below neighbours that look the same.
            if (!_pieces.empty()) {
                auto& last = _pieces.back();
                // Only bars have a stretch. A cluster at 1.5 carries on a bar from 1.0 that is 0.5
                // long; two bars would overlap at the joint, since each reaches out by its edge.
                if (last.stretch > 0 && last.run == &run && std::abs(last.x + last.stretch - cluster.x) < 0.001f) {
                    last.stretch += cluster.width;
                    continue;
                }
            }
            add({&atlas.Bar(GlyphAtlas::DetailFor(look.pixels)), cluster.x, line.baseline + UnderlineBelow, 1,
                 cluster.width, top, line.baseline, 0, 0, &run});
        }
    }
}

// Sorted by page, and letters before pictures, to change the state seldom. Joining equal
// neighbours keeps the order of the layers: with a single page and no pictures, outline and
// letters become one part.
void TextMesh::Add(const Layer& layer, const TextLook& look) {
    for (auto* page : _pages) {
        for (bool pictures : {false, true}) {
            if (pictures && !layer.isLetters) continue;
            auto first = _vertices.size();
            for (auto& piece : _pieces)
                if (piece.glyph->page == page && piece.glyph->isPicture == pictures) AddQuad(piece, layer, look);
            int quads = int((_vertices.size() - first) / 4);
            DrawState state{page, pictures ? Effect::Normal : Effect::Distance};
            if (quads == 0) continue;
            if (!_parts.empty() && _parts.back().state == state)
                _parts.back().quads += quads;
            else
                _parts.push_back({state, quads});
        }
    }
}

void TextMesh::AddQuad(const Piece& piece, const Layer& layer, const TextLook& look) {
    auto& glyph = *piece.glyph;
    // The distances are in the glyph's own ems.
    float scale = 1 / piece.size;
    // Divided by the piece's size, an outline is equally wide around small and large letters: 0.1
    // becomes 0.2 for a piece of size 0.5. Beyond FieldOutside the field holds no distances, hence
    // the limit.
    float edge = std::min(layer.edge * scale + piece.weight, FieldOutside);
    float soft = layer.softness * scale;
    float outer = std::min(edge + soft, FieldOutside), inner = std::max(edge - soft, -FieldInside);
    // The edge lies midway between outer and inner: 0.15 and 0.05 give 0.1. The softness is half
    // their distance, as a share of the field's whole range.
    DistanceEffect effect{.edge = FieldValue((outer + inner) / 2),
                          .softness = (outer - inner) / 2 / (FieldOutside + FieldInside),
                          .texels = glyph.fieldTexels};
    // Bold moves the hollow outwards as well, or the outline would show beneath the thicker
    // letter.
    if (layer.coveredFrom) effect.hollow = FieldValue(*layer.coveredFrom * scale + piece.weight);
    float packed = effect.Pack();

    // The quad must reach beyond the ink, or outline and soft edge would be cut off. Pictures have
    // neither.
    float grow = glyph.isPicture ? 0 : std::min(outer + Margin, FieldOutside);
    Box box{{glyph.ink.min.x - grow, glyph.ink.min.y - grow}, {glyph.ink.max.x + grow, glyph.ink.max.y + grow}};
    float u0 = glyph.uv.x + box.min.x * glyph.uvPerEm, u1 = glyph.uv.x + box.max.x * glyph.uvPerEm;
    float v0 = glyph.uv.y + box.min.y * glyph.uvPerEm, v1 = glyph.uv.y + box.max.y * glyph.uvPerEm;
    if (piece.stretch > 0) {
        // A bar reads a single column of its glyph, so it can be stretched to any length without
        // distortion.
        u0 = u1 = glyph.uv.x + 0.5f * glyph.uvPerEm;
        box.min.x = -edge, box.max.x = piece.stretch + edge;
    }
    float x = piece.x + layer.offset.x, y = piece.y + layer.offset.y;
    float left = x + box.min.x * piece.size, right = x + box.max.x * piece.size;
    float top = y + box.min.y * piece.size, bottom = y + box.max.y * piece.size;
    // The baseline stays in place: with a slant of 0.2, a top 0.7 above it moves right by 0.14 and
    // a bottom 0.2 below it moves left by 0.04.
    float slantTop = -box.min.y * piece.size * piece.slant, slantBottom = -box.max.y * piece.size * piece.slant;

    uint32_t topColor, bottomColor;
    Color faded = look.tint.WithAlpha(look.tint.a * look.color.a);
    // Pictures keep their own colours and take just tint and fading; a tag's colour replaces the
    // gradient, and in the layer of the letters alone.
    if (glyph.isPicture) {
        topColor = bottomColor = PackColor(faded);
    } else if (layer.isLetters && piece.run->color) {
        topColor = bottomColor = PackColor(*piece.run->color * faded);
    } else if (layer.top == layer.bottom) {
        topColor = bottomColor = PackColor(layer.top);
    } else {
        // Beyond capitals and baseline the colours go on, so that letters of every height match.
        float height = std::max(0.01f, piece.bottom - piece.top);
        auto at = [&](float place) {
            auto mixed = Lerp(layer.top, layer.bottom, (place - piece.top) / height);
            // Going on past the two ends can leave the range from 0 to 1, which packing needs.
            return PackColor({Clamp01(mixed.r), Clamp01(mixed.g), Clamp01(mixed.b), Clamp01(mixed.a)});
        };
        topColor = at(top), bottomColor = at(bottom);
    }
    auto vertex = [&](float vx, float vy, float u, float v, uint32_t color) {
        _vertices.push_back({vx, vy, u, v, color, packed});
    };
    // Four vertices for each quad, from the lower left around to the upper left; Add() counts
    // quads by them.
    vertex(left + slantBottom, bottom, u0, v1, bottomColor);
    vertex(right + slantBottom, bottom, u1, v1, bottomColor);
    vertex(right + slantTop, top, u1, v0, topColor);
    vertex(left + slantTop, top, u0, v0, topColor);
}

void TextMesh::Draw(DrawList& list, const Affine& emsToWorld) {
    // The world positions are kept while the matrix is the same to the byte. Build() resets the
    // place, since its new vertices have not been moved yet.
    if (!_place || std::memcmp(&*_place, &emsToWorld, sizeof emsToWorld) != 0) {
        // Texture places, colours and effects are copied once after a build; later moves overwrite
        // x and y alone, from the originals, so no error adds up.
        if (!_place) _placed = _vertices;
        _place = emsToWorld;
        const Affine toWorld = emsToWorld; // which no vertex can overwrite
        Vertex* to = _placed.data();
        for (const Vertex& from : _vertices) {
            const Vec2 place = toWorld.Apply(Vec2{from.x, from.y});
            to->x = place.x, to->y = place.y;
            ++to;
        }
    }
    const Vertex* from = _placed.data();
    for (auto& part : _parts) {
        const std::span<Vertex> to = list.Quads(part.state, part.quads);
        // The parts follow each other in the vertices without gaps, so the source advances by what
        // was copied.
        std::copy_n(from, to.size(), to.data());
        from += to.size();
    }
}

}
