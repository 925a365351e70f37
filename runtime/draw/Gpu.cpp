#include "runtime/draw/Gpu.h"

#include "runtime/draw/Sprite.h"

#include <GLES3/gl3.h>
#include <fmt/format.h>

#include <atomic>
#include <mutex>
#include <stdexcept>
#include <unordered_map>
#include <vector>

namespace Runtime {

namespace {

std::atomic<Gpu*> current = nullptr;
std::atomic<int> windowNumber = 0; // names of an earlier window's context mean nothing in the next

// Textures that were let go of, on any thread; their names are freed before the next drawing.
struct Trash {
    std::mutex mutex;
    std::vector<GLuint> textures, framebuffers, renderbuffers;
};
Trash& TheTrash() {
    static auto* trash = new Trash;
    return *trash;
}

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

// Which parts of a page are opaque, in tiles.
class OpaqueTiles {
public:
    void Find(int width, int height, const std::vector<uint8_t>& rgba) {
        _columns = (width + Tile - 1) / Tile;
        const int rows = (height + Tile - 1) / Tile;
        _translucent.assign(std::size_t((_columns + 1) * (rows + 1)), 0);
        const auto* pixels = reinterpret_cast<const uint32_t*>(rgba.data());
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < _columns; ++column) {
                const int left = column * Tile, right = std::min(left + Tile, width);
                uint32_t all = ~0u;
                for (int y = row * Tile; y < std::min((row + 1) * Tile, height); ++y)
                    for (int x = left; x < right; ++x)
                        all &= pixels[std::size_t(y) * std::size_t(width) + std::size_t(x)];
                const bool isTranslucent = all >> 24 != 255;
                At(column + 1, row + 1) =
                    uint16_t(isTranslucent + At(column, row + 1) + At(column + 1, row) - At(column, row));
            }
        if (_translucent.back() == 0) std::vector<uint16_t>().swap(_translucent);
        _isKnown = true;
    }
    bool Has(const Box& texels) {
        if (!_isKnown || _translucent.empty()) return _isKnown;
        const int rows = int(_translucent.size()) / (_columns + 1) - 1;
        const int left = std::clamp(int(texels.min.x) / Tile, 0, _columns - 1);
        const int right = std::clamp(int(texels.max.x) / Tile + 1, 1, _columns);
        const int top = std::clamp(int(texels.min.y) / Tile, 0, rows - 1);
        const int bottom = std::clamp(int(texels.max.y) / Tile + 1, 1, rows);
        return At(right, bottom) - At(left, bottom) - At(right, top) + At(left, top) == 0;
    }

private:
    static constexpr int Tile = 32;
    uint16_t& At(int column, int row) { return _translucent[std::size_t(row * (_columns + 1) + column)]; }

    bool _isKnown = false;
    int _columns = 0;
    std::vector<uint16_t> _translucent; // tiles above and left of each corner; none: all is opaque
};

class GpuTexture : public Texture {
public:
    GpuTexture(int width, int height, TextureUse use) : _width(width), _height(height), _use(use) {}
    ~GpuTexture() override { FreeNames(); }
    int Width() const override { return _width; }
    int Height() const override { return _height; }

    void Update(int x, int y, int width, int height, std::span<const uint8_t> rgba) override {
        std::size_t size = std::size_t(std::max(width, 0)) * std::size_t(std::max(height, 0)) * 4;
        if (x < 0 || y < 0 || width < 0 || height < 0 || x + width > _width || y + height > _height ||
            rgba.size() < size)
            throw std::out_of_range("a texture's part lies outside of it");
        if (!current || size == 0) return;
        if (_use == TextureUse::Glyphs)
            if (auto alphas = AlphasOfWhite(rgba.first(size)); !alphas.empty())
                return _waiting.push_back({x, y, width, height, std::move(alphas)});
        Take(x, y, width, height, {rgba.data(), rgba.data() + size});
    }
    void Take(int x, int y, int width, int height, std::vector<uint8_t> rgba) {
        if (width == _width && height == _height) {
            _waiting.clear();
            if (_use == TextureUse::Picture) _opaque.Find(width, height, rgba);
        } else {
            _opaque = {};
        }
        Premultiply(rgba.data(), rgba.data() + rgba.size());
        _waiting.push_back({x, y, width, height, std::move(rgba)});
    }

