#include "runtime/draw/Picture.h"

#include <SDL.h>
#include <SDL_image.h>
#include <fmt/format.h>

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
    Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(rgba.data()), width, height, 32, width * 4,
                                                       SDL_PIXELFORMAT_RGBA32));
    // Room for the pixels as they are, with the file's own parts.
    std::vector<std::byte> png(rgba.size() + rgba.size() / 8 + std::size_t(height) + 4096);
    SDL_RWops* file = SDL_RWFromMem(png.data(), int(png.size()));
    if (!surface || !file || IMG_SavePNG_RW(surface.get(), file, 0) != 0) {
        if (file) SDL_RWclose(file);
        throw std::runtime_error(fmt::format("the picture cannot be written as PNG: {}", SDL_GetError()));
    }
    png.resize(std::size_t(SDL_RWtell(file)));
    SDL_RWclose(file);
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
