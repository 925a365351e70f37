// Texture pages full of glyphs, filled as texts need them. All texts, whatever their style, draw from these.
#pragma once

#include "runtime/core/World.h"
#include "runtime/draw/Sprite.h"
#include "runtime/text/Font.h"

#include <memory>
#include <unordered_map>
#include <vector>

namespace Runtime {

class GlyphAtlas : public FrameSystem {
public:
    GlyphAtlas();

    struct Glyph {
        const Texture* page = nullptr; // none: nothing to draw
        Vec2 uv;                       // of the glyph's origin
        float uvPerEm = 0;
        int fieldTexels = 0;    // see DistanceEffect
        Box ink;                // in ems, y down
        bool isPicture = false; // in its own colours, not distances
    };
    // Distances are kept in three sizes: for text to read, for headlines, for the biggest numbers.
    enum class Detail : uint8_t { Small, Large, Huge };
    static Detail DetailFor(float pixels);

    const Glyph& Get(FaceId face, uint32_t glyph, Detail detail);
    // For underlines: one em long, from the origin to the right. Its middle can be stretched.
    const Glyph& Bar(Detail detail);
    static constexpr float BarThickness = 0.07f;

    int64_t UploadedTexels() const { return _uploaded; }

    // Players' names in many scripts fill page after page. Beyond this many all start anew between two frames, with the
    // next version: what was taken from the atlas before is gone.
    std::size_t maxPages = 12;
    unsigned Version() const { return _version; }
    void OnStep(FrameStep) override;

private:
    struct Page {
        std::shared_ptr<Texture> texture;
        int x = 0, y = 0, rowHeight = 0;
    };
    Glyph Pack(std::vector<OutlinePiece> outline, Detail detail);
    Glyph Pack(const GlyphPicture& picture);
    Glyph Place(int width, int height, Vec2 origin, float texelsPerEm, std::span<const uint8_t> rgba);
    Page& RoomFor(int width, int height, int& x, int& y);

    std::unordered_map<uint64_t, Glyph> _glyphs;
    std::vector<Page> _pages;
    std::vector<uint8_t> _rgba;
    int64_t _uploaded = 0;
    unsigned _version = 0;
};

}
