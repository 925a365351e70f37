// Turns a glyph's outline into a picture of distances, from which the card draws sharp edges, outlines and glows of any
// width at any size.
#pragma once

#include "runtime/text/Font.h"

#include <vector>

namespace Runtime {

// How far from the edge distances are kept, in ems: outlines and glows cannot be wider.
inline constexpr float FieldOutside = 0.2f, FieldInside = 0.05f;

struct DistanceField {
    int width = 0, height = 0;
    float texelsPerEm = 0;
    Vec2 origin;                 // of the glyph, in texels from the upper left
    std::vector<uint8_t> texels; // 0: FieldOutside or more away, 255: FieldInside or more within
};

// The value at a distance from the edge in ems (outside is positive), 0 to 1.
constexpr float FieldValue(float outside) {
    return (FieldOutside - outside) / (FieldOutside + FieldInside);
}

DistanceField MakeDistanceField(std::vector<OutlinePiece> outline, float texelsPerEm);

}
