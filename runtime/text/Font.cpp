/*
 * Hands the game's font files to Fontconfig and Pango, finds and measures fonts by name, and gets
 * glyphs out of them as outlines or pictures. A name leads through Family to a font family and
 * through Info to its measurements. Face numbers the Pango fonts met on the way, and Outline and
 * Picture take such a number to draw from the first font seen for that face. All of this goes
 * through one Shaper with one layout, so whoever uses the layout has to reset what an earlier text
 * left in it.
 */
#include "runtime/text/Font.h"

#include "runtime/assets/Assets.h"
#include "runtime/core/Log.h"
#include "runtime/text/Shaper.h"

#include <cmath>
#include <cstring>
#include <fmt/format.h>
#include <fontconfig/fontconfig.h>
#include <pango/pangocairo.h>
#include <pango/pangofc-fontmap.h>
#include <stdexcept>
#include <sys/mman.h>
#include <unistd.h>

namespace Runtime {
namespace {

constexpr std::string_view PlainFont = "text";
constexpr std::string_view SimpleCharacters = "0123456789.,:+-%$/ ()xXKMBT";

// The text belongs to the pattern, so it is copied out before a caller destroys that. Empty when
// the pattern lacks the property.
std::string PatternText(const FcPattern* pattern, const char* what) {
    FcChar8* text = nullptr;
    return FcPatternGetString(pattern, what, 0, &text) == FcResultMatch ? reinterpret_cast<char*>(text) : "";
}

}

Shaper& Shaper::Get() {
    static Shaper* shaper = new Shaper; // fonts are in use until the process ends
    return *shaper;
}

Shaper::Shaper()
    : _config(FcInitLoadConfigAndFonts()), _map(pango_cairo_font_map_new_for_font_type(CAIRO_FONT_TYPE_FT)) {
    // The configuration is the Shaper's own, not the process's current one, so Pango has to be
    // told of it.
    pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(_map), _config);
    _context = pango_font_map_create_context(_map);
    pango_context_set_round_glyph_positions(_context, false);
    // Whatever the machine's settings say.
    auto* options = cairo_font_options_create();
    // Without hinting and rounding, shapes and widths grow evenly with the size, so what is
    // measured at one size can be kept in ems.
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    pango_cairo_context_set_font_options(_context, options);
    cairo_font_options_destroy(options);
    _layout = pango_layout_new(_context);
}

std::string Shaper::AddFile(std::string_view name, std::span<const std::byte> file) {
    const std::string_view content(reinterpret_cast<const char*>(file.data()), file.size());
    // Keyed by content, so the same file under a second name is not opened again. If OpenFile
    // throws, this entry stays empty and _families unchanged, and a later call tries anew.
    auto& family = _familyOfContent[std::hash<std::string_view>()(content)];
    if (family.empty()) family = OpenFile(name, file);
    return _families[std::string(name)] = family;
}

std::string Shaper::OpenFile(std::string_view name, std::span<const std::byte> file) {
    // Fontconfig knows only files. This one has no place on the disk, and stays open as long as the font can be used.
    int handle = memfd_create("font", MFD_CLOEXEC);
    // The path leads to whatever has this handle number. Closing the handle after success would
    // free the number for another file, and Fontconfig's path would then lead there.
    auto path = fmt::format("/proc/self/fd/{}", handle);
    auto fail = [&](const char* why) {
        if (handle >= 0) close(handle);
        throw std::runtime_error(fmt::format("font '{}': {}", name, why));
    };
    // A write may take less than it was given, so this goes on until everything is in. If
    // memfd_create failed, the handle is -1 and the first write reports it.
    for (std::size_t done = 0; done < file.size();) {
        auto count = write(handle, file.data() + done, file.size() - done);
        if (count <= 0) fail("no memory");
        done += std::size_t(count);
    }
    int faces = 0;
    auto* pattern = FcFreeTypeQuery(reinterpret_cast<const FcChar8*>(path.c_str()), 0, nullptr, &faces);
    if (!pattern) fail("not a font file");
    auto family = PatternText(pattern, FC_FAMILY);
    FcPatternDestroy(pattern);
    if (family.empty() || !FcConfigAppFontAddFile(_config, reinterpret_cast<const FcChar8*>(path.c_str())))
        fail("not usable");
    // Pango remembers what it has looked up. Without these calls it could go on using substitutes
    // chosen before the font was there.
    pango_fc_font_map_config_changed(PANGO_FC_FONT_MAP(_map));
    pango_context_changed(_context);
    return family;
}

