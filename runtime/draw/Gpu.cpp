/*
 * Draws collected lists of quads and triangles with OpenGL ES, into the window, a framebuffer of
 * its own or a picture. The constructor asks the context how to draw best, and what it answers
 * decides which framebuffers there are. Draw clears the target and works out the way from world to
 * clip space; Run then uploads the list and goes through its batches, setting program, pages,
 * stencil and scissor before each drawing call. Colours are premultiplied by their alpha all the
 * way, until Read divides it out again. The calls share the state of the one current context, so
 * what one leaves set matters to the next.
 */
#include "runtime/draw/Gpu.h"

#include "runtime/draw/GpuProgram.h"
#include "runtime/draw/GpuTexture.h"
#include "runtime/draw/LoadedPictures.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdlib>
#include <stdexcept>
#include <string_view>
#include <vector>

namespace Runtime {

namespace {

// The Gpu that was opened last, or null once one has closed; TakePicturesAhead checks it.
std::atomic<Gpu*> current = nullptr;
// A copy of what the last constructor found. It outlives that Gpu, and holds the defaults before
// there is a first one.
std::atomic<BestDrawing> drawsBest;
constexpr int MostPages = GpuProgram::MostPages;
// With the depth, which nobody uses: they share their bytes, and to clear a part of each takes ten times as long.
constexpr GLbitfield WholeStencil = GL_STENCIL_BUFFER_BIT | GL_DEPTH_BUFFER_BIT;

// What belongs to one picture of the size of the frame, kept together so that SetBackdrop can swap
// it as a whole. A name of 0 means that it has not been made.
struct FrameBuffers {
    GLuint framebuffer = 0, color = 0, stencil = 0; // its own
    // Rows go into one without a stencil, which is the same picture.
    GLuint rows = 0;
    // With changesOnly, this is the colour of both framebuffers, and the colour renderbuffer stays
    // 0.
    std::unique_ptr<GpuTexture> rowsColor;
    // The size in pixels of what Draw last put here; empty again once the framebuffers are freed.
    std::optional<Vec2> keptFrame;
};

}

struct Gpu::Data : FrameBuffers {
    int width = 0, height = 0, samples = 0;
    bool ownFramebuffer = false;
    FrameBuffers other; // the backdrop's, or the frame's while that is on
    bool isBackdrop = false;
    // A window may show it larger than it is.
    int windowWidth = 0, windowHeight = 0;
    // Stays 1 unless the best way to draw is smaller than the window.
    float scale = 1;
    BestDrawing best;
    GLuint resolved = 0, resolvedColor = 0; // to read pixels with several samples
    GLuint vertexArray = 0, vertices = 0, styles = 0, quadIndices = 0, indices = 0;
    // How many quads the pattern in quadIndices reaches; it never shrinks.
    std::size_t quadCapacity = 0;
    GpuProgram plain, onePage, manyPages, forMasks;
    std::shared_ptr<GpuTexture> white;

