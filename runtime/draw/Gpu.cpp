#include "runtime/draw/Gpu.h"

#include "runtime/draw/Sprite.h"

#include <GLES3/gl3.h>

#include <GLES2/gl2ext.h>
#include <fmt/format.h>

#include <atomic>
#include <chrono>
#include <deque>
#include <mutex>
#include <stdexcept>
#include <unordered_map>
#include <vector>

namespace Runtime {

namespace {

std::atomic<Gpu*> current = nullptr;
std::atomic<int> windowNumber = 0; // names of an earlier window's context mean nothing in the next

// Drawing is done by the processor, and fastest where whole rows can be copied and mixed. That takes colours in the
// order blue, green, red, pages without smaller steps, a frame without a stencil, and the plainest program.
std::atomic<bool> drawsByRows = false;

// Textures that were let go of, on any thread; their names are freed before the next drawing.
struct Trash {
    std::mutex mutex;
    std::vector<GLuint> textures, framebuffers, renderbuffers;
};
Trash& TheTrash() {
    static auto* trash = new Trash;
    return *trash;
}

void SwapRedAndBlue(std::vector<uint8_t>& rgba) {
    for (std::size_t i = 0; i < rgba.size(); i += 4)
        std::swap(rgba[i], rgba[i + 2]);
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
            if (_use == TextureUse::Picture) _tiles.Find(width, height, rgba);
        } else {
            _tiles = {};
        }
        Premultiply(rgba.data(), rgba.data() + rgba.size());
        _smaller.reset();
        if (drawsByRows) {
            SwapRedAndBlue(rgba);
            const bool isNew = _name == 0 && width == _width && height == _height; // and not the next of a film
            if (isNew && _use == TextureUse::Picture) AddSmaller(rgba);
        }
        _waiting.push_back({x, y, width, height, std::move(rgba)});
    }

    const PageTiles& Tiles() const { return _tiles; }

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
            Upload(part, part.height);
        std::vector<Part>().swap(_waiting);
        _drawnInto = false;
        if (_use == TextureUse::Picture && !drawsByRows) glGenerateMipmap(GL_TEXTURE_2D);
    }
    // Before it is drawn, so that no frame has to take it all. True once nothing is left to do.
    bool TakeSomeAhead() {
        constexpr int PixelsAtOnce = 1 << 18;
        if (_waiting.size() != 1 || _rests) return true;
        Part& part = _waiting.front();
        glBindTexture(GL_TEXTURE_2D, Name());
        Upload(part, std::max(PixelsAtOnce / part.width, 1));
        if (part.uploadedRows == part.height) Bind();
        return _waiting.empty();
    }
    // Each step is half as wide and high as the one before.
    int SmallerSteps() const { return _smaller ? 1 + _smaller->SmallerSteps() : 0; }
    void BindSmaller(int step) { return step > 0 ? _smaller->BindSmaller(step - 1) : Bind(); }

    GLuint Name() {
        if (_name == 0 || _window != windowNumber) Make();
        return _name;
    }

    void BindFramebuffer() {
        if (!_framebuffer || _window != windowNumber) MakeFramebuffer();
        glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
        _drawnInto = true;
    }

