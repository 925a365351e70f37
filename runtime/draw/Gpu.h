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

class Gpu {
public:
    // Needs a current context. Without a framebuffer of its own (an off-screen window has none) it makes one.
    Gpu(int width, int height, int samples, bool ownFramebuffer);
    ~Gpu();
    static Gpu* Current();
    static bool IsProcessor(); // no card draws in the current context, so that each sample costs
    int PagesACall() const;    // as many as pay: a processor reads each of them for every pixel

    void Resize(int width, int height);
    // Without a card, a window's frames may be drawn smaller than they are shown.
    void SetScale(float scale);
    // In such a window: what was drawn; waits until it is. False where frames are drawn into the window itself.
    bool Show();

    // Draws into a render target, or the screen. Without a background it draws over what is there.
    void Draw(const DrawList::Data& list, const View& view, const Texture* target, const Color* background);
    // Its size, where the last frame is still there and may be drawn on: a card has none.
    const std::optional<Vec2>& KeptFrame() const;
    Picture Read(const Texture* target);
    // Once a frame: brings some of what was loaded to the card, so that the frame that shows it first is not held up.
    static void TakePicturesAhead();
    void Finish(); // waits until everything is drawn

private:
    struct Data;
    std::unique_ptr<Data> _data;
};

}
