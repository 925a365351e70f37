// Which parts of a page of pictures are opaque and which are clear, in tiles of a few pixels: what is clear need not be
// drawn, and what lies behind something opaque neither.
#pragma once

#include "runtime/core/Math.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Runtime {

class PageTiles {
public:
    void Find(int width, int height, std::span<const uint8_t> rgba);

    // Boxes are in pixels from the page's top left corner. Around a picture its edge is repeated.
    bool IsOpaque(const Box& picture) const;
    struct Part {
        Box place;
        bool isOpaque;
    };
    // All that a picture shows, in rectangles. None are found for a page that is not known.
    void FindParts(const Box& picture, std::vector<Part>& parts) const;
    bool IsKnown() const { return _rows > 0; }
    bool IsHalfOpaque() const { return _isHalfOpaque; } // or more, everywhere on the page

private:
    static constexpr int Tile = 4;  // pixels, as many as are repeated around each picture
    static constexpr int Cell = 8;  // tiles: parts are made of these
    static constexpr int Word = 64; // bits

    struct Area {
        int left, top, right, bottom; // tiles
    };
    static Area TilesOf(const Box& picture);
    using Bits = std::vector<uint64_t>;
    bool IsSet(const Bits& bits, const Area& area) const;
    enum class Kind : uint8_t { Clear, Mixed, Opaque };
    Kind KindOf(const Area& area) const;

    int _rows = 0, _words = 0; // the latter in a row
    bool _isHalfOpaque = false;
    Bits _opaque, _clear; // one a tile; none of an opaque page
};

}