    bool IsOpaque(const Box& texels) { return _opaque.Has(texels); }

    void KeepFile(std::span<const std::byte> file) { _file.assign(file.begin(), file.end()); }
    void RestAs(std::span<const std::byte> file) {
        KeepFile(file);
        _rests = true;
    }
    void RestIfUnused() {
        constexpr int MostUnusedChecks = 4;
        if (++_unusedChecks <= MostUnusedChecks || _rests) return;
        _rests = true;
        _waiting.clear();
        FreeNames();
    }

    void Bind() {
        _unusedChecks = 0;
        if (std::exchange(_rests, false)) Take(0, 0, _width, _height, Picture::Decode(_file).rgba);
        if (_name == 0 || _window != windowNumber)
            Make();
        else
            glBindTexture(GL_TEXTURE_2D, _name);
        if (_waiting.empty() && !_drawnInto) return;
        for (auto& part : _waiting)
            Upload(part);
        std::vector<Part>().swap(_waiting);
        _drawnInto = false;
        if (_use == TextureUse::Picture) glGenerateMipmap(GL_TEXTURE_2D);
    }

    void BindFramebuffer() {
        if (!_framebuffer || _window != windowNumber) MakeFramebuffer();
        glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
        _drawnInto = true;
    }

private:
    // Pictures are drawn smaller too. Two steps down, because the pictures of a page lie only a few pixels apart.
    static constexpr GLint SmallerSteps = 2;

    void FreeNames() {
        if (_name == 0 || _window != windowNumber) return;
        auto& trash = TheTrash();
        std::lock_guard lock(trash.mutex);
        trash.textures.push_back(std::exchange(_name, 0));
        if (_framebuffer) trash.framebuffers.push_back(_framebuffer);
        if (_stencil) trash.renderbuffers.push_back(_stencil);
    }
    void Make() {
        bool picture = _use == TextureUse::Picture;
        _window = windowNumber;
        _framebuffer = _stencil = 0;
        glGenTextures(1, &_name);
        glBindTexture(GL_TEXTURE_2D, _name);
        glTexStorage2D(GL_TEXTURE_2D, picture ? StepsOf(std::max(_width, _height)) : 1, GL_RGBA8, _width, _height);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, picture ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
        if (!picture) Upload({0, 0, _width, _height, std::vector<uint8_t>(std::size_t(_width) * std::size_t(_height))});
    }
    static GLint StepsOf(int size) {
        GLint steps = 1;
        while (steps <= SmallerSteps && size >> steps > 0)
            ++steps;
        return steps;
    }
    void MakeFramebuffer() {
        Bind();
        glGenFramebuffers(1, &_framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _name, 0);
        glGenRenderbuffers(1, &_stencil);
        glBindRenderbuffer(GL_RENDERBUFFER, _stencil);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, _width, _height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _stencil);
    }

