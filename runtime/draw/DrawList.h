// What a frame draws: quads and triangles, collected from the components and sent in as few draw calls as their order
// allows: one takes up to eight texture pages, whatever their effects, and ends where a mask changes.
#pragma once

#include "runtime/core/Math.h"
#include "runtime/data/NamedEnum.h"

#include <bit>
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
    using Parts = float __attribute__((vector_size(16)));
    using Bytes = uint8_t __attribute__((vector_size(4)));
    auto parts = std::bit_cast<Parts>(color);
    parts = parts > 0 ? parts : Parts{};
    parts = parts < 1 ? parts : Parts{1, 1, 1, 1};
    return std::bit_cast<uint32_t>(__builtin_convertvector(parts * 255 + 0.5f, Bytes));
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
    std::span<Vertex> Quads(const DrawState& state, int count) {
        std::size_t size = std::size_t(count) * 4;
        if (state.texture != _run.texture || state.effect != _run.effect || std::size_t(_run.end - _run.next) < size)
            return StartQuads(state, size);
        Vertex* first = _run.next;
        _run.next += size;
        return {first, size};
    }
    // Any triangles; indices count from this call's first vertex.
    std::span<Vertex> Mesh(const DrawState& state, int vertexCount, std::span<const uint16_t> indices);

    // What the components' canvas groups and parents multiply in.
    Color tint = Color::White();

    struct Data;
    explicit DrawList(Data& data);

    // Room that quads of the same state may go on to use.
    struct Run {
        const Texture* texture = nullptr;
        Effect effect = Effect::Normal;
        Vertex *next = nullptr, *end = nullptr;
    };

private:
    std::span<Vertex> StartQuads(const DrawState& state, std::size_t size);
    Data& _data;
    Run& _run;
};

}