private:
    // Pictures are drawn smaller too. Two steps down, because the pictures of a page lie only a few pixels apart.
    static constexpr GLint MostSmallerSteps = 2;

    // Half as wide and high, and half of that: cards make these by themselves. They wait until they are drawn.
    void AddSmaller(const std::vector<uint8_t>& pixels, int steps = MostSmallerSteps) {
        const int width = _width / 2, height = _height / 2;
        if (width == 0 || height == 0) return;
        std::vector<uint8_t> half(std::size_t(width) * std::size_t(height) * 4);
        const std::size_t row = std::size_t(_width) * 4;
        for (std::size_t y = 0, to = 0; y < std::size_t(height); ++y)
            for (std::size_t from = y * 2 * row, end = from + std::size_t(width) * 8; from < end; from += 8)
                for (std::size_t at = from; at < from + 4; ++at)
                    half[to++] =
                        uint8_t((pixels[at] + pixels[at + 4] + pixels[at + row] + pixels[at + row + 4] + 2) / 4);
        _smaller = std::make_unique<GpuTexture>(width, height, TextureUse::Glyphs);
        if (steps > 1) _smaller->AddSmaller(half, steps - 1);
        _smaller->_waiting.push_back({0, 0, width, height, std::move(half)});
    }

    void FreeNames() {
        _smaller.reset();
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
        const bool hasSteps = picture && !drawsByRows;
        if (drawsByRows)
            glTexImage2D(GL_TEXTURE_2D, 0, GL_BGRA_EXT, _width, _height, 0, GL_BGRA_EXT, GL_UNSIGNED_BYTE, nullptr);
        else
            glTexStorage2D(GL_TEXTURE_2D, hasSteps ? StepsOf(std::max(_width, _height)) : 1, GL_RGBA8, _width, _height);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, hasSteps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
        const bool isFilled = !_waiting.empty() && _waiting[0].width == _width && _waiting[0].height == _height;
        if (picture || isFilled) return;
        Part clear{0, 0, _width, _height, std::vector<uint8_t>(std::size_t(_width) * std::size_t(_height))};
        Upload(clear, _height);
    }
    static GLint StepsOf(int size) {
        GLint steps = 1;
        while (steps <= MostSmallerSteps && size >> steps > 0)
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
        int uploadedRows = 0;
    };
    static void Upload(Part& part, int rows) {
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
                        drawsByRows ? GL_BGRA_EXT : GL_RGBA, GL_UNSIGNED_BYTE, pixels);
        part.uploadedRows += rows;
    }

    int _width, _height;
    TextureUse _use;
    std::vector<Part> _waiting; // for the next drawing
    std::unique_ptr<GpuTexture> _smaller;
    PageTiles _tiles;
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

// Large pictures that were just loaded.
struct NewPictures {
    std::mutex mutex;
    std::deque<std::weak_ptr<GpuTexture>> all;
};
NewPictures& TheNewPictures() {
    static auto* pictures = new NewPictures;
    return *pictures;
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
out vec4 vTint; // the first, since where rows are mixed others are not read rightly
out vec2 vUv;
#if PAGES > 1 || EFFECTS == 1
SAME out vec4 vDistance; // edge, hollow and softness of DistanceEffect, and its texels in the page's width
SAME out vec3 vStyle;    // page, effect, the effect's number
#endif
const int Additive = 1;
void main() {
    gl_Position = vec4(dot(xAxis.xy, position) + xAxis.z, dot(yAxis.xy, position) + yAxis.z, 0.0, 1.0);
    vUv = uv;
    vTint = vec4(color.rgb * color.a, (int(style) >> 4) == Additive ? 0.0 : color.a);
#if PAGES > 1 || EFFECTS == 1
    int page = int(style) & 15, parts = int(effect);
    vStyle = vec3(page, int(style) >> 4, effect);
    vDistance = vec4(float(parts & 511) / 511.0, float(parts >> 9 & 255) / 255.0, float(parts >> 17 & 31) / 62.0,
                     float(parts >> 22) * 12.0 / pageWidths[page]);
#endif
}
)";