    struct Part {
        int x, y, width, height;
        std::vector<uint8_t> pixels; // premultiplied; or one byte for each, which is all of its parts
    };
    static void Upload(const Part& part) {
        static std::vector<uint8_t> rgba; // for the next one
        const uint8_t* pixels = part.pixels.data();
        if (part.pixels.size() == std::size_t(part.width) * std::size_t(part.height)) {
            rgba.resize(part.pixels.size() * 4);
            for (std::size_t i = 0; i < rgba.size(); ++i)
                rgba[i] = pixels[i / 4];
            pixels = rgba.data();
        }
        glTexSubImage2D(GL_TEXTURE_2D, 0, part.x, part.y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    }

    int _width, _height;
    TextureUse _use;
    std::vector<Part> _waiting; // for the next drawing
    OpaqueTiles _opaque;
    bool _drawnInto = false;
    GLuint _name = 0, _framebuffer = 0, _stencil = 0;
    int _window = 0;
    std::vector<std::byte> _file; // of a backdrop
    int _unusedChecks = 0;
    bool _rests = false;
};

// Screen-sized pictures from files that are small and quick to decode. Of the many that a game holds ready, for other
// modes and shapes of the screen, few are seen.
struct Backdrops {
    static bool Is(const Picture& picture, std::span<const std::byte> file) {
        constexpr int LeastPixels = 1'000'000;
        const bool isPng = file[1] == std::byte('P');
        return !isPng && picture.width * picture.height >= LeastPixels;
    }
    std::mutex mutex;
    std::vector<std::weak_ptr<GpuTexture>> all;
};
Backdrops& TheBackdrops() {
    static auto* backdrops = new Backdrops;
    return *backdrops;
}

// Files that were decoded before, as textures that will be decoded when they are drawn.
class DecodedFiles {
public:
    static std::shared_ptr<GpuTexture> Find(std::span<const std::byte> file) {
        std::lock_guard lock(_mutex);
        const auto size = _sizes.find(Hash(file));
        if (size == _sizes.end()) return nullptr;
        auto texture = std::make_shared<GpuTexture>(size->second.first, size->second.second, TextureUse::Picture);
        if (current) texture->RestAs(file);
        return texture;
    }
    static void Add(std::span<const std::byte> file, const Picture& picture) {
        std::lock_guard lock(_mutex);
        _sizes[Hash(file)] = {picture.width, picture.height};
    }

private:
    static std::size_t Hash(std::span<const std::byte> file) {
        return std::hash<std::string_view>()({reinterpret_cast<const char*>(file.data()), file.size()});
    }
    static inline std::mutex _mutex;
    static inline std::unordered_map<std::size_t, std::pair<int, int>> _sizes; // by the file's hash
};

constexpr const char* VertexShader = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in float effect;
layout(location = 4) in float style;
uniform vec4 xAxis; // world x and y to clip space: x' = dot(xAxis.xy, p) + xAxis.z
uniform vec4 yAxis;
uniform float pageWidths[PAGES];
out vec2 vUv;
out vec4 vColor;
flat out vec4 vDistance; // edge, hollow and softness of DistanceEffect, and its texels in the page's width
flat out vec3 vStyle;    // page, effect, the effect's number
void main() {
    gl_Position = vec4(dot(xAxis.xy, position) + xAxis.z, dot(yAxis.xy, position) + yAxis.z, 0.0, 1.0);
    vUv = uv;
    vColor = color;
    int page = int(style) & 15, parts = int(effect);
    vStyle = vec3(page, int(style) >> 4, effect);
    vDistance = vec4(float(parts & 511) / 511.0, float(parts >> 9 & 255) / 255.0, float(parts >> 17 & 31) / 62.0,
                     float(parts >> 22) * 12.0 / pageWidths[page]);
}
)";

