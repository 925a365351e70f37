/*
 * Steers the screen's sequence through its speed and through jumps to marked times. The
 * initializer builds the controller around the player on its own object and stores it in
 * WOTManager, where the accessor looks it up on each call; the initializer must therefore run
 * before any of those calls.
 */
#include "app/features/wot/WOTFlowController.h"

#include "app/features/wot/WOTManager.h"

namespace App {

namespace {

constexpr float ClipLookBack = 0.1f; // seconds: a pause at the very end of a clip still means that clip

}

void WOTFlowController::Play() {
    // The speed may still be 0 from a pause.
    ResumeTimeline();
    _sequence->Play();
}

void WOTFlowController::PauseTimeline() {
    // Speed 0 holds the sequence at its current time, which the next step reads to place the
    // clips.
    _sequence->SetSpeed(0);
    KeepLoopedClipsRunning();
}

void WOTFlowController::SkipToClosestMarker() {
    JumpTo(JumpMarker, _sequence->CurrentTime());
    // Normal speed returns one frame after the jump, also when the jump was made out of a pause.
    Streams::NextFrame().Subscribe(*_sequence, [sequence = _sequence] { sequence->SetSpeed(1); });
}

void WOTFlowController::SkipToSpinMarker() {
    // Any marker time from 0 on is later than -1, so this can jump backwards as well.
    JumpTo(SpinMarker, -1);
    Play();
}

void WOTFlowController::JumpTo(std::string_view kind, float laterThan) {
    // Takes the first match in the list, which is the closest one only while the markers are
    // sorted by time.
    for (const SequencePlayer::Marker& marker : _sequence->Markers())
        if (marker.kind == kind && marker.time > laterThan) return _sequence->SetTime(marker.time);
    Log::Error("WOTFlowController: no {} lies ahead", kind);
}

// The animators play on by themselves, until the sequence leads them again.
void WOTFlowController::KeepLoopedClipsRunning() {
    const float now = _sequence->CurrentTime(), before = now - ClipLookBack;
    for (const SequencePlayer::Track& track : _sequence->Tracks()) {
        // With a pause at 5.0 the test is made at 4.9: a clip from 2.0 to 5.0 counts, one that
        // starts at 4.95 does not.
        const auto clip = std::ranges::find_if(
            track.clips, [before](auto& clip) { return clip.start < before && clip.End() >= before; });
        // The position is counted in clip lengths. A clip begun at 2.0 with a state of 2 seconds,
        // paused at 5.0, goes on at 1.5, halfway through its second round.
        if (track.animator && clip != track.clips.end())
            track.animator->Play(clip->state, 0, (now - clip->start) / track.animator->ClipLength(clip->state));
    }
}

// On the sequence's object.
class WOTFlowControllerInitializer : public Component {
    // Replaces the controller of an earlier screen.
    void Awake() override {
        _wotManager->SetFlowController(std::make_shared<WOTFlowController>(*Get<SequencePlayer>()));
    }

    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTFlowControllerInitializer, Component)

// For the sequence's own calls, and for buttons.
class WOTFlowControllerAccessor : public Component {
    void PauseTimeline() { _wotManager->FlowController->PauseTimeline(); }
    void ResumeTimeline() { _wotManager->FlowController->ResumeTimeline(); }
    void SkipToClosestMarker() { _wotManager->FlowController->SkipToClosestMarker(); }

    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTFlowControllerAccessor, Component, PauseTimeline, ResumeTimeline, SkipToClosestMarker)

}