std::string_view Shaper::Family(std::string_view name) {
    auto found = _families.find(name);
    bool isKnown = found != _families.end();
    // An empty entry means that the log has already reported this font as missing. The assets are
    // asked again each time, but the log is not.
    if (isKnown && !found->second.empty()) return found->second;
    // It may have come with a bundle since the last time.
    if (Assets::Exists(name, AssetType<Font>::Name))
        if (auto font = Assets::LoadNow<Font>(name))
            return _families.insert_or_assign(std::string(name), font->FamilyName()).first->second;
    if (!isKnown) {
        Log::Error("There is no font '{}'", name);
        _families.emplace(name, "");
    }
    return {};
}

const Shaper::FontInfo& Shaper::Info(std::string_view font) {
    // Goes from the named font to the plain one and then to the system's sans. Names with the same
    // family share one entry.
    auto family = Family(font);
    if (family.empty()) family = Family(PlainFont);
    if (family.empty()) family = "sans";
    auto found = _infos.find(family);
    if (found == _infos.end()) found = _infos.emplace(family, Measure(std::string(family))).first;
    return found->second;
}

std::span<const Shaper::FontInfo::Simple> Shaper::DigitsWith(FaceId face, uint32_t glyph) const {
    for (auto& [family, info] : _infos) {
        // `simple` is indexed by character code, so the ten entries from '0' (48) on are the
        // digits. DigitsAhead keeps the span across frames, so entries of _infos must stay where
        // they are.
        const std::span digits = std::span(info.simple).subspan('0', 10);
        for (auto& digit : digits)
            if (digit.width >= 0 && digit.face == face && digit.glyph == glyph) return digits;
    }
    return {};
}

Shaper::FontInfo Shaper::Measure(std::string family) {
    FontInfo info;
    info.family = std::move(family);
    auto* description = pango_font_description_new();
    info.description.reset(description, pango_font_description_free);
    // What a headline's font lacks comes from the plain one, and only then from the machine.
    pango_font_description_set_family(description, fmt::format("{},{}", info.family, Family(PlainFont)).c_str());
    pango_font_description_set_absolute_size(description, Em * UnitsPerPixel);
    if (auto* metrics = pango_context_get_metrics(_context, description, nullptr)) {
        info.ascent = float(pango_font_metrics_get_ascent(metrics)) * PerEm;
        info.descent = float(pango_font_metrics_get_descent(metrics)) * PerEm;
        pango_font_metrics_unref(metrics);
    }
    // The layout is shared: attributes and wrapping width of an earlier text would distort the
    // measurements.
    pango_layout_set_attributes(_layout, nullptr);
    pango_layout_set_width(_layout, -1);
    pango_layout_set_font_description(_layout, description);
    for (char c : SimpleCharacters) {
        pango_layout_set_text(_layout, &c, 1);
        auto* line = pango_layout_get_line_readonly(_layout, 0);
        if (!line || !line->runs) continue;
        auto* run = static_cast<PangoGlyphItem*>(line->runs->data);
        // A character that does not come out as exactly one glyph gets no entry of its own.
        // DigitsWith takes a width below 0 as a sign of that.
        if (run->glyphs->num_glyphs != 1) continue;
        auto& glyph = run->glyphs->glyphs[0];
        info.simple[std::size_t(c)] = {Face(run->item->analysis.font), glyph.glyph,
                                       float(glyph.geometry.width) * PerEm};
    }
    pango_layout_set_text(_layout, "H", 1);
    PangoRectangle ink;
    pango_layout_line_get_extents(pango_layout_get_line_readonly(_layout, 0), &ink, nullptr);
    // Measured from the baseline with y down, the top of the H is negative, so its height is
    // -ink.y.
    if (ink.height > 0) info.capitals = float(-ink.y) * PerEm;
    return info;
}

FaceId Shaper::Face(PangoFont* font) {
    if (auto found = _faceOfFont.find(font); found != _faceOfFont.end()) return found->second;
    auto* pattern = pango_fc_font_get_pattern(PANGO_FC_FONT(font));
    int index = 0;
    FcPatternGetInteger(pattern, FC_INDEX, 0, &index);
    auto file = fmt::format("{}#{}", PatternText(pattern, FC_FILE), index);
    // Several Pango fonts can come from one file. They share a face, and the first of them stands
    // for it in _faces, at the index that is its number.
    auto [known, isNew] = _faceOfFile.try_emplace(file, FaceId(_faces.size()));
    g_object_ref(font); // its address stays its own
    if (isNew) _faces.push_back(font);
    _faceOfFont.emplace(font, known->second);
    return known->second;
}

