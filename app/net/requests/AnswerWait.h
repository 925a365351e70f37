// The wait for an answer of the server. One that never comes is given up, so that nothing stays locked for it. A member
// of who asks.
//
//     _collecting.Begin([this] { GiveUp(); });
//     _collectResponses->OnReceived().Subscribe(_collecting, [this](const auto& answer) { OnCollected(answer); });
#pragma once

#include "runtime/core/Routine.h"

namespace App {

class AnswerWait : public Runtime::Owner {
public:
    static constexpr double Patience = 10; // seconds

    // In place of one that runs. An answer that comes after `giveUp` is heard too, unless that ends the wait.
    void Begin(std::function<void()> giveUp, double seconds = Patience,
               Runtime::TimeKind time = Runtime::TimeKind::Game) {
        End();
        _timer = Runtime::After(*this, seconds, std::move(giveUp), time);
    }
    void End() noexcept { EndOwned(); }
    bool IsRunning() const { return _timer.IsRunning(); }

private:
    Runtime::TimerHandle _timer;
};

}
