// Plays what features ask for, directly or over the event bus, as loud as the player's settings allow.
#pragma once

#include "app/core/config/Configs.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/ui/audio/AudioView.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/stage/LastingView.h"
#include "runtime/streams/Container.h"

namespace App {

class SpinMusic;

class MainAudioManager : public IAudioManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    // Can be called before Initialize, as the first call creates the view.
    AudioView& View() override;
    void SilenceMusic(bool silence) override;
    void PlayOneShot(const Asset<SoundClip>& clip, float volume) override;
    void PlayAudioEffect(const AudioRequestPayload& request) override;
    void PlayGenericClickOnShot() override;
    void PausePlayingSounds(bool pause) override;
    void StopSound(const Asset<SoundClip>& clip) override;
    void StopMusicSource() override;
    void StopAllSoundEffects() override;
    void SetLobbyReady() override;

private:
    void FollowSettings();
    void SubscribeToRequests();
    Routine StartQuietly();
    void SetMuted(bool muted);
    void PlayWelcome();
    // Stops the music of the player's spins and the effects; the main track plays on.
    void StopLobbySound();
    bool IsFirstInFrame(const Asset<SoundClip>& clip);
    SoundSource& FreeEffectSource();

    // The frame that _startedInFrame belongs to. The initial -1 makes the first PlayOneShot begin
    // with a cleared list.
    int64_t _frame = -1;
    // Compared by address and never dereferenced, so these pointers need not keep the clips alive.
    std::vector<const SoundClip*> _startedInFrame;
    // Empty until View() fills it; go through View() instead of reading it.
    LastingView<AudioView> _view;
    // Made in Initialize. It listens to the bus by itself and is called from here only to fade
    // out.
    std::shared_ptr<SpinMusic> _spinMusic;
    Injected<AudioConfig> _config;
    Injected<IUserSettingsDataManager> _userSettingsDataManager;
};

}
