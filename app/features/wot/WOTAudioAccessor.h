// The sounds of the wheel's screen, for its sequence and buttons. None is heard twice in a short time.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Component.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Container.h"

#include <map>

namespace App {

class IAudioManager;

// The public methods take no arguments, so that they can be exposed by name, and each passes its
// own clip to Play, where the silence is kept. A new sound needs a field, a method and both names
// in the EXPOSE list.
class WOTAudioAccessor : public Component {
public:
    void PlayIntro() { Play(_intro); }
    void PlayButton() { Play(_button); }
    void PlayMonthlyGiftAppears() { Play(_monthlyGiftAppears); }
    void PlayMonthlyGiftCollected() { Play(_monthlyGiftCollected); }
    void PlayDailyGiftAppears() { Play(_dailyGiftAppears); }
    void PlayDailyGiftCollected() { Play(_dailyGiftCollected); }
    void PlayWedgeLoterySpin() { Play(_wedgeLoterySpin); }
    void PlayWedgeLoteryResult() { Play(_wedgeLoteryResult); }
    void PlayWedgePop() { Play(_wedgePop); }
    void PlayWheelAddWedge() { Play(_wheelAddWedge); }
    void PlayWheelUnlock() { Play(_wheelUnlock); }
    void PlayWheelSpin() { Play(_wheelSpin); }
    void PlayWheelStop() { Play(_wheelStop); }
    void PlayWheelRewardHighlight() { Play(_wheelRewardHighlight); }
    void PlayRegularWin() { Play(_regularWin); }
    void PlayJackpotWin() { Play(_jackpotWin); }
    void PlayMissedADay() { Play(_missedADay); }
    void PlayAreYouSure() { Play(_areYouSure); }
    void PlayReset() { Play(_reset); }

private:
    // The silence belongs to the clip and not to the method, so two fields that hold the same clip
    // would silence each other.
    void Play(const Asset<SoundClip>& clip);

    Asset<SoundClip> _intro, _button, _monthlyGiftAppears, _monthlyGiftCollected, _dailyGiftAppears,
        _dailyGiftCollected, _wedgeLoterySpin, _wedgeLoteryResult, _wedgePop, _wheelAddWedge, _wheelUnlock, _wheelSpin,
        _wheelStop, _wheelRewardHighlight, _regularWin, _jackpotWin, _missedADay, _areYouSure, _reset;
    // When each clip may be heard again. The pointers serve only as keys and own nothing.
    std::map<const SoundClip*, Utc> _silentUntil;
    // Play checks it first: without a manager no sound starts and no deadline is set.
    Injected<IAudioManager> _audioManager;
};

}
