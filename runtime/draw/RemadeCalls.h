// The calls of a draw list, made anew by what takes some of their quads apart or leaves them out.
#pragma once

#include "runtime/draw/DrawListData.h"

namespace Runtime {

class RemadeCalls {
public:
    using Call = DrawList::Data::Call;

    // Room for quads of a call. They share one with those before them that are alike.
    Vertex* AddQuads(const Call& of, std::size_t count, bool isOpaque, int clip);
    void AddWhole(DrawList::Data& list, const Call& call); // may be any
    void AddAgain();                                       // the last one

    Call* Last() { return _from ? &_calls.back() : nullptr; } // until it is ended
    void EndLast() { _from = nullptr; }

    void PutInto(DrawList::Data& list); // and starts anew

private:
    Pool<Vertex> _vertices;
    std::vector<Call> _calls;
    const Call* _from = nullptr; // which the last one was made of
};

}
