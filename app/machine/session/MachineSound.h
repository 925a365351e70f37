// The engine's music and sounds follow the player's settings, and make way for features with sounds of their own.
#pragma once

#include "app/machine/handlers/FeatureHandlers.h"
#include "runtime/core/Tween.h"

namespace App {

struct IUserSettingsDataManager;

class MachineSound : public Owner {
public:
    MachineSound();
    ~MachineSound() override;
    void Listen(SlotEngine::SlotEngineAPI& engine);

    void ToggleMusic();
    void ToggleSoundFX();
    void ForceSilence(bool force);
    // In decibels; 0 is the full volume. Ignored while the volume is lowered already.
    void LowerAudiosVolume(float duration, int lowVolume, int resetVolume);

private:
    void FadeVolume(float from, float to, float seconds);

    Injected<IUserSettingsDataManager> _userSettingsDataManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Ref<SlotEngine::SlotEngineAPI> _engine;
    bool _forcedSilence = false;
    TweenHandle _audioLoweringTweener;
    TimerHandle _audioLowering;
};

}