// Textures are premultiplied, colours are not. All pixels of a triangle take the same branches.
constexpr const char* FragmentShader = R"(
precision highp float;
uniform highp sampler2D pages[PAGES];
in vec4 vTint;
in vec2 vUv;
#if PAGES > 1 || EFFECTS == 1
SAME in vec4 vDistance;
SAME in vec3 vStyle;
#endif
out vec4 result;
const float Gray = 2.0, Flash = 3.0, Distance = 4.0;
#if BY_ROWS == 1
#define READ(page) texture(pages[page], vUv)
#else
#define READ(page) texture(pages[page], vUv, -0.3) // a little sharper than the card would choose
#endif
#define EITHER(page) if (vStyle.x < float(page) + 0.5) texel = READ(page); else texel = READ(page + 1);
void main() {
    vec4 texel;
#if PAGES == 1
    texel = READ(0);
#else
    if (vStyle.x < 3.5) {
        if (vStyle.x < 1.5) { EITHER(0) } else { EITHER(2) }
    } else {
        if (vStyle.x < 5.5) { EITHER(4) } else { EITHER(6) }
    }
#endif
    result = texel * vTint;
#if EFFECTS == 1
    vec2 across = dFdx(vUv), down = dFdy(vUv);
    if (vStyle.y > Distance - 0.5) {
        float pixel = 0.7 * sqrt((dot(across, across) + dot(down, down)) * 0.5) / vDistance.w;
        float soft = vDistance.z + pixel;
        result = vTint * smoothstep(vDistance.x - soft, vDistance.x + soft, texel.a);
        // It starts a little late, so that no gap shows below the smooth edge of what covers it.
        if (vDistance.y < 1.0) result *= 1.0 - smoothstep(vDistance.y + pixel, vDistance.y + 3.0 * pixel, texel.a);
    } else if (vStyle.y > Flash - 0.5) {
        result = mix(texel * vTint.a, vTint * texel.a, vStyle.z);
    } else if (vStyle.y > Gray - 0.5) {
        result.rgb = mix(texel.rgb, vec3(dot(texel.rgb, vec3(0.299, 0.587, 0.114))), vStyle.z) * vTint.rgb;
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
        std::string header =
            fmt::format("#version 300 es\n#define PAGES {}\n#define EFFECTS {}\n#define MASK {}\n#define SAMPLES {}.0\n"
                        "#define BY_ROWS {}\n#define SAME {}\n",
                        pages, int(effects), int(mask), std::max(samples, 1), int(drawsByRows),
                        drawsByRows ? "smooth" : "flat"); // rows take no flat ones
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
    GLuint framebuffer = 0, color = 0, stencil = 0; // its own
    // Rows go into one without a stencil, which is the same picture.
    GLuint rows = 0;
    std::unique_ptr<GpuTexture> rowsColor;
    // A window may show it larger than it is.
    int windowWidth = 0, windowHeight = 0;
    float scale = 1;
    bool isShownInWindow = false;
    GLuint resolved = 0, resolvedColor = 0; // to read pixels with several samples
    GLuint vertexArray = 0, vertices = 0, styles = 0, quadIndices = 0, indices = 0;
    std::size_t quadCapacity = 0;
    int pagesACall = MostPages;
    Program plain, onePage, manyPages, forMasks;
    std::shared_ptr<GpuTexture> white;

    void MakeFramebuffers() {
        if (drawsByRows && samples <= 1) {
            rowsColor = std::make_unique<GpuTexture>(width, height, TextureUse::Glyphs);
            glGenFramebuffers(1, &rows);
            glBindFramebuffer(GL_FRAMEBUFFER, rows);
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, rowsColor->Name(), 0);
        }
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        if (rowsColor)
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, rowsColor->Name(), 0);
        else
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
        GLuint framebuffers[] = {framebuffer, resolved, rows}, buffers[] = {color, stencil, resolvedColor};
        glDeleteFramebuffers(3, framebuffers); // 0 is ignored
        glDeleteRenderbuffers(3, buffers);
        rowsColor.reset();
        rows = 0;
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
    void DrawNextMix();
    int drawnMixes = 0;
    void DrawQuads(const DrawList::Data& list, const DrawList::Data::Batch& call, float pixelsAUnit) const;
    void Run(const DrawList::Data& list, const Vec3& xAxis, const Vec3& yAxis, const View& view, bool flipped);
};

