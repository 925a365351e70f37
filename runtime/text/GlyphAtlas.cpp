/*
 * Packs glyphs into texture pages and remembers where each one lies. Get looks a glyph up; a new
 * one becomes a distance field, or a picture if it has no outline, and Place uploads it where
 * RoomFor finds space. Get also tells DigitsAhead, which calls it again in later frames for the
 * rest of a font's digits. When there are too many pages, OnStep drops pages and glyphs together
 * and raises the version.
 */
#include "runtime/text/GlyphAtlas.h"

#include "runtime/text/DistanceField.h"
#include "runtime/text/Shaper.h"

#include <algorithm>

namespace Runtime {
namespace {

constexpr int PageSize = 1024;
constexpr float TexelsPerEm[] = {48, 96, 144};
constexpr float LargeFrom = 50, HugeFrom = 130; // pixels
constexpr FaceId NoFace = 0xffff;

// Numbers count up and down. With the first digit of a font all others are made, one a frame, so that none of them
// delays a later frame.
class DigitsAhead : public FrameSystem {
public:
    DigitsAhead() { World::Get().Join(FrameStep::LateUpdate, *this); }

    void After(FaceId face, uint32_t glyph, GlyphAtlas::Detail detail) {
        const auto digits = Shaper::Get().DigitsWith(face, glyph);
        const bool isUnderWay = std::ranges::any_of(_numbers, [&](const Number& number) {
            return number.digits.data() == digits.data() && number.detail == detail;
        });
        if (!digits.empty() && !isUnderWay) _numbers.push_back({digits, detail});
    }
    void OnStep(FrameStep) override {
        if (_numbers.empty()) return;
        // Get reports a new glyph back to After, so the entry stays listed until Get is done, or
        // the same digits would be queued again. It is copied because After can make _numbers
        // grow.
        const auto [digits, detail, next] = _numbers.back();
        if (digits[next].width >= 0)
            World::Get().System<GlyphAtlas>().Get(digits[next].face, digits[next].glyph, detail);
        if (++_numbers.back().next == digits.size()) _numbers.pop_back();
    }

private:
    struct Number {
        std::span<const Shaper::FontInfo::Simple> digits;
        GlyphAtlas::Detail detail;
        std::size_t next = 0;
    };
    std::vector<Number> _numbers;
};

}

GlyphAtlas::GlyphAtlas() {
    World::Get().Join(FrameStep::LateUpdate, *this);
}

void GlyphAtlas::OnStep(FrameStep) {
    if (_pages.size() <= maxPages) return;
    // Glyphs hold bare pointers to the pages' textures, so they must go along with them.
    _glyphs.clear();
    _pages.clear();
    ++_version;
}

GlyphAtlas::Detail GlyphAtlas::DetailFor(float pixels) {
    return pixels < LargeFrom ? Detail::Small : pixels < HugeFrom ? Detail::Large : Detail::Huge;
}

const GlyphAtlas::Glyph& GlyphAtlas::Get(FaceId face, uint32_t glyph, Detail detail) {
    // The face takes bits 4 to 19, the detail those below. Glyph 5 of face 2 in Large is 5 << 20 |
    // 2 << 4 | 1 = 5242913.
    uint64_t key = uint64_t(glyph) << 20 | uint64_t(face) << 4 | uint64_t(detail);
    if (auto found = _glyphs.find(key); found != _glyphs.end()) return found->second;
    auto outline = GlyphOutline(face, glyph);
    auto packed = outline.empty() ? Pack(DrawGlyph(face, glyph)) : Pack(std::move(outline), detail);
    World::Get().System<DigitsAhead>().After(face, glyph, detail);
    return _glyphs.emplace(key, packed).first->second;
}

const GlyphAtlas::Glyph& GlyphAtlas::Bar(Detail detail) {
    uint64_t key = uint64_t(NoFace) << 4 | uint64_t(detail);
    if (auto found = _glyphs.find(key); found != _glyphs.end()) return found->second;
    constexpr float Half = BarThickness / 2;
    Vec2 a{0, -Half}, b{1, -Half}, c{1, Half}, d{0, Half};
    return _glyphs.emplace(key, Pack({{a, b}, {b, c}, {c, d}, {d, a}}, detail)).first->second;
}

GlyphAtlas::Glyph GlyphAtlas::Pack(std::vector<OutlinePiece> outline, Detail detail) {
    Box ink;
    for (auto& piece : outline)
        ink.Include(piece.from), ink.Include(piece.to);
    // Some symbols are drawn far larger than letters.
    float limit = float(PageSize - 8) / (std::max(ink.Width(), ink.Height()) + 2 * FieldOutside);
    // Ink 10 ems wide is limited to 1016 / 10.4 = 97.7 texels per em. The 8 texels held back cover
    // the field's margin, its rounding and the gap, so that it fits on an empty page.
    auto field = MakeDistanceField(std::move(outline), std::min(TexelsPerEm[std::size_t(detail)], limit));
    _rgba.assign(field.texels.size() * 4, 255);
    for (std::size_t i = 0; i < field.texels.size(); ++i)
        _rgba[i * 4 + 3] = field.texels[i];
    auto glyph = Place(field.width, field.height, field.origin, field.texelsPerEm, _rgba);
    glyph.ink = ink;
    // How many texels the values take from 0 to 255: 48 * 0.25 = 12 for Small.
    glyph.fieldTexels = int(field.texelsPerEm * (FieldOutside + FieldInside) + 0.5f);
    return glyph;
}

GlyphAtlas::Glyph GlyphAtlas::Pack(const GlyphPicture& picture) {
    if (picture.rgba.empty()) return {};
    auto glyph = Place(picture.width, picture.height, picture.origin, picture.texelsPerEm, picture.rgba);
    glyph.ink = Box::FromSize(-picture.origin, {float(picture.width), float(picture.height)});
    glyph.ink = {glyph.ink.min / picture.texelsPerEm, glyph.ink.max / picture.texelsPerEm};
    glyph.isPicture = true;
    return glyph;
}

GlyphAtlas::Glyph GlyphAtlas::Place(int width, int height, Vec2 origin, float texelsPerEm,
                                    std::span<const uint8_t> rgba) {
    int x = 0, y = 0;
    constexpr int Gap = 1;
    // The reference holds until _pages grows; the texture that the glyph points to does not move
    // with it.
    auto& page = RoomFor(width + Gap, height + Gap, x, y);
    page.texture->Update(x, y, width, height, rgba);
    _uploaded += int64_t(width) * height;
    return {.page = page.texture.get(),
            .uv = (Vec2{float(x), float(y)} + origin) / PageSize,
            .uvPerEm = texelsPerEm / PageSize};
}

GlyphAtlas::Page& GlyphAtlas::RoomFor(int width, int height, int& x, int& y) {
    for (auto& page : _pages) {
        // Glyphs stand in rows. When one is full, the next begins below its tallest glyph, and the
        // room left beside it stays empty.
        if (page.x + width > PageSize && page.y + page.rowHeight + height <= PageSize)
            page.y += page.rowHeight, page.x = page.rowHeight = 0;
        if (page.x + width > PageSize || page.y + height > PageSize) continue;
        x = page.x, y = page.y;
        page.x += width;
        page.rowHeight = std::max(page.rowHeight, height);
        return page;
    }
    _pages.push_back({Texture::Create(PageSize, PageSize, {}, TextureUse::Glyphs)});
    // Finds room on the new, empty page at the latest, provided that the glyph with its gap is no
    // larger than a page. Otherwise this would not end.
    return RoomFor(width, height, x, y);
}

}
