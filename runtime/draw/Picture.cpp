/*
 * Turns image bytes into plain RGBA pixels and back into PNG. Decoding goes by the first bytes:
 * PNG is unpacked by libpng straight into the result, WebP and JPEG by SDL_image with a conversion
 * after it. Either way the size stated in the header is checked before the pixels are unpacked.
 * Results are built through the sizing constructor, which gets its memory from RoomFor.
 */
#include "runtime/draw/Picture.h"

#include <SDL.h>
#include <SDL_image.h>
#include <fmt/format.h>
#include <png.h>

#include <fstream>
#include <malloc.h>
#include <memory>
#include <stdexcept>
#include <sys/mman.h>

namespace Runtime {

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype([](SDL_Surface* surface) { SDL_FreeSurface(surface); })>;

uint8_t ToByte(float part) {
    return uint8_t(std::lround(Clamp01(part) * 255));
}

// A page of pictures is thousands of the system's pages, which cost more to get than to fill; or a few huge ones.
std::vector<uint8_t> RoomFor(std::size_t bytes) {
    constexpr std::size_t HugePage = 2 << 20;
#ifdef M_MMAP_THRESHOLD // by itself the C library keeps ever larger blocks that were let go of
    // Runs once, at the first call. A threshold set by hand stays as it is, so larger blocks go
    // back to the system when they are freed.
    [[maybe_unused]] static const int givesBackFrom = mallopt(M_MMAP_THRESHOLD, 1 << 20);
#endif
    std::vector<uint8_t> room;
    // Only reserves: the memory must stay untouched until madvise has spoken, as the zeros that
    // resize writes are what makes the system hand out pages.
    room.reserve(bytes);
    void* first = room.data();
    // std::align moves `first` up to a 2 MiB border and takes the skipped bytes off `left`; it
    // gives null when no whole huge page fits. Of 5 MiB that begin 1 MiB before a border, 4 MiB
    // are advised.
    if (std::size_t left = bytes; std::align(HugePage, HugePage, first, left))
        madvise(first, left / HugePage * HugePage, MADV_HUGEPAGE);
    room.resize(bytes);
    return room;
}

// A few bytes can stand for any number of pixels.
bool IsSizeFine(uint64_t width, uint64_t height) {
    constexpr uint64_t MostPixels = 4096 * 4096;
    return width > 0 && height > 0 && width * height <= MostPixels;
}

// What the file says of itself before it is unpacked; {} when it is neither WebP nor JPEG.
std::pair<unsigned, unsigned> SizeOfWebpOrJpeg(std::span<const std::byte> bytes) {
    const auto byte = [&](std::size_t at) { return at < bytes.size() ? unsigned(bytes[at]) : 0; };
    const auto little = [&](std::size_t at) { return byte(at) | byte(at + 1) << 8; };
    const auto big = [&](std::size_t at) { return byte(at) << 8 | byte(at + 1); };
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (text.starts_with("RIFF") && text.size() > 30 && text.substr(8, 4) == "WEBP") {
        const std::string_view kind = text.substr(12, 4);
        // 24 bits each, lowest byte first, and one less than the size: 7f 07 00 stands for 0x77f +
        // 1 = 1920.
        if (kind == "VP8X") return {(little(24) | byte(26) << 16) + 1, (little(27) | byte(29) << 16) + 1};
        // Two 14-bit numbers in a row, again one less: the height takes its lowest two bits from
        // the top of the word at 21 and the other twelve from that at 23.
        if (kind == "VP8L") return {(little(21) & 0x3fff) + 1, ((little(21) >> 14 | little(23) << 2) & 0x3fff) + 1};
        return {little(26) & 0x3fff, little(28) & 0x3fff};
    }
    if (!text.starts_with("\xff\xd8")) return {};
    // `at` stands on a segment's marker. The length counts its own two bytes but not the marker's,
    // hence the 2: a first segment of length 16 leads from 2 to 20.
    for (std::size_t at = 2; at + 9 < bytes.size(); at += 2 + big(at + 2)) {
        while (byte(at) == 0xff && byte(at + 1) == 0xff) // padding
            ++at;
        const unsigned marker = byte(at + 1);
        // These are start-of-frame markers but for c4, c8 and cc, which lie in the same range. The
        // frame holds its height before its width.
        const bool isFrame = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
        if (isFrame) return {big(at + 7), big(at + 5)};
    }
    return {};
}

// Straight into its pixels, which SDL would copy twice.
Picture DecodePng(std::span<const std::byte> bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    const std::unique_ptr<png_image, decltype(&png_image_free)> freed(&image, png_image_free);
    auto expect = [&](bool holds) {
        // libpng leaves a message when it fails; without one it was IsSizeFine that refused.
        if (!holds)
            throw std::runtime_error(fmt::format("not a picture: {}", *image.message ? image.message : "too large"));
    };
    expect(png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()) &&
           IsSizeFine(image.width, image.height));
    image.format = PNG_FORMAT_RGBA;
    image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    Picture picture(int(image.width), int(image.height));
    expect(png_image_finish_read(&image, nullptr, picture.rgba.data(), 0, nullptr));
    return picture;
}

}

Picture::Picture(int width, int height, Color fill)
    : width(width), height(height), rgba(RoomFor(std::size_t(width) * std::size_t(height) * 4)) {
    // RoomFor hands out zeros, so a clear picture needs no second pass.
    if (fill == Color::Clear()) return;
    const uint8_t pixel[] = {ToByte(fill.r), ToByte(fill.g), ToByte(fill.b), ToByte(fill.a)};
    for (std::size_t i = 0; i < rgba.size(); ++i)
        rgba[i] = pixel[i % 4];
}

Picture Picture::Decode(std::span<const std::byte> bytes) {
    if (bytes.size() >= 8 && png_sig_cmp(reinterpret_cast<png_const_bytep>(bytes.data()), 0, 8) == 0)
        return DecodePng(bytes);
    const auto [width, height] = SizeOfWebpOrJpeg(bytes);
    if (!IsSizeFine(width, height)) throw std::runtime_error("not a picture, or too large");
    auto check = [](bool holds) {
        if (!holds) throw std::runtime_error(fmt::format("not a picture: {}", SDL_GetError()));
    };
    Surface surface(IMG_Load_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1));
    // SDL_ConvertPixels takes a format but no palette, so pixels that are indices are resolved
    // here first. A failed conversion leaves null for the check below.
    if (surface && surface->format->palette)
        surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
    check(surface != nullptr);
    Picture picture(surface->w, surface->h);
    check(SDL_ConvertPixels(surface->w, surface->h, surface->format->format, surface->pixels, surface->pitch,
                            SDL_PIXELFORMAT_RGBA32, picture.rgba.data(), surface->w * 4) == 0);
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
    // Closing writes out what is still buffered, so a full disk shows up in the test below, as
    // does a file that did not open.
    file.close();
    if (!file) throw std::runtime_error(fmt::format("cannot write {}", pngFile));
}

}
