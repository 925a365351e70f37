// Takes out of a frame what nobody would see of it, so that it is not filled: what is clear, and what lies behind
// something opaque.
#pragma once

#include "runtime/draw/DrawListData.h"

namespace Runtime {

class Occlusion {
public:
    explicit Occlusion(const Box& screen);

    // Of several lists that are drawn over each other, the topmost comes first.
    void Hide(DrawList::Data& list);

private:
    bool Hide(DrawList::Data& list, DrawList::Data::Call& call, Vertex* quad); // false: nothing is left
    Box Uncovered(const Box& box) const;                                       // all that is seen of it lies in there
    void Cover(const Box& box);

    // The screen in cells, one bit each, which is set once something opaque covers the whole of it.
    static constexpr int Columns = 64, Rows = 36;
    Vec2 ToCells(Vec2 world) const;
    Box _screen;
    Vec2 _cell;
    uint64_t _covered[Rows] = {};
};

}