std::vector<OutlinePiece> Shaper::Outline(FaceId face, uint32_t glyph) const {
    std::vector<OutlinePiece> pieces;
    FcBool isColored = false;
    FcPatternGetBool(pango_fc_font_get_pattern(PANGO_FC_FONT(_faces.at(face))), FC_COLOR, 0, &isColored);
    // No pieces for a font in colour, which makes GlyphAtlas ask for a picture instead.
    if (isColored) return pieces;
    auto* scaled = pango_cairo_font_get_scaled_font(PANGO_CAIRO_FONT(_faces.at(face)));
    cairo_matrix_t matrix;
    cairo_scaled_font_get_font_matrix(scaled, &matrix);
    float perEm = float(1 / matrix.yy);

    // Cairo needs a surface to make a context; nothing is drawn on this one.
    auto* surface = cairo_image_surface_create(CAIRO_FORMAT_A8, 1, 1);
    auto* context = cairo_create(surface);
    cairo_set_tolerance(context, 0.05);
    cairo_set_scaled_font(context, scaled);
    cairo_glyph_t at{glyph, 0, 0};
    cairo_glyph_path(context, &at, 1);
    auto* path = cairo_copy_path_flat(context);
    Vec2 start, here;
    auto lineTo = [&](Vec2 to) {
        // Pieces without length are left out, because Windings divides by the length.
        if (to != here) pieces.push_back({here, to});
        here = to;
    };
    for (int i = 0; i < path->num_data; i += path->data[i].header.length) {
        auto* data = &path->data[i];
        auto point = [&] { return Vec2{float(data[1].point.x), float(data[1].point.y)} * perEm; };
        // A new contour first closes the one before, as the end of the path does, since counting
        // windings needs closed loops. Where it is closed already, `to` equals `here` and nothing
        // is added.
        if (data->header.type == CAIRO_PATH_MOVE_TO)
            lineTo(start), start = here = point();
        else if (data->header.type == CAIRO_PATH_LINE_TO)
            lineTo(point());
        else if (data->header.type == CAIRO_PATH_CLOSE_PATH)
            lineTo(start);
    }
    lineTo(start);
    cairo_path_destroy(path);
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    return pieces;
}

GlyphPicture Shaper::Picture(FaceId face, uint32_t glyph) const {
    auto* scaled = pango_cairo_font_get_scaled_font(PANGO_CAIRO_FONT(_faces.at(face)));
    cairo_glyph_t at{glyph, 0, 0};
    cairo_text_extents_t extents;
    cairo_scaled_font_glyph_extents(scaled, &at, 1, &extents);
    GlyphPicture picture;
    constexpr double Largest = 4 * Em;
    // Blank glyphs and those of more than four ems give an empty picture, which the atlas keeps as
    // nothing to draw.
    if (extents.width < 1 || extents.height < 1 || extents.width > Largest || extents.height > Largest) return picture;
    cairo_matrix_t matrix;
    cairo_scaled_font_get_font_matrix(scaled, &matrix);
    picture.texelsPerEm = float(matrix.yy);
    // Leaves at least a texel free around the ink. With an x_bearing of 2.3 and a width of 40.5
    // the origin is at -1, the ink runs from 1.3 to 41.8, and the picture is 41 + 3 = 44 wide.
    picture.origin = {float(1 - std::floor(extents.x_bearing)), float(1 - std::floor(extents.y_bearing))};
    picture.width = int(std::ceil(extents.width)) + 3;
    picture.height = int(std::ceil(extents.height)) + 3;

    auto* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height);
    auto* context = cairo_create(surface);
    cairo_set_scaled_font(context, scaled);
    at.x = picture.origin.x, at.y = picture.origin.y;
    cairo_show_glyphs(context, &at, 1);
    cairo_surface_flush(surface);
    auto* rows = cairo_image_surface_get_data(surface);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            // Cairo keeps a pixel as one native 32-bit number, alpha on top and the colours
            // multiplied by it. Dividing undoes that: red 64 at alpha 128 becomes 127. At alpha 0
            // there is no colour to restore, and the division would fail.
            uint32_t pixel;
            std::memcpy(&pixel, rows + y * cairo_image_surface_get_stride(surface) + x * 4, 4);
            uint32_t alpha = pixel >> 24;
            for (int shift : {16, 8, 0})
                picture.rgba.push_back(alpha ? uint8_t(std::min(255u, (pixel >> shift & 255) * 255 / alpha)) : 0);
            picture.rgba.push_back(uint8_t(alpha));
        }
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    return picture;
}

std::shared_ptr<Font> Font::Register(std::string_view name, std::span<const std::byte> file) {
    auto font = std::make_shared<Font>();
    font->_name = name;
    font->_family = Shaper::Get().AddFile(name, file);
    return font;
}

std::string_view Font::Family(std::string_view name) {
    return Shaper::Get().Family(name);
}

std::vector<OutlinePiece> GlyphOutline(FaceId face, uint32_t glyph) {
    return Shaper::Get().Outline(face, glyph);
}

GlyphPicture DrawGlyph(FaceId face, uint32_t glyph) {
    return Shaper::Get().Picture(face, glyph);
}

}
