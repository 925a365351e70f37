// Pixels in memory: frames that were read back, generated pictures, PNG files.
#pragma once

#include "runtime/core/Math.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace Runtime {

// RGBA, 8 bits each, not premultiplied, rows from the top.
struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> rgba;

    Picture() = default;
    Picture(int width, int height, Color fill = Color::Clear());
    static Picture Decode(std::span<const std::byte> pngJpegOrWebp); // throws std::runtime_error

    Color At(int x, int y) const; // from the top left; throws std::out_of_range
    void Set(int x, int y, Color color);
    std::vector<std::byte> EncodePng() const;
    void Save(const std::string& pngFile) const; // throws std::runtime_error
};

}
