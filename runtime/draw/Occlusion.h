// Takes out of a frame what nobody would see of it, so that it is not filled: what is clear, and what lies behind
// something opaque.
#pragma once

#include "runtime/draw/DrawListData.h"

namespace Runtime {

class Occlusion {
public:
    explicit Occlusion(const Box& screen) : _screen(screen) {}

    // Of several lists that are drawn over each other, the topmost comes first.
    void Hide(DrawList::Data& list);

private:
    void Hide(const DrawList::Data::Call& call, Vertex* quad);
    Box Uncovered(Box box) const; // all that is seen of it lies in there
    void Add(const DrawList::Data::Call& call, const Vertex* quad);

    static constexpr int Most = 8;
    Box _screen;
    Box _covers[Most];
    int _count = 0;
};

}
