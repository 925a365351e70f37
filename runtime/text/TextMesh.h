// A laid-out text as quads: shadow, outline and letters, each below the next for the whole text, so that no letter's
// outline covers its neighbour.
#pragma once

#include "runtime/draw/DrawList.h"
#include "runtime/text/GlyphAtlas.h"
#include "runtime/text/TextLayout.h"
#include "runtime/text/TextStyle.h"

#include <vector>

namespace Runtime {

struct TextLook {
    const TextStyle& style;
    float pixels;               // how large an em appears, for sharpness
    Color color;                // of the letters, or what their gradient is multiplied with
    Color tint;                 // multiplies everything
    int visibleCharacters = -1; // all
};

class TextMesh {
public:
    void Build(const TaggedText& text, const TextLayout& layout, const TextLook& look, GlyphAtlas& atlas);
    void Draw(DrawList& list, const Affine& emsToWorld); // ems: y down

private:
    struct Part { // quads that share a page
        DrawState state;
        int quads;
    };
    struct Piece { // a glyph or a line below text
        const GlyphAtlas::Glyph* glyph;
        float x, y, size;
        float stretch;     // how long a line is; 0 for glyphs
        float top, bottom; // the gradient's
        float weight;
        float slant;
        const TextRun* run;
    };
    struct Layer;
    void Collect(const TaggedText& text, const TextLayout& layout, const TextLook& look, GlyphAtlas& atlas);
    void Add(const Layer& layer, const TextLook& look);
    void AddQuad(const Piece& piece, const Layer& layer, const TextLook& look);

    std::vector<Vertex> _vertices; // in ems
    std::vector<Vertex> _placed;   // in the world, as last drawn
    std::optional<Affine> _place;
    std::vector<Part> _parts;
    std::vector<Piece> _pieces;
    std::vector<const Texture*> _pages;
};

}
