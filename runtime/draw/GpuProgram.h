// What the graphics card runs for each corner and pixel.
#pragma once

#include "runtime/draw/DrawListData.h"

namespace Runtime {

struct GpuProgram {
    static constexpr int MostPages = DrawList::Data::MostPages;

    unsigned name = 0;
    int xAxis = -1, yAxis = -1, pageWidths = -1;

    void Make(int pages, bool effects, bool mask, int samples);
};

}
