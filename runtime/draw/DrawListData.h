// What a DrawList collects, for the renderer that fills it and the graphics card that draws it.
#pragma once

#include "runtime/draw/DrawList.h"

#include <cstring>
#include <memory>
#include <vector>

namespace Runtime {

// A vector that neither clears what it makes room for nor gives memory back.
template <class T>
class Pool {
public:
    T* Grow(std::size_t count) {
        if (_size + count > _capacity) Reserve(std::max(_capacity * 2, _size + count));
        T* first = _items.get() + _size;
        _size += count;
        return first;
    }
    void SetSize(std::size_t size) { _size = size; } // up to the capacity
    std::size_t Capacity() const { return _capacity; }
    std::size_t Size() const { return _size; }
    T* Data() const { return _items.get(); }

private:
    void Reserve(std::size_t capacity) {
        std::unique_ptr<T[]> items(new T[capacity]);
        if (_size > 0) std::memcpy(static_cast<void*>(items.get()), _items.get(), _size * sizeof(T));
        _items = std::move(items);
        _capacity = capacity;
    }
    std::unique_ptr<T[]> _items;
    std::size_t _size = 0, _capacity = 0;
};

// The mask's byte in DrawState: how sprite masks cut, and how many nested shapes of the interface do.
struct MaskState {
    enum Sprites : uint8_t { Ignore, Inside, Outside };
    Sprites sprites = Ignore;
    uint8_t shapes = 0;
    uint8_t Pack() const { return uint8_t(sprites | shapes << 2); }
    static MaskState Unpack(uint8_t mask) { return {Sprites(mask & 3), uint8_t(mask >> 2)}; }
};

struct DrawList::Data {
    enum class Op : uint8_t {
        Draw,
        MaskBegin, // a sprite mask starts to count
        MaskEnd,
        ShapeClear, // the shape of this depth is forgotten; no vertices
        ShapeAdd,   // things show where this is drawn
    };
    struct Call {
        DrawState state;
        Op op = Op::Draw;
        bool quads = true;
        bool isOpaque = false;         // hides all that lies behind it
        bool isTurned = false;         // a single large quad that does not lie along the axes, or pieces of it
        int clip = -1;                 // scissor rectangle in `clips`
        uint32_t first = 0, count = 0; // quads, or indices
        uint32_t firstVertex = 0;
    };
    // Neighbouring calls that differ only in page and effect, as one for the card. Each vertex has a style that says
    // which it takes: in its lowest byte, the page's place here and, from the fifth bit on, the effect.
    static constexpr int MostPages = 8;
    struct Batch : Call {
        int pageCount = 0;
        const Texture* pages[MostPages] = {};
        bool hasEffects = false; // other than Normal
    };

    static constexpr int MaxShapes = 4;
    static constexpr std::size_t VerticesPerQuad = 4;

    Pool<Vertex> vertices;
    Pool<uint32_t> indices;
    std::vector<Call> calls;
    std::vector<Box> clips; // world

    void MakeBatches(int mostPages = MostPages); // once all is drawn
    std::vector<Batch> batches;
    Pool<uint32_t> styles;
    Box BoundsOf(const Call& call) const;
    void MoveCalls(std::size_t first, Data& to); // from that one on; the other list is empty
    double AreaInside(const Box& view) const;    // of all that is drawn

    // What the renderer sets before each component draws.
    Op op = Op::Draw;
    MaskState mask;
    const Box* clip = nullptr;
    bool hasCut = false; // it has left something out

    void Clear();
    // Call it before changing op, mask or clip: cuts what was just drawn.
    void Finish() {
        if (run.next) EndRun();
        if (_open && clip) Cut();
        _open = false;
    }
    Run run;
    std::size_t VertexCount() const { return run.next ? std::size_t(run.next - vertices.Data()) : vertices.Size(); }

private:
    friend class DrawList;
    Call& Open(DrawState state, bool quads);
    void EndRun();
    void Cut();
    void CutQuads(Call& call);
    void UseScissor(Call& call);

    bool _open = false;
    std::size_t _openVertex = 0, _openIndex = 0, _openCount = 0;
};

Box Common(const Box& p, const Box& q);
// Of quads, by their first corner. Aligned ones lie along the axes, turned by quarters or mirrored ones too.
bool IsAligned(const Vertex* quad);
void CutAligned(Vertex* quad, const Box& box);
bool IsParallelogram(const Vertex* quad); // all but lines, which have others at their corners
// The part of a parallelogram that lies in the box, as quads of the same picture: their number, as most MostCutTurned.
constexpr std::size_t MostCutTurned = 3;
std::size_t CutTurned(const Vertex* quad, const Box& box, Vertex* out);

}