const PageTiles& TilesOf(const Texture& page) {
    return static_cast<const GpuTexture&>(page).Tiles();
}

Gpu::Gpu(int width, int height, int samples, bool ownFramebuffer) : _data(new Data) {
    _data->width = _data->windowWidth = width;
    _data->height = _data->windowHeight = height;
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    _data->samples = std::clamp(samples, 0, int(most));
    if (IsProcessor()) _data->pagesACall = 1;
    drawsByRows = IsProcessor();
    _data->isShownInWindow = !ownFramebuffer && drawsByRows && _data->samples <= 1;
    _data->ownFramebuffer = ownFramebuffer || _data->isShownInWindow;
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
    if (_data->ownFramebuffer) _data->MakeFramebuffers();
    const uint8_t pixel[] = {255, 255, 255, 255};
    _data->white = std::make_shared<GpuTexture>(1, 1, TextureUse::Glyphs);
    _data->white->Update(0, 0, 1, 1, pixel);
}

Gpu::~Gpu() {
    _data->white.reset();
    _data->rowsColor.reset();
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
    _data->windowWidth = width;
    _data->windowHeight = height;
    SetScale(_data->scale);
}

void Gpu::SetScale(float scale) {
    _data->scale = _data->isShownInWindow ? scale : 1;
    const int width = std::max(int(std::lround(float(_data->windowWidth) * _data->scale)), 1);
    const int height = std::max(int(std::lround(float(_data->windowHeight) * _data->scale)), 1);
    if (width == _data->width && height == _data->height) return;
    _data->FreeFramebuffers();
    _data->width = width;
    _data->height = height;
    if (_data->ownFramebuffer) _data->MakeFramebuffers();
}

bool Gpu::Show() {
    if (!_data->isShownInWindow) return false;
    DrawList::Data list;
    auto corners = DrawList(list).Quads({_data->rowsColor.get()}, 1);
    corners[0] = {-1, -1, 0, 0, ~0u, 0}, corners[1] = {1, -1, 1, 0, ~0u, 0};
    corners[2] = {1, 1, 1, 1, ~0u, 0}, corners[3] = {-1, 1, 0, 1, ~0u, 0};
    list.Finish();
    list.calls.back().isOpaque = true;
    list.MakeBatches(1);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, _data->windowWidth, _data->windowHeight);
    _data->Run(list, {1, 0, 0}, {0, 1, 0}, {}, false);
    glFinish();
    return true;
}

void Gpu::Draw(const DrawList::Data& list, const View& view, const Texture* target, const Color* background) {
    _data->EmptyTrash();
    auto* texture = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(target));
    if (texture)
        texture->BindFramebuffer();
    else
        glBindFramebuffer(GL_FRAMEBUFFER, _data->rows ? _data->rows : _data->framebuffer);
    const int height =
        texture ? texture->Height() : std::min(_data->height, int(std::lround(view.pixels.y * _data->scale)));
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

