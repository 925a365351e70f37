/*
 * Runs a timeline that leads several animators and invokes timed calls. Each Move advances _time,
 * stops at every call that is due, and has LeadAnimators show the clip that holds at that moment.
 * Prepare has to come first, as the lookup needs sorted clips and a _states entry for each of
 * them. SetTime only notes a jump in _jumped; the next MoveTo passes it to the animators and
 * clears it.
 */
#include "runtime/animation/SequencePlayer.h"

#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"
#include "runtime/templates/Expose.h"

#include <fmt/format.h>

namespace Runtime {

JSON_FIELDS(SequencePlayer::Clip, Required("start", &SequencePlayer::Clip::start),
            Required("state", &SequencePlayer::Clip::state), Optional("length", &SequencePlayer::Clip::length))
JSON_FIELDS(SequencePlayer::Track, Required("animator", &SequencePlayer::Track::animator),
            Required("clips", &SequencePlayer::Track::clips))
JSON_FIELDS(SequencePlayer::TimedCall, Required("time", &SequencePlayer::TimedCall::time),
            Required("call", &SequencePlayer::TimedCall::call))
JSON_FIELDS(SequencePlayer::Marker, Required("time", &SequencePlayer::Marker::time),
            Required("kind", &SequencePlayer::Marker::kind))

// Finds the states, and how long clips are that do not say it.
void SequencePlayer::Prepare() {
    if (_states.size() == _tracks.size()) return;
    // Stable, so that calls at the same time keep the order in which they were written.
    std::ranges::stable_sort(_calls, {}, &TimedCall::time);
    std::ranges::stable_sort(_markers, {}, &Marker::time);
    _states.clear();
    for (Track& track : _tracks) {
        std::ranges::stable_sort(track.clips, {}, &Clip::start);
        auto& states = _states.emplace_back();
        for (Clip& clip : track.clips) {
            int layer = 0, state = -1;
            if (track.animator && track.animator->FindState(clip.state, layer, state) && clip.length <= 0)
                clip.length = track.animator->LengthOf(0, {state});
            states.push_back(state);
        }
    }
}

void SequencePlayer::OnEnable() {
    Prepare();
    StartMoving(Sequences);
    if (_playOnEnable && !_playing) Play();
}

void SequencePlayer::OnDisable() {
    StopMoving();
    // If only the component is disabled, _time and _playing stay, and OnEnable goes on from there.
    if (!Object().IsActiveInHierarchy()) Stop();
}

void SequencePlayer::Play() {
    Prepare();
    if (!_playing && _time >= Length()) SetTime(0);
    _playing = true;
}

void SequencePlayer::Stop() {
    _playing = false;
    SetTime(0);
    LetGo();
}

void SequencePlayer::SetTime(float seconds) {
    _time = std::max(seconds, 0.0f);
    _jumped = true;
}

float SequencePlayer::Length() const {
    float end = 0;
    for (const Track& track : _tracks)
        for (const Clip& clip : track.clips)
            end = std::max(end, clip.End());
    for (const TimedCall& call : _calls)
        end = std::max(end, call.time);
    return end;
}

void SequencePlayer::Move(float seconds) {
    // At speed 0 a jump still gets through once, so that the animators show the new time while
    // paused.
    if (!_playing || (_speed <= 0 && !_jumped)) return;
    float from = _time, to = _time + seconds * _speed, length = Length();
    // A call may pause or jump: what it did counts, and nothing that lies after it is shown or called.
    for (std::size_t i = 0; i < _calls.size() && _speed > 0; ++i) {
        float time = _calls[i].time;
        // The start counts and the end does not, so a call on the border of two frames comes once.
        // The last moment has no next frame: with length 4 and `to` at exactly 4, a call at 4 is
        // due through the second half.
        bool isDue = time >= from && (time < to || (to >= length && time >= length));
        if (!isDue) continue;
        // The animators reach the call's moment before it runs. This also clears _jumped, so that
        // if it is set afterwards, the call itself has jumped or stopped.
        MoveTo(time);
        _calls[i].call.Invoke();
        if (_jumped) return;
        if (_speed > 0) continue;
        // The call has paused the sequence. The smallest step beyond its time keeps it from being
        // due again on resuming.
        _time = std::nextafter(time, length + 1);
        return;
    }
    MoveTo(std::min(to, length));
    if (_time < length || _speed <= 0) return;
    _playing = false;
    LetGo();
}

void SequencePlayer::MoveTo(float time) {
    _time = time;
    LeadAnimators();
    _jumped = false;
}

void SequencePlayer::LeadAnimators() {
    for (std::size_t i = 0; i < _tracks.size(); ++i) {
        const Track& track = _tracks[i];
        // This finds the first clip that starts later, so the one before it holds. Before a
        // track's first clip its animator is not led.
        auto next = std::ranges::upper_bound(track.clips, _time, {}, &Clip::start);
        if (!track.animator || next == track.clips.begin()) continue;
        const Clip& clip = next[-1];
        int state = _states[i][std::size_t(next - track.clips.begin()) - 1];
        // Past its end a clip stands at its last moment: one that starts at 2 with length 1 is
        // still shown at 1 when the time is 5.
        if (state >= 0) track.animator->Lead(state, std::min(_time, clip.End()) - clip.start, _jumped);
    }
}

void SequencePlayer::LetGo() {
    for (const Track& track : _tracks)
        if (track.animator) track.animator->LetGo();
}

std::vector<std::string> SequencePlayer::Problems() const {
    std::vector<std::string> problems;
    for (const Track& track : _tracks)
        for (const Clip& clip : track.clips)
            if (!track.animator || !track.animator->Has({AnimationNeed::Kind::State, clip.state}))
                problems.push_back(fmt::format("its animator has no state \"{}\"", clip.state));
    return problems;
}

EXPOSE(SequencePlayer, Component, _tracks, _calls, _markers, _speed, _playOnEnable, Play, Stop, SetSpeed, SetTime)

}
