// Large pictures are drawn as the parts of them that show something: what is clear is not filled, and what is opaque
// not mixed with what lies behind it.
#pragma once

#include "runtime/draw/PageTiles.h"
#include "runtime/draw/RemadeCalls.h"

namespace Runtime {

class SeenParts {
public:
    // Opaque parts of less than that share of the screen stay with the others: for a card, calls cost more than mixing.
    void Take(DrawList::Data& list, const Box& screen, float leastOpaque);

private:
    using Call = DrawList::Data::Call;
    void TakeQuads(const Call& call, const Vertex* quads, float leastArea);
    void Split(const Call& call, const Vertex* quad);
    bool SplitByPicture(const Call& call, const Vertex* quad);
    Vertex* Add(const Call& call, bool isOpaque, std::size_t quads) {
        return _calls.AddQuads(call, quads, isOpaque, call.clip);
    }

    float _leastOpaque = 0; // area
    RemadeCalls _calls;
    std::vector<PageTiles::Part> _parts;
};

}