// Each from the step of its page that is nearest in size.
void Gpu::Data::DrawQuads(const DrawList::Data& list, const DrawList::Data::Batch& call, float pixelsAUnit) const {
    auto* page = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(call.pages[0]));
    auto draw = [&](uint32_t first, uint32_t end) {
        glDrawElements(GL_TRIANGLES, GLsizei((end - first) * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>((call.first + first) * 6 * sizeof(uint32_t)));
    };
    if (!drawsByRows || !page || page->SmallerSteps() == 0) return draw(0, call.count);
    const Vec2 size{float(page->Width()), float(page->Height())};
    auto stepOf = [&](const Vertex* quad) {
        const Vertex &from = quad[0], &right = quad[1], &up = quad[3];
        const Vec2 across{(right.u - from.u) * size.x, (right.v - from.v) * size.y};
        const Vec2 upwards{(up.u - from.u) * size.x, (up.v - from.v) * size.y};
        const float texels = std::max(across.Length() * Vec2{up.x - from.x, up.y - from.y}.Length(),
                                      upwards.Length() * Vec2{right.x - from.x, right.y - from.y}.Length());
        const float pixels = Vec2{right.x - from.x, right.y - from.y}.Length() *
                             Vec2{up.x - from.x, up.y - from.y}.Length() * pixelsAUnit;
        constexpr float Half = 1.75f; // a little sharper than in the middle between them
        const int wanted = texels < pixels * Half ? 0 : texels < pixels * Half * 2 ? 1 : 2;
        return std::min(wanted, page->SmallerSteps());
    };
    const Vertex* quads = list.vertices.Data() + std::size_t(call.first) * DrawList::Data::VerticesPerQuad;
    int step = 0;
    uint32_t first = 0;
    for (uint32_t quad = 0; quad < call.count; ++quad) {
        const int wanted = stepOf(quads + std::size_t(quad) * DrawList::Data::VerticesPerQuad);
        if (wanted == step) continue;
        if (quad > first) draw(std::exchange(first, quad), quad);
        page->BindSmaller(step = wanted);
    }
    draw(first, call.count);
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
    GLint unmasked = 0; // the framebuffer without a stencil, if there is one
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &unmasked);
    bool hasStencil = GLuint(unmasked) != rows || rows == 0, isStencilClear = hasStencil;
    auto scissor = [&](const Box& world) {
        Box pixels;
        for (Vec2 corner : {world.min, {world.max.x, world.min.y}, world.max, {world.min.x, world.max.y}}) {
            Vec2 at = view.WorldToViewport(corner);
            if (flipped) at.y = 1 - at.y;
            pixels.Include(at * Vec2{float(viewport[2]), float(viewport[3])} + Vec2{0, float(viewport[1])});
        }
        auto left = GLint(std::lround(pixels.min.x)), bottom = GLint(std::lround(pixels.min.y));
        glEnable(GL_SCISSOR_TEST);
        glScissor(left, bottom, GLsizei(std::lround(pixels.max.x)) - left, GLsizei(std::lround(pixels.max.y)) - bottom);
    };
    bool isTurned = false;                 // rows are only mixed where nothing lies that is turned, so that goes apart
    Box shapes[DrawList::Data::MaxShapes]; // where the stencil holds one, in the world
    for (auto& call : list.batches) {
        const bool needsStencil = call.op != Op::Draw || call.state.mask != 0;
        if (rows && GLuint(unmasked) == rows && needsStencil != hasStencil) {
            hasStencil = needsStencil;
            glBindFramebuffer(GL_FRAMEBUFFER, hasStencil ? framebuffer : rows);
            if (!std::exchange(isStencilClear, true)) {
                glDisable(GL_SCISSOR_TEST);
                glStencilMask(0xff);
                glClear(GL_STENCIL_BUFFER_BIT);
                clip = mask = -1;
            }
        }
        if (call.op == Op::ShapeClear) {
            const int depth = MaskState::Unpack(call.state.mask).shapes;
            const Box last = std::exchange(shapes[depth], {});
            if (last.IsEmpty()) continue;
            const Vec2 edge{0.02f, 0.02f};
            scissor({last.min - edge, last.max + edge});
            glStencilMask(16u << depth);
            glClear(GL_STENCIL_BUFFER_BIT);
            glDisable(GL_SCISSOR_TEST);
            clip = mask = -1;
            continue;
        }
        if (call.op == Op::ShapeAdd) shapes[MaskState::Unpack(call.state.mask).shapes].Include(list.BoundsOf(call));
        const bool isMask = call.op != Op::Draw;
        Program& wanted = isMask ? forMasks : call.pageCount > 1 ? manyPages : call.hasEffects ? onePage : plain;
        if (wanted.name == 0) wanted.Make(call.pageCount > 1 ? MostPages : 1, &wanted != &plain, isMask, samples);
        if (program != &wanted) {
            program = &wanted;
            glUseProgram(wanted.name);
            glUniform4f(wanted.xAxis, xAxis.x, xAxis.y, xAxis.z, 0);
            glUniform4f(wanted.yAxis, yAxis.x, yAxis.y, yAxis.z, 0);
        }
        if (drawsByRows && std::exchange(isTurned, call.isTurned) != call.isTurned) glFlush();
        BindPages(call, wanted);
        if (call.isOpaque)
            glDisable(GL_BLEND);
        else
            glEnable(GL_BLEND);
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
                scissor(list.clips[std::size_t(clip)]);
            }
        }
        GLuint wantedIndices = call.quads ? quadIndices : indices;
        if (boundIndices != wantedIndices) {
            boundIndices = wantedIndices;
            glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, wantedIndices);
        }
        if (call.quads)
            DrawQuads(list, call, float(viewport[3]) / (2 * view.halfSize.y));
        else
            glDrawElements(GL_TRIANGLES, GLsizei(call.count), GL_UNSIGNED_INT,
                           reinterpret_cast<const void*>(std::size_t(call.first) * sizeof(uint32_t)));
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