    // With changesOnly, one texture is the colour of two framebuffers, so Run can change to the
    // one with a stencil in the middle of a frame and keep what is drawn. Width, height, samples
    // and best must be set before.
    void MakeFramebuffers() {
        if (best.changesOnly) {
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
    // Attaches to whichever framebuffer is bound, so the caller binds that first. A sample count
    // of 0 makes a plain buffer.
    GLuint MakeBuffer(GLenum format, GLenum attachment, int sampleCount) const {
        GLuint buffer = 0;
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, sampleCount, format, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
        return buffer;
    }
    // Empties both sets, with their textures and kept frames, as all of them have the old size.
    // The caller makes the current set again; the other waits until SetBackdrop needs it.
    void FreeFramebuffers() {
        for (FrameBuffers* one : {static_cast<FrameBuffers*>(this), &other}) {
            GLuint framebuffers[] = {one->framebuffer, one->rows}, buffers[] = {one->color, one->stencil};
            glDeleteFramebuffers(2, framebuffers); // 0 is ignored
            glDeleteRenderbuffers(2, buffers);
            *one = {};
        }
        glDeleteFramebuffers(1, &resolved);
        glDeleteRenderbuffers(1, &resolvedColor);
        resolved = resolvedColor = 0;
    }

    // Quads share one pattern of indices, uploaded again only when it grows: the second quad has
    // 4, 5, 6, 4, 6, 7. The first time makes room for at least 4096, and 5000 quads after that
    // make it 8192. The vertex array must be bound, since it is what remembers the index buffer.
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

    void BindPages(const DrawList::Data::Batch& batch, const GpuProgram& program) const;
    void SetStencil(const DrawList::Data::Call& call) const;
    void DrawNextMix();
    // Counts the mixes drawn ahead so far, and so tells which comes next.
    int drawnMixes = 0;
    void DrawQuads(const DrawList::Data& list, const DrawList::Data::Batch& call, float pixelsAUnit) const;
    void Run(const DrawList::Data& list, const Vec3& xAxis, const Vec3& yAxis, const View& view, bool flipped);
};

// Needs a current context. A renderer without a name counts as a card and gets the defaults.
BestDrawing BestDrawing::InContext(int samples, bool ofWindow) {
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view renderer = name ? name : "";
    const bool isProcessor = std::ranges::any_of(std::array{"llvmpipe", "softpipe", "SwiftShader"},
                                                 [&](auto one) { return renderer.find(one) != renderer.npos; });
    if (!isProcessor || std::getenv("AS_A_CARD")) return {}; // AS_A_CARD=1: for tests, it draws as one does
    // To keep a frame, its colour must be in a texture with one sample, so several samples rule
    // that out, and drawing smaller with it.
    const bool keepsFrames = samples <= 1;
    return {.byRows = true, .pagesACall = 1, .changesOnly = keepsFrames, .smaller = keepsFrames && ofWindow};
}

// The order matters: the samples are clamped before the best way is chosen, as it depends on them,
// and that is known before the framebuffers are made.
Gpu::Gpu(int width, int height, int samples, bool ownFramebuffer) : _data(new Data) {
    _data->width = _data->windowWidth = width;
    _data->height = _data->windowHeight = height;
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    _data->samples = std::clamp(samples, 0, int(most));
    drawsBest = _data->best = BestDrawing::InContext(_data->samples, !ownFramebuffer);
    // A window that is drawn smaller needs a framebuffer too, from which Show enlarges it.
    _data->ownFramebuffer = ownFramebuffer || _data->best.smaller;
    glGenVertexArrays(1, &_data->vertexArray);
    // It remembers the attributes set below together with their buffers, so Run need only bind it
    // again.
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
    // Normalized: a byte of 255 reaches the shader as 1.
    attribute(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
    attribute(3, 1, GL_FLOAT, GL_FALSE, offsetof(Vertex, effect));
    glGenBuffers(1, &_data->styles);
    glBindBuffer(GL_ARRAY_BUFFER, _data->styles);
    glEnableVertexAttribArray(4);
    // Four bytes a vertex, of which the shader gets the first, not normalized: 7 arrives as 7.
    glVertexAttribPointer(4, 1, GL_UNSIGNED_BYTE, GL_FALSE, sizeof(uint32_t), nullptr);
    current = this;
    ++windowNumber;
    if (_data->ownFramebuffer) _data->MakeFramebuffers();
    const uint8_t pixel[] = {255, 255, 255, 255};
    // BindPages takes this page wherever a batch has none.
    _data->white = std::make_shared<GpuTexture>(1, 1, TextureUse::Glyphs);
    _data->white->Update(0, 0, 1, 1, pixel);
}

Gpu::~Gpu() {
    // Left to _data, these textures would outlast this body; here they go before the trash is
    // emptied and the window number moves on.
    _data->white.reset();
    _data->rowsColor.reset();
    _data->other.rowsColor.reset();
    current = nullptr;
    GpuTexture::EmptyTrash();
    ++windowNumber; // for pictures that are let go of before the next one opens
}

Gpu* Gpu::Current() {
    return current;
}

BestDrawing Gpu::DrawsBest() {
    return drawsBest;
}

void Gpu::Resize(int width, int height) {
    _data->windowWidth = width;
    _data->windowHeight = height;
    SetScale(_data->scale);
}

// Also does the work of Resize. A window of 1280 by 720 at a scale of 0.5 gets framebuffers of 640
// by 360, and one without any size still gets one pixel.
void Gpu::SetScale(float scale) {
    _data->scale = _data->best.smaller ? scale : 1;
    const int width = std::max(int(std::lround(float(_data->windowWidth) * _data->scale)), 1);
    const int height = std::max(int(std::lround(float(_data->windowHeight) * _data->scale)), 1);
    // With the same size the framebuffers stay, and with them the frame that they keep.
    if (width == _data->width && height == _data->height) return;
    _data->FreeFramebuffers();
    _data->width = width;
    _data->height = height;
    if (_data->ownFramebuffer) _data->MakeFramebuffers();
}

// Stretches the smaller frame over the window as a single quad. False means that it has drawn
// nothing, since the frame is not drawn smaller.
bool Gpu::Show() {
    if (!_data->best.smaller) return false;
    DrawList::Data list;
    // The corners are in clip space already, from -1 to 1, as Run gets axes that change nothing.
    auto corners = DrawList(list).Quads({_data->rowsColor.get()}, 1);
    corners[0] = {-1, -1, 0, 0, ~0u, 0}, corners[1] = {1, -1, 1, 0, ~0u, 0};
    corners[2] = {1, 1, 1, 1, ~0u, 0}, corners[3] = {-1, 1, 0, 1, ~0u, 0};
    list.Finish();
    // The calls are there only after Finish. Opaque turns blending off, so the frame replaces what
    // the window held.
    list.calls.back().isOpaque = true;
    list.MakeBatches(1);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, _data->windowWidth, _data->windowHeight);
    _data->Run(list, {1, 0, 0}, {0, 1, 0}, {}, false);
    glFinish();
    return true;
}

void Gpu::Draw(const DrawList::Data& list, const View& view, const Texture* target, const Color* background) {
    GpuTexture::EmptyTrash();
    auto* texture = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(target));
    if (texture)
        texture->BindFramebuffer();
    else
        glBindFramebuffer(GL_FRAMEBUFFER, _data->rows ? _data->rows : _data->framebuffer);
    // A view lower than the frame is centred between bars: 800 rows of 1080 leave 140 below and
    // 140 above.
    const int height =
        texture ? texture->Height() : std::min(_data->height, int(std::lround(view.pixels.y * _data->scale)));
    const int bar = texture ? 0 : (_data->height - height) / 2;
    glViewport(0, bar, texture ? texture->Width() : _data->width, height);
    if (!texture && _data->rows) _data->keptFrame = {float(_data->width), float(height)};

    // Clearing obeys the scissor and the write masks, and the last Run may have left colours or
    // stencil closed, so they are opened first.
    glDisable(GL_SCISSOR_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glStencilMask(0xff);
    if (background) {
        Color c = *background;
        // Premultiplied, as the blending expects: a red of 1 at an alpha of 0.5 is cleared to 0.5.
        // The frame itself becomes opaque, while a picture keeps the alpha.
        glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, texture ? c.a : 1);
    }
    // The viewport does not limit this, so the bars get the background as well. Without a
    // background the colours stay as they are.
    glClear(WholeStencil | (background ? GL_COLOR_BUFFER_BIT : 0u));

    // World to clip space. Pictures have their first row on top, so what draws into one is turned over.
    float turn = Radians(-view.rotation), cosine = std::cos(turn), sine = std::sin(turn);
    float flip = texture ? -1.0f : 1.0f;
    Vec3 xAxis(cosine / view.halfSize.x, -sine / view.halfSize.x);
    Vec3 yAxis(flip * sine / view.halfSize.y, flip * cosine / view.halfSize.y);
    // The third part moves the view's centre to 0. Unturned, with a centre at y 2 and a half
    // height of 5, a point at y 7 gets 7/5 - 2/5 = 1, the upper edge.
    xAxis.z = -(xAxis.x * view.center.x + xAxis.y * view.center.y);
    yAxis.z = -(yAxis.x * view.center.x + yAxis.y * view.center.y);
    _data->Run(list, xAxis, yAxis, view, texture != nullptr);
}

// The units that it leaves over get the white page, so that none holds a picture that is drawn into.
void Gpu::Data::BindPages(const DrawList::Data::Batch& batch, const GpuProgram& program) const {
    const int count = &program == &manyPages ? MostPages : 1;
    float widths[MostPages];
    // Downwards, so that unit 0 is the active one at the end, where DrawQuads then binds smaller
    // steps.
    for (int unit = count; unit-- > 0;) {
        auto* given = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(batch.pages[unit]));
        GpuTexture& page = given ? *given : *white;
        glActiveTexture(GL_TEXTURE0 + GLenum(unit));
        page.Bind();
        widths[unit] = float(page.Width());
    }
    // This goes to the program in use, so Run must have chosen it before.
    glUniform1fv(program.pageWidths, count, widths);
}

// The lower four bits of the stencil count sprite masks, the upper four hold the interface's nested shapes.
void Gpu::Data::SetStencil(const DrawList::Data::Call& call) const {
    using Op = DrawList::Data::Op;
    constexpr unsigned counted = 0x0f;
    // One bit for each depth, not a count: two nested shapes are 0x30.
    auto shapeBits = [](int depth) { return ((1u << depth) - 1) << 4; };
    MaskState mask = MaskState::Unpack(call.state.mask);
    unsigned shapes = shapeBits(mask.shapes);
    bool draws = call.op == Op::Draw;
    // Masks and shapes go into the stencil alone, without a trace in the colours.
    glColorMask(draws, draws, draws, draws);
    // With several samples, the alpha of a mask decides how many of them it marks, which smooths
    // its edge.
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
        // The shape bits that are compared are all ones in the reference, so a smaller or equal
        // reference means that all are set and the count is at least 1. For one shape it is 0x11:
        // a stencil of 0x12 passes, while 0x10 has no mask and 0x02 no shape.
        if (mask.sprites == MaskState::Inside) // at least one mask, and every shape
            glStencilFunc(GL_LEQUAL, GLint(shapes | 1), shapes | counted);
        else if (mask.sprites == MaskState::Outside)
            glStencilFunc(GL_EQUAL, GLint(shapes), shapes | counted);
        else
            glStencilFunc(GL_EQUAL, GLint(shapes), shapes);
        break;
    case Op::MaskBegin:
    case Op::MaskEnd:
        // The end draws the same mask as the beginning and counts back down what that counted up.
        // Four bits have room for 15 masks over one pixel.
        glStencilMask(counted);
        glStencilFunc(GL_ALWAYS, 0, 0);
        glStencilOp(GL_KEEP, GL_KEEP, call.op == Op::MaskBegin ? GL_INCR : GL_DECR);
        break;
    case Op::ShapeAdd:
        glStencilMask(16u << mask.shapes);
        // Draws only inside the outer shapes, but the reference holds the new bit too, for the
        // replacing. At depth 1 it compares 0x10 and writes 0x20.
        glStencilFunc(GL_EQUAL, GLint(shapeBits(mask.shapes + 1)), shapes);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        break;
    case Op::ShapeClear:
        // Run clears these by itself and never comes here with one.
        break;
    }
}

