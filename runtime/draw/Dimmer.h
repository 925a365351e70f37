// Finds what covers the whole screen and lets the rest of it through, as behind popups: what lies below may be kept as
// a picture.
#pragma once

#include "runtime/draw/DrawListData.h"

#include <optional>

namespace Runtime {

struct Dimmers {
    uint32_t colors = 0;                // a number made of all of theirs
    std::optional<std::size_t> topmost; // the call that draws it; those above it can do without those below
    bool isDark = false;                // it leaves less than half of the light

    static Dimmers Find(const DrawList::Data& list, const Box& screen);
};

}
