// Takes out of a frame what the last one shows already, so that it is not filled again: for a processor that draws, and
// keeps its frames.
#pragma once

#include "runtime/draw/RemadeCalls.h"
#include "runtime/draw/View.h"

#include <array>

namespace Runtime {

class Changes {
public:
    // For each frame: starts with its size in pixels, adds all that is drawn, lowest first, and looks for what differs
    // from the last one. False: that is not known. It may begin with what another one has found behind it.
    void Start(Vec2 pixels, const Changes* behind = nullptr);
    void Add(const DrawList::Data& list, const View& view);
    // Where much may wait, it is not found more often than a few times a second, and the last frame stays as it is.
    bool Find(bool muchMayWait = false);
    void Forget() { _knowsLast = false; }

    void Cut(DrawList::Data& list, const View& view); // to what has changed
    float Share() const;                              // of the picture

private:
    using Call = DrawList::Data::Call;
    void AddShape(const Call& call, const std::array<Vec2, 4>& corners, const Box& clip, uint64_t what,
                  bool isOpaque = false);
    void CutMesh(DrawList::Data& list, const Call& call);
    void CutQuads(DrawList::Data& list, const Call& call);

    // The picture in cells, each with a number made of all that is drawn there.
    static constexpr int Columns = 64, Rows = 36;
    using Cells = std::array<std::array<uint64_t, Columns>, Rows>;
    Cells _now, _last;
    Cells _stencil; // what masks and shapes have drawn into it, for all that they cut
    bool _knowsLast = false;
    double _muchFound = 0; // when, in seconds
    Vec2 _pixels, _cell;

    std::vector<Box> _changed; // pixels; no two overlap
    std::vector<Box> _parts;   // the same in the world, as one camera sees it
    RemadeCalls _calls;
};

}
