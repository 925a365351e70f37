// Hands what the components draw to the window, camera by camera, without what nobody would see.
#pragma once

#include "runtime/core/World.h"
#include "runtime/draw/Drawable.h"
#include "runtime/draw/Picture.h"

#include <memory>
#include <string>

namespace Runtime {

class Camera;
struct View;

class Renderer : public FrameSystem {
public:
    Renderer();
    ~Renderer() override;
    static Renderer& Get() { return World::Get().System<Renderer>(); }

    void OnStep(FrameStep step) override; // Draw: the window shows a new frame
    // Off-screen nothing is drawn until someone wants to see it, unless this is set.
    bool drawsOffscreenFrames = false;

    bool IsDimmed() const; // the last frame has shown a dark dimmer, and what lies behind it as a picture that is kept

    // What the window shows now, drawn anew. Needs a window.
    Picture TakePicture();
    void Draw(const Camera& camera); // into its target or the window, at once

    // Order, vertices and draw calls of a frame, without the graphics card: for tests and benchmarks.
    struct Statistics {
        int drawCalls = 0, vertices = 0;
    };
    Statistics Collect();
    const DrawList::Data& Collected() const; // by the last camera
    double Layers();                         // how often a pixel of the screen is filled, on average

    // What is drawn, lowest first; none for a mask. For what pointers meet.
    int DrawnCount();
    const Drawable* Drawn(int index) const;
    bool IsMaskedAt(int index, Vec2 world) const; // as far as sprite masks hide it

    class DrawOrder; // a header of its own
    DrawOrder& Order();

private:
    class FrameCollector;
    void DrawAll(bool anew = false);

    struct Data;
    std::unique_ptr<Data> _data;
};

}
