// A row of bulbs that blink, run or flicker. The animations of its view say which.
#pragma once

#include "app/Runtime.h"
#include "runtime/draw/Drawable.h"

namespace App {

class LedLightManager : public Component {
public:
    void doStop() { _state = State::IDLE; }
    void doSpin() { _state = State::SPIN; }
    void doWin() { _state = State::WIN; }
    void doBigWin() { _state = State::BIG_WIN; }
    void doFreeSpins() { _state = State::FREE_SPINS; }

    std::vector<Ref<Drawable>> bulbs;

protected:
    void Update() override;

private:
    enum class State { IDLE, SPIN, WIN, BIG_WIN, FREE_SPINS };

    void Blink(double speed, float intensity);
    void Run();
    void Flicker();

    State _state = State::IDLE;
    double _lastBlinkTime = 0;
};

}
