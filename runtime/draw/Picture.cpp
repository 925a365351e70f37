#include "runtime/draw/Picture.h"

#include <SDL.h>
#include <SDL_image.h>
#include <fmt/format.h>
#include <png.h>

#include <fstream>
#include <memory>
#include <stdexcept>

namespace Runtime {

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype([](SDL_Surface* surface) { SDL_FreeSurface(surface); })>;

uint8_t ToByte(float part) {
    return uint8_t(std::lround(Clamp01(part) * 255));
}

}

Picture::Picture(int width, int height, Color fill)
    : width(width), height(height), rgba(std::size_t(width) * std::size_t(height) * 4) {
    if (fill == Color::Clear()) return;
    const uint8_t pixel[] = {ToByte(fill.r), ToByte(fill.g), ToByte(fill.b), ToByte(fill.a)};
    for (std::size_t i = 0; i < rgba.size(); ++i)
        rgba[i] = pixel[i % 4];
}

Picture Picture::Decode(std::span<const std::byte> bytes) {
    Surface loaded(IMG_Load_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1));
    if (!loaded) throw std::runtime_error(fmt::format("not a picture: {}", IMG_GetError()));
    Surface surface(SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) throw std::runtime_error(fmt::format("not a picture: {}", SDL_GetError()));
    Picture picture(surface->w, surface->h);
    std::size_t row = std::size_t(surface->w) * 4;
    for (int y = 0; y < surface->h; ++y)
        std::copy_n(static_cast<const uint8_t*>(surface->pixels) + std::ptrdiff_t(y) * surface->pitch, row,
                    picture.rgba.data() + std::size_t(y) * row);
    return picture;
}

Color Picture::At(int x, int y) const {
    if (x < 0 || y < 0 || x >= width || y >= height) throw std::out_of_range("outside of the picture");
    const uint8_t* pixel = rgba.data() + (std::size_t(y) * std::size_t(width) + std::size_t(x)) * 4;
    return {float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255, float(pixel[3]) / 255};
}

void Picture::Set(int x, int y, Color color) {
    if (x < 0 || y < 0 || x >= width || y >= height) throw std::out_of_range("outside of the picture");
    uint8_t* pixel = rgba.data() + (std::size_t(y) * std::size_t(width) + std::size_t(x)) * 4;
    for (float part : {color.r, color.g, color.b, color.a})
        *pixel++ = ToByte(part);
}

std::vector<std::byte> Picture::EncodePng() const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(width), image.height = png_uint_32(height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::vector<std::byte> png(size);
    if (!png_image_write_to_memory(&image, png.data(), &size, 0, rgba.data(), 0, nullptr))
        throw std::runtime_error(fmt::format("the picture cannot be written as PNG: {}", image.message));
    png.resize(size);
    return png;
}

void Picture::Save(const std::string& pngFile) const {
    auto png = EncodePng();
    std::ofstream file(pngFile, std::ios::binary);
    file.write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size()));
    file.close();
    if (!file) throw std::runtime_error(fmt::format("cannot write {}", pngFile));
}

}
