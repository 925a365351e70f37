// A font file that the game brought along. Registered for this process alone, never installed.
#pragma once

#include "runtime/core/Math.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

template <class T>
struct AssetType;

class Font {
public:
    // Texts use it by this name (an asset key, the last part of it is enough) from now on. Throws when it is no font.
    static std::shared_ptr<Font> Register(std::string_view name, std::span<const std::byte> file);
    // The family of a registered font; loads the font asset of that name if need be. Empty when there is none: texts
    // then use their style's font, and the log says so once.
    static std::string_view Family(std::string_view name);

    const std::string& Name() const { return _name; }
    const std::string& FamilyName() const { return _family; }

private:
    std::string _name, _family;
};

template <>
struct AssetType<Font> {
    static constexpr std::string_view Name = "font";
    static constexpr bool Threaded = false;
    static std::shared_ptr<Font> Read(std::string_view key, std::span<const std::byte> bytes) {
        return Font::Register(key, bytes);
    }
};

// One font file as texts meet it, the system's fallback fonts included: glyph numbers belong to a face.
using FaceId = uint16_t;

// A glyph's outline as straight pieces, in ems, y down, around its origin on the baseline.
struct OutlinePiece {
    Vec2 from, to;
};
std::vector<OutlinePiece> GlyphOutline(FaceId face, uint32_t glyph);

// Emoji come as pictures in place of outlines.
struct GlyphPicture {
    int width = 0, height = 0; // 0: the glyph has none
    float texelsPerEm = 0;
    Vec2 origin; // of the glyph, in texels from the upper left
    std::vector<uint8_t> rgba;
};
GlyphPicture DrawGlyph(FaceId face, uint32_t glyph);

}
