/*
 * Keeps a texture's pixels in main memory until it is drawn, then brings them to the card. Update
 * and Take queue parts in _waiting, which Bind uploads all at once and TakeSomeAhead a few rows at
 * a time. A texture with a kept file can rest, holding neither pixels nor names, until it is
 * decoded again. GL names count only for the window they were made in, so they are compared with
 * windowNumber and made anew. Names let go of are collected under a lock and deleted by
 * EmptyTrash, which needs the context.
 */
#include "runtime/draw/GpuTexture.h"

#include "runtime/draw/Gpu.h"
#include "runtime/draw/Picture.h"

#include <GLES3/gl3.h>

#include <GLES2/gl2ext.h>

#include <algorithm>
#include <mutex>
#include <stdexcept>

namespace Runtime {

namespace {

// Pictures are drawn smaller too. Two steps down, because the pictures of a page lie only a few pixels apart.
constexpr GLint MostSmallerSteps = 2;

// Textures that were let go of, on any thread; their names are freed before the next drawing.
struct Trash {
    std::mutex mutex;
    std::vector<GLuint> textures, framebuffers, renderbuffers;
};
// Never destroyed, so that textures which go at the very end of the program still find its mutex.
Trash& TheTrash() {
    static auto* trash = new Trash;
    return *trash;
}

void SwapRedAndBlue(std::vector<uint8_t>& rgba) {
    for (std::size_t i = 0; i < rgba.size(); i += 4)
        std::swap(rgba[i], rgba[i + 2]);
}

// Divides by 255 with rounding, but without a division. White with alpha 128 gives 255 * 128 + 128
// = 32768, then (32768 + 128) >> 8 = 128: white always becomes its alpha, on which the one-byte
// parts rely.
void Premultiply(uint8_t* pixel, const uint8_t* end) {
    for (; pixel != end; pixel += 4) {
        const unsigned alpha = pixel[3];
        if (alpha == 255) continue; // all of a web page's
        for (int part = 0; part < 3; ++part) {
            const unsigned product = pixel[part] * alpha + 128;
            pixel[part] = uint8_t((product + (product >> 8)) >> 8);
        }
    }
}

// Of white pixels, as letters are: all four parts of one are the same once it is premultiplied. None when others are
// among them.
std::vector<uint8_t> AlphasOfWhite(std::span<const uint8_t> rgba) {
    // Holds the bits that all colour bytes share, so a single one below 255 clears it for good.
    // Clear pixels count too: transparent black is not white.
    uint8_t darkest = 255;
    for (std::size_t i = 0; i < rgba.size(); i += 4)
        darkest &= rgba[i] & rgba[i + 1] & rgba[i + 2];
    std::vector<uint8_t> alphas;
    if (darkest != 255) return alphas;
    alphas.resize(rgba.size() / 4);
    for (std::size_t i = 0; i < alphas.size(); ++i)
        alphas[i] = rgba[i * 4 + 3];
    return alphas;
}

// How many levels the storage gets, the full size included: 1 for a size of 1, 2 for 2 or 3, and 3
// from 4 on.
GLint StepsOf(int size) {
    GLint steps = 1;
    while (steps <= MostSmallerSteps && size >> steps > 0)
        ++steps;
    return steps;
}

}

void GpuTexture::Update(int x, int y, int width, int height, std::span<const uint8_t> rgba) {
    std::size_t size = std::size_t(std::max(width, 0)) * std::size_t(std::max(height, 0)) * 4;
    // Checked before anything changes. More pixels than needed are allowed; the rest is ignored.
    if (x < 0 || y < 0 || width < 0 || height < 0 || x + width > _width || y + height > _height || rgba.size() < size)
        throw std::out_of_range("a texture's part lies outside of it");
    if (!Gpu::Current() || size == 0) return;
    // A resting texture first needs its old picture, since this part may cover only some of it.
    // That decodes _file, so the file can be dropped only afterwards.
    WakeNow();
    _file.clear(); // which does not show this
    _content = ++_contents;
    // White glyphs wait in a quarter of the memory. They need neither premultiplying nor a swap of
    // colours, as their four parts will be equal.
    if (_use == TextureUse::Glyphs)
        if (auto alphas = AlphasOfWhite(rgba.first(size)); !alphas.empty())
            return _waiting.push_back({x, y, width, height, std::move(alphas)});
    Take(x, y, width, height, {rgba.data(), rgba.data() + size});
}

// Takes pixels that are not premultiplied yet. A part of full size covers whatever was waiting, so
// that is dropped. The tiles are found before the colours are changed, and forgotten when only a
// part is new.
void GpuTexture::Take(int x, int y, int width, int height, std::vector<uint8_t> rgba) {
    _content = ++_contents;
    if (width == _width && height == _height) {
        _waiting.clear();
        if (_use == TextureUse::Picture) _tiles.Find(width, height, rgba);
    } else {
        _tiles = {};
    }
    Premultiply(rgba.data(), rgba.data() + rgba.size());
    _smaller.reset();
    if (Gpu::DrawsBest().byRows) {
        SwapRedAndBlue(rgba);
        const bool isNew = _name == 0 && width == _width && height == _height; // and not the next of a film
        // After premultiplying and swapping, so that the smaller ones are mixed from, and hold,
        // pixels ready for upload.
        if (isNew && _use == TextureUse::Picture) AddSmaller(rgba, MostSmallerSteps);
    }
    _waiting.push_back({x, y, width, height, std::move(rgba)});
}

// The file must decode to a picture of this texture's size, because WakeNow takes it as a whole
// one.
void GpuTexture::RestAs(std::span<const std::byte> file) {
    KeepFile(file);
    _rests = true;
}

// Four checks pass without effect and the fifth puts it to rest, unless something sets the count
// back in between. Once bound for drawing it no longer rests this way, nor does it without a file
// to wake from.
void GpuTexture::RestIfUnused() {
    constexpr int MostUnusedChecks = 4;
    if (awaited > 0) _unusedChecks = 0;
    if (_wasSeen || ++_unusedChecks <= MostUnusedChecks || _rests || _file.empty()) return;
    _rests = true;
    _waiting.clear();
    FreeNames();
}

// The decoded texture must have the same size, and is left without its pixels. The file is kept,
// so that this one can rest again.
void GpuTexture::WakeAs(GpuTexture& decoded) {
    if (!std::exchange(_rests, false)) return;
    _unusedChecks = 0;
    _waiting = std::move(decoded._waiting);
    _smaller = std::move(decoded._smaller);
    _tiles = std::move(decoded._tiles);
}

void GpuTexture::WakeNow() {
    if (std::exchange(_rests, false)) Take(0, 0, _width, _height, Picture::Decode(_file).rgba);
}

void GpuTexture::Bind() {
    _wasSeen = true;
    WakeNow();
    // After waking, which is what queues the pixels.
    TakeAll();
}

void GpuTexture::TakeAll() {
    if (_name == 0 || _window != windowNumber)
        Make();
    else
        glBindTexture(GL_TEXTURE_2D, _name);
    // What was drawn into has no parts waiting, but its smaller steps are out of date.
    if (_waiting.empty() && !_drawnInto) return;
    for (auto& part : _waiting)
        Upload(part, part.height);
    // Swapped with an empty one, since clear() would keep the memory.
    std::vector<Part>().swap(_waiting);
    _drawnInto = false;
    if (_use == TextureUse::Picture && !Gpu::DrawsBest().byRows) glGenerateMipmap(GL_TEXTURE_2D);
}

bool GpuTexture::TakeSomeAhead() {
    constexpr int PixelsAtOnce = 1 << 18;
    if (_rests) return true;
    _unusedChecks = 0;
    // Here HasAllTaken can only be false because of _smaller, so there is one to go on with.
    if (_waiting.empty()) return HasAllTaken() || _smaller->TakeSomeAhead();
    Part& part = _waiting.front();
    glBindTexture(GL_TEXTURE_2D, Name());
    // At 1024 pixels a row, 1 << 18 pixels are 256 rows; a wider part gets fewer, but at least
    // one. TakeAll does what is left once this part is done, or at once if others wait behind it.
    Upload(part, std::max(PixelsAtOnce / part.width, 1));
    if (_waiting.size() > 1 || part.uploadedRows == part.height) TakeAll();
    return HasAllTaken();
}

GLuint GpuTexture::Name() {
    if (_name == 0 || _window != windowNumber) Make();
    return _name;
}

void GpuTexture::BindFramebuffer() {
    if (!_framebuffer || _window != windowNumber) MakeFramebuffer();
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    // So that the next Bind renews the smaller steps, and whoever compares Content sees a change.
    _drawnInto = true;
    _content = ++_contents;
}

// Half as wide and high, and half of that: cards make these by themselves. They wait until they are drawn.
void GpuTexture::AddSmaller(const std::vector<uint8_t>& pixels, int steps) {
    const int width = _width / 2, height = _height / 2;
    if (width == 0 || height == 0) return;
    std::vector<uint8_t> half(std::size_t(width) * std::size_t(height) * 4);
    const std::size_t row = std::size_t(_width) * 4;
    // Each pixel is the rounded mean of a square of four: 10, 10, 11 and 11 give (42 + 2) / 4 =
    // 11. With an odd size the last column or row is left out: 5 wide becomes 2.
    for (std::size_t y = 0, to = 0; y < std::size_t(height); ++y)
        for (std::size_t from = y * 2 * row, end = from + std::size_t(width) * 8; from < end; from += 8)
            for (std::size_t at = from; at < from + 4; ++at)
                half[to++] = uint8_t((pixels[at] + pixels[at + 4] + pixels[at + row] + pixels[at + row + 4] + 2) / 4);
    _smaller = std::make_unique<GpuTexture>(width, height, TextureUse::Glyphs);
    // Before half is moved away. The pixels are queued directly, as Take would premultiply and
    // swap them again.
    if (steps > 1) _smaller->AddSmaller(half, steps - 1);
    _smaller->_waiting.push_back({0, 0, width, height, std::move(half)});
}

void GpuTexture::FreeNames() {
    _smaller.reset();
    // Names from an earlier window are not deleted, since in the present context they could belong
    // to something else.
    if (_name == 0 || _window != windowNumber) return;
    auto& trash = TheTrash();
    std::lock_guard lock(trash.mutex);
    trash.textures.push_back(std::exchange(_name, 0));
    if (_framebuffer) trash.framebuffers.push_back(_framebuffer);
    if (_stencil) trash.renderbuffers.push_back(_stencil);
}

void GpuTexture::Make() {
    bool picture = _use == TextureUse::Picture;
    _window = windowNumber;
    // These belonged to the old name or window; BindFramebuffer makes others when they are needed.
    _framebuffer = _stencil = 0;
    madePixels += _width * _height;
    glGenTextures(1, &_name);
    glBindTexture(GL_TEXTURE_2D, _name);
    const bool hasSteps = picture && !Gpu::DrawsBest().byRows;
    if (Gpu::DrawsBest().byRows)
        glTexImage2D(GL_TEXTURE_2D, 0, GL_BGRA_EXT, _width, _height, 0, GL_BGRA_EXT, GL_UNSIGNED_BYTE, nullptr);
    else
        glTexStorage2D(GL_TEXTURE_2D, hasSteps ? StepsOf(std::max(_width, _height)) : 1, GL_RGBA8, _width, _height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, hasSteps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    // New storage has undefined contents. A glyph page is therefore cleared, unless the first part
    // waiting covers all of it. One zero byte a pixel will do, as Upload spreads it over all four
    // parts.
    const bool isFilled = !_waiting.empty() && _waiting[0].width == _width && _waiting[0].height == _height;
    if (picture || isFilled) return;
    Part clear{0, 0, _width, _height, std::vector<uint8_t>(std::size_t(_width) * std::size_t(_height))};
    Upload(clear, _height);
}

void GpuTexture::MakeFramebuffer() {
    // First, because it may call Make, which would forget a framebuffer made before it.
    Bind();
    glGenFramebuffers(1, &_framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _name, 0);
    glGenRenderbuffers(1, &_stencil);
    glBindRenderbuffer(GL_RENDERBUFFER, _stencil);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, _width, _height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _stencil);
}

// Expects the texture to be bound. Goes on where the last call stopped: of 300 rows, calls for 256
// bring 256 and then 44. A part with one byte a pixel is known by its size and widened first.
void GpuTexture::Upload(Part& part, int rows) {
    static std::vector<uint8_t> rgba; // for the next one
    const uint8_t* pixels = part.pixels.data();
    if (part.pixels.size() == std::size_t(part.width) * std::size_t(part.height)) {
        rgba.resize(part.pixels.size() * 4);
        for (std::size_t i = 0; i < rgba.size(); ++i)
            rgba[i] = pixels[i / 4];
        pixels = rgba.data();
    }
    rows = std::min(rows, part.height - part.uploadedRows);
    pixels += std::size_t(part.uploadedRows) * std::size_t(part.width) * 4;
    glTexSubImage2D(GL_TEXTURE_2D, 0, part.x, part.y + part.uploadedRows, part.width, rows,
                    Gpu::DrawsBest().byRows ? GL_BGRA_EXT : GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    part.uploadedRows += rows;
}

void GpuTexture::EmptyTrash() {
    auto& trash = TheTrash();
    std::lock_guard lock(trash.mutex);
    if (!trash.textures.empty()) glDeleteTextures(GLsizei(trash.textures.size()), trash.textures.data());
    if (!trash.framebuffers.empty())
        glDeleteFramebuffers(GLsizei(trash.framebuffers.size()), trash.framebuffers.data());
    if (!trash.renderbuffers.empty())
        glDeleteRenderbuffers(GLsizei(trash.renderbuffers.size()), trash.renderbuffers.data());
    trash.textures.clear();
    trash.framebuffers.clear();
    trash.renderbuffers.clear();
}

const PageTiles& TilesOf(const Texture& page) {
    // Holds because Create and CreateTarget make nothing but GpuTextures.
    return static_cast<const GpuTexture&>(page).Tiles();
}

uint64_t ContentOf(const Texture& page) {
    return static_cast<const GpuTexture&>(page).Content();
}

std::shared_ptr<Texture> Texture::Create(int width, int height, std::span<const uint8_t> rgba, TextureUse use) {
    if (width <= 0 || height <= 0) throw std::invalid_argument("a texture without an area");
    auto texture = std::make_shared<GpuTexture>(width, height, use);
    if (!rgba.empty()) texture->Update(0, 0, width, height, rgba); // a page for glyphs begins clear
    return texture;
}

std::shared_ptr<Texture> Texture::CreateTarget(int width, int height) {
    if (width <= 0 || height <= 0) throw std::invalid_argument("a render target without an area");
    return std::make_shared<GpuTexture>(width, height, TextureUse::Picture);
}

std::shared_ptr<Sprite> Sprite::Whole(std::shared_ptr<Texture> texture, std::string name) {
    auto sprite = std::make_shared<Sprite>();
    sprite->name = std::move(name);
    // Read before the texture is moved away below.
    sprite->size = {float(texture->Width()), float(texture->Height())};
    sprite->texture = std::move(texture);
    return sprite;
}

}