// Each from the step of its page that is nearest in size.
void Gpu::Data::DrawQuads(const DrawList::Data& list, const DrawList::Data::Batch& call, float pixelsAUnit) const {
    auto* page = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(call.pages[0]));
    // Counts in quads from the start of the batch. With a batch that starts at quad 10, its third
    // quad is at 12 * 6 * 4 = 288 bytes.
    auto draw = [&](uint32_t first, uint32_t end) {
        glDrawElements(GL_TRIANGLES, GLsizei((end - first) * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>((call.first + first) * 6 * sizeof(uint32_t)));
    };
    if (!best.byRows || !page || page->SmallerSteps() == 0) return draw(0, call.count);
    const Vec2 size{float(page->Width()), float(page->Height())};
    auto stepOf = [&](const Vertex* quad) {
        auto edge = [&](int to) { return Vec2{quad[to].x - quad[0].x, quad[to].y - quad[0].y}; };
        auto texels = [&](int to) { return Vec2{quad[to].u - quad[0].u, quad[to].v - quad[0].v} * size; };
        const Vec2 p = texels(1), q = texels(3);
        // How far the picture's two directions go for that many texels; quads that were cut may have other edges.
        const float area = std::abs(p.x * q.y - p.y * q.x);
        const Vec2 across = edge(1) * q.y - edge(3) * p.y, upwards = edge(3) * p.x - edge(1) * q.x;
        // Area divided by this is the number of texels a pixel, in the direction that has more.
        // 100 by 100 texels on one unit square at 40 pixels a unit give 10000 / 4000 = 2.5, which
        // is between 1.75 and 3.5, so step 1.
        const float pixels = std::min(across.Length(), upwards.Length()) * pixelsAUnit;
        constexpr float Half = 1.75f; // a little sharper than in the middle between them
        const int wanted = area <= pixels * Half ? 0 : area <= pixels * Half * 2 ? 1 : 2;
        return std::min(wanted, page->SmallerSteps());
    };
    const Vertex* quads = list.vertices.Data() + std::size_t(call.first) * DrawList::Data::VerticesPerQuad;
    // BindPages has just bound the page in full size, which is step 0.
    int step = 0;
    uint32_t first = 0;
    for (uint32_t quad = 0; quad < call.count; ++quad) {
        const Vertex* corners = quads + std::size_t(quad) * DrawList::Data::VerticesPerQuad;
        // A quad whose opposite corners coincide shows nothing, so it takes the step at hand and
        // does not split the run.
        const bool isLeftOut = corners[0].x == corners[2].x && corners[0].y == corners[2].y;
        const int wanted = isLeftOut ? step : stepOf(corners);
        if (wanted == step) continue;
        // Draws the run so far while its step is still bound. If the very first quad wants another
        // step, there is no run yet.
        if (quad > first) draw(std::exchange(first, quad), quad);
        page->BindSmaller(step = wanted);
    }
    draw(first, call.count);
}

