/*
 * Combines the player's sound settings with forced silence and passes the result to the engine,
 * and lowers the volume for a while on request. Listen must come first, since the other calls go
 * through the engine it stores.
 */
#include "app/machine/session/MachineSound.h"

#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/core/Log.h"

namespace App {

MachineSound::MachineSound() = default;
MachineSound::~MachineSound() = default;

void MachineSound::Listen(SlotEngine::SlotEngineAPI& engine) {
    _engine = &engine;
    _slotMachineManager->ForceMuteAudio().Subscribe(*this, &MachineSound::ForceSilence);
    _userSettingsDataManager->EffectsEnabled.Subscribe(*this, &MachineSound::ToggleSoundFX);
    _userSettingsDataManager->MusicEnabled.Subscribe(*this, &MachineSound::ToggleMusic);
}

void MachineSound::ToggleMusic() {
    const bool enabled = _userSettingsDataManager->MusicEnabled.Value() && !_forcedSilence;
    Log::Info("Sounds - ToggleMusic: {}", enabled);
    _engine->EnableMusic(enabled);
}

void MachineSound::ToggleSoundFX() {
    const bool enabled = _userSettingsDataManager->EffectsEnabled.Value() && !_forcedSilence;
    Log::Info("Sounds - ToggleSoundFX: {}", enabled);
    _engine->EnableSoundFX(enabled);
}

void MachineSound::ForceSilence(bool force) {
    // Lifting the force does not bring the sound back while the manager still holds the silence.
    _forcedSilence = force || _slotMachineManager->IsSilenceHeld();
    ToggleMusic();
    ToggleSoundFX();
}

void MachineSound::LowerAudiosVolume(float duration, int lowVolume, int resetVolume) {
    if (_audioLowering.IsRunning()) return;
    FadeVolume(0, float(lowVolume), duration / 3);
    // For a duration of 3, a low volume of -20 and a reset of 0, the volume falls during the first
    // second, stays low until the third and is back after the fourth.
    _audioLowering =
        After(*this, duration, [=, this] { FadeVolume(float(lowVolume), float(resetVolume), duration / 3); });
}

void MachineSound::FadeVolume(float from, float to, float seconds) {
    // Two fades at once would both write the volume.
    _audioLoweringTweener.Stop();
    _audioLoweringTweener = Tween::Value(*this, from, to, seconds, [this](float volume) {
        _engine->SetMusicVolume(volume);
        _engine->SetSoundFXVolume(volume);
    });
}

}
