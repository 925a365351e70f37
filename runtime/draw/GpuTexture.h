// A texture as the graphics card knows it.
#pragma once

#include "runtime/draw/PageTiles.h"
#include "runtime/draw/Sprite.h"

#include <atomic>
#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

namespace Runtime {

inline std::atomic<int> windowNumber = 0; // names of an earlier window's context mean nothing in the next

class GpuTexture : public Texture {
public:
    GpuTexture(int width, int height, TextureUse use) : _width(width), _height(height), _use(use) {}
    ~GpuTexture() override { FreeNames(); }
    int Width() const override { return _width; }
    int Height() const override { return _height; }

    void Update(int x, int y, int width, int height, std::span<const uint8_t> rgba) override;
    void Take(int x, int y, int width, int height, std::vector<uint8_t> rgba);

    const PageTiles& Tiles() const { return _tiles; }
    uint64_t Content() const { return _content; } // a number of its own for all that it ever showed

    void KeepFile(std::span<const std::byte> file) { _file.assign(file.begin(), file.end()); }
    void RestAs(std::span<const std::byte> file);
    void RestIfUnused();
    bool Rests() const { return _rests; }
    const std::vector<std::byte>& File() const { return _file; }
    void WakeAs(GpuTexture& decoded); // takes what it holds, unless it is awake by now
    int awaited = 0;                  // by so many: until they let go of it, it does not rest

    void Bind();
    // Before it is drawn, so that no frame has to take it all. True once nothing is left to do.
    bool TakeSomeAhead();
    bool HasAllTaken() const {
        return _waiting.empty() && !_rests && (_wasSeen || !_smaller || _smaller->HasAllTaken());
    }
    static inline int64_t madePixels = 0; // in this frame: room for them is what takes a driver longest
    // Each step is half as wide and high as the one before.
    int SmallerSteps() const { return _smaller ? 1 + _smaller->SmallerSteps() : 0; }
    void BindSmaller(int step) { return step > 0 ? _smaller->BindSmaller(step - 1) : Bind(); }
    unsigned Name();
    void BindFramebuffer();

    static void EmptyTrash(); // textures that were let go of, on any thread; before drawing

private:
    void WakeNow();
    void AddSmaller(const std::vector<uint8_t>& pixels, int steps);
    void FreeNames();
    void TakeAll();
    void Make();
    void MakeFramebuffer();

    struct Part {
        int x, y, width, height;
        std::vector<uint8_t> pixels; // premultiplied; or one byte for each, which is all of its parts
        int uploadedRows = 0;
    };
    static void Upload(Part& part, int rows);

    int _width, _height;
    TextureUse _use;
    std::vector<Part> _waiting; // for the next drawing
    std::unique_ptr<GpuTexture> _smaller;
    PageTiles _tiles;
    static inline std::atomic<uint64_t> _contents = 0;
    uint64_t _content = ++_contents;
    bool _drawnInto = false;
    unsigned _name = 0, _framebuffer = 0, _stencil = 0;
    int _window = 0;
    std::vector<std::byte> _file; // of a backdrop
    int _unusedChecks = 0;
    bool _rests = false, _wasSeen = false;
};

}
