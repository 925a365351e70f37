/*
 * Turns notifications about spins and wins into starts, volume changes and fades of the view's
 * music channels. Flags record what is going on, and IdleChannel() picks from them the channel
 * that plays between wins. A win lowers that channel and its end raises it again. Since the choice
 * follows the flags, it matters whether a handler changes a flag before or after asking for the
 * channel. After the player's spins a timer fades the channel out if nothing happens.
 */
#include "app/ui/audio/SpinMusic.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/shortcuts/Sounds.h"
#include "app/machine/session/SpinEndModel.h"

namespace App {

namespace {

constexpr float FreeSpinsEndTime = 0.1f;

}

SpinMusic::SpinMusic(AudioView& view, const AudioConfig& config) : _view(&view), _config(config) {
    namespace Names = NotificationNames;
    EventsManager& bus = EventsManager::Instance();
    bus.Subscribe(Names::OnUserSpinStarted_Music, *this, &SpinMusic::OnUserSpinStarted);
    bus.Subscribe(Names::OnUserSpinEnded, *this, &SpinMusic::OnUserSpinEnded);
    bus.Subscribe(Names::StopingSpin, *this, &SpinMusic::OnSpinStopped);
    bus.Subscribe(Names::RegularWinStarted_Music_First, *this, &SpinMusic::OnRegularWinFirst);
    bus.Subscribe(Names::RegularWinStarted_Music_Second, *this, &SpinMusic::OnRegularWinSecond);
    bus.Subscribe(Names::BigWinStarted_Music, *this, &SpinMusic::OnBigWinStarted);
    bus.Subscribe(Names::BigWinFinished, *this, &SpinMusic::OnBigWinFinished);
    bus.Subscribe(Names::FreeSpinStart_Music, *this, &SpinMusic::OnFreeSpinsStarted);
    bus.Subscribe(Names::FreeSpinEnd, *this, &SpinMusic::OnFreeSpinsEnded);
    bus.Subscribe(Names::FreeSpinExit, *this, &SpinMusic::OnFreeSpinsLeft);
    bus.Subscribe(Names::OnAutoSpin_Music, *this, &SpinMusic::OnAutoSpinStarted);
    bus.Subscribe(Names::OnAutoSpin, *this, &SpinMusic::OnAutoSpinCount);
}

void SpinMusic::FadeOutAll() {
    for (auto& channel : {_view->BigWinMusic, _view->UserSpinMusic, _view->AutoSpinsMusic, _view->FreeSpinsMusic})
        channel->FadeOut(_config.VolumeDropDuration);
}

// --- the player's own spins

void SpinMusic::OnUserSpinStarted(const AudioRequestPayload& music) {
    // From spin to spin the track runs on: a channel that still plays only gets its volume back,
    // which also replaces an idle fade under way. A silent one starts the clip from its beginning.
    if (!std::exchange(_isOnUserSpin, true)) {
        _idling.Stop();
        IdleChannel().SetVolume(music.VolumeMultiplyer, _config.VolumeResumeDuration);
        if (!IdleChannel().IsPlaying()) IdleChannel().Play(music.Clip, music.Loop);
    }
    // A spin can start before the big win is reported finished. Clearing the flag here makes that
    // later report do nothing, so it cannot restart the idle channel in mid-spin.
    if (std::exchange(_isOnBigWin, false)) _view->BigWinMusic->FadeOut(_config.VolumeDropDuration);
    // Ends FollowRegularWin but not the sound: the win music plays out, and its end no longer
    // changes the idle channel.
    _view->RegularWinMusic->Cancel();
}

void SpinMusic::OnUserSpinEnded() {
    if (std::exchange(_isOnUserSpin, false) && !_isOnAutoSpin && !_isOnFreeSpin) StartIdling(*_view->UserSpinMusic);
}

void SpinMusic::OnSpinStopped() {
    if (std::exchange(_isOnUserSpin, false)) StartIdling(IdleChannel());
    if (!std::exchange(_isOnAutoSpin, false)) return;
    _view->AutoSpinsMusic->FadeOut(_config.VolumeDropDuration);
    // The auto spin flag is cleared by now, so this is the channel of the player's spins, or that
    // of free spins while they run.
    ResumeIdleChannel();
}

// --- wins

void SpinMusic::OnRegularWinFirst(const AudioRequestPayload& music) {
    if (_isOnBigWin) return _view->RegularWinMusic->Cancel();
    IdleChannel().SetVolume(_config.SmallReducedVolumeValue, _config.VolumeDropDuration);
    Begin(*_view->RegularWinMusic, music, _config.VolumeDropDuration);
    _view->RegularWinMusic->Run(FollowRegularWin());
}

void SpinMusic::OnRegularWinSecond(const AudioRequestPayload& music) {
    // The flag is set from the end of the free spins until they are left; in between, this music
    // does not start.
    if (_isWaitingForFreeSpinEnd) return _view->RegularWinMusic->Cancel();
    OnRegularWinFirst(music);
}

Routine SpinMusic::FollowRegularWin() {
    _idleTimer = 0;
    co_await Utils_VolumeOverTime::WaitForEndOfAudio(_view->RegularWinMusic->MusicSource);
    // Idle time counts from the end of the music. After a win of 4 seconds a running timer stands
    // near 4, and this gives it the whole AllowedIdleDuration again.
    _idleTimer = 0;
    // A big win that began meanwhile has set its own lower level, which must stay.
    if (!_isOnBigWin) IdleChannel().SetVolume(1, _config.VolumeResumeDuration);
}

void SpinMusic::OnBigWinStarted(const AudioRequestPayload& music) {
    if (std::exchange(_isOnBigWin, true)) return;
    _idleTimer = 0;
    IdleChannel().SetVolume(_config.LargeReducedVolumeValue, _config.VolumeDropDuration);
    Begin(*_view->BigWinMusic, music, _config.VolumeResumeDuration);
}

void SpinMusic::OnBigWinFinished() {
    if (!std::exchange(_isOnBigWin, false)) return;
    _idleTimer = 0;
    _view->BigWinMusic->FadeOut(_config.VolumeDropDuration);
    ResumeIdleChannel();
}

// --- free spins

void SpinMusic::OnFreeSpinsStarted(const AudioRequestPayload& music) {
    if (std::exchange(_isOnFreeSpin, true)) return;
    // The routine keeps the channel it was started with, so it would not follow the change to free
    // spins.
    _idling.Stop();
    _view->UserSpinMusic->FadeOut(_config.VolumeDropDuration);
    _view->AutoSpinsMusic->FadeOut(_config.VolumeDropDuration);
    Begin(*_view->FreeSpinsMusic, music, _config.VolumeResumeDuration);
}

void SpinMusic::OnFreeSpinsEnded() {
    if (!std::exchange(_isOnFreeSpin, false)) return;
    _isWaitingForFreeSpinEnd = true;
    _view->FreeSpinsMusic->FadeOut(FreeSpinsEndTime);
}

void SpinMusic::OnFreeSpinsLeft() {
    _isWaitingForFreeSpinEnd = false;
    (_isOnAutoSpin ? _view->AutoSpinsMusic : _view->MainMusic)->SetVolume(1, _config.VolumeResumeDuration);
    IdleChannel().Restart();
    _view->FreeSpinsMusic->FadeOut(_config.VolumeResumeDuration);
}

// --- auto spins

void SpinMusic::OnAutoSpinStarted(const AudioRequestPayload& music) {
    // The order of the two tests matters: during free spins this leaves before the exchange, so
    // _isOnAutoSpin is not set and a later notification can still start the music.
    if (_isOnFreeSpin || std::exchange(_isOnAutoSpin, true)) return;
    _idling.Stop();
    _view->UserSpinMusic->FadeOut(_config.VolumeDropDuration);
    _view->FreeSpinsMusic->FadeOut(_config.VolumeDropDuration);
    Begin(*_view->AutoSpinsMusic, music, _config.VolumeResumeDuration);
}

void SpinMusic::OnAutoSpinCount(int32_t spinsLeft) {
    if (spinsLeft > 0) return;
    // Stands before the flag check, so a count of 0 fades the channel even if OnSpinStopped has
    // already cleared the flag.
    _view->AutoSpinsMusic->FadeOut(_config.VolumeDropDuration);
    if (!std::exchange(_isOnAutoSpin, false)) return;
    ResumeIdleChannel();
    // The player's channel has no spin under way here, so it gets the same idle time as after a
    // spin of theirs.
    StartIdling(*_view->UserSpinMusic);
}

// --- the channel that plays between wins

MusicInstance& SpinMusic::IdleChannel() const {
    // Free spins can begin during auto spins, and both flags are then set. Free spins come first;
    // when they end, the auto spin channel is chosen again.
    return *(_isOnFreeSpin ? _view->FreeSpinsMusic : _isOnAutoSpin ? _view->AutoSpinsMusic : _view->UserSpinMusic);
}

void SpinMusic::Begin(MusicInstance& channel, const AudioRequestPayload& music, float riseTime) {
    // Play leaves a volume change running, so the rise begun here goes on under the new clip.
    channel.SetVolume(music.VolumeMultiplyer, riseTime);
    channel.Play(music.Clip, music.Loop);
}

void SpinMusic::ResumeIdleChannel() {
    IdleChannel().SetVolume(1, _config.VolumeResumeDuration);
    // Starts the clip that the channel already has from its beginning.
    IdleChannel().Restart();
}

void SpinMusic::StartIdling(MusicInstance& channel) {
    // _idleTimer is shared, so two routines would both add to it and the wait would last half as
    // long.
    _idling.Stop();
    _idling = StartRoutine(*this, FadeWhenIdle(&channel));
}

Routine SpinMusic::FadeWhenIdle(Ref<MusicInstance> channel) {
    // The timer is a member so that the win handlers can set it back to 0 while this loop runs.
    for (_idleTimer = 0; _idleTimer < _config.AllowedIdleDuration; _idleTimer += Time::Delta())
        co_await NextFrame();
    // The fade also stops the source, so the next spin of the player starts the clip anew.
    channel->FadeOut(_config.VolumeReductionDuration);
}

}
