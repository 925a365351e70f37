// Textures that come from files: large ones reach the card ahead of their first frame, and leave it while nobody sees
// them.
#pragma once

#include "runtime/draw/DrawListData.h"

#include <memory>

namespace Runtime {

class GpuTexture;

class LoadedPictures {
public:
    // Pictures that will be seen soon: one that somebody has asked for, and what lies behind something, or beside the
    // screen, in the frame that was just drawn.
    static void Expect(const std::shared_ptr<Texture>& picture);
    static void ExpectHidden(const DrawList::Data& frame);
    // Once a frame, after that: brings some of them to the card, so that the frame that shows them first is not held
    // up.
    static void TakeAhead();
    // Once a second: screen-sized pictures that nobody has seen some seconds after they were loaded are kept as their
    // files, until they are drawn.
    static void RestUnusedBackdrops();

    // For programs that load much and draw little, as tests do: a file that was decoded before is decoded again only
    // when it is drawn.
    static inline bool decodesWhenDrawn = false;
};

// A picture that will be seen, nobody knows when: as long as this lives it is ready for that. One that has rested is
// decoded beside the frames.
class AwaitedPicture {
public:
    explicit AwaitedPicture(const std::shared_ptr<Texture>& picture);
    AwaitedPicture(AwaitedPicture&&) = default;
    AwaitedPicture& operator=(AwaitedPicture&&) = delete;
    ~AwaitedPicture();

    bool IsReady() const; // no frame will be held up by it

private:
    std::shared_ptr<GpuTexture> _picture;
};

}
