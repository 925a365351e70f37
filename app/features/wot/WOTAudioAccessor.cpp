/*
 * Plays a clip unless the same clip was started less than three seconds ago, with a separate
 * deadline for each clip.
 */
#include "app/features/wot/WOTAudioAccessor.h"

#include "app/ui/audio/IAudioManager.h"

namespace App {

EXPOSE(WOTAudioAccessor, Component, _intro, _button, _monthlyGiftAppears, _monthlyGiftCollected, _dailyGiftAppears,
       _dailyGiftCollected, _wedgeLoterySpin, _wedgeLoteryResult, _wedgePop, _wheelAddWedge, _wheelUnlock, _wheelSpin,
       _wheelStop, _wheelRewardHighlight, _regularWin, _jackpotWin, _missedADay, _areYouSure, _reset, PlayIntro,
       PlayButton, PlayMonthlyGiftAppears, PlayMonthlyGiftCollected, PlayDailyGiftAppears, PlayDailyGiftCollected,
       PlayWedgeLoterySpin, PlayWedgeLoteryResult, PlayWedgePop, PlayWheelAddWedge, PlayWheelUnlock, PlayWheelSpin,
       PlayWheelStop, PlayWheelRewardHighlight, PlayRegularWin, PlayJackpotWin, PlayMissedADay, PlayAreYouSure,
       PlayReset)

namespace {

constexpr std::chrono::seconds Silence(3);

}

void WOTAudioAccessor::Play(const Asset<SoundClip>& clip) {
    // A reference into the map, so the assignment below stores the new deadline there.
    Utc& silentUntil = _silentUntil[clip.get()];
    // A refused call leaves the deadline alone: a clip played at 0 s and refused at 2 s can be
    // heard again at 3 s.
    if (!_audioManager || Time::UtcNow() < silentUntil) return;
    silentUntil = Time::UtcNow() + Silence;
    _audioManager->PlayOneShot(clip);
}

}
