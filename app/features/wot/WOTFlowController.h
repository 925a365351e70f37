// Pauses, resumes and jumps the one sequence that the wheel's screen is.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/SequencePlayer.h"

namespace App {

class WOTFlowController {
public:
    // Kinds of the sequence's markers: where a part that is skipped ends, and where the spin begins.
    static constexpr std::string_view JumpMarker = "WOTJumpMarker", SpinMarker = "WOTSpinMarker";

    explicit WOTFlowController(SequencePlayer& sequence) : _sequence(&sequence) {}

    void Play(); // also out of a pause
    void PauseTimeline();
    void ResumeTimeline() { _sequence->SetSpeed(1); }
    void SkipToClosestMarker();
    void SkipToSpinMarker();

private:
    void KeepLoopedClipsRunning();
    void JumpTo(std::string_view kind, float laterThan);

    Ref<SequencePlayer> _sequence;
};

}
