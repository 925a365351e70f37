// Pictures to draw: a rectangle of a texture page.
#pragma once

#include "runtime/core/Math.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace Runtime {

enum class TextureUse : uint8_t {
    Picture, // smooth at every size
    Glyphs,  // parts of it are replaced often; never drawn much smaller
};

// Pixels on the graphics card (uploaded when first drawn; without a window it keeps only its size). It may be made and
// let go of on any thread.
class Texture {
public:
    // RGBA, 8 bits each, not premultiplied, rows from the top.
    static std::shared_ptr<Texture> Create(int width, int height, std::span<const uint8_t> rgba,
                                           TextureUse use = TextureUse::Picture);
    static std::shared_ptr<Texture> FromFile(std::span<const std::byte> pngJpegOrWebp); // throws
    // One that cameras draw into.
    static std::shared_ptr<Texture> CreateTarget(int width, int height);
    virtual ~Texture() = default;

    virtual int Width() const = 0;
    virtual int Height() const = 0;
    // Replaces a part, for glyph pages and generated pictures.
    virtual void Update(int x, int y, int width, int height, std::span<const uint8_t> rgba) = 0;
};

inline constexpr float PixelsPerUnit = 100;

struct Sprite {
    std::string name;
    std::shared_ptr<Texture> texture;
    Vec2 uvMin{0, 0}, uvMax{1, 1}; // top left and bottom right in the page
    Vec2 size;                     // reference pixels
    Vec2 pivot{0.5f, 0.5f};        // of the size, from the lower left
    // Parts that keep their size when the picture is stretched, in reference pixels.
    float left = 0, right = 0, top = 0, bottom = 0;

    bool IsSliced() const { return left + right + top + bottom > 0; }
    static std::shared_ptr<Sprite> Whole(std::shared_ptr<Texture> texture, std::string name = {});
};

}
