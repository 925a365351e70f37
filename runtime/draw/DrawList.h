// What a frame draws: quads and triangles, collected from the components and sent in as few draw calls as their order
// allows: one a texture page, effect and mask change.
#pragma once

#include "runtime/core/Math.h"
#include "runtime/data/NamedEnum.h"

#include <cstdint>
#include <memory>
#include <span>

namespace Runtime {

class Texture;

struct Vertex {
    float x, y; // world
    float u, v;
    uint32_t color; // r, g, b, a from the lowest byte; not premultiplied
    float effect;   // one number an instance, for the effect's shader
};
inline uint32_t PackColor(Color color) {
    auto part = [](float value) { return uint32_t(Clamp01(value) * 255 + 0.5f); };
    return part(color.r) | part(color.g) << 8 | part(color.b) << 16 | part(color.a) << 24;
}

// How pixels are made from texture, colour and effect number.
// Additive: glows and particles. Gray: the effect number says how far without colour, 0 to 1. Flash: how far towards
// the tint, 0 to 1. Distance: for glyph pages with the signed distance in alpha; see DistanceEffect.
NAMED_ENUM(Effect, Normal, Additive, Gray, Flash, Distance)

// The effect number of Effect::Distance: what is shown of the distances in a glyph page's alpha.
struct DistanceEffect {
    float edge;         // shows what lies above it
    float softness = 0; // fades over as much on both sides, and over a pixel at least
    float hollow = 1;   // leaves out what lies above that, for what is covered by other quads
    int texels = 12;    // how far apart alpha 0 and 1 lie in the page: 12, 24 or 36

    // Four whole numbers in one that is exact in a float; the shader takes them apart.
    float Pack() const {
        auto bits = [](float part, int count) { return int(Clamp01(part) * float((1 << count) - 1) + 0.5f); };
        return float(bits(edge, 9) | bits(hollow, 8) << 9 | bits(softness * 2, 5) << 17 |
                     std::clamp(texels / 12, 1, 3) << 22);
    }
};

// One draw call's worth of state. Items that follow each other with the same one become one call.
struct DrawState {
    const Texture* texture = nullptr; // none: plain colour
    Effect effect = Effect::Normal;
    uint8_t mask = 0; // given by the list
    friend bool operator==(const DrawState&, const DrawState&) = default;
};

class DrawList {
public:
    // Room for 4 vertices a quad (lower left, lower right, upper right, upper left), to be filled by the caller.
    std::span<Vertex> Quads(const DrawState& state, int count);
    // Any triangles; indices count from this call's first vertex.
    std::span<Vertex> Mesh(const DrawState& state, int vertexCount, std::span<const uint16_t> indices);

    // What the components' canvas groups and parents multiply in.
    Color tint = Color::White();

    struct Data;
    explicit DrawList(Data& data) : _data(data) {}

private:
    Data& _data;
};

}
