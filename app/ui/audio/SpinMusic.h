// The music of spins, as the event bus tells of them: it changes with auto spins and free spins, makes room for wins,
// and fades out when nobody spins.
#pragma once

#include "app/core/config/Configs.h"
#include "app/core/events/AudioConstants.h"
#include "app/ui/audio/AudioView.h"

namespace App {

class SpinMusic : public Owner {
public:
    SpinMusic(AudioView& view, const AudioConfig& config);

    void FadeOutAll();

private:
    void OnUserSpinStarted(const AudioRequestPayload& music);
    void OnUserSpinEnded();
    void OnSpinStopped();
    void OnRegularWinFirst(const AudioRequestPayload& music);
    void OnRegularWinSecond(const AudioRequestPayload& music);
    void OnBigWinStarted(const AudioRequestPayload& music);
    void OnBigWinFinished();
    void OnFreeSpinsStarted(const AudioRequestPayload& music);
    void OnFreeSpinsEnded();
    void OnFreeSpinsLeft();
    void OnAutoSpinStarted(const AudioRequestPayload& music);
    void OnAutoSpinCount(int32_t spinsLeft);

    MusicInstance& IdleChannel() const;
    void Begin(MusicInstance& channel, const AudioRequestPayload& music, float riseTime);
    void ResumeIdleChannel();
    void StartIdling(MusicInstance& channel);
    Routine FadeWhenIdle(Ref<MusicInstance> channel);
    Routine FollowRegularWin();

    Ref<AudioView> _view;
    const AudioConfig _config;
    RoutineHandle _idling;
    float _idleTimer = 0; // seconds since the last spin or win
    bool _isOnUserSpin = false, _isOnFreeSpin = false, _isWaitingForFreeSpinEnd = false, _isOnAutoSpin = false,
         _isOnBigWin = false;
};

}