// Textures are premultiplied, colours are not. All pixels of a triangle take the same branches.
constexpr const char* FragmentShader = R"(
precision highp float;
uniform sampler2D pages[PAGES];
in vec2 vUv;
in vec4 vColor;
flat in vec4 vDistance;
flat in vec3 vStyle;
out vec4 result;
const float Additive = 1.0, Gray = 2.0, Flash = 3.0, Distance = 4.0;
#define READ(page) texture(pages[page], vUv, -0.3) // a little sharper than the card would choose
#define EITHER(page) if (vStyle.x < float(page) + 0.5) texel = READ(page); else texel = READ(page + 1);
void main() {
    vec4 tint = vec4(vColor.rgb * vColor.a, vColor.a), texel;
#if PAGES == 1
    texel = READ(0);
#else
    if (vStyle.x < 3.5) {
        if (vStyle.x < 1.5) { EITHER(0) } else { EITHER(2) }
    } else {
        if (vStyle.x < 5.5) { EITHER(4) } else { EITHER(6) }
    }
#endif
    result = texel * tint;
#if EFFECTS == 1
    vec2 across = dFdx(vUv), down = dFdy(vUv);
    if (vStyle.y == Additive) result.a = 0.0;
    if (vStyle.y == Distance) {
        float pixel = 0.7 * sqrt((dot(across, across) + dot(down, down)) * 0.5) / vDistance.w;
        float soft = vDistance.z + pixel;
        result = tint * smoothstep(vDistance.x - soft, vDistance.x + soft, texel.a);
        // It starts a little late, so that no gap shows below the smooth edge of what covers it.
        if (vDistance.y < 1.0) result *= 1.0 - smoothstep(vDistance.y + pixel, vDistance.y + 3.0 * pixel, texel.a);
    } else if (vStyle.y == Gray) {
        result.rgb = mix(texel.rgb, vec3(dot(texel.rgb, vec3(0.299, 0.587, 0.114))), vStyle.z) * tint.rgb;
    } else if (vStyle.y == Flash) {
        result = mix(texel * vColor.a, tint * texel.a, vStyle.z);
    }
#endif
#if MASK == 1
    // Turned into coverage of the pixel's samples; without samples it is all or nothing.
    float edge = clamp((result.a - 0.5) / max(fwidth(result.a), 0.0001) + 0.5, 0.0, 1.0);
    if (edge < 0.5 / SAMPLES) discard;
    result.a = edge;
#endif
}
)";
constexpr int MostPages = DrawList::Data::MostPages;
static_assert(MostPages == 8 && int(Effect::Distance) == 4, "as the fragment shader counts");

GLuint Compile(GLenum kind, const std::string& source) {
    GLuint shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done) return shader;
    char message[2048] = "";
    glGetShaderInfoLog(shader, sizeof message, nullptr, message);
    throw std::runtime_error(fmt::format("a shader does not compile: {}", message));
}

struct Program {
    GLuint name = 0;
    GLint xAxis = -1, yAxis = -1, pageWidths = -1;

    void Make(int pages, bool effects, bool mask, int samples) {
        std::string header = fmt::format(
            "#version 300 es\n#define PAGES {}\n#define EFFECTS {}\n#define MASK {}\n#define SAMPLES {}.0\n", pages,
            int(effects), int(mask), std::max(samples, 1));
        GLuint vertex = Compile(GL_VERTEX_SHADER, header + VertexShader);
        GLuint fragment = Compile(GL_FRAGMENT_SHADER, header + FragmentShader);
        name = glCreateProgram();
        glAttachShader(name, vertex);
        glAttachShader(name, fragment);
        glLinkProgram(name);
        glDeleteShader(vertex);
        glDeleteShader(fragment);
        GLint done = 0;
        glGetProgramiv(name, GL_LINK_STATUS, &done);
        if (!done) throw std::runtime_error("a shader does not link");
        xAxis = glGetUniformLocation(name, "xAxis");
        yAxis = glGetUniformLocation(name, "yAxis");
        pageWidths = glGetUniformLocation(name, "pageWidths");
        constexpr GLint units[MostPages] = {0, 1, 2, 3, 4, 5, 6, 7};
        glUseProgram(name);
        glUniform1iv(glGetUniformLocation(name, "pages"), pages, units);
    }
};

}

struct Gpu::Data {
    int width = 0, height = 0, samples = 0;
    bool ownFramebuffer = false;
    GLuint framebuffer = 0, color = 0, stencil = 0; // of an off-screen window
    GLuint resolved = 0, resolvedColor = 0;         // to read pixels with several samples
    GLuint vertexArray = 0, vertices = 0, styles = 0, quadIndices = 0, indices = 0;
    std::size_t quadCapacity = 0;
    int pagesACall = MostPages;
    Program plain, onePage, manyPages, forMasks;
    std::shared_ptr<GpuTexture> white;

