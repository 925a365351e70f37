// Textures that come from files: large ones reach the card ahead of their first frame, and leave it while nobody sees
// them.
#pragma once

namespace Runtime {

class LoadedPictures {
public:
    // Once a frame: brings some of what was loaded to the card, so that the frame that shows it first is not held up.
    static void TakeAhead();
    // Once a second: screen-sized pictures that were not drawn for some seconds are kept as their files, until they
    // are.
    static void RestUnusedBackdrops();

    // For programs that load much and draw little, as tests do: a file that was decoded before is decoded again only
    // when it is drawn.
    static inline bool decodesWhenDrawn = false;
};

}
