// A cover that fingers scratch off, or paint back. One stroke may run over several covers.
#pragma once

#include "runtime/draw/Drawable.h"
#include "runtime/draw/Sprite.h"
#include "runtime/draw/View.h"
#include "runtime/streams/Property.h"
#include "runtime/streams/Subject.h"

#include <optional>
#include <vector>

namespace Runtime {

NAMED_ENUM(ScratchMode, Erase, Restore)

class ScratchSurface : public Drawable {
public:
    // How much is scratched off, 0 to 1.
    const Property<float>& Progress() const { return _progress; }
    // Everything is off, or in mode Restore everything is back.
    const Observable<Unit>& Completed() const { return _completed; }

    ScratchMode Mode() const { return _mode; }
    void SetMode(ScratchMode mode) { _mode = mode; }
    void SetSprite(std::shared_ptr<Sprite> sprite) { _sprite = std::move(sprite); }

    // What a finger's way over it does, in the world.
    void Scratch(Vec2 from, Vec2 to);
    // All at once, as the mode says.
    void Fill();

    Box LocalBounds() const override; // the object's rectangle, or the sprite's size

protected:
    void Update() override;
    void Draw(DrawList& list) override;

    std::shared_ptr<Sprite> _sprite;
    ScratchMode _mode = ScratchMode::Erase;
    float _brush = 0.3f; // its width, of the cover's shorter side

private:
    struct Stroke {
        View view;
        Vec2 place; // world
    };
    void Changed();

    std::optional<Stroke> _stroke; // while the finger is down
    std::vector<float> _cover;     // what is left at each corner of a fine grid; empty: all
    Property<float> _progress;
    Subject<> _completed;
};

}