    void MakeFramebuffers() {
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        color = MakeBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0, samples);
        stencil = MakeBuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT, samples);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
            throw std::runtime_error("the card cannot draw off-screen");
    }
    GLuint MakeBuffer(GLenum format, GLenum attachment, int sampleCount) const {
        GLuint buffer = 0;
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, sampleCount, format, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
        return buffer;
    }
    void FreeFramebuffers() {
        GLuint framebuffers[] = {framebuffer, resolved}, buffers[] = {color, stencil, resolvedColor};
        glDeleteFramebuffers(2, framebuffers); // 0 is ignored
        glDeleteRenderbuffers(3, buffers);
        framebuffer = resolved = color = stencil = resolvedColor = 0;
    }

    void EmptyTrash() {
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

    void MakeRoomForQuads(std::size_t count) {
        if (count <= quadCapacity) return;
        quadCapacity = std::max<std::size_t>(count, std::max<std::size_t>(quadCapacity * 2, 4096));
        std::vector<uint32_t> pattern;
        pattern.reserve(quadCapacity * 6);
        for (uint32_t first = 0; first < quadCapacity * 4; first += 4)
            for (uint32_t corner : {0, 1, 2, 0, 2, 3})
                pattern.push_back(first + corner);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, quadIndices);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(pattern.size() * sizeof(uint32_t)), pattern.data(),
                     GL_STATIC_DRAW);
    }

    void BindPages(const DrawList::Data::Batch& batch, const Program& program) const;
    void SetStencil(const DrawList::Data::Call& call) const;
    void Run(const DrawList::Data& list, const Vec3& xAxis, const Vec3& yAxis, const View& view, bool flipped);
};

Box OpaquePart(const Texture& page, const Box& picture) {
    constexpr float Strip = 0.125f;
    auto& texture = const_cast<GpuTexture&>(static_cast<const GpuTexture&>(page));
    const Vec2 size{float(page.Width()), float(page.Height())};
    auto isOpaque = [&](const Box& part) {
        constexpr Vec2 Neighbours{4, 4}; // that are mixed in where it is drawn smaller
        return texture.IsOpaque({part.min * size - Neighbours, part.max * size + Neighbours});
    };
    Box part = picture;
    const Vec2 strip = picture.Size() * Strip;
    if (isOpaque(part)) return part;
    if (!isOpaque({part.min, {part.min.x + strip.x, part.max.y - strip.y}})) part.min.x += strip.x;
    if (!isOpaque({{part.max.x - strip.x, part.min.y}, {part.max.x, part.max.y - strip.y}})) part.max.x -= strip.x;
    if (!isOpaque({part.min, {part.max.x, part.min.y + strip.y}})) part.min.y += strip.y;
    if (!isOpaque({{part.min.x, part.max.y - strip.y}, part.max})) part.max.y -= strip.y;
    return isOpaque(part) ? part : Box();
}

Gpu::Gpu(int width, int height, int samples, bool ownFramebuffer) : _data(new Data) {
    _data->width = width;
    _data->height = height;
    _data->ownFramebuffer = ownFramebuffer;
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    _data->samples = std::clamp(samples, 0, int(most));
    if (IsProcessor()) _data->pagesACall = 1;
    if (ownFramebuffer) _data->MakeFramebuffers();
    glGenVertexArrays(1, &_data->vertexArray);
    glBindVertexArray(_data->vertexArray);
    glGenBuffers(1, &_data->vertices);
    glGenBuffers(1, &_data->quadIndices);
    glGenBuffers(1, &_data->indices);
    glBindBuffer(GL_ARRAY_BUFFER, _data->vertices);
    auto attribute = [](GLuint index, GLint size, GLenum type, GLboolean normalized, std::size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, size, type, normalized, sizeof(Vertex), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, x));
    attribute(1, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
    attribute(3, 1, GL_FLOAT, GL_FALSE, offsetof(Vertex, effect));
    glGenBuffers(1, &_data->styles);
    glBindBuffer(GL_ARRAY_BUFFER, _data->styles);
    glEnableVertexAttribArray(4);
    glVertexAttribPointer(4, 1, GL_UNSIGNED_BYTE, GL_FALSE, sizeof(uint32_t), nullptr);
    current = this;
    ++windowNumber;
    const uint8_t pixel[] = {255, 255, 255, 255};
    _data->white = std::make_shared<GpuTexture>(1, 1, TextureUse::Glyphs);
    _data->white->Update(0, 0, 1, 1, pixel);
}

Gpu::~Gpu() {
    _data->white.reset();
    current = nullptr;
    _data->EmptyTrash();
}

