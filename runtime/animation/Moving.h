// Components that an own step of the frame moves: sequences, then what they drive, then skeletons.
#pragma once

#include "runtime/core/World.h"

#include <array>
#include <vector>

namespace Runtime {

class Moving {
public:
    virtual ~Moving() = default;

protected:
    enum Stage { Sequences, Objects, Skeletons, Count };
    virtual void Move(float seconds) = 0; // once a frame, in game time
    // It has been seen, and goes on and on by itself: where the processor draws, it may move less often.
    virtual bool Sways() const { return false; }
    void StartMoving(Stage stage);
    void StopMoving();

private:
    class Frame;
    Stage _stage = Objects;
    Tracked* _tracked = nullptr; // the same object, for logs
    int _place = -1;
    float _due = 0; // seconds that it has not moved for
};

}
