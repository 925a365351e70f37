// The graphics card. Only this, its programs and its textures speak OpenGL, beside the window that opens it.
#pragma once

#include "runtime/draw/DrawListData.h"
#include "runtime/draw/PageTiles.h"
#include "runtime/draw/Picture.h"
#include "runtime/draw/View.h"

#include <memory>
#include <optional>

namespace Runtime {

const PageTiles& TilesOf(const Texture& page);
uint64_t ContentOf(const Texture& page); // another one whenever it has changed

// How the device at hand draws best. As it stands here: a graphics card.
struct BestDrawing {
    // Asks the current context, in which each pixel has so many samples.
    static BestDrawing InContext(int samples, bool ofWindow);

    // Without one the processor draws, fastest where whole rows can be copied and mixed. That takes colours in the
    // order blue, green, red, pages without smaller steps, a frame without a stencil, and the plainest program.
    bool byRows = false;
    uint8_t pagesACall = DrawList::Data::MostPages; // a processor reads each of them for every pixel
    bool changesOnly = false;                       // the last frame is still there, and the rest of it may stay
    bool smaller = false;                           // than the window shows it, if that makes frames short enough
};

class Gpu {
public:
    // Needs a current context. Without a framebuffer of its own (an off-screen window has none) it makes one.
    Gpu(int width, int height, int samples, bool ownFramebuffer);
    ~Gpu();
    static Gpu* Current();
    static BestDrawing DrawsBest(); // any thread; the last one that was made

    void Resize(int width, int height);
    void SetScale(float scale); // of frames that are best drawn smaller
    // The frame, where it is not drawn into the window itself; waits until it is there.
    bool Show();

    // Draws into a render target, or the screen. Without a background it draws over what is there.
    void Draw(const DrawList::Data& list, const View& view, const Texture* target, const Color* background);
    // The last frame's size, if only changes are to be drawn, and it was not lost with the window's size.
    const std::optional<Vec2>& KeptFrame() const;
    // A second frame that is kept, for what lies behind others. All of the above is about it while it is on.
    void SetBackdrop(bool on);
    const Texture* Backdrop(); // its picture, the lowest row first
    Picture Read(const Texture* target);
    // Once a frame: brings some of what was loaded to the card, so that the frame that shows it first is not held up.
    static void TakePicturesAhead();
    void Finish(); // waits until everything is drawn

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

}