Gpu* Gpu::Current() {
    return current;
}

bool Gpu::IsProcessor() {
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view renderer = name ? name : "";
    return std::ranges::any_of(std::array{"llvmpipe", "softpipe", "SwiftShader"},
                               [&](std::string_view one) { return renderer.find(one) != renderer.npos; });
}

int Gpu::PagesACall() const {
    return _data->pagesACall;
}

void Gpu::Resize(int width, int height) {
    if (width == _data->width && height == _data->height) return;
    _data->FreeFramebuffers();
    _data->width = width;
    _data->height = height;
    if (_data->ownFramebuffer) _data->MakeFramebuffers();
}

void Gpu::Draw(const DrawList::Data& list, const View& view, const Texture* target, const Color* background) {
    _data->EmptyTrash();
    auto* texture = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(target));
    if (texture)
        texture->BindFramebuffer();
    else
        glBindFramebuffer(GL_FRAMEBUFFER, _data->framebuffer);
    const int height = texture ? texture->Height() : std::min(_data->height, int(view.pixels.y));
    const int bar = texture ? 0 : (_data->height - height) / 2;
    glViewport(0, bar, texture ? texture->Width() : _data->width, height);

    glDisable(GL_SCISSOR_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glStencilMask(0xff);
    if (background) {
        Color c = *background;
        glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, texture ? c.a : 1);
    }
    glClear(GL_STENCIL_BUFFER_BIT | (background ? GL_COLOR_BUFFER_BIT : 0u));

    // World to clip space. Pictures have their first row on top, so what draws into one is turned over.
    float turn = Radians(-view.rotation), cosine = std::cos(turn), sine = std::sin(turn);
    float flip = texture ? -1.0f : 1.0f;
    Vec3 xAxis(cosine / view.halfSize.x, -sine / view.halfSize.x);
    Vec3 yAxis(flip * sine / view.halfSize.y, flip * cosine / view.halfSize.y);
    xAxis.z = -(xAxis.x * view.center.x + xAxis.y * view.center.y);
    yAxis.z = -(yAxis.x * view.center.x + yAxis.y * view.center.y);
    _data->Run(list, xAxis, yAxis, view, texture != nullptr);
}

// The units that it leaves over get the white page, so that none holds a picture that is drawn into.
void Gpu::Data::BindPages(const DrawList::Data::Batch& batch, const Program& program) const {
    const int count = &program == &manyPages ? MostPages : 1;
    float widths[MostPages];
    for (int unit = count; unit-- > 0;) {
        auto* given = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(batch.pages[unit]));
        GpuTexture& page = given ? *given : *white;
        glActiveTexture(GL_TEXTURE0 + GLenum(unit));
        page.Bind();
        widths[unit] = float(page.Width());
    }
    glUniform1fv(program.pageWidths, count, widths);
}

// The lower four bits of the stencil count sprite masks, the upper four hold the interface's nested shapes.
void Gpu::Data::SetStencil(const DrawList::Data::Call& call) const {
    using Op = DrawList::Data::Op;
    constexpr unsigned counted = 0x0f;
    auto shapeBits = [](int depth) { return ((1u << depth) - 1) << 4; };
    MaskState mask = MaskState::Unpack(call.state.mask);
    unsigned shapes = shapeBits(mask.shapes);
    bool draws = call.op == Op::Draw;
    glColorMask(draws, draws, draws, draws);
    if (!draws && samples > 1)
        glEnable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    else
        glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    if (draws && call.state.mask == 0) return glDisable(GL_STENCIL_TEST);
    glEnable(GL_STENCIL_TEST);
    glStencilMask(0);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    switch (call.op) {
    case Op::Draw:
        if (mask.sprites == MaskState::Inside) // at least one mask, and every shape
            glStencilFunc(GL_LEQUAL, GLint(shapes | 1), shapes | counted);
        else if (mask.sprites == MaskState::Outside)
            glStencilFunc(GL_EQUAL, GLint(shapes), shapes | counted);
        else
            glStencilFunc(GL_EQUAL, GLint(shapes), shapes);
        break;
    case Op::MaskBegin:
    case Op::MaskEnd:
        glStencilMask(counted);
        glStencilFunc(GL_ALWAYS, 0, 0);
        glStencilOp(GL_KEEP, GL_KEEP, call.op == Op::MaskBegin ? GL_INCR : GL_DECR);
        break;
    case Op::ShapeAdd:
        glStencilMask(16u << mask.shapes);
        glStencilFunc(GL_EQUAL, GLint(shapeBits(mask.shapes + 1)), shapes);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        break;
    case Op::ShapeClear:
        break;
    }
}