void Gpu::Data::Run(const DrawList::Data& list, const Vec3& xAxis, const Vec3& yAxis, const View& view, bool flipped) {
    using Op = DrawList::Data::Op;
    if (list.calls.empty()) return;
    // Bound before any index buffer, as that binding belongs to the vertex array.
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
    // For premultiplied colours: the source is added as it is, over what its alpha leaves of the
    // rest.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);

    const GpuProgram* program = nullptr;
    GLuint boundIndices = 0;
    // No batch has a mask of -1, so the first one sets the stencil. A clip of -1 is that of a
    // batch without one, so the scissor test must be off whenever it is set to this.
    int mask = -1;
    int clip = -1;
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    GLint unmasked = 0; // the framebuffer without a stencil, if there is one
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &unmasked);
    // Only a list that starts in rows changes framebuffers below. Show starts in the window and
    // pictures in their own, and they stay there.
    bool hasStencil = GLuint(unmasked) != rows || rows == 0, isStencilClear = hasStencil;
    auto scissor = [&](const Box& world) {
        Box pixels;
        // All four corners, as the view may be turned; the scissor is then the upright box around
        // them.
        for (Vec2 corner : {world.min, {world.max.x, world.min.y}, world.max, {world.min.x, world.max.y}}) {
            Vec2 at = view.WorldToViewport(corner);
            if (flipped) at.y = 1 - at.y;
            pixels.Include(at * Vec2{float(viewport[2]), float(viewport[3])} + Vec2{0, float(viewport[1])});
        }
        // Both edges are rounded before the width is taken, so that neighbouring clips meet: 10.4
        // to 20.6 becomes 10 to 21, 11 pixels wide.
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
            // The clearing in Draw did not reach this stencil, as rows has none. It is cleared at
            // the first change only, since masks may still be open at later ones.
            if (!std::exchange(isStencilClear, true)) {
                glDisable(GL_SCISSOR_TEST);
                glStencilMask(0xff);
                glClear(WholeStencil);
                clip = mask = -1;
            }
        }
        // The write mask limits the clearing to the bit of this depth, so outer shapes and counted
        // masks stay.
        if (call.op == Op::ShapeClear) {
            const int depth = MaskState::Unpack(call.state.mask).shapes;
            const Box last = std::exchange(shapes[depth], {});
            // Without a shape added at this depth there is nothing to clear.
            if (last.IsEmpty()) continue;
            // A small margin, so that pixels on the rounded edge are cleared too.
            const Vec2 edge{0.02f, 0.02f};
            scissor({last.min - edge, last.max + edge});
            glStencilMask(16u << depth);
            glClear(GL_STENCIL_BUFFER_BIT);
            glDisable(GL_SCISSOR_TEST);
            // The write mask and the scissor have changed behind the remembered values, so the
            // next batch must set them again.
            clip = mask = -1;
            continue;
        }
        // Several batches may add to the shape of one depth, so the box grows around all of them
        // until it is cleared.
        if (call.op == Op::ShapeAdd) shapes[MaskState::Unpack(call.state.mask).shapes].Include(list.BoundsOf(call));
        const bool isMask = call.op != Op::Draw;
        GpuProgram& wanted = isMask ? forMasks : call.pageCount > 1 ? manyPages : call.hasEffects ? onePage : plain;
        // Programs are made when a batch first needs them, and kept.
        if (wanted.name == 0) wanted.Make(call.pageCount > 1 ? MostPages : 1, &wanted != &plain, isMask, samples);
        if (program != &wanted) {
            program = &wanted;
            glUseProgram(wanted.name);
            glUniform4f(wanted.xAxis, xAxis.x, xAxis.y, xAxis.z, 0);
            glUniform4f(wanted.yAxis, yAxis.x, yAxis.y, yAxis.z, 0);
        }
        // Straight batches that follow each other stay together; just a change between straight
        // and turned flushes.
        if (best.byRows && std::exchange(isTurned, call.isTurned) != call.isTurned) glFlush();
        BindPages(call, wanted);
        if (call.isOpaque)
            glDisable(GL_BLEND);
        else
            glEnable(GL_BLEND);
        // With the operation, as the same mask needs another stencil for drawing than for adding a
        // shape.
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

