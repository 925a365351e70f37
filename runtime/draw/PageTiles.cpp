#include "runtime/draw/PageTiles.h"

#include <algorithm>
#include <cstring>

namespace Runtime {

void PageTiles::Find(int width, int height, std::span<const uint8_t> rgba) {
    const int columns = (width + Tile - 1) / Tile;
    _rows = (height + Tile - 1) / Tile;
    _words = (columns + Word - 1) / Word;
    _opaque.assign(std::size_t(_rows) * std::size_t(_words), 0);
    _clear = _opaque;
    bool isOpaque = _isHalfOpaque = true;
    std::vector<uint32_t> all(std::size_t(columns * Tile)), any(all.size()), pixels(std::size_t(width), 0);
    for (int row = 0; row < _rows; ++row) {
        std::ranges::fill(all, ~0u);
        std::ranges::fill(any, 0);
        for (int y = row * Tile; y < std::min((row + 1) * Tile, height); ++y) {
            std::memcpy(pixels.data(), rgba.data() + std::size_t(y) * std::size_t(width) * 4, std::size_t(width) * 4);
            for (std::size_t x = 0; x < std::size_t(width); ++x)
                all[x] &= pixels[x], any[x] |= pixels[x];
        }
        for (int column = 0; column < columns; ++column) {
            const std::size_t x = std::size_t(column * Tile);
            const std::size_t word = std::size_t(row * _words + column / Word);
            const uint32_t common = all[x] & all[x + 1] & all[x + 2] & all[x + 3]; // bits
            const bool opaque = common >> 24 == 255;
            const bool clear = (any[x] | any[x + 1] | any[x + 2] | any[x + 3]) >> 24 == 0;
            _opaque[word] |= uint64_t(opaque) << column % Word;
            _clear[word] |= uint64_t(clear) << column % Word;
            isOpaque &= opaque;
            _isHalfOpaque &= common >> 31 == 1;
        }
    }
    if (isOpaque) Bits().swap(_opaque), Bits().swap(_clear);
}

PageTiles::Area PageTiles::TilesOf(const Box& picture) {
    constexpr float Rounding = 0.01f;
    auto tile = [](float pixel) { return int(std::floor(pixel / Tile)); };
    return {tile(picture.min.x + Rounding), tile(picture.min.y + Rounding), tile(picture.max.x - Rounding) + 1,
            tile(picture.max.y - Rounding) + 1};
}

bool PageTiles::IsSet(const Bits& bits, const Area& area) const {
    const int left = std::max(area.left, 0), right = std::min(area.right, _words * Word);
    for (int row = std::max(area.top, 0); row < std::min(area.bottom, _rows); ++row)
        for (int from = left; from < right; from = (from / Word + 1) * Word) {
            const int count = std::min(right, (from / Word + 1) * Word) - from;
            const uint64_t wanted = (count == Word ? ~0ull : (1ull << count) - 1) << from % Word;
            if ((bits[std::size_t(row * _words + from / Word)] & wanted) != wanted) return false;
        }
    return true;
}

bool PageTiles::IsOpaque(const Box& picture) const {
    return IsKnown() && (_opaque.empty() || IsSet(_opaque, TilesOf(picture)));
}

PageTiles::Kind PageTiles::KindOf(const Area& area) const {
    return IsSet(_clear, area) ? Kind::Clear : IsSet(_opaque, area) ? Kind::Opaque : Kind::Mixed;
}

void PageTiles::FindParts(const Box& picture, std::vector<Part>& parts) const {
    parts.clear();
    if (!IsKnown()) return;
    if (IsOpaque(picture)) return parts.push_back({picture, true});
    const Area whole = TilesOf(picture);
    // Where it is drawn smaller, its pixels are mixed with their neighbours.
    auto withNeighbours = [&](int column, int row) {
        return Area{std::max(column * Cell - 1, whole.left), std::max(row * Cell - 1, whole.top),
                    std::min((column + 1) * Cell + 1, whole.right), std::min((row + 1) * Cell + 1, whole.bottom)};
    };
    constexpr float Side = Tile * Cell;
    const int lastColumn = (whole.right - 1) / Cell, lastRow = (whole.bottom - 1) / Cell;
    std::size_t above = 0; // the first part that may reach the row above
    for (int row = std::max(whole.top, 0) / Cell; row <= lastRow; ++row) {
        const std::size_t before = parts.size();
        const float top = std::max(float(row) * Side, picture.min.y);
        const float bottom = std::min(float(row + 1) * Side, picture.max.y);
        for (int column = std::max(whole.left, 0) / Cell; column <= lastColumn;) {
            const int first = column;
            const Kind kind = KindOf(withNeighbours(column, row));
            while (++column <= lastColumn && KindOf(withNeighbours(column, row)) == kind) {
            }
            if (kind == Kind::Clear) continue;
            const float left = std::max(float(first) * Side, picture.min.x);
            const float right = std::min(float(column) * Side, picture.max.x);
            const bool isOpaque = kind == Kind::Opaque;
            auto continues = [&](const Part& part) {
                return part.isOpaque == isOpaque && part.place.max.y == top && part.place.min.x == left &&
                       part.place.max.x == right;
            };
            const auto end = parts.begin() + std::ptrdiff_t(before);
            const auto same = std::find_if(parts.begin() + std::ptrdiff_t(above), end, continues);
            if (same != end)
                same->place.max.y = bottom;
            else
                parts.push_back({{{left, top}, {right, bottom}}, isOpaque});
        }
        while (above < parts.size() && parts[above].place.max.y < bottom)
            ++above;
    }
}

}