void Gpu::Data::Run(const DrawList::Data& list, const Vec3& xAxis, const Vec3& yAxis, const View& view, bool flipped) {
    using Op = DrawList::Data::Op;
    if (list.calls.empty()) return;
    glBindVertexArray(vertexArray);
    MakeRoomForQuads(list.vertices.Size() / DrawList::Data::VerticesPerQuad);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.vertices.Size() * sizeof(Vertex)), list.vertices.Data(),
                 GL_STREAM_DRAW);
    glBindBuffer(GL_ARRAY_BUFFER, styles);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.styles.Size() * sizeof(uint32_t)), list.styles.Data(),
                 GL_STREAM_DRAW);
    if (list.indices.Size() > 0) {
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(list.indices.Size() * sizeof(uint32_t)), list.indices.Data(),
                     GL_STREAM_DRAW);
    }
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);

    const Program* program = nullptr;
    GLuint boundIndices = 0;
    int mask = -1;
    int clip = -1;
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    for (auto& call : list.batches) {
        if (call.op == Op::ShapeClear) {
            glStencilMask(16u << MaskState::Unpack(call.state.mask).shapes);
            glDisable(GL_SCISSOR_TEST);
            glClear(GL_STENCIL_BUFFER_BIT);
            clip = -1;
            mask = -1;
            continue;
        }
        const bool isMask = call.op != Op::Draw;
        Program& wanted = isMask ? forMasks : call.pageCount > 1 ? manyPages : call.hasEffects ? onePage : plain;
        if (wanted.name == 0) wanted.Make(call.pageCount > 1 ? MostPages : 1, &wanted != &plain, isMask, samples);
        if (program != &wanted) {
            program = &wanted;
            glUseProgram(wanted.name);
            glUniform4f(wanted.xAxis, xAxis.x, xAxis.y, xAxis.z, 0);
            glUniform4f(wanted.yAxis, yAxis.x, yAxis.y, yAxis.z, 0);
        }
        BindPages(call, wanted);
        int wantedMask = int(call.op) << 8 | call.state.mask;
        if (mask != wantedMask) {
            mask = wantedMask;
            SetStencil(call);
        }
        if (clip != call.clip) {
            clip = call.clip;
            if (clip < 0) {
                glDisable(GL_SCISSOR_TEST);
            } else {
                glEnable(GL_SCISSOR_TEST);
                Box pixels;
                for (Vec2 corner : {list.clips[std::size_t(clip)].min, list.clips[std::size_t(clip)].max}) {
                    Vec2 at = view.WorldToViewport(corner);
                    if (flipped) at.y = 1 - at.y;
                    pixels.Include(at * Vec2{float(viewport[2]), float(viewport[3])} + Vec2{0, float(viewport[1])});
                }
                auto left = GLint(std::lround(pixels.min.x)), bottom = GLint(std::lround(pixels.min.y));
                glScissor(left, bottom, GLsizei(std::lround(pixels.max.x)) - left,
                          GLsizei(std::lround(pixels.max.y)) - bottom);
            }
        }
        GLuint wantedIndices = call.quads ? quadIndices : indices;
        if (boundIndices != wantedIndices) {
            boundIndices = wantedIndices;
            glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, wantedIndices);
        }
        std::size_t each = call.quads ? 6 : 1;
        glDrawElements(GL_TRIANGLES, GLsizei(call.count * each), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(call.first * each * sizeof(uint32_t)));
    }
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
}