// Belongs to the set in use, so it changes with SetBackdrop.
const std::optional<Vec2>& Gpu::KeptFrame() const {
    return _data->keptFrame;
}

void Gpu::SetBackdrop(bool on) {
    if (std::exchange(_data->isBackdrop, on) == on) return;
    // Swaps names, texture and kept frame at once, so that Draw and Read go to the other set
    // without knowing of it.
    std::swap(static_cast<FrameBuffers&>(*_data), _data->other);
    if (!_data->rows) _data->MakeFramebuffers();
}

// On and back again, to have it made if need be; if it is on already, neither call does a thing.
// The Gpu owns the texture, and a change of size frees it.
const Texture* Gpu::Backdrop() {
    const bool isOn = _data->isBackdrop;
    SetBackdrop(true); // makes it
    SetBackdrop(isOn);
    return (isOn ? _data->rowsColor : _data->other.rowsColor).get();
}

Picture Gpu::Read(const Texture* target) {
    auto* texture = const_cast<GpuTexture*>(static_cast<const GpuTexture*>(target));
    int width = texture ? texture->Width() : _data->width, height = texture ? texture->Height() : _data->height;
    if (texture) {
        texture->BindFramebuffer();
    } else if (_data->ownFramebuffer && _data->samples > 1) {
        // Pixels with several samples cannot be read directly, so they are first blended into a
        // framebuffer with one. That is made at the first reading, and again after a change of
        // size.
        if (!_data->resolved) {
            glGenFramebuffers(1, &_data->resolved);
            glBindFramebuffer(GL_FRAMEBUFFER, _data->resolved);
            _data->resolvedColor = _data->MakeBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0, 0);
        }
        glBindFramebuffer(GL_READ_FRAMEBUFFER, _data->framebuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _data->resolved);
        // The scissor would cut the copy as well.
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
    // Pictures are drawn turned over, so their first row is the top one already.
    if (!texture) // the screen's first row is the lowest
        for (int top = 0, bottom = height - 1; top < bottom; ++top, --bottom)
            std::swap_ranges(picture.rgba.begin() + std::ptrdiff_t(std::size_t(top) * row),
                             picture.rgba.begin() + std::ptrdiff_t(std::size_t(top + 1) * row),
                             picture.rgba.begin() + std::ptrdiff_t(std::size_t(bottom) * row));
    // Divides the alpha out, rounded: 100 at an alpha of 128 becomes (25500 + 64) / 128 = 199. At
    // 0 there is nothing to divide by, and at 255 nothing changes; the limit holds for colours
    // brighter than their alpha.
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
    // Goes through all mixes with one size before the next: number 7 is the third mix at 3 by 3.
    // After 5 * 4 = 20 it is done.
    const std::size_t size = std::size_t(drawnMixes) / std::size(mixes);
    if (!rows || size == std::size(sizes)) return;
    const Mix& mix = mixes[std::size_t(drawnMixes++) % std::size(mixes)];
    GpuTexture page(sizes[size][0], sizes[size][1], TextureUse::Glyphs);
    DrawList::Data list;
    list.op = mix.op;
    list.mask.shapes = mix.shapes;
    // All corners lie on one point, so the quad covers no pixel, but the card's state is that of a
    // real one.
    std::ranges::fill(DrawList(list).Quads({&page, mix.effect}, 1), Vertex{});
    list.Finish();
    list.calls.back().isOpaque = mix.isOpaque;
    list.MakeBatches(1);
    glBindFramebuffer(GL_FRAMEBUFFER, rows);
    Run(list, {1, 0, 0}, {0, 1, 0}, {}, false);
}

void Gpu::TakePicturesAhead() {
    // Sends off the frame's commands first, so that they are not held up by what follows.
    glFlush();
    if (current) current.load()->_data->DrawNextMix();
    LoadedPictures::TakeAhead();
}

// Waits until all that was sent is drawn, where a flush only sends it.
void Gpu::Finish() {
    glFinish();
}

}