// Drawing by the processor, each mix of program, page and state is compiled when it first comes, for longer than a
// frame has. One a frame is drawn ahead, with nothing to see.
void Gpu::Data::DrawNextMix() {
    using Op = DrawList::Data::Op;
    struct Mix {
        Effect effect;
        bool isOpaque;
        Op op;
        uint8_t shapes;
    };
    constexpr Mix mixes[] = {{Effect::Normal, false, Op::Draw, 0},
                             {Effect::Normal, true, Op::Draw, 0},
                             {Effect::Distance, false, Op::Draw, 0},
                             {Effect::Normal, false, Op::Draw, 1},
                             {Effect::Normal, false, Op::ShapeAdd, 0}};
    constexpr int sizes[][2] = {{2, 2}, {3, 3}, {3, 2}, {2, 3}}; // whether they are powers of two makes a difference
    const std::size_t size = std::size_t(drawnMixes) / std::size(mixes);
    if (!rows || size == std::size(sizes)) return;
    const Mix& mix = mixes[std::size_t(drawnMixes++) % std::size(mixes)];
    GpuTexture page(sizes[size][0], sizes[size][1], TextureUse::Glyphs);
    DrawList::Data list;
    list.op = mix.op;
    list.mask.shapes = mix.shapes;
    std::ranges::fill(DrawList(list).Quads({&page, mix.effect}, 1), Vertex{});
    list.Finish();
    list.calls.back().isOpaque = mix.isOpaque;
    list.MakeBatches(1);
    glBindFramebuffer(GL_FRAMEBUFFER, rows);
    Run(list, {1, 0, 0}, {0, 1, 0}, {}, false);
}

void Gpu::TakePicturesAhead() {
    if (current) current.load()->_data->DrawNextMix();
    constexpr std::chrono::milliseconds Share(6); // of a frame
    const auto end = std::chrono::steady_clock::now() + Share;
    auto& pictures = TheNewPictures();
    std::lock_guard lock(pictures.mutex);
    glActiveTexture(GL_TEXTURE0);
    while (!pictures.all.empty() && std::chrono::steady_clock::now() < end) {
        const auto next = pictures.all.front().lock();
        if (!next || next->TakeSomeAhead()) pictures.all.pop_front();
    }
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
    if (Backdrops::Is(picture, pngJpegOrWebp)) {
        texture->KeepFile(pngJpegOrWebp);
        std::lock_guard lock(TheBackdrops().mutex);
        TheBackdrops().all.push_back(texture);
    }
    constexpr int LeastPixels = 500'000; // smaller ones take no time
    if (texture->Width() * texture->Height() < LeastPixels) return texture;
    std::lock_guard lock(TheNewPictures().mutex);
    TheNewPictures().all.push_back(texture);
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
