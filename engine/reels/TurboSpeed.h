// The speed factor that the player has chosen. 0 holds the game: what moves stands still, and times do not pass.
#pragma once

#include "runtime/core/Clock.h"
#include "runtime/core/Routine.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class TurboSpeed {
public:
    void Set(float factor) {
        _isHeld = factor <= 0;
        if (!_isHeld) _factor = factor;
    }
    bool IsHeld() const { return _isHeld; }
    float Of(float speed) const { return _isHeld ? 0 : speed * _factor; }
    float Seconds(float normal) const { return normal / _factor; }

    // As given, already divided. It must outlive the routine.
    Routine Wait(float seconds) const {
        for (double left = seconds; left > Time::Rounding;) {
            co_await NextFrame();
            if (!_isHeld) left -= Time::Delta();
        }
    }

private:
    float _factor = 1;
    bool _isHeld = false;
};

}
