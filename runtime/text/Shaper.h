// The shaping library's side of fonts.
#pragma once

#include "runtime/text/Font.h"

#include <array>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

struct _FcConfig;
struct _PangoContext;
struct _PangoFont;
struct _PangoFontDescription;
struct _PangoFontMap;
struct _PangoLayout;

namespace Runtime {

class Shaper {
public:
    // Texts are shaped at this size, unhinted, and scaled: figures in ems follow from it.
    static constexpr double Em = 100;
    static constexpr int UnitsPerPixel = 1024; // its own fixed-point numbers
    static constexpr float PerEm = 1 / float(Em * UnitsPerPixel);

    static Shaper& Get();

    struct FontInfo {
        std::string family;
        float ascent = 0.95f, descent = 0.25f, capitals = 0.7f; // ems
        // The characters that numbers are made of, so that rolling ones need no shaping.
        struct Simple {
            FaceId face;
            uint32_t glyph = 0;
            float width = -1; // none
        };
        std::array<Simple, 128> simple;
        std::shared_ptr<_PangoFontDescription> description;
    };
    // By font name; an unknown one gives the plain text font.
    const FontInfo& Info(std::string_view font);
    // From 0 to 9, where the glyph is one of them; otherwise none.
    std::span<const FontInfo::Simple> DigitsWith(FaceId face, uint32_t glyph) const;
    _PangoLayout* Layout() const { return _layout; }
    FaceId Face(_PangoFont* font);
    std::vector<OutlinePiece> Outline(FaceId face, uint32_t glyph) const;
    GlyphPicture Picture(FaceId face, uint32_t glyph) const;

    // Gives the family. A font that comes again, with its bundle, is still open.
    std::string AddFile(std::string_view name, std::span<const std::byte> file);
    std::string_view Family(std::string_view name);

private:
    Shaper();
    std::string OpenFile(std::string_view name, std::span<const std::byte> file);
    FontInfo Measure(std::string family);

    _FcConfig* _config;
    _PangoFontMap* _map;
    _PangoContext* _context = nullptr;
    _PangoLayout* _layout = nullptr;
    std::map<std::string, std::string, std::less<>> _families;
    std::unordered_map<std::size_t, std::string> _familyOfContent; // by its hash
    std::map<std::string, FontInfo, std::less<>> _infos;           // by family
    std::vector<_PangoFont*> _faces;
    std::map<std::string, FaceId> _faceOfFile;
    std::unordered_map<_PangoFont*, FaceId> _faceOfFont;
};

}
