// The pages of an open paytable. As screen-sized pictures they rest while nobody reads it, and are made ready beside
// the frames: the one that is turned to, then the others. Until it is ready the last one stays.
#pragma once

#include "runtime/core/Routine.h"
#include "runtime/draw/LoadedPictures.h"
#include "runtime/draw/Sprite.h"

#include <functional>
#include <vector>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class PaytablePages {
public:
    void Open(std::vector<Asset<Sprite>> pages) { _pages = std::move(pages); }
    void Close();
    void TurnTo(std::size_t page, Owner& reader, std::function<void()> show);

private:
    Routine ShowWhenReady(std::size_t page, std::function<void()> show);

    std::vector<Asset<Sprite>> _pages; // while it is open
    std::vector<AwaitedPicture> _awaited;
    RoutineHandle _turning;
};

}
