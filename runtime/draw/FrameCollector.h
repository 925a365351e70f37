// Lets everything that a camera shows draw, in order, with the tints and masks that it is in.
#pragma once

#include "runtime/draw/DrawListData.h"
#include "runtime/draw/DrawOrder.h"

#include <utility>
#include <vector>

namespace Runtime {

struct View;

class Renderer::FrameCollector {
public:
    explicit FrameCollector(DrawOrder& order) : _order(order) {}

    void Start(); // once a frame: asks the scopes for their tints and masks
    // Without a camera: everything. On the camera's background, if that is to fill a view.
    void Collect(const Camera* camera, const View* filled = nullptr);
    DrawList::Data data; // what it has collected last

private:
    using Kind = DrawOrder::Kind;
    using Step = DrawOrder::Step;
    static constexpr int None = DrawOrder::None, Unknown = -2;

    // What a node of the order does in this frame.
    struct Scope {
        Color tint;
        Box clip;
        bool hasClip;
        int shapeCount;
        int shapes[DrawList::Data::MaxShapes]; // nodes
    };

    void Enter(DrawList& list, int node);
    void DrawShape(DrawList& list, const DrawScope& scope);
    void Draw(DrawList& list, const Step& step);
    void DrawSmeared(DrawList& list, Drawable& drawable);
    void DrawMask(DrawList& list, SpriteMask& mask, Kind kind);
    bool AreMasksClips();
    void OpenOrClose(const SpriteMask& mask, Kind kind);
    void DrawInMasks(DrawList& list, Drawable& drawable);

    DrawOrder& _order;
    std::vector<Scope> _scopes; // a node each
    int _currentNode = None;
    std::size_t _mark = 0;                        // where the vertices of what is drawing now start
    int _activeShapes[DrawList::Data::MaxShapes]; // whose shape each bit of the stencil holds
    // Masks that are plain rectangles beside each other cut what is in them as clips do; others need the stencil.
    bool _masksAreClips = false;
    std::vector<std::pair<const SpriteMask*, Box>> _clipMasks; // those that are open
};

}