Picture Gpu::Read(const Texture* target) {
    auto* texture = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(target));
    int width = texture ? texture->Width() : _data->width, height = texture ? texture->Height() : _data->height;
    if (texture) {
        texture->BindFramebuffer();
    } else if (_data->ownFramebuffer && _data->samples > 1) {
        if (!_data->resolved) {
            glGenFramebuffers(1, &_data->resolved);
            glBindFramebuffer(GL_FRAMEBUFFER, _data->resolved);
            _data->resolvedColor = _data->MakeBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0, 0);
        }
        glBindFramebuffer(GL_READ_FRAMEBUFFER, _data->framebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _data->resolved);
        glDisable(GL_SCISSOR_TEST);
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_FRAMEBUFFER, _data->resolved);
    } else {
        glBindFramebuffer(GL_FRAMEBUFFER, _data->framebuffer);
    }
    Picture picture(width, height);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, picture.rgba.data());
    std::size_t row = std::size_t(width) * 4;
    if (!texture) // the screen's first row is the lowest
        for (int top = 0, bottom = height - 1; top < bottom; ++top, --bottom)
            std::swap_ranges(picture.rgba.begin() + std::ptrdiff_t(std::size_t(top) * row),
                             picture.rgba.begin() + std::ptrdiff_t(std::size_t(top + 1) * row),
                             picture.rgba.begin() + std::ptrdiff_t(std::size_t(bottom) * row));
    for (std::size_t i = 0; i < picture.rgba.size(); i += 4)
        if (unsigned alpha = picture.rgba[i + 3]; alpha > 0 && alpha < 255)
            for (std::size_t part = i; part < i + 3; ++part)
                picture.rgba[part] = uint8_t(std::min(255u, (picture.rgba[part] * 255u + alpha / 2) / alpha));
    return picture;
}

void Gpu::RestUnusedBackdrops() {
    std::lock_guard lock(TheBackdrops().mutex);
    std::erase_if(TheBackdrops().all, [](auto& kept) {
        const auto backdrop = kept.lock();
        if (backdrop) backdrop->RestIfUnused();
        return !backdrop;
    });
}

void Gpu::Finish() {
    glFinish();
}

std::shared_ptr<Texture> Texture::Create(int width, int height, std::span<const uint8_t> rgba, TextureUse use) {
    if (width <= 0 || height <= 0) throw std::invalid_argument("a texture without an area");
    auto texture = std::make_shared<GpuTexture>(width, height, use);
    if (!rgba.empty()) texture->Update(0, 0, width, height, rgba); // a page for glyphs begins clear
    return texture;
}

std::shared_ptr<Texture> Texture::FromFile(std::span<const std::byte> pngJpegOrWebp) {
    if (auto texture = Gpu::decodesWhenDrawn ? DecodedFiles::Find(pngJpegOrWebp) : nullptr) return texture;
    Picture picture = Picture::Decode(pngJpegOrWebp);
    if (Gpu::decodesWhenDrawn) DecodedFiles::Add(pngJpegOrWebp, picture);
    auto texture = std::make_shared<GpuTexture>(picture.width, picture.height, TextureUse::Picture);
    if (!current) return texture;
    texture->Take(0, 0, picture.width, picture.height, std::move(picture.rgba));
    if (!Backdrops::Is(picture, pngJpegOrWebp)) return texture;
    texture->KeepFile(pngJpegOrWebp);
    std::lock_guard lock(TheBackdrops().mutex);
    TheBackdrops().all.push_back(texture);
    return texture;
}

std::shared_ptr<Texture> Texture::CreateTarget(int width, int height) {
    if (width <= 0 || height <= 0) throw std::invalid_argument("a render target without an area");
    return std::make_shared<GpuTexture>(width, height, TextureUse::Picture);
}

std::shared_ptr<Sprite> Sprite::Whole(std::shared_ptr<Texture> texture, std::string name) {
    auto sprite = std::make_shared<Sprite>();
    sprite->name = std::move(name);
    sprite->size = {float(texture->Width()), float(texture->Height())};
    sprite->texture = std::move(texture);
    return sprite;
}

}
